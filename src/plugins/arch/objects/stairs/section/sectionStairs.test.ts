/*
 * Tests flights, landings, rails and hatches of a section stair in a fake editor that is new for
 * each test. Tests of a single part use flightOf, whose preview entity is never committed and so
 * has no neighbours. Tests of a whole stair use stair() or railed(), which store their parts in
 * one transaction; linking and following happen on commit, so expectations about other parts are
 * read only after it. The numbers rest on the default flight: ten risers of 150 and nine treads of
 * 270, so it runs 2430 and climbs 1500, with landings 1200 wide and a slab of 120.
 */
import { beforeEach, expect, test } from 'vitest'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import move from '#commands/modify/move/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import feature from './feature.ts'
import type { DbSectionPanel } from './sectionPanel.ts'
import { type FlightProps, StairDirection, StairType } from './sectionProps.ts'
import type { DbSectionStaircase } from './sectionStaircase.ts'
import { StairHatchUtil } from './stairHatch.ts'

const p = (x: number, y: number): Point => ({ x, y })
const { VISIBLE_STAIRS } = StairType
const { LEFT_HIGH_AND_RIGHT_LOW: toLeft } = StairDirection

let editor: FakeEditor
// Undo and the lists of stored entities cover the whole drawing, so nothing may be left over from
// the test before.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, move, clone, erase, feature])
})

type Props = Partial<FlightProps>
/**
 * A seen flight has no landings of its own here; in a stair the cut flights and the panel supply
 * them.
 */
const seen: Props = { stairsType: VISIBLE_STAIRS, hasLeftPlatform: false, hasRightPlatform: false }
const flightOf = (customedProps: Props = {}): DbSectionStaircase =>
  editor.drawing.createPreviewEntity('sectionStaircase', { customedProps: { position: p(0, 0), ...customedProps } })
const linesOf = (entity: DbEntity) =>
  entity
    .explodeModel?.()
    .filter(({ typeName }) => typeName === 'line')
    .map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map((value) => Math.round(value) + 0))

// ----- one part -----

test('posts and armrest come in the order in which commands draw them', () => {
  const rail = { armrestHeight: 900, armrestThickness: 60, railing: 'RAILING' } as const
  // Three risers leave two treads with two posts each. The posts stand at a quarter and three
  // quarters of a tread: 20 - 67.5 = -47.5 and 20 - 202.5 = -182.5. They start at 150 + 20 = 170,
  // on top of the finish.
  const geo = flightOf({ ...rail, stepCount: 3, direction: toLeft, surfaceLayerThickness: 20 }).toSectionStaircaseGeo()
  const posts = geo.getRailingAboutCuttingStair()
  // The first tread runs from 20 to -250, on its finish.
  expect(posts).toHaveLength(4)
  expect(posts.slice(0, 2)).toEqual([
    [p(-47.5, 170), p(-47.5, 1070)],
    [p(-182.5, 170), p(-182.5, 1070)],
  ])
  // The upper edge lies 900 above the tread and the lower one 60 less, at 840. At the far end
  // three risers and the finish make 470.
  expect(geo.getArmrestAboutCuttingStair()).toEqual([
    [p(20, 170 + 840), p(-540, 470 + 840)],
    [p(20, 170 + 900), p(-540, 470 + 900)],
  ])
  // A single riser has no tread, so there is nothing for a post to stand on.
  expect(
    flightOf({ ...rail, stepCount: 1 })
      .toSectionStaircaseGeo()
      .getRailingAboutCuttingStair(),
  ).toEqual([])
})

test('a cut flight is one outline with its landings, and its hatch fills just that', () => {
  // The area inside the edges by the shoelace formula. The absolute value makes it independent of
  // the direction in which the outline runs, which a mirrored flight may reverse.
  const area = (props: Props) => {
    const [edges = []] = StairHatchUtil.getHatchEdges(flightOf(props)) ?? []
    return Math.abs(edges.reduce((sum, { x1, y1, x2, y2 }) => sum + x1 * y2 - x2 * y1, 0)) / 2
  }
  // A landing adds its depth by its thickness, less where the end of the slab lay before.
  const [long, short] = [area({ rightPlatformWidth: 1700 }), area({ rightPlatformWidth: 1200 })]
  // The two flights differ only by 500 of landing, 120 thick, so the part shared with the end of
  // the slab cancels out.
  expect(long - short).toBeCloseTo(500 * 120, 3)
  // Both landings are equally wide by default, so turning the flight round keeps the area.
  expect(area({ direction: toLeft })).toBeCloseTo(short, 3)
  // A beam on either side, 200 wide and 230 below the slab, and less where the steps end at its face.
  expect(area({ stairStringer: true, stringerHeight: 350, stringerWidth: 200 })).toBeGreaterThan(short + 60_000)
  expect(StairHatchUtil.getHatchEdges(flightOf(seen))).toBeUndefined()
})

/**
 * Half of the nine treads of 270, which is where the arrow sits, at half the height of 1500.
 */
const middle = 9 * 135
// Each row gives a grip index, the point it is dragged to and the props that must follow. The
// first step dragged to (300, 160) sets both step sizes, and ten risers make 1600. The left
// landing at 1500 gives a length of 1500 + 2430 + 1200 = 5130. The right landing dragged to 2440
// is only 10 wide and is dropped.
test.each<[string, number, Point, Props]>([
  ['the arrow', 0, p(0, 0), { position: p(2430, 0), direction: toLeft }],
  ['the slab as thin as it may be', 1, p(7 * 27 + 15 * 7, 7 * 15 - 27 * 7), {}],
  ['the foot', 2, p(300, 40), { position: p(300, 40) }],
  ['the first step', 3, p(300, 160), { stepWidth: 300, stepHeight: 160, stairwayHeight: 1600 }],
  ['the left landing', 4, p(-1500, 9), { leftPlatformWidth: 1500, stairwayLength: 5130 }],
  ['the right landing up to the flight', 5, p(2440, 9), { hasRightPlatform: false }],
])('a drag of %s', (_, index, to, changes) => {
  const flight = flightOf()
  expect(flight.getGripPoints()[0]).toMatchObject({ x: middle, y: 750, clickable: true })
  flight.moveGripPointsAt(index, to)
  expect(flight.customedProps).toMatchObject({ ...changes })
})

test('a slab of 35 to 500 can be drawn, and no other', () => {
  const flight = flightOf({ stepWidth: 300, stepHeight: 400 })
  // Steps of 300 by 400 make a 3-4-5 triangle: the slope runs along (0.6, 0.8), so (0.8, -0.6) is
  // square to it and the distance is exact.
  const away = (distance: number) => p(0.8 * distance, -0.6 * distance)
  const thickness = [35, 34.9, 500, 501].map((distance) => {
    const drawn = flight.clone()
    // A fresh clone is dragged each time with the untouched flight as its origin, so a refused
    // value shows as the default 120 and not as the result of the drag before.
    drawn.moveGripPointsAt(1, away(distance), undefined, flight)
    return Math.round(drawn.customedProps.plateThickness * 10) / 10
  })
  expect(thickness).toEqual([35, 120, 500, 120])
})

test('a mirror image beside it and above it stays upright, a slanted one is refused; turned flights come back', () => {
  const flight = flightOf({ ...seen, surfaceLayerThickness: 20, leftPlatformWidth: 900 })
  const { customedProps } = flight
  // Mirrored at y = 2000, the old top at (2430, 1500) becomes the new foot at (2430, 2500), and
  // the flight now climbs to the left. The left landing stays on the left.
  flight.mirror(p(0, 2000), p(7, 2000))
  expect(flight.customedProps).toMatchObject({ position: p(2430, 2500), direction: toLeft, leftPlatformWidth: 900 })
  flight.mirror(p(0, 2000), p(7, 2000))
  // The flight is back at the origin here. An upright axis at x = 100 puts the foot at 200 and
  // swaps the landings, so the 900 moves to the right.
  flight.mirror(p(100, 0), p(100, 5))
  expect(flight.customedProps).toMatchObject({ position: p(200, 0), direction: toLeft, rightPlatformWidth: 900 })
  // An axis at 45 degrees would tilt the steps, so nothing changes.
  flight.mirror(p(100, 0), p(105, 5))
  expect(flight.customedProps).toMatchObject({ position: p(200, 0) })
  flight.mirror(p(100, 0), p(100, 5))
  const box = flight.bbox()
  flight.rotate(Math.PI / 2, p(0, 0))
  // A quarter turn about the origin puts the former right end on top.
  expect(flight.bbox().maxY).toBeCloseTo(box.maxX, 6)
  // Moving a turned flight goes along the axes of the drawing, not its own, so the height stays.
  flight.translate(p(50, 0))
  expect(flight.bbox().maxY).toBeCloseTo(box.maxX, 6)
  flight.rotate(-Math.PI / 2, p(50, 0))
  expect(flight.customedProps.position.x).toBeCloseTo(50, 6)
  expect(flight.attrs.rotate).toBeCloseTo(0, 9)
  // The position differs by the 50 of the move and is blanked on both sides; all other props must
  // be as they were.
  expect({ ...flight.customedProps, position: 0 }).toEqual({ ...customedProps, position: 0 })
})

test('absurd steps neither hang nor are taken', () => {
  // The count is far too large to draw step by step, so a small box shows that it was bounded
  // first.
  expect(flightOf({ stepCount: 1e12, stepWidth: 0 }).bbox().maxX).toBeLessThan(1e7)
  const flight = flightOf()
  // Each value is refused for itself, be it zero, negative or no number, and leaves the props
  // untouched.
  for (const [key, value] of Object.entries({ stepCount: 0, stepHeight: 0, stepWidth: -5, plateThickness: 'x' }))
    flight.setProperty(key, value)
  expect(flight.customedProps).toEqual(flightOf().customedProps)
})

test('a landing draws its edges, and its finish while it belongs to a flight', () => {
  const panelOf = (customedProps: object) => editor.drawing.createPreviewEntity('sectionPanel', { customedProps })
  // The slab of 1200 by 120 as four lines, starting at its upper left corner.
  const edges = [
    [0, 0, 1200, 0],
    [1200, 0, 1200, -120],
    [1200, -120, 0, -120],
    [0, -120, 0, 0],
  ]
  expect(linesOf(panelOf({}))).toEqual(edges)
  const finish = { surfaceLayerThickness: 20, stairConnectType: 'RIGHT_TOP' }
  // The finish lies 20 above the slab and wraps 20 round the left end, down to the underside at
  // -120.
  expect(linesOf(panelOf(finish))).toEqual([...edges, [1200, 0, 1200, 20], [1200, 20, -20, 20], [-20, 20, -20, -120]])
  expect(linesOf(panelOf({ ...finish, hasRelatedSectionStaircase: false }))).toEqual(edges)
})

// ----- a stair -----

/** A cut flight, a seen one above it, a cut one, a seen one, and a landing at the top. */
async function stair() {
  // All parts go into one commit, so that they are linked in one go. The feet alternate between x
  // = 0 and 2430 and rise by 1500, and the panel ends at x = 0, where the last flight arrives.
  const t = new BatchRequestTransaction(editor.drawing)
  const flight = (customedProps: Props) => t.newEntity<DbSectionStaircase>('sectionStaircase', { customedProps })
  const flights = [
    flight({ position: p(0, 0) }),
    flight({ ...seen, position: p(2430, 1500), direction: toLeft }),
    flight({ position: p(0, 3000) }),
    flight({ ...seen, position: p(2430, 4500), direction: toLeft }),
  ]
  const panel = t.newEntity<DbSectionPanel>('sectionPanel', { customedProps: { position: p(-1200, 6000) } })
  await t.commit('test')
  return { flights, panel }
}
const feet = (flights: DbSectionStaircase[]) =>
  flights.map(({ customedProps: { position } }) => [position.x, position.y].map(Math.round))
const joined = [
  [0, 0],
  [2430, 1500],
  [0, 3000],
  [2430, 4500],
]
const stored = <T extends DbEntity>(typeName: string) => editor.drawing.getModelsByTypeName(typeName) as T[]

test('flights and landings that are stored together name each other', async () => {
  const { flights, panel } = await stair()
  const [first, second, third, fourth] = flights.map(({ id }) => id)
  // Only the seen flights hold ids, what lies below first and what lies above second. The cut ones
  // keep an empty list.
  expect(flights.map(({ customedProps }) => customedProps.connectIds)).toEqual([
    [],
    [first, third],
    [],
    [third, panel.id],
  ])
  expect(second).toBeTruthy()
  expect(panel.customedProps).toMatchObject({ connectIds: [fourth], stairConnectType: 'LEFT_TOP' })
  // The last riser ends at the underside of the landing that the third flight brings.
  const [steps] = flights[1].entities()
  expect(steps.getEndPoints().at(-1)).toMatchObject(p(0, 3000 - 120))
})

test('what changes a flight carries the others along, and undo brings them back', async () => {
  const { flights, panel } = await stair()
  const t = new BatchRequestTransaction(editor.drawing)
  // Only this flight is put into the transaction. Ten risers of 160 climb 1600, so all that lies
  // above goes up by 100 and the first flight stays.
  flights[1].setProperty('stepHeight', 160)
  t.updateEntity(flights[1])
  await t.commit('test')
  expect(feet(flights)).toEqual([
    [0, 0],
    [2430, 1500],
    [0, 3100],
    [2430, 4600],
  ])
  expect(panel.customedProps.position).toEqual(p(-1200, 6100))
  await editor.undo()
  expect(feet(flights)).toEqual(joined)
  expect(panel.customedProps.position).toEqual(p(-1200, 6000))
})

test('one flight that is moved takes the whole stair along, each part once', async () => {
  const { flights, panel } = await stair()
  editor.drawing.selectSet.addEntities([flights[2]])
  editor.triggerCmd('move')
  editor.click(0, 0)
  editor.click(500, 100)
  await editor.settled()
  // If a part were moved both by the command and by following, it would end up at twice the
  // offset.
  expect(feet(flights)).toEqual(joined.map(([x, y]) => [x + 500, y + 100]))
  expect(panel.customedProps.position).toEqual(p(-700, 6100))
  await editor.undo()
  expect(feet(flights)).toEqual(joined)
})

test('all flights get other steps in one change and stay joined', async () => {
  const { flights, panel } = await stair()
  const t = new BatchRequestTransaction(editor.drawing)
  // The upper flights come first, so the result can't depend on the order of the updates. Each
  // flight adds 100, which makes 400 at the panel.
  for (const flight of flights.toReversed()) {
    flight.setProperty('stepHeight', 160)
    t.updateEntity(flight)
  }
  await t.commit('test')
  expect(feet(flights)).toEqual([
    [0, 0],
    [2430, 1600],
    [0, 3200],
    [2430, 4800],
  ])
  expect(panel.customedProps.position).toEqual(p(-1200, 6400))
})

test('a landing drawn wider stays with its flight, one that is moved away leaves it and comes back', async () => {
  const { flights, panel } = await stair()
  // Only the panel is put into the transaction, so what happens to the flight has to come from
  // following.
  const change = async (work: () => void) => {
    const t = new BatchRequestTransaction(editor.drawing)
    work()
    t.updateEntity(panel)
    await t.commit('test')
  }
  // The outer edge goes from -1200 to -1500, and the flight takes over the width of 1500.
  await change(() => panel.moveGripPointsAt(1, p(-1500, 6000)))
  expect(flights[3].customedProps).toMatchObject({ leftPlatformWidth: 1500, connectIds: [flights[2].id, panel.id] })
  await change(() => panel.translate(p(0, 500)))
  // A broken link leaves null in its place, so the entry for what lies below keeps its index. Back
  // in the old place, the two are joined again.
  expect(panel.customedProps.connectIds).toEqual([null])
  expect(flights[3].customedProps.connectIds).toEqual([flights[2].id, null])
  await change(() => panel.translate(p(0, -500)))
  expect(panel.customedProps.connectIds).toEqual([flights[3].id])
})

test('copies are linked among themselves and leave their sources alone', async () => {
  const { flights, panel } = await stair()
  const before = [...flights, panel].map(({ customedProps }) => customedProps)
  // The landing comes first and the flights in reverse, so linking can't rely on the order of the
  // selection.
  editor.drawing.selectSet.addEntities([panel, ...flights.toReversed()])
  editor.triggerCmd('clone')
  editor.click(0, 0)
  editor.click(9000, 0)
  editor.key('Escape')
  await editor.settled()
  const copies = stored<DbSectionStaircase>('sectionStaircase').filter((one) => !flights.includes(one))
  expect(copies).toHaveLength(4)
  const names = new Set([...copies, ...stored('sectionPanel').filter((one) => one !== panel)].map(({ id }) => id))
  // Each id in a copy has to name another copy; one that still pointed at a source would be
  // missing from the set.
  for (const { customedProps } of copies) for (const id of customedProps.connectIds) expect(names).toContain(id)
  expect([...flights, panel].map(({ customedProps }) => customedProps)).toEqual(before)
})

test('without its flight a landing is a plain slab until the flight is back, or another one takes it', async () => {
  const { flights, panel } = await stair()
  const gone = new BatchRequestTransaction(editor.drawing)
  // Deleting and undoing first shows that the link survives a round trip.
  gone.destroyEntity(flights[3])
  await gone.commit('test')
  await editor.undo()
  expect(panel.customedProps).toMatchObject({ connectIds: [flights[3].id], hasRelatedSectionStaircase: true })
  const t = new BatchRequestTransaction(editor.drawing)
  // Fetched anew by its id, since the flight has been deleted and restored in between.
  t.destroyEntity(editor.drawing.getObject(flights[3].id) as DbEntity)
  await t.commit('test')
  expect(panel.customedProps).toMatchObject({ connectIds: [], hasRelatedSectionStaircase: false })
  const again = new BatchRequestTransaction(editor.drawing)
  // The new flight has the same foot and direction but another id, so the landing must be found by
  // where it lies.
  const customedProps = { ...seen, position: p(2430, 4500), direction: toLeft }
  const flight = again.newEntity<DbSectionStaircase>('sectionStaircase', { customedProps })
  await again.commit('test')
  expect(panel.customedProps).toMatchObject({ connectIds: [flight.id], hasRelatedSectionStaircase: true })
})

test('a cut flight that brings its own landing takes the place of the one that lay there', async () => {
  const { flights, panel } = await stair()
  const t = new BatchRequestTransaction(editor.drawing)
  // Its left landing covers x from -1200 to 0 at a height of 6000, just where the panel lies.
  const next = t.newEntity<DbSectionStaircase>('sectionStaircase', { customedProps: { position: p(0, 6000) } })
  await t.commit('test')
  expect(flights[3].customedProps.connectIds).toEqual([flights[2].id, next.id])
  expect(panel.isDestroyed()).toBe(true)
})

// ----- rails and hatches -----

const rail: Props = { railing: 'RAILING', armrestHeight: 900, armrestThickness: 60 }

/** One cut flight with its posts, armrest and hatch, as commands draw them, and a line of somebody else. */
async function railed(angle = 0) {
  const t = new BatchRequestTransaction(editor.drawing)
  const flight = t.newEntity<DbSectionStaircase>('sectionStaircase', {
    customedProps: { position: p(0, 0), stepCount: 3, ...rail },
  })
  const geo = flight.toSectionStaircaseGeo()
  // Posts first, then the armrest edges. The expected lists below rely on this order.
  for (const [a, b] of [...geo.extendOriginTailingToArmrest(), ...geo.getArmrestAboutCuttingStair()])
    t.newEntity('line', { x1: a.x, y1: a.y, x2: b.x, y2: b.y })
  const { typeName, ...hatch } = StairHatchUtil.stairRelateHatches(flight, 20) as TemplateRecord
  t.newEntity(typeName, hatch)
  // Runs upright at x = 100 between the posts, so it is close to the rail without being part of
  // it.
  t.newEntity('line', { x1: 100, y1: 150, x2: 100, y2: 900 })
  // Everything is turned about the foot before it is stored, so the parts fit each other when the
  // commit first sees them.
  for (const part of t.createItems.values()) if (part instanceof DbEntity) part.rotate?.(angle, p(0, 0))
  await t.commit('test')
  return flight
}
/**
 * Turns the start points back by the angle, so turned and straight flights share the same expected
 * numbers. Rounding to a tenth absorbs the error of the rotation.
 */
const feetOfLines = (angle = 0) =>
  stored('line').map(({ attrs: { x1, y1 } }) => {
    const { x, y } = rotateVector(p(x1, y1), -angle)
    return [x, y].map((value) => Math.round(value * 10) / 10 + 0)
  })
const hatched = () => stored('hatch').map((hatch) => hatch.bbox().minX)

// Two posts on each of the treads at 150 and 300, and both edges of the armrest over the first nosing.
const posts = [
  [67.5, 150],
  [202.5, 150],
  [337.5, 300],
  [472.5, 300],
]
/**
 * The first tread at 150 plus 840 and plus 900.
 */
const edges = [
  [0, 990],
  [0, 1050],
]
const other = [100, 150]

test('rails and hatches go along with a flight that is moved, and what is drawn beside them stays', async () => {
  const flight = await railed()
  expect(feetOfLines()).toEqual([...posts, ...edges, other])
  editor.drawing.selectSet.addEntities([flight])
  editor.triggerCmd('move')
  editor.click(0, 0)
  editor.click(5000, 0)
  await editor.settled()
  expect(feetOfLines()).toEqual([...[...posts, ...edges].map(([x, y]) => [x + 5000, y]), other])
  // The hatch begins at the outer end of the left landing, 1200 before the foot.
  expect(hatched()).toEqual([5000 - 1200])
  await editor.undo()
  expect(feetOfLines()).toEqual([...posts, ...edges, other])
})

// The second angle is in radians and puts the rails off the axes of the drawing.
test.each([0, 0.5])('rails and hatches fit a flight that gets other steps, along axes at %d', async (angle) => {
  const flight = await railed(angle)
  const change = async (values: object) => {
    const t = new BatchRequestTransaction(editor.drawing)
    for (const [key, value] of Object.entries(values)) flight.setProperty(key, value)
    t.updateEntity(flight)
    await t.commit('test')
  }
  await change({ stepHeight: 160, stepCount: 2 })
  // Two risers leave one tread, so two posts go and the others rise to 160. The armrest edges
  // follow to 160 + 840 and 160 + 900.
  expect(feetOfLines(angle)).toEqual([[67.5, 160], [202.5, 160], [0, 1000], [0, 1060], other])
  await change({ stepCount: 4 })
  // Three treads with two posts each, two armrest edges and the foreign line.
  expect(feetOfLines(angle)).toHaveLength(6 + 2 + 1)
  expect(hatched()).toHaveLength(1)
  // Once the flight lies behind the section nothing is cut, so its hatch is removed.
  await change({ stairsType: VISIBLE_STAIRS })
  expect(hatched()).toEqual([])
})
