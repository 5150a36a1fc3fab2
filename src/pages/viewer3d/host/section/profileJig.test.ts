/*
 * Opens models in a test view, cuts them with the section tool and checks the clipping plane, the
 * typed values and the faces of the cut. The tests open the panel through openCut, change the jig
 * by updateAttr or a made-up pointer event, and read sceneView.clippingPlanes, where a point at a
 * positive distance stays in sight. The faces of the cut arrive separately and asynchronously, so
 * whoever wants profileMeshData awaits view.loadProfile first.
 */
import { MathUtils, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import section from '#viewer3d/tools/section/feature.ts'
import type { ProfileJig } from '#viewer3d/tools/section/profileJig.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'
import type { ModelContent } from '#viewer3d/viewer/host.ts'
import { withAnswers } from '../answers.ts'

async function openCut(model: string | ModelContent) {
  const view: FileView = await openTestView(model, [section], {
    fileIds: ['1'],
    // The view is named here before it is assigned, so this must not be called until openTestView
    // has resolved; reading the constant earlier would throw.
    getProfile: (file, plane) => withAnswers(view.host, () => view).getProfile!(file, plane),
  })
  view.JigDlgManager.openDlg(JIGID.PROFILE)
  return { view, jig: view.JigManager.getJig(JIGID.PROFILE) as ProfileJig }
}

/**
 * Projecting gives -1 to 1 on both axes, which becomes a place on a canvas of 800 × 600. The
 * middle, 0 and 0, lands at 400 and 300; y is turned over because client coordinates grow
 * downwards.
 */
const eventAt = ({ sceneView }: FileView, x: number, y: number, z: number) => {
  const point = new Vector3(x, y, z).project(sceneView.camera)
  const place = { clientX: (point.x + 1) * 400, clientY: (1 - point.y) * 300 }
  return { ...place, button: 0, buttons: 1 } as PointerEvent
}

test('the cut faces the viewer, can be turned round, typed and measured, and is gone with its panel', async () => {
  const { view, jig } = await openCut('Box')
  const { sceneView } = view
  const isLeft = (x: number, y: number, z: number) =>
    sceneView.clippingPlanes[0].distanceToPoint(new Vector3(x, y, z)) > 0
  // 40 × 30 × 20, seen from the right and the front.
  expect([isLeft(19, 1, 1), isLeft(21, 1, 1)]).toEqual([true, false])
  // Kept to show that turning the cut round and back changes nothing about its place.
  const first = jig.getPosAndAngle()
  jig.updateAttr({ negate: false })
  expect([isLeft(19, 1, 1), isLeft(21, 1, 1)]).toEqual([false, true])
  jig.updateAttr({ negate: true })
  expect(jig.getPosAndAngle()).toEqual(first)

  // With the plane at x = 5 the point at 4 stays and the one at 6 goes; a normalOffset of 8 then
  // moves the same plane to x = 8.
  jig.updateAttr({ posAndAngle: { ...first, xOffset: 5 } })
  expect([isLeft(4, 1, 1), isLeft(6, 1, 1)]).toEqual([true, false])
  expect(jig.getAttr().posAndAngle).toEqual({ ...first, xOffset: 5 })
  jig.updateAttr({ normalOffset: 8 })
  expect([isLeft(7, 1, 1), isLeft(9, 1, 1)]).toEqual([true, false])
  // No such place can be drawn.
  jig.updateAttr({ normalOffset: 1e300 })
  // The value before must leave nothing behind: a usable one brings back exactly the place that
  // xOffset 5 gave.
  jig.updateAttr({ normalOffset: 5 })
  expect(jig.getAttr().posAndAngle).toEqual({ ...first, xOffset: 5 })
  await view.loadProfile()
  view.selectJig.selectType = ['plane']
  // The point lies in the cut at x = 5, so the ray meets the new face. That face is 30 × 20, hence
  // an area of 600 and a girth of 2 × (30 + 20) = 100.
  const { intersectObj } = view.selectJig.getIntersect(eventAt(view, 5, 3, 3))
  expect(intersectObj).toMatchObject({
    specificType: 'plane',
    measureData: { totalArea: expect.closeTo(600), outerGirth: expect.closeTo(100) },
  })
  expect(sceneView.findMesh(intersectObj!.occId!)).toBe(intersectObj)

  // What is hidden has no cut.
  const [part] = sceneView.meshDataMap.keys()
  sceneView.setBatchedMeshVisible(part, false)
  expect(jig.profileMeshData).toBeUndefined()
  sceneView.setBatchedMeshVisible(part, true)

  view.JigDlgManager.closeDlg(JIGID.PROFILE)
  expect([sceneView.clippingPlanes, sceneView.movePartMesh]).toEqual([[], undefined])
  // Closing took away the planes but not the typed place, which has to be there again.
  view.JigDlgManager.openDlg(JIGID.PROFILE)
  expect(jig.getAttr().posAndAngle).toEqual({ ...first, xOffset: 5 })
})

test.each([
  ['yz', 'xAngle', 30],
  ['yz', 'yAngle', 30],
  ['xz', 'xAngle', 30],
  ['xz', 'zAngle', 30],
  ['xy', 'yAngle', 30],
] as const)('%s: %s turns the cut by what was typed, however many keys that took', async (plane, field, angle) => {
  const { view, jig } = await openCut('Box')
  jig.updateAttr({ plane })
  const before = view.sceneView.clippingPlanes[0].normal.clone()
  const start = jig.getPosAndAngle()[field]
  // Each value counts from the start and not from the one before. Were they added up, 3 + 30 + 300
  // + 30 = 363 degrees would leave the plane turned by 3 instead of 30.
  for (const typed of [3, angle, 300, angle]) {
    jig.updateAttr({ posAndAngle: { [field]: start + typed } })
    expect(jig.getPosAndAngle()).toMatchObject({ [field]: start + typed })
  }
  expect(MathUtils.radToDeg(view.sceneView.clippingPlanes[0].normal.angleTo(before))).toBeCloseTo(angle)
})

test('a cut begins at the face that was clicked, and takes in no late answers', async () => {
  const { view, jig } = await openCut('Box')
  jig.updateAttr({ plane: 'select_plane' })
  // In this mode there is no cut until a face has been clicked.
  expect(view.sceneView.clippingPlanes).toEqual([])
  jig._onMouseDown(eventAt(view, 20, 15, 20))
  // The whole body stays, and the face doesn't flicker.
  const [plane] = view.sceneView.clippingPlanes
  // The distance of a point is 20.001 - z, so everything up to a thousandth above the top at z =
  // 20 is kept.
  expect(plane.normal.z).toBe(-1)
  expect(plane.constant).toBeCloseTo(20.001, 6)

  // Not awaited yet: the cut moves while the answer for its old place is on the way, and that
  // answer must be dropped.
  const loading = view.loadProfile()
  jig.updateAttr({ posAndAngle: { ...jig.getPosAndAngle(), zOffset: 8 } })
  await loading
  expect(jig.profileMeshData).toBeUndefined()
  await view.loadProfile()
  // One rectangular face and its four edges.
  expect(jig.profileMeshData?.topoMeshes.size).toBe(5)
})

test('of what stands on the face that was clicked no slices stay', async () => {
  const { view, jig } = await openCut('Fitting')
  jig.updateAttr({ plane: 'select_plane' })
  // The plate is 12 thick. Bolts, whose heads lie on it, go through; the bracket and the ball stand on it.
  jig._onMouseDown(eventAt(view, 0, -45, 12))
  // A hundredth below the face at 12, so the plane passes under what merely stands there and meets
  // only the plate and what goes through it.
  expect(view.sceneView.clippingPlanes[0].constant).toBeCloseTo(11.99, 6)
  await view.loadProfile()
  const areas = [...jig.profileMeshData!.topoMeshes.values()].map(({ measureData }) => measureData?.totalArea ?? 0)
  const shank = 25 * Math.PI
  // Edges have no area and the plate has far more than 1000, which leaves the two shanks of radius
  // 5.
  expect(areas.filter((area) => area && area < 1000)).toEqual([expect.closeTo(shank), expect.closeTo(shank)])
})

test('a file can be cut through any place that is clicked', async () => {
  const { view, jig } = await openCut({
    objData: new Blob(['v 0 0 0\nv 30 0 0\nv 0 20 0\nv 0 0 10\nf 1 3 2\nf 1 2 4\nf 1 4 3\nf 2 3 4\n']),
  })
  jig.updateAttr({ plane: 'xy', canSelectPoint: true })
  // The point is on the slanted face, since 12/30 + 4/20 + 4/10 = 1.
  const event = eventAt(view, 12, 4, 4)
  view.selectJig.onMouseMove(event)
  jig._onMouseDown(event)
  expect(jig.getPosAndAngle()).toMatchObject({ xOffset: 12, yOffset: 4, zOffset: 4 })
})

test('a file that stands far away is cut where its own coordinates say', async () => {
  // Near 4e9 single precision numbers are 256 apart, so a body 30 wide would collapse if its
  // corners were kept that way.
  const [x, y] = [4e9, -37e6]
  const corners = [
    [x, y, 0],
    [x + 30, y, 0],
    [x, y + 20, 0],
    [x, y, 10],
  ]
  const { view, jig } = await openCut({
    objData: new Blob([
      `${corners.map((corner) => `v ${corner.join(' ')}`).join('\n')}\nf 1 3 2\nf 1 2 4\nf 1 4 3\nf 2 3 4\n`,
    ]),
  })
  // The cut starts in the middle of the body, told in the coordinates of the file.
  expect(jig.getPosAndAngle()).toMatchObject({ xOffset: x + 15, yOffset: y + 10, zOffset: 5 })
  jig.updateAttr({ plane: 'yz', posAndAngle: { xOffset: x + 12 } })
  const { min, max } = view.sceneView.box
  expect(Math.abs(view.sceneView.clippingPlanes[0].distanceToPoint(min))).toBeCloseTo(12)
  jig.updateAttr({ normalOffset: jig.getAttr().normalOffset + 3 })
  // The far side was 30 - 12 = 18 away, and a step of 3 towards it leaves 15.
  expect(Math.abs(view.sceneView.clippingPlanes[0].distanceToPoint(max))).toBeCloseTo(15)
})
