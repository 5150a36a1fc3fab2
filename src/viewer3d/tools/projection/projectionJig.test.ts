/*
 * Runs the projection tool in a test view whose drawing requests are answered only when the test
 * says so. Each request is kept with its parts and a function that resolves it, so the choice can
 * change, a part can move or the dialog can close while an answer is still due.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { JIGID } from '../../model/ids.ts'
import type { ProjectedView } from '../../viewer/host.ts'
import feature from './feature.ts'
import type { ProjectionJig } from './projectionJig.ts'

/**
 * Coordinates come in pairs, so this is one line from (0, 0) to (10, 0).
 */
const answer: ProjectedView = { visible: [[0, 0, 10, 0]], hidden: [] }

test('drawings are those of the parts that are there now, and late answers for others are dropped', async () => {
  const asked: { solids: readonly number[]; answer(): void }[] = []
  const view = await openTestView('Fitting', [feature], {
    getProjectionApi: (solids) =>
      new Promise((resolve) => {
        asked.push({ solids, answer: () => resolve({ result: JSON.stringify(Array(4).fill(answer)) }) })
      }),
  })
  const { sceneView, JigDlgManager, JigManager } = view
  const [plate, bracket] = [...sceneView.meshDataMap.values()]
  const drawn = () => sceneView.scene.children.some(({ children }) => children.some(({ name }) => name === 'FRONT'))
  // Copied before the dialog opens, so that later moves of the camera cannot change the values
  // compared at the end.
  const { position, zoom } = sceneView.camera.clone()
  JigDlgManager.openDlg(JIGID.PROJECTION)
  const jig = JigManager.getJig<ProjectionJig>(JIGID.PROJECTION) as ProjectionJig
  expect(asked.map(({ solids }) => solids.length)).toEqual([6])
  // A panel that is drawn only now has missed the event.
  expect(jig.getAttr().isWaiting).toBe(true)

  jig.updateAttr({ projObjType: 'selected' })
  jig.addSelProjSolid(plate.id)
  // This answers the request for all six parts after the choice has narrowed to the plate, so
  // nothing may be drawn from it.
  asked[0].answer()
  await Promise.resolve()
  expect([drawn(), asked[1].solids]).toEqual([false, [plate.index]])
  asked[1].answer()
  await expect.poll(drawn).toBe(true)
  expect([bracket.visible, jig.getAttr().isWaiting]).toEqual([false, false])

  sceneView.setBatchedObjectOffset(plate.id, new Vector3(0, 0, 50))
  await expect.poll(() => asked.length).toBe(3)
  // The same part again is given back, and everything is seen.
  jig.addSelProjSolid(plate.id)
  expect([drawn(), bracket.visible]).toEqual([false, true])
  JigDlgManager.closeDlg(JIGID.PROJECTION)
  // The request for the moved plate is still open, and its answer arrives after both the
  // deselection and the closing.
  asked[2].answer()
  await Promise.resolve()
  expect(drawn()).toBe(false)
  // One looks at the model as before.
  expect(sceneView.camera.zoom).toBeCloseTo(zoom)
  expect(sceneView.camera.position.distanceTo(position)).toBeLessThan(1e-6)
})
