/*
 * Runs the exploded view on a loaded model, through its panel and through the jig itself. The
 * first test compares the centers of the parts with those noted before the panel opened, so these
 * have to be taken first. The second watches the camera's zoom while parts move out and back.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { JIGID } from '../../model/ids.ts'
import information from '../information/feature.ts'
import type { InfoJig } from '../information/infoJig.ts'
import type { ExplodedViewJig } from './explodedViewJig.ts'
import explosion from './feature.ts'

test('parts move away in proportion, alone or with their assembly, and go together exactly', async () => {
  const view = await openTestView('Fitting', [explosion, information])
  const { sceneView } = view
  const ids = [...sceneView.meshDataMap.keys()]
  const middle = (id: string) => sceneView.boxOf(id).getCenter(new Vector3())
  const loaded = ids.map(middle)
  const center = sceneView.box.getCenter(new Vector3())
  const moved = () => ids.map((id, i) => middle(id).sub(loaded[i]))
  view.JigDlgManager.openDlg(JIGID.EXPLODEDVIEW)
  const jig = view.JigManager.getJig(JIGID.EXPLODEDVIEW) as ExplodedViewJig

  // Whatever came between, and though somebody dragged a part.
  for (const intensity of [10, 3, 7]) jig.updateAttr({ intensity })
  sceneView.setBatchedObjectOffset(ids[0], new Vector3(50, 0, 0))
  jig.updateAttr({ intensity: 4 })
  // The factor is the jig's share of 0.3 times the intensity of 4. Neither the earlier intensities
  // nor the drag of the first part may leave a trace in it.
  moved().forEach((way, i) => {
    expect(way.distanceTo(loaded[i].clone().sub(center).multiplyScalar(1.2))).toBeLessThan(1e-4)
  })

  // The two bolts stay together, and move along one axis.
  const [, , bolts] = view.structureStore.getStructureTreeData[0].subShapes
  const boltWays = () => bolts.subShapes.map(({ occId }) => moved()[ids.indexOf(occId)].toArray().map(Math.round))
  jig.updateAttr({ mode: 1, dir: 3, intensity: 10 })
  const [first, second] = boltWays()
  expect(first).toEqual(second)
  expect(first.slice(0, 2)).toEqual([0, 0])
  expect(first[2]).not.toBe(0)
  // At level 2 each bolt is an item of its own. Mode 1 and intensity 10 still hold, so 186 is 0.3
  // * 10 * 62: the bolts' centers lie about 62 to either side of the middle.
  jig.updateAttr({ level: 2, dir: 1 })
  expect(boltWays()).toEqual([
    [-186, 0, 0],
    [186, 0, 0],
  ])

  // What is told of the model is told of it as a whole.
  const { getBox } = view.JigManager.createJig<InfoJig>(JIGID.INFO).getAttr()
  // The bolts are still 186 away from their places here, yet the size told is that of the model
  // put together.
  expect(getBox().getSize(new Vector3()).x).toBeCloseTo(160, 3)

  view.JigDlgManager.closeDlg(JIGID.EXPLODEDVIEW)
  // Exactly 0 can be asked for, since closing takes the offsets away instead of moving parts back
  // by a reckoned amount.
  expect(moved().every((way) => way.length() === 0)).toBe(true)
})

test('parts that are pulled apart stay in the picture, and the user has his view back; one that he has chosen stays', async () => {
  const view = await openTestView('Fitting', [explosion])
  const { sceneView } = view
  const { camera } = sceneView
  const reach = () =>
    Math.max(
      ...sceneView.shownBoxes.flatMap(({ min, max }) =>
        [min, max].flatMap((corner) => {
          // Projected coordinates run from -1 to 1 across the picture, so a reach below 1 means
          // that no corner is cut off.
          const { x, y } = corner.clone().project(camera)
          return [Math.abs(x), Math.abs(y)]
        }),
      ),
    )
  const first = camera.zoom
  view.JigDlgManager.openDlg(JIGID.EXPLODEDVIEW)
  const pull = (intensity: number) => view.JigDlgManager.updateDlg(JIGID.EXPLODEDVIEW, { intensity })
  pull(10)
  expect(reach()).toBeLessThan(1)
  expect(camera.zoom).toBeLessThan(first)
  pull(0)
  expect(camera.zoom).toBeCloseTo(first, 9)

  // This zoom comes from outside the tool, so the next pull must leave it exactly as it is, even
  // if parts go out of the picture.
  sceneView.moveTo({ zoom: 5 * first })
  pull(10)
  expect(camera.zoom).toBe(5 * first)
})
