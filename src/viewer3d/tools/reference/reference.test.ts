/*
 * Drives the tool for reference objects in a test view of a plate, with clicks computed from model
 * coordinates and messages like those of its panel. The table of cases checks the geometry that
 * picks lead to; the tests after it check failed picks, loading in a second view and a server that
 * refuses. That server is a map in memory whose refusal can be switched in the middle of a test.
 * Saving runs in the background, so tests wait for objects.settled, or for the call itself, before
 * they read the records.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { setNotifier, UserError } from '#common/program/notify.ts'
import type { ReferenceObjData } from '#common/protocol/models.ts'
import { emptyViewerApi, openTestView } from '#testing/viewer.ts'
import { JIGID } from '../../model/ids.ts'
import type { ViewerApi } from '../../viewer/host.ts'
import reference from './feature.ts'
import { REFERENCE, type ReferenceType } from './forms.ts'
import type { ReferenceObjJig } from './referenceObjJig.ts'

type Point = [x: number, y: number, z: number]

/** The plate lies from (0, 0, 0) to (80, 50, 10); its hole has a radius of 8 round (30, 25). */
async function openPlate(viewerApi: ViewerApi = emptyViewerApi) {
  const view = await openTestView('PlateWithHole', [reference], { viewerApi })
  const { objects } = view.referenceObjStore
  // The stored objects must have arrived by the time this function returns: the test with two
  // views reads the map straight afterwards.
  await objects.settled
  view.JigDlgManager.openDlg(JIGID.REFERNECEOBJ)
  const jig = view.JigManager.getJig<ReferenceObjJig>(JIGID.REFERNECEOBJ)!
  const click = (point: Point) => {
    // Projection gives -1 to 1 on both axes with y upwards, while the pointer counts pixels
    // downwards on a canvas of 800 by 600. So (0, 0) becomes (400, 300), and (0.5, 0.5) becomes
    // (600, 150).
    const { x, y } = new Vector3(...point).project(view.sceneView.camera)
    const event = { clientX: 400 * (1 + x), clientY: 300 * (1 - y), button: 0 } as PointerEvent
    // As with a real pointer, the point is hovered over before the button goes down.
    view.selectJig.onMouseMove(event)
    jig._onMouseMove()
    jig._onMouseDown(event)
  }
  return { view, jig, objects, click }
}

const { POINT, AXIS, PLANE } = REFERENCE
const front: Point = [20, 0, 5]
/**
 * Well clear of the hole: about 33.5 from its centre, against a radius of 8.
 */
const top: Point = [60, 40, 10]

// Expected points may be fewer than the object has; only the leading ones are compared. Both
// circle cases use mode 1, and the place of the click decides: (38, 25) is a quarter point and is
// kept, while a click at 45 degrees gives the centre. The plane through three points is expected
// at (40, 25), the middle of the longest side; their mean would have x = 53.33.
test.each<[name: string, type: ReferenceType, mode: string, clicks: Point[], points: Point[]]>([
  ['a corner', POINT, '0', [[80, 0, 10]], [[80, 0, 10]]],
  ['a quarter of a circle', POINT, '1', [[38, 25, 10]], [[38, 25, 10]]],
  ['the middle of a circle', POINT, '1', [[30 + 8 * Math.SQRT1_2, 25 + 8 * Math.SQRT1_2, 10]], [[30, 25, 10]]],
  [
    'edges that would meet',
    POINT,
    '3',
    [
      [40, 0, 10],
      [80, 25, 10],
    ],
    [[80, 0, 10]],
  ],
  [
    'an edge',
    AXIS,
    '0',
    [[40, 0, 10]],
    [
      [0, 0, 10],
      [80, 0, 10],
    ],
  ],
  [
    'two faces',
    AXIS,
    '2',
    [front, top],
    [
      [0, 0, 10],
      [80, 0, 10],
    ],
  ],
  [
    'the axis of a circle',
    AXIS,
    '4',
    [[38, 25, 10]],
    [
      [30, 25, -90],
      [30, 25, 110],
    ],
  ],
  [
    'a face',
    PLANE,
    '0',
    [top],
    [
      [40, 25, 10],
      [130, 25, 10],
      [40, 85, 10],
    ],
  ],
  ['a face through a point', PLANE, '1', [front, [80, 50, 10]], [[40, 50, 5]]],
  [
    'three points',
    PLANE,
    '3',
    [
      [0, 0, 10],
      [80, 0, 10],
      [80, 50, 10],
    ],
    [[40, 25, 10]],
  ],
])('a reference object from %s', async (_name, referenceType, oprationId, clicks, points) => {
  const { jig, objects, click } = await openPlate()
  jig.updateAttr({ referenceType })
  jig.updateAttr({ oprationId, objName: 'One' })
  for (const point of clicks) click(point)
  jig.updateAttr({ apply: true })
  const { originPoints } = objects.map.get('One')!
  // On which side a direction begins doesn't matter.
  const told = originPoints.map((point) => point.toArray().map((value) => Math.round(value * 100) / 100 + 0))
  // By x, then by z: both ends of the circle's axis have x = 30, so z has to put -90 before 110.
  if (referenceType === AXIS) told.sort((a, b) => a[0] - b[0] || a[2] - b[2])
  // The 0 added while rounding turns -0 into 0, which toEqual would count as different.
  expect(told.slice(0, points.length)).toEqual(points)
})

test('picks that lead nowhere build nothing, and begin anew', async () => {
  const { view, jig, click } = await openPlate()
  jig.updateAttr({ oprationId: '3' })
  click([40, 0, 10])
  // This edge lies straight below the first one and runs the same way, so the two never meet.
  click([40, 0, 0])
  expect(jig.getAttr().haveCreated).toBe(false)
  expect(view.viewerStore.getMouseTipInfo.warning).toBe('message.reference_nothing')
  click([40, 0, 10])
  click([80, 25, 10])
  expect(jig.getAttr().haveCreated).toBe(true)
})

/** A server that can be told to refuse. */
function server() {
  const records = new Map<string, ReferenceObjData>()
  const state = { refuses: false, records }
  const answer = async (task: () => unknown) => {
    // Thrown before the task runs, so a refused call leaves the records as they were. The flag is
    // read at each call, which lets a test change it midway.
    if (state.refuses) throw new Error('No connection')
    return { data: { result: task() } } as never
  }
  let count = 0
  const api: ViewerApi = {
    ...emptyViewerApi,
    getReferenceObjData: () => answer(() => [...records].map(([id, record]) => ({ ...record, id }))),
    addReferenceObjData: (record) =>
      answer(() => {
        // The count only grows, so the id of a deleted record is never given out again.
        records.set(String(++count), record)
        return String(count)
      }),
    updateReferenceObjData: (record) =>
      answer(() => {
        // An unknown id is refused with an error of another kind than a lost connection; the last
        // test relies on such a save ending in a new record.
        if (!records.has(record.id!)) throw new UserError('refusal.NOT_FOUND')
        records.set(record.id!, record)
      }),
    delReferenceObjData: (id) => answer(() => records.delete(id)),
  }
  return { state, api }
}

test('an object is moved and turned about its middle, and is the same for whoever opens the model next', async () => {
  const { state, api } = server()
  const first = await openPlate(api)
  first.jig.updateAttr({ referenceType: AXIS })
  first.click([40, 0, 10])
  // The edge runs from (0, 0, 10) to (80, 0, 10), with its middle at (40, 0, 10). Raised by 5 and
  // turned by 90 degrees about that middle, it ends at (40, -40, 15) and (40, 40, 15).
  first.jig.updateAttr({ offset: new Vector3(0, 0, 5), rotate: new Vector3(0, 0, 90), objName: 'Upright' })
  first.jig.updateAttr({ apply: true })
  await first.objects.settled
  // A record with nothing but a name must be passed over without spoiling the load of the others.
  state.records.set('damaged', { name: 'Damaged' } as ReferenceObjData)
  const next = await openPlate(api)
  expect([...next.objects.map.keys()]).toEqual(['Upright'])
  const { object } = next.objects.map.get('Upright')!
  const ends = [0, 1].map((i) =>
    new Vector3().fromBufferAttribute(object.geometry.getAttribute('position'), i).applyMatrix4(object.matrixWorld),
  )
  const [low, high] = ends.sort((a, b) => a.y - b.y)
  expect(low.distanceTo(new Vector3(40, -40, 15))).toBeLessThan(1e-6)
  expect(high.distanceTo(new Vector3(40, 40, 15))).toBeLessThan(1e-6)
})

test('nothing is lost by an edit that is given up, nor by a server that refuses', async () => {
  const told: string[] = []
  const restore = setNotifier({ tell: (id) => told.push(id), ask: async () => undefined })
  try {
    const { state, api } = server()
    const { view, jig, objects, click } = await openPlate(api)
    click([80, 0, 10])
    jig.updateAttr({ objName: 'Corner' })
    jig.updateAttr({ apply: true })
    // Changed before the server has answered: it stays one record.
    jig.updateAttr({ edit: 'Corner' })
    // The applied object is hidden while its changed copy is being edited.
    expect(objects.map.get('Corner')?.object.visible).toBe(false)
    jig.updateAttr({ offset: new Vector3(0, 0, 7), objName: 'Above' })
    jig.updateAttr({ apply: true })
    await objects.settled
    expect([...state.records.values()].map(({ name, disabled }) => [name, disabled])).toEqual([['Above', true]])

    jig.updateAttr({ edit: 'Above' })
    jig.updateAttr({ offset: new Vector3(0, 0, 500) })
    view.JigDlgManager.closeDlg(JIGID.REFERNECEOBJ)
    const above = objects.map.get('Above')!
    // 17 is the picked height of 10 plus the applied 7; the 500 typed before closing has left no
    // trace.
    expect([above.object.visible, above.object.position.z]).toEqual([true, 17])

    state.refuses = true
    await objects.delete(above)
    await objects.setVisible(above, false)
    expect(told).toEqual(['viewer3d.reference.notDeleted', 'viewer3d.reference.unsaved'])
    // A refused deletion keeps the object in the map, and a refused change marks it as unsaved.
    expect([objects.map.get('Above'), above.isUnsaved]).toEqual([above, true])

    // Deleted by a colleague meanwhile.
    state.refuses = false
    state.records.clear()
    await objects.save(above)
    expect([state.records.size, above.isUnsaved]).toEqual([1, false])
    await objects.delete(above)
    expect([state.records.size, objects.map.size]).toEqual([0, 0])
  } finally {
    // The notifier outlives the test, so it is put back even when an expectation fails.
    restore()
  }
})
