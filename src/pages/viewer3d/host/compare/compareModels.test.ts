/*
 * Checks the comparison of two models from the bare matching of parts up to what the opened viewer
 * shows. Small models are built from sample solids, wrapped as hosts, joined by compareHost and
 * opened in a test view with the tools that a test needs. The tests then work the settings through
 * the jigs and read back colours, visibility, boxes and tables. Parts are read in the order in
 * which they were loaded, the first model's before the second's, so positions in the lists matter.
 * The turn between two models is also tested alone, on parts without a view.
 */
import { MathUtils, Matrix4, Quaternion, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { type Body, bore, circle, polygon, push, rectangle, standing, vec } from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { sampleHall } from '#server/sample/solids/hall.ts'
import { sampleModels } from '#server/sample/solids/index.ts'
import { emptyViewerApi, modelInfo, openTestView } from '#testing/viewer.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import compare from '#viewer3d/tools/compare/feature.ts'
import type { DisplaySettingJig } from '#viewer3d/tools/compare/displaySettingJig.ts'
import type { DisplayModeJig } from '#viewer3d/tools/display/displayModeJig.ts'
import display from '#viewer3d/tools/display/feature.ts'
import type { CompareInfoJig } from '#viewer3d/tools/information/compareInfoJig.ts'
import information from '#viewer3d/tools/information/feature.ts'
import type { InfoJig } from '#viewer3d/tools/information/infoJig.ts'
import measuring from '#viewer3d/tools/measuring/feature.ts'
import { canMeasure, measureCoordinateInfo } from '#viewer3d/tools/measuring/measurements.ts'
import { MEASUREFUNCID } from '#viewer3d/model/ids.ts'
import reference from '#viewer3d/tools/reference/feature.ts'
import section from '#viewer3d/tools/section/feature.ts'
import type { ViewerHost } from '#viewer3d/viewer/host.ts'
import { tileMeasures } from '../tileMeasures.ts'
import { compareHost } from './compareHost.ts'
import { compareModels } from './compareModels.ts'
import { partsOf } from './parts.ts'
import { similarTurn } from './similarTurn.ts'

/** A plate with a hole, and a block that may stand elsewhere. */
const model = (holeX: number, blockX = 100) =>
  solidContent(
    solidModel('Plate', [
      { name: 'Plate', body: bore(push(rectangle(0, 0, 80, 50), 10), circle(0, 0, 8), 10, standing(vec(holeX, 25))) },
      { name: 'Block', body: push(rectangle(blockX, 0, blockX + 20, 20), 20) },
    ]),
  )

/**
 * The four counts stand in the order left same, left different, right same, right different.
 */
const count = (content: ReturnType<typeof model>, other: ReturnType<typeof model>) => {
  const { left, right } = compareModels(content, other)
  return [left.same.length, left.diff.length, right.same.length, right.diff.length]
}

test('parts are the same when form and place are', () => {
  // Moving the hole by 0.2 moves the centre of the plate's surface by about 0.0019, while a reach
  // of about 0.0003 is allowed for a plate of this size. So the plate differs and the block stays
  // the same.
  expect(count(model(30), model(30))).toEqual([2, 0, 2, 0])
  // Volume, area, number of triangles and extents are those of the first.
  expect(count(model(30), model(30.2))).toEqual([1, 1, 1, 1])
  expect(count(model(30), model(30, 100.1))).toEqual([1, 1, 1, 1])
})

const hostOf = (name: string, content: ReturnType<typeof model>): ViewerHost => ({
  fileInfo: { ...modelInfo, name },
  viewerApi: emptyViewerApi,
  getContent: async () => content,
})

test('two models are shown side by side with what differs in colours, and told apart in numbers', async () => {
  const host = compareHost(hostOf('Old', model(30)), hostOf('New', model(40)))
  const view = await openTestView({}, [compare, display, information], host)
  const { sceneView, JigManager } = view
  const parts = [...sceneView.meshDataMap.values()]
  const colors = () => parts.map(({ color }) => color?.getHexString().toUpperCase())
  // Old plate, old block, new plate, new block: the plates differ and get a colour for each side,
  // the blocks are the same and share one.
  expect(colors()).toEqual(['D97B29', 'B4BEC9', '2F7FD0', 'B4BEC9'])
  const [oldPlate, oldBlock, newPlate] = parts
  expect(newPlate.box.min.x).toBeGreaterThan(oldBlock.box.max.x)

  const jig = JigManager.getJig<DisplaySettingJig>('displaySetting') as DisplaySettingJig
  jig.updateAttr({ settingMode: 'overlappingDisplay' })
  expect(newPlate.box.min.x).toBeCloseTo(oldPlate.box.min.x)
  // Laid on each other, the blocks that both models share become translucent, so that the
  // differing plates stand out.
  expect(parts.map(({ alpha }) => alpha < 1)).toEqual([false, true, false, true])
  jig.updateAttr({ checkChange: { comparison: 'diff', order: 'l', check: false } })
  expect(parts.map(({ visible }) => visible)).toEqual([false, true, true, true])
  // Ticks the old plate again and shows just what the first model has alone, which leaves one part
  // of four.
  jig.updateAttr({ settingMode: 'difference1_2', checkChange: { comparison: 'diff', order: 'l', check: true } })
  expect(parts.map(({ visible }) => visible)).toEqual([true, false, false, false])

  // Somebody cuts them open.
  jig.updateAttr({ settingMode: 'separateDisplay' })
  // The mode is changed through the other jig, and the comparison has to follow. Its setting is
  // read after a microtask, as it need not have changed at once.
  JigManager.createJig<DisplayModeJig>('display').changeDisplayMode('overlappingDisplay')
  await Promise.resolve()
  expect([jig.dlgAttr.settingMode, newPlate.box.min.x]).toEqual(['overlappingDisplay', oldPlate.box.min.x])
  expect(parts.map(({ alpha }) => alpha < 1)).toEqual([false, true, false, true])

  const info = await JigManager.createJig<CompareInfoJig>('compareInfo').getTableInfo()
  // The first rows are the extents of the first model: 120 from the plate's start to the block's
  // end, 50 across and 20 high. The moved hole changes none of them, hence a similarity of 1.
  expect(info.basicTableInfo.map(({ fileFis, similarity }) => [fileFis, similarity]).slice(0, 3)).toEqual([
    [120, 1],
    [50, 1],
    [20, 1],
  ])
  // The bore has the same diameter, 2 × 8 = 16, and the same length in both models, so it counts
  // as shared although it lies elsewhere.
  expect(info.featureTableInfo).toEqual([{ title: 'D=16.000mm, L=10.000mm', fileFis: 1, fileSnd: 1, similarity: 1 }])
})

test.each([
  { apart: 3000, diff: 1, told: '1003000.00' },
  { apart: 4e6, diff: 0, told: '1000000.00' },
])('files with base points $apart apart lie where one sees both', async ({ apart, diff, told }) => {
  // Writes two parallel triangles, 100 apart, as a text STL that begins at the given x. There is
  // no structure in it, so the place starts without a fixed origin.
  const file = (x: number): ViewerHost => {
    const corners = [0, 100].map((y) => `vertex ${x} ${y} 0\nvertex ${x + 100} ${y} 0\nvertex ${x} ${y} 100`)
    const facets = corners.map((points) => `facet normal 0 1 0\nouter loop\n${points}\nendloop\nendfacet`)
    const stlData = new Blob([['solid part', ...facets, 'endsolid part'].join('\n')])
    return {
      fileInfo: { ...modelInfo, name: `${x}` },
      viewerApi: emptyViewerApi,
      getContent: async () => ({ stlData }),
    }
  }
  const host = compareHost(file(1e6), file(1e6 + apart))
  const view = await openTestView({}, [compare, display, information, measuring, reference], host)
  // At 3000 apart both files keep one common origin and the part differs. At 4000000 apart each
  // gets its own, the parts fall on each other and nothing differs.
  expect(view.host.compare?.sides?.right.diff).toHaveLength(diff)
  const { measureStore, sceneView } = view
  expect(sceneView.box.getSize(new Vector3()).length()).toBeLessThan(10_000)
  // The point is given in the viewer's coordinates. With the common origin at 1000000, the point
  // at 3000 is told as 1003000.00; in the other case the point at 0 is told as 1000000.00.
  const result = measureCoordinateInfo(view, { object: {} as never, point: new Vector3(apart < 1e6 ? apart : 0, 0, 0) })
  measureStore.setDefaultCS(measureStore.systems.find(({ isCurrent }) => isCurrent))
  expect(measureStore.addMeasureDlg({ ...result, model: [] })?.detailData[0].value).toBe(told)
  expect([MEASUREFUNCID.AREA, MEASUREFUNCID.COORDINATESYSTEM].map((id) => canMeasure(view, id))).toEqual([false, true])
})

test('what somebody hides in a comparison stays hidden in other colours, and the tree of parts follows the settings', async () => {
  const host = compareHost(hostOf('Old', model(30)), hostOf('New', model(40)))
  const view = await openTestView({}, [compare, display, section], host)
  const { sceneView, viewerStore, JigManager, events } = view
  const parts = [...sceneView.meshDataMap.values()]
  const jig = JigManager.getJig<DisplaySettingJig>('displaySetting') as DisplaySettingJig
  const visible = () => parts.map(({ visible }) => visible)
  const helper = viewerStore.getVisibleHelper
  // Hides the old block and the new plate by hand, one part of each model.
  helper.hide([parts[1].id, parts[2].id])
  jig.updateAttr({ colorChange: { comparison: 'same', order: 'l', color: '#FF0000' } })
  expect(visible()).toEqual([true, false, false, true])
  const ticks: number[] = []
  // Notes how many parts are hidden at each notice to the tree, which shows whether the count was
  // already up to date when the notice came.
  events.on('noticeUpdateStructureTreeDlg', () => ticks.push(helper.hiddenSolid.length))
  jig.updateAttr({ checkChange: { comparison: 'diff', order: 'r', check: true } })
  // Ticking the right differences had brought the new plate back, leaving one part hidden.
  // Unticking the left ones hides the old plate too, which makes two.
  jig.updateAttr({ checkChange: { comparison: 'diff', order: 'l', check: false } })
  expect(visible()).toEqual([false, false, true, true])
  // Restoring undoes what was hidden by hand, but the old plate stays away because its setting is
  // still unticked.
  helper.restoreVisible()
  expect(visible()).toEqual([false, true, true, true])
  expect([ticks[0], ticks[1], ticks.at(-1)]).toEqual([1, 2, 1])

  // A cut lays the models on each other, and turns them back.
  jig.updateAttr({ settingMode: 'difference1_2', direction: 'autoAdjust' })
  jig.updateAttr({ settingMode: 'separateDisplay', checkChange: { comparison: 'diff', order: 'l', check: true } })
  helper.hide([parts[3].id])
  view.JigDlgManager.openDlg('profile')
  await Promise.resolve()
  // Opening the cut changes the mode, yet the new block that was hidden by hand stays hidden.
  expect([jig.dlgAttr.settingMode, visible()]).toEqual(['overlappingDisplay', [true, true, true, false]])
})

/** The same model, as somebody else has placed it. */
function placed(content: ReturnType<typeof model>, place: Matrix4): ReturnType<typeof model> {
  const { structure } = content
  // Points are a flat list of x, y, z. Each number transforms its whole corner and keeps its own
  // component: index 7 reads the corner that starts at 6 and takes y.
  const moved = ({ points }: { points: ArrayLike<number> }) =>
    Float32Array.from(points, (_, i) =>
      new Vector3()
        .fromArray(points as number[], i - (i % 3))
        .applyMatrix4(place)
        .getComponent(i % 3),
    )
  // Copies each part on the way down, so the content that was passed in keeps its own points.
  // Parts are moved one level below the root, which is enough for these flat models.
  const subShapes = structure.subShapes?.map((part) => ({
    ...part,
    triangulations: part.triangulations?.map((faces) => ({ ...faces, points: moved(faces) })),
  }))
  return { ...content, structure: { ...structure, subShapes } }
}

const aslant = new Quaternion().setFromAxisAngle(new Vector3(1, 2, 3).normalize(), 2)

const bodies = (...all: Body[]) =>
  solidContent(
    solidModel(
      'Bodies',
      all.map((body, i) => ({ name: String(i), body })),
    ),
  )
/**
 * An L-shaped profile with legs 8 thick, one 100 long and the other as long as the given height,
 * pushed 100 deep.
 */
const angle = (height: number) =>
  bodies(push(polygon([0, 0], [100, 0], [100, 8], [8, 8], [8, height], [0, height]), 100))
/**
 * The fixed side of 850 lies between the widths 800 and 900, so the longer side changes from one
 * direction to the other. Matching by the longest side would turn the panel by mistake.
 */
const panel = (width: number) => bodies(push(rectangle(0, 0, width, 850), 300))
/** Two bars along x, and two between them. */
const frame = (x: number, y: number) =>
  bodies(
    ...[0, y].map((at) => push(rectangle(0, at, x, at + 40), 40)),
    ...[0, x].map((at) => push(rectangle(at, 40, at + 40, 40 + y), 40)),
  )

test.each([
  ['a block that stands elsewhere', model(30), model(30, -400)],
  ['another plate', model(30), model(60)],
  ['a longer leg', angle(60), angle(75)],
  ['wider than high, no longer higher than wide', panel(800), panel(900)],
  ['one bar of four is as long as one across', frame(800, 900), frame(900, 1000)],
  ['other products', solidContent(sampleModels.TTongue()), solidContent(sampleModels.StereoscopicBentTongue())],
  ['nothing in common but the way it lies', model(30), placed(model(45, 300), new Matrix4().makeScale(1.2, 1.1, 1))],
])('models that lie alike stay so: %s', (_what, left, right) => {
  const { elements } = similarTurn(partsOf(left), partsOf(right))
  // Adding 0 turns the -0 that Math.round gives for small negative values into 0, because toEqual
  // tells the two apart.
  expect(elements.map((value) => Math.round(value) + 0)).toEqual(new Matrix4().elements)
})

test.each([
  ['a quarter turn', angle(60), angle(75), new Vector3(0, 0, 1), 90],
  ['aslant', model(30), model(33), new Vector3(1, 2, 3), 40],
])('models of another form are turned back when they lie otherwise: %s', (_what, left, right, axis, degrees) => {
  const turn = new Quaternion().setFromAxisAngle(axis.normalize(), MathUtils.degToRad(degrees))
  const place = new Matrix4().makeRotationFromQuaternion(turn)
  const back = new Quaternion().setFromRotationMatrix(similarTurn(partsOf(left), partsOf(placed(right, place))))
  // The found turn after the original one should leave nothing. Two degrees are allowed because
  // the models differ in form, so their directions need not agree exactly.
  expect(MathUtils.radToDeg(back.multiply(turn).angleTo(new Quaternion()))).toBeLessThan(2)
})

test('a model that was turned is turned back; laid on the other by coordinate systems, it is the same', async () => {
  const place = new Matrix4().compose(new Vector3(500, -300, 40), aslant, new Vector3(1, 1, 1))
  const host = compareHost(hostOf('Old', model(30)), hostOf('Moved', placed(model(30), place)))
  const view = await openTestView({}, [compare, display, reference], host)
  const { sceneView, JigManager, referenceObjStore } = view
  expect(host.compare?.sides?.left.same).toEqual([])
  const [plate, , other] = [...sceneView.meshDataMap.keys()]
  // Extents are rounded to whole numbers. They equal 80, 50 and 10 when the plate lies along the
  // axes, and grow otherwise, which tells whether it was turned back.
  const sizeOf = (id: string) => sceneView.boxOf(id).getSize(new Vector3()).toArray().map(Math.round)
  const jig = JigManager.getJig<DisplaySettingJig>('displaySetting') as DisplaySettingJig
  jig.updateAttr({ direction: 'autoAdjust' })
  expect(sizeOf(other)).toEqual([80, 50, 10])
  jig.updateAttr({ direction: 'keepTheOriginal' })
  expect(sizeOf(other)).not.toEqual([80, 50, 10])

  // The second model stands beside the first, and its system with it.
  const { position } = referenceObjStore.loadCompareWCS().compareAxis
  expect(position.x).not.toBe(0)
  // Where the origin of the placed model now stands: the place of its system beside the first
  // model, plus the shift that was built into its points.
  const corner = position.clone().add(new Vector3(500, -300, 40))
  const form = { referenceType: 1, passType: '0', offset: new Vector3(), rotation: new Vector3(), model: 1 } as const
  const point = referenceObjStore.createApplied('Corner', { ...form, originPoints: [corner.clone()] })
  referenceObjStore.objects.show(point)
  let asked = 0
  view.events.on('needRecompare', () => asked++)
  // Gives the second model a system with the very shift and turn it was placed with, so that both
  // models agree when seen from their systems. This asks for a new comparison but doesn't run it,
  // hence the call of compareAgain below.
  referenceObjStore.changeCompared(1, { position: corner, quaternion: aslant })
  expect(asked).toBe(1)
  jig.compareAgain()
  expect(host.compare?.sides?.left.diff).toEqual([])
  jig.updateAttr({ settingMode: 'overlappingDisplay' })
  expect(sceneView.boxOf(other).min.distanceTo(sceneView.boxOf(plate).min)).toBeLessThan(0.001)
  expect(referenceObjStore.loadCompareWCS().compareAxis.position.toArray()).toEqual([0, 0, 0])
  // What was built on a model went along.
  expect(point.object.position.length()).toBeLessThan(0.001)
})

test('two models are cut through their middle, where they lie on each other', async () => {
  const host = compareHost(hostOf('Old', model(30)), hostOf('New', model(40)))
  const { sceneView, JigDlgManager } = await openTestView({}, [compare, display, section], host)
  JigDlgManager.openDlg('profile')
  // Both reach from 0 to 120.
  expect(sceneView.clippingPlanes[0].distanceToPoint(new Vector3(60, 0, 0))).toBeCloseTo(0)
  // Their outermost corners are as far from the middle of the picture.
  const [left, right] = [new Vector3(0, 0, 0), new Vector3(120, 20, 0)].map((corner) =>
    corner.project(sceneView.camera),
  )
  // Projected coordinates have 0 in the middle of the picture, so equal distances to both sides
  // mean opposite signs.
  expect(left.x).toBeCloseTo(-right.x)
})

test('information counts holes, and takes no bend or rounded corner for one', async () => {
  const view = await openTestView('Fitting', [information])
  const { getBasicInfo, partCount, uniqueCount } = view.JigManager.createJig<InfoJig>('info').getAttr()
  const holes = getBasicInfo?.().holesInfo.map(({ aperture, depth, number }) => [aperture, depth, number])
  // Diameter, depth and how many there are: one hole of 16 and four of 12.
  expect(holes).toEqual([
    [16, 8, 1],
    [12, 12, 4],
  ])
  expect([partCount, uniqueCount]).toEqual([6, 5])
})

test('a model in tiles is compared as a whole', async () => {
  const { content, archives } = sampleHall()
  const hall = { ...hostOf('Hall', content), fileInfo: { ...modelInfo, kind: 'tiles' as const, lodUrl: 'tiles' } }
  // The slice makes a copy whose buffer holds exactly these bytes, and each request gets one of
  // its own.
  hall.viewerApi = { ...emptyViewerApi, getBin: async () => archives.measures.slice().buffer }
  const host = compareHost(hall, hall)
  const view = await openTestView({}, [compare, display], host)
  // The hall is compared with itself, so all 400 parts must find their twin.
  expect(view.host.compare?.sides?.left).toMatchObject({ same: { length: 400 }, diff: [] })
  const { boxInfo } = (await host.getCompareListApi?.()) ?? {}
  // As much as is told of the hall itself.
  const measures = Object.values(tileMeasures(content.structure, archives.measures.slice().buffer))
  const volume = measures.reduce((sum, record) => sum + (record.volume ?? 0), 0)
  // With 0 digits the volumes may differ by less than 0.5, which leaves room for rounding in a sum
  // over many parts.
  expect(boxInfo?.leftBox.volume).toBeCloseTo(volume, 0)
})
