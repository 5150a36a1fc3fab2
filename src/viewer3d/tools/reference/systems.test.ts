/*
 * Drives the coordinate system panel against a server kept in memory, with made-up pointer events
 * in place of a mouse. Each test opens a plate, picks points by their world coordinates, sends
 * messages through updateAttr and compares where the axes then stand. Views opened with the same
 * api share its records, which is how reloading and a colleague's refresh are tried out. Saving is
 * asynchronous, so settled is awaited before stored records are relied on.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import type { ReferenceCSData } from '#common/protocol/models.ts'
import { emptyViewerApi, openTestView } from '#testing/viewer.ts'
import { JIGID } from '../../model/ids.ts'
import type { ViewerApi } from '../../viewer/host.ts'
import reference from './feature.ts'
import type { ReferenceCSJig } from './referenceCSJig.ts'
import type { SystemObject } from './systemObject.ts'

type Point = [x: number, y: number, z: number]

/** Keeps coordinate systems as the server does: one that is applied takes this from all others. */
function server() {
  const records: ReferenceCSData[] = []
  // Typed as never, one wrapper fits the return type of each call of the api.
  const answer = async (result: unknown) => ({ data: { result } }) as never
  const put = (record: ReferenceCSData) => {
    const at = records.findIndex(({ id }) => id === record.id)
    // The others are cleared before the record is stored, so it keeps its own mark.
    if (record.applied) for (const other of records) other.applied = false
    if (at < 0) records.push(record)
    else records[at] = record
    return answer(record.id)
  }
  const api: ViewerApi = {
    ...emptyViewerApi,
    // Each reader gets a copy; otherwise put would change applied in systems a view has already
    // loaded.
    getReferenceCSData: () => answer(structuredClone(records)),
    addReferenceCSData: (record) => put({ ...record, id: String(records.length + 1) }),
    updateReferenceCSData: put,
  }
  return { records, api }
}

/** The plate lies from (0, 0, 0) to (80, 50, 10). */
async function openPlate(viewerApi: ViewerApi) {
  const view = await openTestView('PlateWithHole', [reference], { viewerApi })
  const store = view.referenceObjStore
  await store.systems.settled
  // Whatever waits for the answer.
  await new Promise((resolve) => setTimeout(resolve))
  view.JigDlgManager.openDlg(JIGID.REFERNECECS)
  const jig = view.JigManager.getJig<ReferenceCSJig>(JIGID.REFERNECECS)!
  const eventAt = (point: Vector3) => {
    const { x, y } = point.clone().project(view.sceneView.camera)
    // Projected coordinates run from -1 to 1 and y points up, while client y grows downwards: (0,
    // 0) becomes (400, 300), the middle of 800 by 600 pixels.
    return { clientX: 400 * (1 + x), clientY: 300 * (1 - y), button: 0, buttons: 1 } as PointerEvent
  }
  const click = (...point: Point) => {
    const event = eventAt(new Vector3(...point))
    view.selectJig.onMouseMove(event)
    jig._onMouseDown(event)
    jig._onMouseUp()
  }
  /** Pulls a part of the handle; `from` is in pixels from its middle. */
  const pull = (from: Vector3, way: Vector3) => {
    const start = view.sceneView.movePartMesh!.position.clone().addScaledVector(from, 1 / view.sceneView.camera.zoom)
    jig._onMouseDown(eventAt(start))
    // The press event is already built from start, so add may change it in place.
    jig._onMouseMove(eventAt(start.add(way)))
    jig._onMouseUp()
  }
  return { view, jig, store, click, pull }
}

/**
 * Gives the origin, the x axis and the y axis, rounded to thousandths. Adding 0 turns -0 into 0,
 * which toEqual would tell apart: -0.0001 rounds to -0 and comes out as 0.
 */
const axesOf = ({ position, quaternion }: SystemObject) => [
  position.toArray().map((value) => Math.round(value * 1000) / 1000 + 0),
  ...[new Vector3(1, 0, 0), new Vector3(0, 1, 0)].map((axis) =>
    axis
      .applyQuaternion(quaternion)
      .toArray()
      .map((value) => Math.round(value * 1000) / 1000 + 0),
  ),
]

test('a system has its origin and its axes where they were picked, and moves along its own axes', async () => {
  const { records, api } = server()
  const { view, jig, store, click, pull } = await openPlate(api)
  expect([...store.getReferenceCSMap.keys()]).toEqual(['WCS'])
  // WCS is in use, and the store gives no position for a system that belongs to the model.
  expect(store.getCurrentCSPos).toBeUndefined()

  click(80, 0, 10)
  // Along the edge to its far end; then into the front face, of which only what is square to the first one counts.
  click(80, 30, 10)
  // Only two of three picks are there, so applying adds nothing; the next click still counts as
  // the third.
  jig.updateAttr({ apply: true })
  expect(store.getReferenceCSMap.size).toBe(1)
  click(0, 0, 0)
  jig.updateAttr({ offset: new Vector3(10, 0, 0), newName: 'Mine' })
  jig.updateAttr({ apply: true })
  await store.systems.settled
  const { object } = store.getReferenceCSMap.get('Mine')!
  const [place, x, y] = axesOf(object)
  // The offset of 10 runs along the system's own x, the world's y, so (80, 0, 10) becomes (80, 10,
  // 10).
  expect(place).toEqual([80, 10, 10])
  expect(x).toEqual([0, 1, 0])
  // From (80, 0, 10) to (0, 0, 0).
  expect(y.map((value) => Math.round(value * 100) / 100)).toEqual([-0.99, 0, -0.12])
  expect(store.getCurrentCSPos?.distanceTo(object.position)).toBe(0)

  // Pulled along its x axis, which is the world's y: that much is told, and typed again it stays.
  view.JigDlgManager.updateDlg(JIGID.REFERNECECS, { edit: 'Mine' })
  expect(object.visible).toBe(false)
  pull(new Vector3(0, 60, 0), new Vector3(0, 5, 0))
  const { offset } = jig.getAttr()
  // The 10 from before and the 5 just pulled make 15.
  expect(offset.distanceTo(new Vector3(15, 0, 0))).toBeLessThan(1e-6)
  jig.updateAttr({ cancel: true })
  expect([object.visible, axesOf(object)[0]]).toEqual([true, place])

  // The next one to open the model finds it in use, and takes the world's.
  const next = await openPlate(api)
  // The store rebuilds a system from its stored origin, directions and offset, not from the stored
  // matrix, so equal axes show that these were kept in full.
  expect(axesOf(next.store.getReferenceCSMap.get('Mine')!.object)).toEqual([place, x, y])
  expect(next.store.getCurrentCS).toBe('Mine')
  await next.store.use(next.store.getReferenceCSMap.get('WCS')!)
  expect(records.map(({ name, applied }) => [name, applied])).toEqual([
    ['Mine', false],
    ['WCS', true],
  ])
})

test('directions that are one are refused; turned round twice, a system is as before', async () => {
  const { view, jig, click } = await openPlate(server().api)
  click(80, 0, 10)
  click(80, 50, 10)
  // The same point again gives a second direction equal to the first, with nothing left beside it
  // to set another axis.
  click(80, 50, 10)
  expect(jig.getAttr().haveSecond).toBe(false)
  expect(view.viewerStore.getMouseTipInfo.warning).toBe('message.reference_nothing')
  click(0, 0, 10)
  const turn = () => view.sceneView.movePartMesh!.quaternion.clone()
  const before = turn()
  jig.updateAttr({ reverse: 'first' })
  // The second axis stays and the third flips along with the first to remain right-handed, which
  // is half a turn.
  expect(turn().angleTo(before)).toBeCloseTo(Math.PI)
  jig.updateAttr({ reverse: 'first' })
  expect(turn().angleTo(before)).toBeCloseTo(0)
  // Turned by hand it stays where it is, also after it was moved.
  jig.updateAttr({ offset: new Vector3(0, 0, 30) })
  jig.updateAttr({ rotate: new Vector3(0, 0, 90) })
  // Here z points up, so the offset of 30 lifts the origin from 10 to 40. Turning takes that
  // offset into the origin and leaves none.
  expect(view.sceneView.movePartMesh!.position.z).toBeCloseTo(40)
  expect(jig.getAttr().offset.length()).toBe(0)
})

test('the system of the world is put elsewhere, for colleagues as well, and back to the origin of the model', async () => {
  const { records, api } = server()
  const [mine, other] = [await openPlate(api), await openPlate(api)]
  const place = ({ store }: typeof mine) => axesOf(store.getReferenceCSMap.get('WCS')!.object)
  const change = async (attr: object) => {
    mine.view.JigDlgManager.updateDlg(JIGID.REFERNECECS, { edit: 'WCS' })
    mine.jig.updateAttr(attr)
    mine.jig.updateAttr({ apply: true })
    await mine.store.systems.settled
    // Refreshed before the save has settled, the other view could still read the old record.
    await other.store.refresh()
  }
  await change({ offset: new Vector3(80, 50, 10) })
  expect([place(mine), place(other)]).toEqual(
    Array(2).fill([
      [80, 50, 10],
      [1, 0, 0],
      [0, 1, 0],
    ]),
  )
  // "Top" is where it says, for both.
  await change({ rotate: new Vector3(90, 0, 0) })
  for (const { view } of [mine, other])
    expect(
      new Vector3(0, 0, 1).applyQuaternion(view.sceneView.worldTurn).distanceTo(new Vector3(0, -1, 0)),
    ).toBeLessThan(1e-6)
  await change({ reset: true })
  expect([place(mine), place(other)]).toEqual(
    Array(2).fill([
      [0, 0, 0],
      [1, 0, 0],
      [0, 1, 0],
    ]),
  )
  // Three changes leave one record: the first adds it, the later ones replace it under its id.
  expect(records.map(({ name, applied }) => [name, applied])).toEqual([['WCS', true]])
})
