import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mirroring, scaling } from '#database/entities/base/motions.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import arrow from '../arrow/feature.ts'
import { isDbArrowDimension } from '../arrow/arrowDimension.ts'
import handrail from '../handrail/feature.ts'
import { type DbHandrail, defaultHandrail } from '../handrail/handrail.ts'
import straight from '../straight/feature.ts'
import type { DbDoubleRunStair } from './doubleRunStair.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, straight, arrow, handrail, feature])
  editor.drawing.fontStore = tinyFonts()
})
async function make(customedProps: object = {}, place: object = {}): Promise<DbDoubleRunStair> {
  const t = new BatchRequestTransaction(editor.drawing)
  const stair = t.newEntity<DbDoubleRunStair>('doubleRunStair', { ...place, customedProps })
  await t.commit('test')
  return stair
}
const partsOf = (stair: DbDoubleRunStair) =>
  Object.fromEntries(Object.entries(stair.getChildEntAttrs()).map(([name, records]) => [name, records.length]))

const eleven = { oneRunStepNum: 11, twoRunStepNum: 11, stepSum: 22, handrailContinue: false }
const first = { ...eleven, storeyType: 0 }
test.each<[string, object, number[], string]>([
  ['a first floor cut in the first run', { ...first, numberOfCuttingSteps: 8 }, [0, 1, 1, 1], 'bottom'],
  ['one cut at the last step of that run', { ...first, numberOfCuttingSteps: 11 }, [0, 1, 1, 1], 'bottom'],
  ['a first floor cut in the second run', { ...first, numberOfCuttingSteps: 14 }, [1, 2, 1, 2], 'top'],
  [
    'the same without a landing',
    { ...first, numberOfCuttingSteps: 14, isOrNoStairLanding: false },
    [0, 1, 1, 2],
    'top',
  ],
  ['a middle floor', eleven, [1, 2, 2, 2], 'both'],
  ['a top floor', { ...eleven, storeyType: 2, handrailContinue: true }, [1, 2, 1, 1], 'both'],
])('%s shows its parts', async (_, props, [platform, lineStair, arrowDims, InsideHandrail], cutType) => {
  const stair = await make(props)
  expect(partsOf(stair)).toMatchObject({ platform, lineStair, arrowDims, InsideHandrail, OutsideHandrail: 0 })
  expect(stair.getHandrailCutType()).toBe(cutType)
})

test('runs end at the landing, and nothing is seen of the second one behind the cut', async () => {
  const stair = await make({ ...first, numberOfCuttingSteps: 14, leftPlatformWidth: 1200, upStairDirection: false })
  const [left, right] = stair.entities().filter(({ typeName }) => typeName === 'lineStair')
  expect([left, right].map(({ attrs }) => round(attrs.position))).toEqual([
    [0, -1200 - 2700],
    [1400, -1500 - 2700],
  ])
  // Its step 3 from above, the eighth from below, less what the line is slanted.
  expect(right.bbox().minY).toBeGreaterThan(-4200 + 7.5 * 270 - 400)
  expect([right.bbox().maxY, left.bbox().minY]).toEqual([-1500, -3900])
})

const linesOf = (stair: DbDoubleRunStair, change = (point: Point) => point): string[] =>
  stair
    .deepExplodeModel()
    .filter(({ typeName }) => typeName === 'line')
    .map(({ attrs }) => [p(attrs.x1, attrs.y1), p(attrs.x2, attrs.y2)])
    .map((ends) =>
      ends
        .map((end) => round(change(end)).join())
        .sort()
        .join(' '),
    )
    .sort()

test('a mirrored stair is its mirror image, and twice mirrored the same', async () => {
  const unequal = { oneRunStepNum: 8, twoRunStepNum: 12, leftPlatformWidth: 1300, outerHandrail: true, storeyType: 2 }
  const stair = await make({ ...unequal, handrailContinue: false }, { position: p(700, 300), rotate: 30 })
  const before = stair.attrs
  const axis = [p(0, 0), p(300, 100)] as const
  const expected = linesOf(stair, (point) => transform(point, mirroring(...axis)))
  stair.mirror(...axis)
  expect(linesOf(stair)).toEqual(expected)
  stair.mirror(...axis)
  expect(stair.customedProps).toMatchObject(before.customedProps)
})

test('a scaled stair is as large as its parameters say', async () => {
  const stair = await make({ leftPlatformWidth: 1300, handrailContinue: false }, { position: p(700, 300), rotate: 30 })
  const expected = linesOf(stair, (point) => transform(point, scaling(p(100, 0), 2)))
  stair.scale(p(100, 0), 2)
  expect(linesOf(stair)).toHaveLength(expected.length)
  expect(stair.customedProps).toMatchObject({ stepWidth: 540, ladderRoomWidth: 5200, stairHeight: 6000, stepSum: 20 })
  expect(stair.attrs).toMatchObject({ sx: 1, sy: 1, position: p(1300, 600) })
})

test('what stands at the arrows can be read however the stair is turned', async () => {
  const stair = await make({ upText: '1', downText: '0' }, { rotate: 180 })
  const turns = stair.entities().filter(isDbArrowDimension)
  expect(turns.flatMap((one) => one.getArchTexts().map(({ attrs }) => Math.round(attrs.rotate)))).toEqual([90, 90])
})

test.each<[string, unknown, object]>([
  ['stepSum', 21, { oneRunStepNum: 10, twoRunStepNum: 11, stepHeight: 3000 / 21 }],
  ['stepSum', 0, {}],
  ['stepHeight', 0, {}],
  ['benchWidth', 1400, {}],
  ['benchWidth', 1100, { wellWidth: 400 }],
  ['numberOfCuttingSteps', 20, {}],
  ['platformWidth', 1600, { leftPlatformWidth: 1600, rightPlatformWidth: 1500 + 200 }],
])('the parameter %s becomes %s', async (key, value, changes) => {
  const stair = await make({ rightPlatformWidth: 1700 })
  const before = stair.customedProps
  stair.setProperty(key, value)
  expect(stair.customedProps).toMatchObject({
    ...before,
    ...(Object.keys(changes).length && { [key]: value }),
    ...changes,
  })
})

test.each<[string, number, Point, object]>([
  ['the outer edge of the landing', 2, p(9, 200), { leftPlatformWidth: 1700, rightPlatformWidth: 1700 }],
  ['a corner of the landing', 3, p(9, -1800), { leftPlatformWidth: 1800, platformWidth: 1500 }],
  ['the end of the handrail', 5, p(9, -1250), { angleHandrailExtension: 250 }],
  ['the foot of the handrail', 6, p(9, -1500 - 2430 - 300), { handrailExtendsBetweenFloor: 300 }],
  ['the foot of a run', 7, p(9, -1500 - 11 * 270), { oneRunStepNum: 12, stepSum: 22 }],
  ['the edge of a run', 10, p(1500, 9), { benchWidth: 1100, wellWidth: 400 }],
  ['an end of the cut', 11, p(0, -1500 - 1215), { leftCutRatio: 0 }],
  ['the middle of the cut', 13, p(2000, -1500 - 2.5 * 270), { numberOfCuttingSteps: 13 }],
])('a drag of %s', async (_, index, to, changes) => {
  const stair = await make()
  const grips = stair.getGripPoints()
  expect(grips).toHaveLength(14)
  stair.moveGripPointsAt(index, to)
  expect(stair.customedProps).toMatchObject(
    Object.fromEntries(Object.entries(changes).map(([key, value]) => [key, expect.closeTo(value, 6)])),
  )
  const isCutOrRail = index > 4 && index !== 7 && index !== 10
  if (index !== 11 && !isCutOrRail) expect(round(stair.getGripPoints()[index])[1]).toBe(index === 10 ? -2715 : to.y)
})

test('parts that are taken out lie on the layer of the stair, arrows on their own', async () => {
  const stair = await make()
  const layers = (isArrow: boolean) =>
    new Set(stair.explodeModel().flatMap((part) => (isDbArrowDimension(part) === isArrow ? layerOf(part) : [])))
  const layerOf = (part: DbEntity) => part.layer?.attrs.name
  expect([...layers(false)]).toEqual([layerOf(stair)])
  expect(layers(true).has(layerOf(stair))).toBe(false)
  const arrows = stair.explodeModel().filter(isDbArrowDimension)
  expect(arrows[0].attrs).toMatchObject({ color: 'ByLayer', lineWeight: -1 })
  expect(arrows[0].attrs.layerId).not.toBe(stair.layer?.selId)
})

test('a handrail ends where the first floor breaks it', () => {
  const rail = (customedProps: object, y = 0) =>
    editor.drawing.createNormalEntity<DbHandrail>('handrail', {
      position: p(0, y),
      customedProps: { ...defaultHandrail, ...customedProps },
    })
  const lowest = (entity: DbHandrail) => entity.bbox().minY - entity.attrs.position.y
  const upper = { storeyType: 0, upStairStepNum: 10, numberOfCuttingSteps: 12 }
  const unequal = {
    ...upper,
    upPlatformStairWidth: 1500,
    downPlatformStairWidth: 1200,
    handrailExtendsBetweenFloor: 50,
  }
  expect([lowest(rail(unequal, -1550)), lowest(rail(unequal, -1551))]).toEqual([300, 0])
  expect(
    rail({ handrailWidth: 0 }).buildTemplateEntitiesAttributes({ ...defaultHandrail, handrailWidth: 0 }),
  ).toHaveLength(2)
})
