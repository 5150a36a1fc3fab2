/*
 * Runs the angular dimension command in a fake editor, by clicks and typed input, and checks what
 * it stores. The `cases` table drives two tests: one compares preview, stored dimension and ties,
 * the other moves, turns or mirrors the tied entities and expects the dimension to follow. Further
 * tests cover resized geometry, blocks, the quadrant choice and refused input. Entities are
 * addressed by their order in the drawing, counted from 1, so the setup has to store them in that
 * order.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import entity from '#database/entities/dimension/angular/feature.ts'
import type { DbPointAngularDimension } from '#database/entities/dimension/angular/angularDimension.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/base/motions.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { AngularDimension, Arc, Circle, Line, PointAngularDimension, PolylinePlus } = ObjectNameEnum

let editor: FakeEditor
// A fresh editor for each test keeps the orders 1 to 5 valid and leaves no dimension behind for
// `made` to find.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, entity, linear, feature])
  editor.drawing.fontStore = tinyFonts()
  // A level and an upright line that meet in (100, 100), an arc about (500, 500) from its right to its top, a circle.
  editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
  editor.store(Line, 2, { x1: 100, y1: 100, x2: 100, y2: 300 })
  const arc = { start: { x: 600, y: 500 }, end: { x: 500, y: 600 }, radius: 100, isLargeArc: false, isSweep: false }
  editor.store(Arc, 3, arc)
  editor.store(Circle, 4, { cx: 800, cy: 200, radius: 50 })
  // The ends are 200 apart, twice the radius, so this is a half circle about (800, 700) with its
  // top in (800, 800), where the polyline case clicks.
  const segment = { type: 'arc', startPoint: { x: 900, y: 700 }, endPoint: { x: 700, y: 700 }, radius: 100 }
  editor.store(PolylinePlus, 5, { dataArray: [{ ...segment, isLargeArc: false, isSweep: false }] })
})

/**
 * Text is typed, a pair is clicked. An empty text answers the first question without picking a
 * curve, which leads to the vertex.
 */
type Act = string | [x: number, y: number]
async function place(acts: Act[]): Promise<void> {
  await editor.triggerCmd('angularDimension')
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}
const isAngle = ({ typeName }: DbEntity) => typeName === AngularDimension || typeName === PointAngularDimension
/**
 * The newest dimension of either kind. It is undefined if there is none, whatever the cast says,
 * and the undo checks rely on that.
 */
const made = () => editor.drawing.entities().findLast(isAngle) as DbPointAngularDimension
/**
 * Rounds to three decimals. Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart:
 * -0.0001 rounds to -0.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)
/**
 * The first grip point is left out; what remains is the place of the arc, followed by the points
 * that are measured.
 */
const pointsOf = (dimension: DbEntity) => dimension.getGripPoints().slice(1).map(at)
const value = () => Math.round(made().toGeoDimension().getMeasurement())

/**
 * Transforms one entity in a transaction of its own, as an edit made after the dimension was
 * placed.
 */
async function change(order: number, tf: MatrixRecord): Promise<void> {
  const entity = editor.drawing.entities()[order - 1]
  const transaction = new BatchRequestTransaction(editor.drawing)
  entity.transformBy(tf)
  transaction.updateEntity(entity)
  await transaction.commit('change')
}

/**
 * `last` decides which side is measured. The same click on the arc gives 90 degrees with the
 * pointer at (600, 600), but 360 - 90 = 270 at (400, 400), across the center (500, 500). At (60,
 * 60) the pointer is likewise outside the right angle at (100, 100), hence 270 there too.
 */
const cases: {
  of: string
  /**
   * What is done before the arc is placed.
   */
  acts: Act[]
  last: [number, number]
  degrees: number
  /**
   * The grip points after the place of the arc: the vertex and two leg points, or both ends of
   * both lines.
   */
  points: number[][]
  /**
   * Orders of the entities that the dimension has to be associated with.
   */
  ties?: number[]
}[] = [
  {
    of: 'two lines',
    acts: [
      [200, 100],
      [100, 200],
    ],
    last: [150, 150],
    degrees: 90,
    points: [
      [100, 100],
      [300, 100],
      [100, 100],
      [100, 300],
    ],
    ties: [1, 2],
  },
  {
    of: 'an arc',
    acts: [[571, 571]],
    last: [600, 600],
    degrees: 90,
    points: [
      [500, 500],
      [600, 500],
      [500, 600],
    ],
    ties: [3],
  },
  {
    of: 'what an arc leaves of its circle',
    acts: [[571, 571]],
    last: [400, 400],
    degrees: 270,
    points: [
      [500, 500],
      [600, 500],
      [500, 600],
    ],
    ties: [3],
  },
  {
    of: 'two places of a circle',
    acts: [
      [850, 200],
      [800, 290],
    ],
    last: [840, 240],
    degrees: 90,
    points: [
      [800, 200],
      [850, 200],
      [800, 250],
    ],
    ties: [4],
  },
  {
    of: 'an arc of a polyline',
    acts: [[800, 800]],
    last: [800, 850],
    degrees: 180,
    points: [
      [800, 700],
      [900, 700],
      [700, 700],
    ],
    ties: [5],
  },
  {
    of: 'a vertex and two points',
    acts: ['', '#100,100', '#300,100', '#100,300'],
    last: [60, 60],
    degrees: 270,
    points: [
      [100, 100],
      [300, 100],
      [100, 300],
    ],
    ties: [1, 2],
  },
]

test.each(cases)('of $of: what was shown is stored, and tied', async ({ acts, last, degrees, points, ties = [] }) => {
  await place(acts)
  // Moving without a click fills the previews, so the shown dimension can be compared with the one
  // stored by the click that follows.
  editor.move(...last)
  const [shown] = [...editor.previews].filter(isAngle)
  expect(pointsOf(shown)).toEqual([last, ...points])
  editor.click(...last)
  expect([pointsOf(made()), value()]).toEqual([[last, ...points], degrees])
  const names = made()
    .getAssociatedEntities()
    .map(({ id }) => id)
  // Both lists are sorted because the order of the associations does not matter here.
  expect(names.sort()).toEqual(ties.map((order) => editor.drawing.entities()[order - 1].id).sort())
  await editor.undo()
  expect(made()).toBeUndefined()
})

/** Whole turns and mirrors keep what is measured; every point goes where the geometry goes. */
const motions = {
  moved: moving({ x: 30, y: -20 }),
  turned: turning(Math.PI / 2, { x: 0, y: 0 }),
  mirrored: mirroring({ x: 0, y: 0 }, { x: 0, y: 1 }),
}
/**
 * Applies the matrix to an expected point by hand. The quarter turn has a = 0, b = 1, c = -1, d =
 * 0, so (300, 100) goes to (-100, 300).
 */
const apply = ({ a, b, c, d, tx, ty }: MatrixRecord, [x, y]: number[]) =>
  at({ x: a * x + c * y + tx, y: b * x + d * y + ty })

// Five cases with three motions and the circle with one make 16 tests.
test.each(
  cases.flatMap((one) =>
    Object.entries(motions)
      // A circle has nothing that shows how it was turned.
      .filter(([how]) => one.of !== 'two places of a circle' || how === 'moved')
      .map(([how, tf]) => ({ ...one, how, tf })),
  ),
)('of $of, follows what is $how', async ({ acts, last, degrees, points, ties = [], tf }) => {
  await place([...acts, last])
  const transaction = new BatchRequestTransaction(editor.drawing)
  // All tied entities change in one transaction, so two lines move together and a single undo
  // brings both back.
  for (const order of ties) {
    const entity = editor.drawing.entities()[order - 1]
    entity.transformBy(tf)
    transaction.updateEntity(entity)
  }
  await transaction.commit('change')
  expect([pointsOf(made()), value()]).toEqual([[last, ...points].map((point) => apply(tf, point)), degrees])
  await editor.undo()
  expect(pointsOf(made())).toEqual([last, ...points])
})

test('takes the new size of a circle, and the new opening of lines', async () => {
  await place(cases[3].acts)
  editor.click(...cases[3].last)
  // Doubling the radius from 50 to 100 about the center (800, 200) moves the leg points to (900,
  // 200) and (800, 300).
  await change(4, scaling({ x: 800, y: 200 }, 2))
  expect(pointsOf(made()).slice(1)).toEqual([
    [800, 200],
    [900, 200],
    [800, 300],
  ])
  await place([
    [200, 100],
    [100, 200],
    [150, 150],
  ])
  // The upright line leans to 45 degrees, halving the right angle. The middle of the new angle is
  // at 22.5 degrees, which is the π/8 expected below.
  await change(2, turning(-Math.PI / 4, { x: 100, y: 100 }))
  expect(value()).toBe(45)
  // It stays in the middle between them.
  const { arcPoint } = made().attrs
  expect(Math.atan2(arcPoint.y - 100, arcPoint.x - 100)).toBeCloseTo(Math.PI / 8)
})

test('a block takes only those points along that are its own', async () => {
  const { drawing } = editor
  const nestedEntities = [
    { typeName: Line, x1: 0, y1: 0, x2: 0, y2: 50 },
    { typeName: Circle, cx: 100, cy: 0, radius: 50 },
  ]
  // Inserted at (400, 300) without scale or turn, the nested line ends in (400, 350) and the
  // nested circle has its center in (500, 300).
  const block = drawing.createExtract({ id: `33:${'0'.repeat(32)}:8`, name: 'post', nestedEntities })
  drawing.extracts.push(block)
  const attrs = { extractId: block.selId, position: { x: 400, y: 300 }, sx: 1, sy: 1, rotate: 0 }
  const order = editor.drawing.entities().length + 1
  editor.store(ObjectNameEnum.BlockReference, order, attrs)
  // The third typed point is the end of the nested line, while the other two belong to lines
  // outside the block. So the block takes along just that one, from (400, 350) to (400, 450).
  await place(['', '#100,100', '#300,100', '#400,350', [250, 150]])
  // Both clicks are on the nested circle, so all points of this dimension go up by 100 with the
  // block, the place of its arc included.
  await place([
    [550, 300],
    [500, 350],
    [540, 340],
  ])
  await change(order, moving({ x: 0, y: 100 }))
  // The two dimensions are told apart by the x of their vertex, 100 or 500.
  const find = (x: number) =>
    drawing.entities().find((one) => isAngle(one) && one.attrs.centerPoint.x === x) as DbEntity
  expect(pointsOf(find(100)).slice(1)).toEqual([
    [100, 100],
    [300, 100],
    [400, 450],
  ])
  expect(pointsOf(find(500))).toEqual([
    [540, 440],
    [500, 400],
    [550, 400],
    [500, 450],
  ])
})

test('a quadrant chosen once keeps the angle while the text stands beside it', async () => {
  // After Q the click at (150, 150) fixes the angle, and the last one at (200, 50) places the text
  // outside it.
  await place([[200, 100], [100, 200], 'q', [150, 150], [200, 50]])
  expect(value()).toBe(90)
  expect(made().attrs).toMatchObject({ extArcOn: true, textPt: { x: 200, y: 50 } })
})

test('parallel lines measure nothing, and the question stays', async () => {
  editor.store(Line, 6, { x1: 100, y1: 400, x2: 300, y2: 400 })
  await place([
    [200, 100],
    [200, 400],
  ])
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  editor.click(100, 200)
  // The pointer is on the vertex, where an arc would have no radius, so nothing is made.
  editor.click(100, 100)
  expect([editor.inputViewController.hint, made()]).toEqual(['tips.draw.impossible', undefined])
  editor.move(400, 100)
  // The pointer at (400, 100) gives the direction: 50 from the vertex (100, 100) towards it is
  // (150, 100).
  editor.type('50')
  // A typed length counts from the vertex.
  expect(at(made().attrs.arcPoint)).toEqual([150, 100])
})
