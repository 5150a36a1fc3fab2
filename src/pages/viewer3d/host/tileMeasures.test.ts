/*
 * Opens a sample hall in tiles and checks that its faces get exact measures from the archive,
 * placed where the parts stand.
 */
import { expect, test } from 'vitest'
import { sampleHall } from '#server/sample/solids/hall.ts'
import { emptyViewerApi, modelInfo, openTestView } from '#testing/viewer.ts'
import { tileMeasures } from './tileMeasures.ts'

test('whoever measures a model in tiles gets its exact faces with their measures', async () => {
  const { archives, content, tiles } = sampleHall()
  // Wherever bytes are handed over here, slice copies them first, so that the buffer holds just
  // these bytes even if the array is a window on a larger one.
  const view = await openTestView(content, [], {
    fileInfo: { ...modelInfo, kind: 'tiles', lodUrl: 'tiles', measurementUrl: 'measures' },
    viewerApi: { ...emptyViewerApi, getTile: async (name) => tiles[name].slice().buffer },
    getMeasurementData: async () => tileMeasures(content.structure, archives.measures.slice().buffer),
  })
  const { sceneView } = view
  await view.loadMeasurementData()
  const faces = () => [...sceneView.meshDataMap.values()].flatMap(({ faceColorIndex }) => faceColorIndex.flat())
  // Each try draws a frame and then looks whether the faces present by then have their records.
  await expect
    .poll(() => {
      sceneView.render()
      return faces().every(({ id }) => sceneView.measureDataMap.has(id))
    })
    .toBe(true)
  // A girder along x between the first two columns, 6 m apart and 200 mm wide.
  const [girder] = content.structure.subShapes?.[1].subShapes ?? []
  const lengths = (sceneView.meshDataMap.get(girder.id)?.edgeColorIndex ?? []).map(
    ({ id }) => sceneView.measureDataMap.get(id)?.length ?? 0,
  )
  // The girder runs from column face to column face: 6000 less half a column of 100 at either end,
  // which is also why it begins at x = 100.
  expect(Math.max(...lengths)).toBeCloseTo(5800)
  expect(sceneView.boxOf(girder.id).min.x).toBeCloseTo(100)
})
