/*
 * Checks measuring on a model whose sizes are known by hand, so that expected numbers can be
 * worked out from its geometry. The first group feeds faces and edges straight into the measuring
 * functions; later tests go through the jig, as the panel does, and read the windows from the
 * store. A fresh view is opened before each test, so that results, units and moved parts don't
 * leak into the next one. Windows follow moved or hidden parts when a frame is drawn, which is why
 * some helpers render before they look.
 */
import { type BufferAttribute, Quaternion, Vector3 } from 'three'
import { beforeEach, describe, expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { JIGID, type MEASUREFUNCID } from '../../model/ids.ts'
import type { ModelObject } from '../../model/meshData.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { worldToCss } from '../../viewer/camera/screenSpace.ts'
import { createSpritePoint } from '../../viewer/pointSprite.ts'
import display from '../display/feature.ts'
import explosion from '../explosion/feature.ts'
import projection from '../projection/feature.ts'
import references from '../reference/feature.ts'
import section from '../section/feature.ts'
import measuring from './feature.ts'
import type { MeasureJig } from './measureJig.ts'
import { getSelectTotalInfo, measureFunctions } from './measurements.ts'

let view: FileView
let jig: MeasureJig
beforeEach(async () => {
  view = await openTestView('Fitting', [measuring])
  view.JigDlgManager.openDlg(JIGID.MEASURE)
  jig = view.JigManager.getJig(JIGID.MEASURE) as MeasureJig
})

const partNamed = (name: string) =>
  [...view.structureStore.getTreeNodeMap.values()].find((node) => node.name === name && node.hasTriData)!.occId

/** A face or edge of a part that has a place. */
function find(part: string, kind: string, x: number, y: number, z: number): ModelObject {
  const { sceneView } = view
  const data = sceneView.meshDataMap.get(partNamed(part))!
  const place = new Vector3(x, y, z)
  for (const { id } of [...data.faceColorIndex.flat(), ...data.edgeColorIndex]) {
    const mesh = sceneView.findMesh(id)!
    const { center, loc, startVertex, endVertex } = mesh.measureData ?? {}
    const middle =
      startVertex &&
      endVertex &&
      !center &&
      new Vector3().lerpVectors(startVertex as Vector3, endVertex as Vector3, 0.5)
    // A straight edge is found by its middle, what has a centre by that, the rest by `loc`. The
    // plate's edge from (-68, 50, 12) to (68, 50, 12) is thus asked for as (0, 50, 12).
    const at = middle || center || loc
    if (mesh.specificType === kind && at && place.distanceTo(at as Vector3) < 0.01) return mesh
  }
  throw new Error(`${part} has no such ${kind}`)
}

function measure(func: MEASUREFUNCID, ...objects: ModelObject[]) {
  // A pick left over from an earlier call would pair up with the first object here. The store's
  // array is emptied in place, since the measuring functions share it.
  view.measureStore.pending.length = 0
  const results = objects.map((object) => {
    const { center, loc, startVertex } = object.measureData ?? {}
    const { x, y, z } = center ?? startVertex ?? loc!
    return measureFunctions[func]!.measure(view, { object, point: new Vector3(x, y, z) }, func)
  })
  // Of two picks the last one brings the result. An empty list means that nothing was told.
  return results.at(-1)?.data.map(({ value }) => value) ?? []
}

/** Known by hand: the plate is 160 × 100 × 12 with corners of 12 and holes of 6, the ball has 14 and stands 34 above it. */
describe('what a caliper shows', () => {
  const near = (values: readonly number[], ...expected: number[]) =>
    expect(values).toEqual(expected.map((value) => expect.closeTo(value, 3)))
  const top = () => find('Plate', 'plane', 0, 0, 12)
  const hole = (x: number, y: number) => find('Plate', 'cylindricalSurface', x, y, 6)
  const shank = () => find('Bolt', 'cylindricalSurface', -62, -34, -3)
  const ball = () => find('Ball', 'sphericalSurface', 48, 0, 46)

  test('distances', () => {
    near(measure('distance', top(), find('Plate', 'plane', 0, 0, 0)), 12)
    // The nearest walls come first, then the axes. These are 62 + 62 = 124 apart, and a radius of
    // 6 goes off at both ends, which leaves 112.
    near(measure('distance', hole(-62, 34), hole(62, 34)), 124 - 12, 124)
    // Shank and hole share an axis, so just the gap between their radii is told: 6 - 5 = 1.
    near(measure('distance', hole(-62, -34), shank()), 1)
    // Its neck takes the lowest part of the ball away.
    near(measure('distance', top(), ball()), 34 - Math.sqrt(14 ** 2 - 6 ** 2))
    // The edge runs along y at x 80, and the ball's centre is 32 beside and 34 above it: √(32² +
    // 34²) ≈ 46.69, less 14 gives about 32.69.
    near(measure('distance', find('Plate', 'line', 80, 0, 12), ball()), Math.hypot(32, 34) - 14)
    // Corners are quarters of a cylinder, whose other sides aren't there.
    near(measure('distance', find('Plate', 'cylindricalSurface', 68, 38, 6), find('Plate', 'plane', -80, 0, 6)), 148)
  })

  test('a part that was moved is measured where it stands', () => {
    // The centre goes from x 48 to 148, which is 68 past the edge at 80.
    view.sceneView.setBatchedObjectOffset(partNamed('Ball'), new Vector3(100, 0, 0))
    near(measure('distance', find('Plate', 'line', 80, 0, 12), ball()), Math.hypot(68, 34) - 14)
  })

  test('angles', () => {
    // Sides of the bolt's head lie 8.5 from its axis; (7.361, 4.25) is 8.5 · (cos 30°, sin 30°).
    const side = (x: number, y: number) => find('Bolt', 'plane', -62 + x, -34 + y, 15.5)
    const [right, upper, lower] = [side(7.361, 4.25), side(0, 8.5), side(0, -8.5)]
    // The two sides face 30° and 90°, which differ by 60°, but the angle inside the head is told:
    // 180° - 60° = 120°.
    near(measure('angle', right, upper), 120)
    near(measure('angle', upper, top()), 90)
    near(measure('angle', find('Plate', 'line', 0, 50, 12), find('Plate', 'line', 80, 0, 12)), 90)
    // Opposite sides are parallel and have no angle. The second pick is turned down with a
    // warning, and the first goes on waiting.
    expect(measure('angle', upper, lower)).toEqual([])
    expect(view.viewerStore.getMouseTipInfo.warning).toBe('waning.message1')
    expect(view.measureStore.pending.map(({ object }) => object)).toEqual([upper])
  })

  test('single faces, edges and parts', () => {
    near(measure('length', find('Plate', 'line', 0, 50, 12)), 136)
    // The outline comes first: straight parts of 2 · (136 + 76) = 424 and four quarter circles of
    // 24 · π ≈ 75.4 together. The rims of the four holes are told apart from it, 4 · 12 · π ≈
    // 150.8.
    near(measure('length', top()), 2 * (136 + 76) + 24 * Math.PI, 4 * 12 * Math.PI)
    // Its two circles, without the seam between them.
    near(measure('length', shank()), 2 * 10 * Math.PI)
    // The round corners take (4 - π) · 144 off and the holes 144 · π, together exactly 576, so
    // 15424 is left.
    near(measure('area', top()), 160 * 100 - (4 - Math.PI) * 144 - 4 * 36 * Math.PI)
    near(measure('radius', ball()), 14)
    // A face stands for its whole solid here: 12 · 15424 = 185088.
    near(measure('volume', top()), 12 * (160 * 100 - (4 - Math.PI) * 144 - 4 * 36 * Math.PI))
    near(measure('thread_gauge', shank()), 10, 30)
    near(measure('DIC', hole(62, 34)), 12)
    expect(measure('DIC', shank())).toEqual([])
    near(measure('DEC', shank()), 10)
    // Seen along x or y the hole is 12 wide and 12 high, which makes 144; along its own axis
    // nothing of its wall is seen.
    expect(measure('project_area', hole(62, 34))).toEqual([144, 144, 0].map((value) => expect.closeTo(value, 1)))
    expect(measure('project_area', ball())[2] / (Math.PI * 14 ** 2)).toBeCloseTo(1, 3)
    // This side faces 30° away from x. Its area of about 68.7 shows as 68.7 · cos 30° ≈ 59.5 along
    // x, as 68.7 · sin 30° ≈ 34.35 along y, and not at all along z.
    near(measure('project_area', find('Bolt', 'plane', -62 + 7.361, -34 + 4.25, 15.5)), 59.5, 34.352, 0)
  })
})

test('a result is shown while what it tells about is seen where it was measured', () => {
  const { sceneView, measureStore } = view
  const pick = (object: ModelObject) => jig.measure({ object, point: new Vector3(48, 0, 46) })
  jig.updateAttr({ operationId: 'area' })
  pick(find('Ball', 'sphericalSurface', 48, 0, 46))
  pick(find('Plate', 'plane', 0, 0, 12))
  const shown = () => {
    // The store just notes that something moved or was hidden, and compares places once a frame is
    // drawn.
    sceneView.render()
    return measureStore.shownDialogs.map(({ title }) => title)
  }
  const all = ["dialog['area']", "dialog['area']", 'dialog.total_area']
  expect(shown()).toEqual(all)
  sceneView.setOffsetFromLoaded(partNamed('Ball'), new Vector3(5, 0, 0))
  // The sum counts the ball too, so it goes together with the ball's own window.
  expect(shown()).toEqual(["dialog['area']"])
  sceneView.setOffsetFromLoaded(partNamed('Ball'))
  expect(shown()).toEqual(all)
  sceneView.setBatchedMeshVisible(partNamed('Ball'), false)
  expect(shown()).toEqual(["dialog['area']"])
  sceneView.setBatchedMeshVisible(partNamed('Ball'), true)
  sceneView.setBatchedMeshVisible(partNamed('Bolt'), false)
  expect(shown()).toEqual(all)
  jig.updateAttr({ operationId: 'distance' })
  pick(find('Plate', 'plane', 0, 0, 12))
  sceneView.setBatchedMeshVisible(partNamed('Plate'), false)
  // Hiding the plate also drops the pick that waited on it. The ball's area is all that stays,
  // since the sum had the plate in it.
  expect([measureStore.pending, shown()]).toEqual([[], ["dialog['area']"]])
})

test('several picks of one kind have a sum', () => {
  const pick = (object: ModelObject) => ({ object, point: new Vector3() })
  const [long, short, top] = [
    find('Plate', 'line', 0, 50, 12),
    find('Plate', 'line', 80, 0, 12),
    find('Plate', 'plane', 0, 0, 12),
  ].map(pick)
  expect(getSelectTotalInfo(view, [long, short])).toEqual({ name: 'dialog.total_length', value: 212, unit: 'mm' })
  // The same face given twice counts twice here; leaving repeats out is up to the jig.
  expect(getSelectTotalInfo(view, [top, top])?.value).toBeCloseTo(2 * 15424)
  expect([getSelectTotalInfo(view, [long]), getSelectTotalInfo(view, [long, top])]).toEqual([undefined, undefined])
})

describe('windows of results', () => {
  const click = (object: ModelObject, point = object.measureData!.center ?? object.measureData!.startVertex!) => {
    const { x, y, z } = point
    jig.measure({ object, point: new Vector3(x, y, z) })
  }
  const told = () =>
    view.measureStore.shownDialogs.map(({ title, detailData }) => [
      title,
      ...detailData.map((row) => row.value + row.unit),
    ])
  const choose = (operationId: MEASUREFUNCID) => jig.updateAttr({ operationId })
  const marks = () => view.sceneView.marks.children.length

  test('lengths are added up, in the unit that was chosen', () => {
    choose('length')
    click(find('Plate', 'line', 0, 50, 12))
    expect(told()).toEqual([["dialog['length']", '136.00mm']])
    click(find('Plate', 'line', 80, 0, 12))
    // The same edge again adds neither a window nor anything to the sum.
    click(find('Plate', 'line', 80, 0, 12))
    click(find('Plate', 'line', 0, -50, 12))
    // Windows that are open are told anew from their unrounded values: 136 + 76 + 136 = 348 mm
    // becomes 34.8 cm.
    jig.updateAttr({ unit: 'cm', accuracy: 1 })
    const total = ['dialog.total_length', '34.8cm']
    expect(told()).toEqual([...['13.6cm', '7.6cm', '13.6cm'].map((length) => ["dialog['length']", length]), total])
    jig.updateAttr({ closeDlgId: jig.dialogList[0].id })
    expect(told().at(-1)).toEqual(['dialog.total_length', '21.2cm'])
    jig.updateAttr({ operationId: 'clear' })
    expect([told().length, marks()]).toEqual([0, 0])
  })

  test('a distance has its shares along the axes, also those of a turned system, and looks shorter on a plane', () => {
    choose('distance')
    const corner = (x: number, y: number, z: number) => {
      const point = new Vector3(x, y, z)
      jig.measure({ object: createSpritePoint(view.sceneView, point), point })
    }
    corner(0, 0, 0)
    corner(30, 40, 120)
    const [{ id }] = jig.dialogList
    const before = marks()
    // The first window is the distance itself, the others are its shares.
    const shares = () =>
      told()
        .slice(1)
        .map(([, value]) => value)
    jig.updateAttr({ ChangeDlgPjLineVis: { id, visible: true } })
    expect(shares()).toEqual(['30.00mm', '40.00mm', '120.00mm'])
    const quaternion = new Quaternion().setFromAxisAngle(new Vector3(0, 0, 1), Math.PI / 2)
    jig.updateAttr({ dlgCS: { dlgId: id, name: 'Turned', obj: { position: new Vector3(), quaternion } } })
    // After a quarter turn about z the system's x runs along the old y, so the 40 comes first.
    // Shares are told without a sign.
    expect(shares()).toEqual(['40.00mm', '30.00mm', '120.00mm'])
    jig.updateAttr({ ChangeDlgPjLineVis: { id, visible: false } })
    expect([shares(), marks()]).toEqual([[], before])

    for (const [pjMeshNUm, length] of [
      [1, '50.00mm'],
      [0, '130.00mm'],
    ] as const) {
      // On XY the share along z falls away: √(30² + 40²) = 50. With 0 the real ends count again:
      // √(30² + 40² + 120²) = 130.
      jig.updateAttr({ changeDlgPj: { dlgId: id, pjMeshNUm } })
      expect(told()).toEqual([["dialog['distance']", length]])
    }
  })

  test('coordinates are told in the system of the user', () => {
    const object = { position: new Vector3(100, 0, 0), quaternion: new Quaternion() }
    const systems = new Map([['Mine', { object, isCurrent: true }]])
    // The store looks this holder up whenever it needs the systems, so it can still be put in
    // after the view was opened.
    Object.assign(view, { referenceObjStore: { getReferenceCSMap: systems } })
    // Prepared once more, the jig finds the current system and makes it the default for results to
    // come.
    jig.prepare()
    choose('coordinate')
    const point = new Vector3(30, 40, 12)
    jig.measure({ object: createSpritePoint(view.sceneView, point), point })
    expect(told()).toEqual([["dialog['coordinate']", '-70.00mm', '40.00mm', '12.00mm']])

    // Changed meanwhile, it stands elsewhere.
    const changed = { position: new Vector3(0, 0, 2), quaternion: new Quaternion() }
    // It has to be a new object: the store tells a change by identity, so one altered in place
    // would go unnoticed.
    systems.set('Mine', { object: changed, isCurrent: true })
    view.events.emit('noticeUpdateReferenceCSManageDlg')
    expect(told()).toEqual([["dialog['coordinate']", '30.00mm', '40.00mm', '10.00mm']])

    // Once it is gone, the one in use counts.
    systems.delete('Mine')
    systems.set('WCS', { object: { position: new Vector3(), quaternion: new Quaternion() }, isCurrent: true })
    view.events.emit('noticeUpdateReferenceCSManageDlg')
    expect(told()).toEqual([["dialog['coordinate']", '30.00mm', '40.00mm', '12.00mm']])
  })

  test('a rectangle gives the volume of each part that it takes, and their sum', () => {
    choose('volume')
    jig.selectionBox({ x: 0, y: 0 }, { x: 800, y: 600 })
    const volumes = [...view.sceneView.meshDataMap.keys()].map((id) => view.sceneView.measureDataMap.get(id)!.volume!)
    const shown = jig.dialogList.map(({ detailData }) => detailData[0].originValue)
    expect(shown).toEqual([...volumes, expect.closeTo(volumes.reduce((a, b) => a + b))])
  })

  test('a line leads from the measured place to its window, wherever one looks from', () => {
    const { sceneView, measureStore } = view
    choose('length')
    click(find('Plate', 'line', 80, 0, 12))
    const [{ linkLine, dialogPosition: place }] = measureStore.getMeasureDlg
    const ends = () => {
      sceneView.render()
      const { instanceStart, instanceEnd } = linkLine!.geometry.attributes
      // The line has a bend: it begins at the start of segment 0 and ends at the end of segment 1.
      return [instanceStart, instanceEnd].map((ends, i) =>
        worldToCss(sceneView.controls, new Vector3().fromBufferAttribute(ends as BufferAttribute, i)).toArray(),
      )
    }
    const anchor = () => worldToCss(sceneView.controls, new Vector3(80, -38, 12)).toArray()
    const side = Number.parseFloat(place.x)
    const before = anchor()
    expect(ends()).toEqual([before, [side, expect.any(Number)]])
    sceneView.moveTo({ pos: new Vector3(900, -900, 200), zoom: sceneView.camera.zoom / 2 })
    expect(anchor()).not.toEqual(before)
    // The window keeps its place on the canvas while the model moves, so the line may now reach it
    // at its other side.
    expect(ends()).toEqual([
      anchor(),
      [expect.toSatisfy((x) => x === side || x === side + place.width), expect.any(Number)],
    ])
  })

  test('what waits for a second pick is forgotten with its measurement', () => {
    choose('distance')
    click(find('Plate', 'line', 0, 50, 12))
    choose('angle')
    click(find('Plate', 'line', 0, 50, 12))
    expect(told()).toEqual([])
    view.JigDlgManager.closeDlg(JIGID.MEASURE)
    expect([
      view.measureStore.pending.length,
      view.selectJig.selectSet.size,
      view.viewerStore.getMouseTipInfo.tip,
    ]).toEqual([0, 0, undefined])
  })

  test('one pick tells about itself, and makes room for what two tell together', () => {
    click(find('Plate', 'line', 0, 50, 12))
    expect(told()).toEqual([["dialog['intelligent_measure']", '136.00mm']])
    click(find('Plate', 'line', 80, 0, 12))
    // The nearest ends are (68, 50) and (80, 38), 12 apart in both x and y, so √288 ≈ 16.97. The
    // window of the first pick has been closed.
    expect(told()).toEqual([["dialog['distance']", `${Math.hypot(12, 12).toFixed(2)}mm`, '90.00°']])
  })
})

test.each([
  [JIGID.HIDEFACE, {}],
  [JIGID.OPACITY, {}],
  [JIGID.EXPLODEDVIEW, {}],
  [JIGID.PROFILE, { plane: 'select_plane' }],
  [JIGID.PROJECTION, { projObjType: 'selected' }],
  [JIGID.REFERNECEOBJ, {}],
  [JIGID.REFERNECECS, {}],
])('after measuring in between, %s goes on with what it asked for', async (id, attr) => {
  view = await openTestView('Fitting', [display, explosion, measuring, projection, references, section])
  const { JigDlgManager, selectJig, viewerStore } = view
  const asked = () => [selectJig.selectType, viewerStore.getMouseTipInfo.tip]
  JigDlgManager.openDlg(id)
  JigDlgManager.updateDlg(id, attr)
  const before = asked()
  JigDlgManager.openDlg(JIGID.MEASURE)
  JigDlgManager.updateDlg(JIGID.MEASURE, { operationId: 'radius' })
  const measured = asked()
  // If both asked for the same, the comparisons below would prove nothing.
  expect(measured).not.toEqual(before)
  JigDlgManager.activeDlg(id)
  expect(asked()).toEqual(before)
  JigDlgManager.activeDlg(JIGID.MEASURE)
  expect(asked()).toEqual(measured)
  JigDlgManager.closeDlg(JIGID.MEASURE)
  expect(asked()).toEqual(before)
  JigDlgManager.closeDlg(id)
  expect(asked()).toEqual([['solid'], undefined])
})
