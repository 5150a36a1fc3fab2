/*
 * Checks the fittings at three depths. The first tests call the geometry functions with plain
 * points, the next build single entities on a shared drawing and inspect their strokes or sizes,
 * and the rest commit transactions in a `FakeEditor` of their own to see ducts and fittings react
 * to each other. Most layouts put the corner at the origin with mouths 450 away, which is what a
 * duct 400 wide with radius 1 gives at a right angle.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { setNotifier } from '#common/program/notify.ts'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { along } from '#geometry/base/vec.ts'
import { testDrawing } from '#testing/drawing.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { getAirDuctSetting } from '../../settings/ductSetting.ts'
import type { DbAirDuct } from '../ducts/airDuct.ts'
import ducts from '../ducts/feature.ts'
import type { DuctFittingParams } from './ductFitting.ts'
import type { DbAirDuctElbow } from './elbow.ts'
import fittings from './feature.ts'
import type { DbAirDuctFourWay } from './fourWay.ts'
import { AirDuctElbowStyleEnum, _getArcRadius, buildElbowEndPoints } from './geoElbow.ts'
import { CategoryEnum, fourWayReaches } from './geoFourWay.ts'
import { getMinPoint, twoDuctFun } from './geoReducer.ts'
import { AirDuctTeeStyleEnum, getPointsByType, getTeeFromTwoAirDuctALLStyle } from './geoTee.ts'
import type { DbAirDuctTee } from './tee.ts'
import { getThetaSinCos } from '../../../../forPlugins/hvac/trigonometric.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Shared by the tests that only build temporary entities; tests that commit make their own editor,
 * so their changes don't reach this one.
 */
const drawing = testDrawing([core, line, polyline, block, ducts, fittings])
const make = <T>(typeName: string, customedProps: object) =>
  drawing.createTempEntity(typeName, { customedProps }) as unknown as T

test('the mouths of elbows lie beyond their bend', () => {
  const [corner, from, to] = [p(0, 0), p(-1000, 0), p(0, 1000)]
  // At a right angle the tangent length equals width times radius, and the stub adds 50: 400 + 50
  // = 450, and with radius 1.5 it is 600 + 50 = 650.
  expect(buildElbowEndPoints(corner, from, to, 400)).toEqual([p(-450, 0), p(0, 450)].map(close))
  expect(buildElbowEndPoints(corner, from, to, 400, 1.5)).toEqual([p(-650, 0), p(0, 650)].map(close))
  // Back along the first duct there is no bend, straight on it has no length.
  expect(Number.isFinite(buildElbowEndPoints(corner, from, from, 400)[0].x)).toBe(false)
  // The angle between the ways is a half turn here, so the tangent length shrinks to about 0 and
  // just the stub of 50 is left.
  expect(buildElbowEndPoints(corner, from, p(1000, 0), 400)).toEqual([p(-50, 0), p(50, 0)].map(close))
  // Both points are 400 from the corner, and 400 · tan 45° gives the radius back.
  expect(_getArcRadius(p(-400, 0), p(0, 400), corner)).toBeCloseTo(400)
})

test('tees are laid out by their style, alone and on a duct', () => {
  const widths = [400, 300, 200]
  // The order of the widths is that of the points: the two ends of the run, then the branch.
  expect(getPointsByType('normal', p(0, 0), widths)).toEqual({ p1: p(-350, 0), p2: p(300, 0), p3: p(0, 450) })
  expect(getPointsByType('T', p(0, 0), widths)).toEqual({ p1: p(-250, 0), p2: p(250, 0), p3: p(0, 350) })
  // The outlet doesn't end below a branch that is much wider.
  expect(getPointsByType('normal', p(0, 0), [400, 100, 1200])).toEqual({ p1: p(-850, 0), p2: p(650, 0), p3: p(0, 450) })
  const main = { start: p(-1000, 0), end: p(1000, 0), width: 400 }
  // The branch starts on the axis of the main duct and by default leaves it at a right angle.
  const on = (style: string, end = p(0, 900)) =>
    getTeeFromTwoAirDuctALLStyle(main, { start: p(0, 0), end, width: 200 }, style, p(0, 0))
  // The same points as for the T laid out alone above, since the widths that matter are again 400
  // and 200.
  expect(on('T')).toEqual({ p1: close(p(-250, 0)), p2: close(p(250, 0)), p3: close(p(0, 350)) })
  expect(on('miterR')).toEqual({ p1: close(p(-350, 0)), p2: close(p(300, 0)), p3: close(p(0, 300)) })
  // A branch that runs along the main duct makes no tee.
  expect(on('Y', p(900, 0))).toBeUndefined()
})

test('a reducer fills the gap between two ducts, at least 300 long', () => {
  // Plain objects stand for the ducts, so this test needs no drawing.
  const duct = (x1: number, x2: number, width: number, selId: string) => {
    const customedProps = { crossSectionType: 'rect' as const }
    return { start: p(x1, 0), end: p(x2, 0), width, selId, customedProps }
  }
  // The second duct is drawn backwards from 3000, so the ends that face each other are 1000 and
  // 1000 + `gap`. Each row holds the partner, the place of the end and its width, measured between
  // its left and right points.
  const ends = (gap: number) =>
    twoDuctFun([duct(0, 1000, 400, 'a'), duct(3000, 1000 + gap, 200, 'b')]).customedProps.endLines.map(
      ({ leftPoint, rightPoint, partnerID }) => [partnerID, leftPoint.x, Math.abs(leftPoint.y - rightPoint.y)],
    )
  // A gap of 500 is long enough, so the reducer ends exactly where the ducts do.
  expect(ends(500)).toEqual([
    ['a', 1000, 400],
    ['b', 1500, 200],
  ])
  // A gap of 100 is widened evenly about its middle: 1050 - 150 = 900 and 1050 + 150 = 1200.
  expect(ends(100).map(([, x]) => x)).toEqual([900, 1200])
  // The smallest x wins, and between the two points with x = 2 the smaller y decides.
  expect(getMinPoint([p(5, 1), p(2, 7), p(2, 3)])).toEqual(p(2, 3))
})

/** The points where its strokes begin and end: a wall without a gap leaves each of them twice. */
function looseEnds(
  walls: readonly { dataArray?: { startPoint: Point; endPoint: Point }[]; layerId?: string }[],
): number {
  const counts = new Map<string, number>()
  for (const { dataArray = [] } of walls)
    for (const { startPoint, endPoint } of dataArray)
      for (const { x, y } of [startPoint, endPoint]) {
        // Rounded to tenths, so that ends computed in different ways still fall on one key.
        const key = `${Math.round(x * 10) / 10 + 0} ${Math.round(y * 10) / 10 + 0}`
        counts.set(key, (counts.get(key) ?? 0) + 1)
      }
  // Only a count of exactly 1 is loose. Where a seam of a piecewise elbow meets a wall, three
  // strokes share the point, and that is closed too.
  return [...counts.values()].filter((count) => count === 1).length
}

// The second one was stored with the straight pieces of the model.
test.each([4.5, 54])('the bend of an elbow on a sheet is as wide as its duct, %d before its mouths', (reach) => {
  // Both cases must give the same bend. A reach of 4.5 leaves 0.5 beyond the tangent length of 4,
  // which becomes the stub; a reach of 54 leaves 50, the usual stub.
  const endPoints = [p(-reach, 0), p(0, reach)].map((point) => ({ point, width: 4 }))
  const elbow = make<DbAirDuctElbow>('airDuctElbow', { position: p(0, 0), endPoints, midLineLayerId })
  const pieces = elbow
    .buildTemplateEntitiesAttributes(elbow.customedProps)
    .flatMap(({ dataArray }) => dataArray as { type: string; radius?: number }[])
  // Straight pieces are dropped and the radii rounded, so that exact numbers can be compared.
  const radii = pieces.filter(({ type }) => type === 'arc').map(({ radius = 0 }) => Math.round(radius * 1e6) / 1e6)
  // The middle has radius 4, and the walls lie half the width of 4 to either side. Sorting
  // compares as text, which is right for single digits.
  expect(radii.sort()).toEqual([2, 4, 6])
})

/**
 * Ways, widths and reaches belong together by index, and the ends are measured from the origin.
 */
const mouths = (ways: readonly Point[], widths: readonly number[], reaches: readonly number[]) =>
  ways.map((way, i) => ({ point: along(p(0, 0), way, reaches[i]), width: widths[i] }))
/**
 * The order is the one a four-way expects: inlet, opposite end, then the two branches.
 */
const around = [p(-1, 0), p(1, 0), p(0, 1), p(0, -1)]
/**
 * Gives the middle lines a layer of their own, by which the outline test tells them from walls.
 * The test above can read it although it is declared later, because its callback runs after the
 * module has loaded.
 */
const midLineLayerId = 'middle'

test.each<[string, Partial<DuctFittingParams> & { style: string }]>([
  ...[AirDuctElbowStyleEnum.arc, AirDuctElbowStyleEnum.piecewiseFitting].map((style): [string, any] => {
    // A bend of 45° with unequal mouths: the ways are 135° apart, so the reach is 400 / tan 67.5°
    // + 50, about 216, and the widths are 400 and 300.
    const ends = buildElbowEndPoints(p(0, 0), p(-1000, 0), p(700, -700), 400)
    return ['airDuctElbow', { style, endPoints: ends.map((point, i) => ({ point, width: 400 - 100 * i })) }]
  }),
  ...Object.values(AirDuctTeeStyleEnum).map((style): [string, any] => {
    // Relies on the points coming out as p1, p2, p3, so that they line up with the widths.
    const points = Object.values(getPointsByType(style, p(0, 0), [400, 300, 250]))
    return ['airDuctTee', { style, endPoints: points.map((point, i) => ({ point, width: [400, 300, 250][i] })) }]
  }),
  ...Object.values(CategoryEnum).map((style): [string, any] => {
    // Branches of different widths, narrower than the run, so that an outline that fits only equal
    // ducts would show a gap.
    const widths = [400, 400, 300, 200]
    const reaches = fourWayReaches(
      around.map((way, i) => ({ way, width: widths[i] })),
      style,
      1,
    ) as number[]
    return ['airDuctFourWay', { style, endPoints: mouths(around, widths, reaches) }]
  }),
])('the outline of an %s is closed: %j', (typeName, props) => {
  // The type argument serves elbows and four-ways as well, since only members common to the
  // fittings are used.
  const one = make<DbAirDuctTee>(typeName, { position: p(0, 0), midLineLayerId, ...props })
  const content = one.buildTemplateEntitiesAttributes(one.customedProps)
  // Guards the next check, which an empty outline would pass.
  expect(content.length).toBeGreaterThan(6)
  // The middle lines end freely in the mouths and would count as loose, so they are left out.
  expect(looseEnds(content.filter(({ layerId }) => layerId !== midLineLayerId))).toBe(0)
})

test('what brings its layer into the drawing is drawn as wide as the setting has that layer', async () => {
  const editor = new FakeEditor([core, line, polyline, block, ducts, fittings])
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const endPoints = [p(-450, 0), p(0, 450)].map((point) => ({ point, width: 400 }))
  transaction.newEntity('airDuctElbow', { customedProps: { position: p(0, 0), endPoints } })
  // The widths are read only after the commit, since the layer comes into the drawing with the
  // transaction.
  await transaction.commit('test')
  // Looks into the content of the block and takes the width at the first vertex of each stroke.
  const widths = editor.drawing.entities().flatMap((one) =>
    (one as DbCustomBlockEntity)
      .extract()
      .entities()
      .map(({ attrs }) => attrs.dataArray[0].startWidth),
  )
  const [{ lineWeight }] = getAirDuctSetting(editor.drawing).systemLayers[0].layers
  // Comparing sets demands one width for all the strokes, a hundred times the line weight of the
  // setting.
  expect(new Set(widths)).toEqual(new Set([lineWeight * 100]))
})

test('a duct that is raised leaves its fittings until it is back; round ducts get fittings for round ones', async () => {
  const editor = new FakeEditor([core, line, polyline, block, ducts, fittings])
  const laying = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const lay = <T>(typeName: string, customedProps: object) => laying.newEntity(typeName, { customedProps }) as T
  // The ducts end exactly on the mouths of the elbow, and that lets the fitting tie itself to them
  // on commit.
  const from = lay<DbAirDuct>('airDuct', { start: p(-2000, 0), end: p(-450, 0), height: 200 })
  const to = lay<DbAirDuct>('airDuct', { start: p(0, 450), end: p(0, 3000), height: 200 })
  const ends = [p(-450, 0), p(0, 450)].map((point) => ({ point, width: 400, thickness: 200 }))
  const elbow = lay<DbAirDuctElbow>('airDuctElbow', { position: p(0, 0), endPoints: ends })
  await laying.commit('lay')
  // Each call is a transaction of its own, and so a separate step for the undo below.
  const step = async (changes: object, ...changed: DbAirDuct[]) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView, changed)
    for (const duct of changed) {
      duct.write(changes)
      transaction.updateEntity(duct)
    }
    await transaction.commit('change')
  }
  // A function, so that the ends are read anew after each step. An end with an `id` is tied to a
  // duct.
  const tied = () => elbow.customedProps.endPoints.map(({ id }) => Boolean(id))

  // Raised together, the ducts take the elbow along and both ties hold.
  await step({ centerLineElevation: 4 }, from, to)
  expect(tied()).toEqual([true, true])
  // Raised or lowered alone, a duct lets go from both sides: the end of the elbow loses its `id`
  // and the duct its partner.
  await step({ centerLineElevation: 3 }, to)
  expect([tied(), to.partnerId('start')]).toEqual([[true, false], undefined])
  await step({ centerLineElevation: 4 }, to)
  expect(tied()).toEqual([true, true])

  await step({ crossSectionType: 'circle' }, from, to)
  // The section of the ducts passes to the elbow, which changes its style and no longer reports
  // heights.
  expect([elbow.customedProps.style, elbow.getGeoAttrs()]).toEqual(['分段拟合', { widthA: 400, widthB: 400 }])
  const chosen = AirDuctElbowStyleEnum.arcGuide
  // The choice has to be stored before the ducts turn rectangular again, as the style is picked
  // during that step.
  localTexts.setItem('componentSelect', JSON.stringify([{ value: '矩形弯头', category: chosen }]))
  await step({ crossSectionType: 'rect' }, from, to)
  expect(elbow.customedProps.style).toBe(chosen)
  // The first undo takes back the return to `rect`, the second the change to `circle`. The elbow
  // then has its first style again and not the chosen one.
  await editor.commitUndo()
  await editor.commitUndo()
  expect([elbow.customedProps.style, elbow.getGeoAttrs().thicknessB]).toEqual([AirDuctElbowStyleEnum.arc, 200])
})

test('fittings take the usual style of their shape, numbers that were typed, and give their sizes to panels', () => {
  // Gives as many ends as there are objects, each with the fields of its object.
  const ends = (...more: object[]) =>
    [p(-450, 0), p(0, 450), p(450, 0)].slice(0, more.length).map((point, i) => ({ point, ...more[i] }))
  const round = make<DbAirDuctElbow>('airDuctElbow', {
    type: 'circle',
    position: p(0, 0),
    endPoints: ends({ width: 300 }, { width: 300, thickness: 200 }),
  })
  // The thickness of the second end is ignored, because the elbow is round.
  expect([round.customedProps.style, round.getGeoAttrs()]).toEqual(['分段拟合', { widthA: 300, widthB: 300 }])
  // One width is typed as text and one is empty, as a panel may leave them.
  const tee = make<DbAirDuctTee>('airDuctTee', {
    ...{ style: 'T', position: p(0, 0) },
    endPoints: ends({ width: '400', thickness: 250 }, { width: 400 }, { width: '' }),
  })
  // The text `'400'` comes out as a number, and the empty width has no entry at all.
  expect(tee.getGeoAttrs()).toEqual({ widthA: 400, widthB: 400, thickness: 250 })
  // The grips lie 100 beyond the mouths, 450 + 100 = 550, and the one of the corner comes last.
  expect(tee.getCommandGripPoints().map(({ x, y }) => [x, y])).toEqual([
    [-550, 0],
    [0, 550],
    [550, 0],
    [0, 0],
  ])
  // Only the named values change: the text becomes the number 320, while the empty width of the
  // third end stays as it was.
  tee.updateGeoAttrs({ widthB: '320', thicknessC: 160 })
  expect(tee.customedProps.endPoints.map(({ width, thickness }) => [width, thickness])).toEqual([
    [400, 250],
    [320, undefined],
    ['', 160],
  ])
  const cross = make<DbAirDuctFourWay>('airDuctFourWay', {
    position: p(0, 0),
    endPoints: mouths(around, [400, 300, 200, 200], [450, 450, 450, 450]).map((end, i) => ({ ...end, id: `${i}` })),
  })
  cross.reversal()
  // The points are not moved. The first two ends trade places in the list, and width and `id` go
  // with them.
  expect(cross.customedProps.endPoints.map(({ point, width, id }) => [point.x, width, id]).slice(0, 2)).toEqual([
    [450, 300, '1'],
    [-450, 400, '0'],
  ])
})

// Expected angles lie strictly between 0 and π. So sin θ = 0.5 has two, sin θ = -0.5 has none, cos
// θ = 1 has none because it holds only at 0, and the equation without coefficients gives none
// either.
test.each([
  [0, 1, 0.5, [(5 * Math.PI) / 6, Math.PI / 6]],
  [1, 0, 0, [Math.PI / 2]],
  [1, -1, 0.3, [0.5719]],
  [0, -1, 0.5, []],
  [1, 0, 1, []],
  [0, 0, 0, []],
])('%d·cos θ + %d·sin θ = %d', (a, b, c, angles) => {
  expect(getThetaSinCos(a, b, c)).toEqual(angles.map((angle) => expect.closeTo(angle, 3)))
})

/**
 * A declaration rather than a constant, so it can be used by the tests above. It allows for
 * rounding in the third decimal.
 */
function close({ x, y }: Point) {
  return { x: expect.closeTo(x, 3), y: expect.closeTo(y, 3) }
}

test('typed sizes are those of the ducts, which follow; where they have no room the fitting stays and says so', async () => {
  const told: string[] = []
  const editor = new FakeEditor([core, line, polyline, block, ducts, fittings])
  // Replaces the notifier of the whole program, so the messages can be collected; `restore` puts
  // the former one back.
  const restore = setNotifier({ tell: (id) => told.push(id), ask: async () => undefined })
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('step')
  }
  // The upright duct has only 1050 of length, and that limits how far the mouth may move later.
  const ways = { level: [p(-3000, 0), p(-450, 0)], upright: [p(0, 450), p(0, 1500)] }
  let elbow!: DbAirDuctElbow
  await step((t) => {
    for (const [start, end] of Object.values(ways))
      t.newEntity('airDuct', { customedProps: { start, end, height: 200 } })
    const endPoints = [p(-450, 0), p(0, 450)].map((point) => ({ point, width: 400, thickness: 200 }))
    elbow = t.newEntity('airDuctElbow', { customedProps: { position: p(0, 0), endPoints } }) as DbAirDuctElbow
  })
  const type = (values: object) =>
    step((t) => {
      elbow.editEntityByUIParams({ ...values })
      t.updateEntity(elbow)
    })
  // Adding 0 turns a rounded -0 into 0, which `toEqual` would otherwise tell apart.
  const sizes = () =>
    (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]).map(({ start, end, customedProps }) => [
      ...[start.x, end.x, start.y, end.y].map((value) => Math.round(value) + 0),
      ...[customedProps.width, customedProps.height],
    ])
  // The elbow is now 600 at its widest, so both mouths move to 600 + 50 = 650. The far ends of the
  // ducts stay at -3000 and 1500.
  await type({ widthB: 600, thicknessA: 250 })
  // The wider duct decides how far both mouths are from the corner.
  const wide = [
    [-3000, -650, 0, 0, 400, 250],
    [0, 0, 650, 1500, 600, 200],
  ]
  expect([sizes(), elbow.getGeoAttrs()]).toEqual([wide, { widthA: 400, widthB: 600, thicknessA: 250, thicknessB: 200 }])
  // A width of 2000 asks for a reach of 2050, beyond the far end of the upright duct at 1500.
  await type({ widthA: 2000 })
  // Comes before the checks, so that a failed one can't leave the test's notifier in place.
  restore()
  // The refused size leaves no trace in ducts or elbow, and the user is told once.
  expect([sizes(), told]).toEqual([wide, ['hvac.fitting.noRoom']])
  await type({ systemType: '送风' })
  expect(elbow.layer?.name).toBe('DUCT-送风-风管')
})
