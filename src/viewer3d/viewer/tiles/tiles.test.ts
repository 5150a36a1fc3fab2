/*
 * Opens a viewer on a generated hall whose tiles are served from memory, and checks which tiles
 * are asked for as the camera moves and what the parts then show. The names asked for are
 * recorded, so the tests can tell a fetch from a reuse. The last test needs no viewer and calls
 * the tree functions directly.
 */
import { Vector3 } from 'three'
import { beforeAll, expect, test } from 'vitest'
import { sampleHall, type TiledModel } from '#server/sample/solids/hall.ts'
import { emptyViewerApi, modelInfo, openTestView } from '#testing/viewer.ts'
import { isHighPrecision, preprocessNode } from './tileTree.ts'

let hall: TiledModel
beforeAll(() => {
  hall = sampleHall()
})

const open = async (getTile: (name: string) => Promise<Uint8Array>) => {
  const asked: string[] = []
  const view = await openTestView(hall.content, [], {
    fileInfo: { ...modelInfo, kind: 'tiles', lodUrl: 'tiles' },
    viewerApi: {
      ...emptyViewerApi,
      async getTile(name) {
        asked.push(name)
        // slice() copies, so the buffer holds this tile's bytes alone even if the array is a view
        // on a larger one.
        return (await getTile(name)).slice().buffer
      },
    },
  })
  return { view, asked }
}

test('a large model comes coarse, and finer where one looks closely; what was done to its parts stays', async () => {
  const { view, asked } = await open(async (name) => hall.tiles[name])
  const { sceneView } = view
  const facesOf = (id: string) => sceneView.meshDataMap.get(id)?.faceColorIndex.flat().length
  const [bolt] = hall.content.structure.subShapes?.[3].subShapes ?? []
  expect(asked).toHaveLength(9)
  expect(asked.filter(isFine)).toEqual([])
  expect([...sceneView.meshDataMap.values()].every(({ mergedMeshes }) => mergedMeshes.length === 1)).toBe(true)
  expect(sceneView.box.getSize(new Vector3()).x).toBeCloseTo(7 * 6000 + 300, 0)

  const coarse = facesOf(bolt.id) ?? 0
  // Hidden before the finer form comes, so that the swap has to keep it hidden.
  sceneView.setBatchedMeshVisible(bolt.id, false)
  sceneView.fit(sceneView.boxOf(bolt.id))
  sceneView.render()
  await expect.poll(() => asked.filter(isFine)).toContain('hall-1-bay0')
  // An arrived tile only sets isRender; the next frame's update puts its parts on the screen.
  await expect.poll(() => sceneView.isRender).toBe(true)
  sceneView.render()
  expect(facesOf(bolt.id)).toBeGreaterThan(coarse)
  expect(sceneView.meshDataMap.get(bolt.id)?.visible).toBe(false)

  sceneView.showAll()
  sceneView.render()
  expect(facesOf(bolt.id)).toBe(coarse)
  // Loaded tiles are kept, so going back to the coarse form asks for nothing twice.
  expect(asked.length).toBe(new Set(asked).size)
})

const isFine = (name: string) => name.startsWith('hall-1')

test('a tile that can not be had leaves the rest on the screen', async () => {
  const { view } = await open(async (name) => {
    if (name === 'hall-2-bay3') throw new Error('gone')
    return hall.tiles[name]
  })
  const shown = [...view.sceneView.meshDataMap.values()].filter(({ mergedMeshes }) => mergedMeshes.length)
  expect(shown.length).toBeGreaterThan(300)
  // A failed fetch still leaves the underway map, so load() comes to its end.
  expect(view.viewerStore.loading).toBe(false)
})

test('names tell how fine a tile is; boxes are shared by their numbers', () => {
  expect([['a-2-b'], ['a-1-b'], ['ab']].map(isHighPrecision)).toEqual([false, true, true])
  const box = (x: number) => ({ min: { x: 0, y: 0, z: 0 }, max: { x, y: 1, z: 1 } })
  const root = { boundingVolume: box(9), children: [{ boundingVolumeIndex: 1 }, { boundingVolumeIndex: 0 }, {}] }
  // Index 1 gives box(7); index 0 never reads box(5) but inherits 9 from the root, as does the
  // child without an index.
  const { children } = preprocessNode(root, { root, boundingVolumeData: [box(5), box(7)] })
  expect(children.map((child) => child.box.max.x)).toEqual([7, 9, 9])
})
