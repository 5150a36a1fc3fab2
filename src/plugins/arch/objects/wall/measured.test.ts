/*
 * Runs the real commands in a fake editor on a small house and checks what its dimensions measure
 * afterwards. `draw` commits walls, `measure`, `level` and `chain` place dimensions by clicks,
 * `pull` and `moveWall` edit the plan, and `measures` reads the lengths from the current
 * attributes. Dimensions are kept as live entities and read again after each edit or undo, while
 * walls are looked up by a point on their axis, since they may have been divided or merged in
 * between. Every command has to settle before anything is read.
 */
import { beforeEach, expect, test } from 'vitest'
import dimensions from '#commands/dimension/feature.ts'
import chains from '#commands/dimension/continue/feature.ts'
import clone from '#commands/modify/clone/feature.ts'
import move from '#commands/modify/move/feature.ts'
import scale from '#commands/modify/scale/feature.ts'
import stretch from '#commands/modify/stretch/feature.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import openings from '../opening/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'

/**
 * Replaced before each test, so the helpers must read it when they are called.
 */
let editor: FakeEditor

type Segment = [x1: number, y1: number, x2: number, y2: number]
/**
 * One call is one commit, whatever the number of segments, and the walls are joined in it.
 */
const draw = (...segments: Segment[]) =>
  commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const [x1, y1, x2, y2] of segments)
      transaction.newEntity('wall', {
        customedProps: { start: { x: x1, y: y1 }, end: { x: x2, y: y2 }, leftWidth: 10, rightWidth: 10 },
      })
  })

/** A house of 600 × 300 with a partition, all walls 20 thick. */
beforeEach(async () => {
  // The commands are registered as features; a test can trigger only what is listed here.
  const commands = [dimensions, chains, clone, move, scale, stretch]
  editor = new FakeEditor([...dimensionFeatures, shared, walls, openings, pillars, ...commands])
  // These are axes. With 10 on either side the outer faces run from 90 to 710 and from 90 to 410,
  // the inner ones from 110 to 690 and from 110 to 390.
  await draw([100, 100, 700, 100], [700, 100, 700, 400], [700, 400, 100, 400], [100, 400, 100, 100])
  // The partition comes in a commit of its own and divides the lower and the upper wall at x =
  // 400. Its faces are at 390 and 410.
  await draw([400, 100, 400, 400])
})

const stored = (type: string) => editor.drawing.entities().filter(({ typeName }) => typeName === type)
/**
 * The first wall whose axis passes through the point. Where axes cross or meet, several would fit,
 * so tests choose points away from joints.
 */
const wallAt = (x: number, y: number) => stored('wall').find((wall) => (wall as DbWall).axis.isPtOn({ x, y })) as DbWall
type At = [x: number, y: number]
/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const round = (value: number) => Math.round(value) + 0
/** A chain has several distances. */
const measures = ({ attrs }: DbEntity): number | number[] => {
  // Without a rotation the horizontal distance counts, with one the vertical distance. So the two
  // points needn't be level with each other.
  const lengthOf = ({ linePoint1: a, linePoint2: b, rotation = 0 }: any) =>
    round(Math.abs(rotation ? b.y - a.y : b.x - a.x))
  return attrs.customedProps ? attrs.customedProps.alignedDimensions.map(lengthOf) : lengthOf(attrs)
}
const measure = async (from: At, to: At, line: At) => {
  await editor.triggerCmd('rotatedDimension')
  for (const at of [from, to, line]) editor.click(...at)
  await editor.settled()
  // New entities come last, so this is the one just drawn. It is fetched only after the command
  // has settled.
  return stored('rotatedDimension').at(-1) as DbEntity
}
/**
 * The dimension line runs at y = 20, below the house.
 */
const level = (from: At, to: At) => measure(from, to, [from[0] + 50, 20])
const chain = async (...points: At[]) => {
  await editor.triggerCmd('continueDimension')
  editor.type('h')
  // The third click places the dimension line; further points of the chain come after it.
  for (const at of [...points.slice(0, 2), [300, 20] as At, ...points.slice(2)]) editor.click(...at)
  editor.key('Enter')
  await editor.settled()
  return stored('continueDimension').at(-1) as DbEntity
}
/** By a window from right to left. */
const pull = async (from: At, to: At, offset: string) => {
  await editor.triggerCmd('stretch')
  editor.click(...from)
  editor.click(...to)
  editor.key('Enter')
  // The base point is the origin, so the next input is the offset itself.
  editor.type('0,0')
  editor.type(offset)
  await editor.settled()
}
const moveWall = async (wall: DbEntity | DbEntity[], offset: string) => {
  // One entity or several: `flat` makes a list of both.
  editor.drawing.selectSet.addEntities([wall].flat())
  await editor.triggerCmd('move')
  editor.type('0,0')
  editor.type(offset)
  await editor.settled()
}

test('dimensions on the faces of walls follow the wall that runs across them', async () => {
  const outside = await level([90, 90], [710, 90])
  const room = await level([110, 110], [390, 110])
  const next = await level([410, 110], [690, 110])
  // From 90 to 710 over everything, and 110 to 390 and 410 to 690 in the rooms.
  expect([outside, room, next].map(measures)).toEqual([620, 280, 280])
  await moveWall(wallAt(700, 250), '60,0')
  // The right wall's faces go from 690 and 710 to 750 and 770: 770 - 90 = 680 and 750 - 410 = 340.
  // The left room isn't touched.
  expect([outside, room, next].map(measures)).toEqual([680, 280, 340])
  await editor.undo()
  expect([outside, room, next].map(measures)).toEqual([620, 280, 280])
  // The wall that it divides is another one then.
  await moveWall(wallAt(400, 250), '-50,0')
  // The partition's faces are now at 340 and 360, so one room loses the 50 that the other gains,
  // and the total stays.
  expect([outside, room, next].map(measures)).toEqual([620, 230, 330])
  await moveWall(wallAt(350, 250), '50,0')
  expect([outside, room, next].map(measures)).toEqual([620, 280, 280])
})

test('a house made longer in one step: every dimension tells its new length, also those of a chain', async () => {
  const outside = await level([90, 90], [710, 90])
  const height = await measure([90, 90], [90, 410], [30, 200])
  // The corners of a chain needn't lie on one line.
  const rooms = await chain([110, 390], [390, 110], [410, 390], [690, 110])
  // Only the x values of the corners count: 110, 390, 410 and 690.
  expect([outside, height, rooms].map(measures)).toEqual([620, 320, [280, 20, 280]])
  // The window spans x from 600 to 900 over the full height, so it holds the right wall but not
  // the partition at 400.
  await pull([900, 500], [600, 60], '60,0')
  expect([outside, height, rooms].map(measures)).toEqual([680, 320, [280, 20, 340]])
  // This window spans the full width from y = 300 upwards and raises the upper wall by 40, which
  // only the height notices.
  await pull([900, 500], [5, 300], '0,40')
  expect([outside, height, rooms].map(measures)).toEqual([680, 360, [280, 20, 340]])
  // Two stretches, two steps back.
  await editor.undo()
  await editor.undo()
  expect([outside, height, rooms].map(measures)).toEqual([620, 320, [280, 20, 280]])
})

test.each<[string, At[], number]>([
  ['a wall', [], 695],
  // It covers the joint.
  ['a pillar', [[700, 250]], 670],
])('a window whose edge runs through %s takes the walls along that end there', async (_, places, edge) => {
  // The cross wall ends on the axis of the right wall, which is the joint that the window's edge
  // comes close to.
  await draw([400, 250, 700, 250])
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const [x, y] of places)
      transaction.newEntity('pillar', { position: { x, y }, horizontalSpace: 80, verticalSpace: 80 })
  })
  const cross = wallAt(500, 250)
  await pull([900, 500], [edge, 60], '60,0')
  // The far end went along by 60 and the near one stayed. Sorting makes the result independent of
  // the wall's direction; as strings these numbers of three digits sort correctly.
  expect([cross.start().x, cross.end().x].sort()).toEqual([400, 760])
})

test('a wall that is divided hands its dimensions on to its pieces', async () => {
  const height = await measure([90, 90], [90, 410], [30, 200])
  // Each of the two walls divides the lower and the upper wall again, so the height is left with
  // pieces of what it was measured on.
  await draw([200, 100, 200, 400])
  await draw([300, 100, 300, 400])
  expect(measures(height)).toBe(320)
  await pull([900, 500], [5, 300], '0,40')
  // The upper wall's outer face goes from 410 to 450, and 450 - 90 = 360.
  expect(measures(height)).toBe(360)
})

test('of a wall that is divided the piece is measured that lies beside the dimension', async () => {
  const all = [await level([110, 280], [390, 280]), await chain([110, 280], [390, 280])]
  // Divides the partition at y = 370. The dimensions stand at y = 280, beside the long lower
  // piece.
  await draw([400, 370, 700, 370])
  // Only that lower piece moves: its left face goes from 390 to 410, and 410 - 110 = 300.
  await moveWall(wallAt(400, 200), '20,0')
  expect(all.map(measures)).toEqual([300, [300]])
})

test('a wall that is moved onto another one goes on being measured in the piece that has the place', async () => {
  await draw([900, 900, 900, 1200], [1100, 900, 1100, 1200], [800, 800, 1000, 800])
  const clear = await level([910, 1040], [1090, 1040])
  // The wall now runs from y = 600 to 900 and is divided at 800 by the level one. The measured
  // point went from 1040 to 740, into the lower piece.
  await moveWall(wallAt(900, 1000), '0,-300')
  // Takes hold of that lower piece: its right face goes to 890, and 1090 - 890 = 200.
  await moveWall(wallAt(900, 700), '-20,0')
  expect(measures(clear)).toBe(200)
})

test('a dimension on a wall that is pushed together stays where it was, and takes none beside it', async () => {
  await draw([700, 100, 900, 100], [900, 100, 900, 300])
  const clear = await level([710, 200], [890, 200])
  // The window holds just the upper end (900, 300), which lands on the lower one at (900, 100).
  // Nothing is left of the wall.
  await pull([1200, 500], [850, 250], '0,-200')
  expect(wallAt(900, 200)).toBeUndefined()
  // Still 890 - 710, as no other wall takes the place of the one that is gone.
  expect(measures(clear)).toBe(180)
})

test('walls that pass each other change the order of a chain, and one on top of the other leaves a distance out', async () => {
  await draw([500, 100, 500, 400])
  const rooms = await chain([110, 110], [390, 110], [490, 110], [690, 110])
  expect(measures(rooms)).toEqual([280, 100, 200])
  await moveWall(wallAt(400, 250), '150,0')
  // The face at 390 is now at 540, beyond the one at 490. In their new order the points are 110,
  // 490, 540 and 690.
  expect(measures(rooms)).toEqual([380, 50, 150])
  await moveWall(wallAt(550, 250), '-50,0')
  // Both walls stand at x = 500 with the left face at 490. The two points fall together, and no
  // distance of 0 is kept between them.
  expect(measures(rooms)).toEqual([380, 200])
})

test('a chain knows its walls when one that passed another has left that in one piece', async () => {
  await draw([400, 250, 700, 250])
  const rooms = await chain([390, 300], [410, 300], [690, 300], [710, 300])
  // Taken before the move, for the cross wall has divided the partition in two and all three
  // pieces go together.
  const partition = [wallAt(400, 200), wallAt(400, 300), wallAt(550, 250)]
  await moveWall(partition, '500,0')
  // The partition's faces are at 890 and 910, right of the wall at 700: 690, 710, 890, 910.
  expect(measures(rooms)).toEqual([20, 180, 20])
  // Without the cross wall the right wall is whole again. Its faces move to 720 and 740, so that
  // 890 - 740 = 150 remain.
  await moveWall(wallAt(700, 300), '30,0')
  expect(measures(rooms)).toEqual([20, 150, 20])
})

test('copies of a plan have dimensions that follow the copied walls', async () => {
  await level([90, 90], [710, 90])
  await chain([110, 110], [390, 110], [410, 110], [690, 110])
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  await editor.triggerCmd('clone')
  editor.type('0,0')
  // The copy's axes run from y = 500 to 800, clear of the original's upper wall at 400.
  editor.type('0,400')
  editor.key('Enter')
  await editor.settled()
  await moveWall(wallAt(700, 650), '60,0')
  const all = [...stored('rotatedDimension'), ...stored('continueDimension')]
  // Originals come before copies: only the second of each kind grows by 60.
  expect(all.map(measures)).toEqual([620, 680, [280, 20, 280], [280, 20, 340]])
})

test('a copied dimension follows the piece beside which it stands when its wall is divided by being copied', async () => {
  const rooms = [await level([110, 110], [390, 110]), await level([110, 390], [390, 390])]
  editor.drawing.selectSet.addEntities([...rooms, ...stored('wall')])
  await editor.triggerCmd('clone')
  // Moved by just 150, the copied plan overlaps the original, and the two partitions at x = 400
  // lie partly on each other.
  for (const text of ['0,0', '0,150']) editor.type(text)
  editor.key('Enter')
  await editor.settled()
  // The first two are the originals. The second copy stands at y = 540, beside the upper part of
  // the partition.
  const [, copy] = stored('rotatedDimension').slice(2)
  await moveWall(wallAt(400, 500), '50,0')
  // The left face of that part goes from 390 to 440, and 440 - 110 = 330.
  expect(measures(copy)).toBe(330)
})

test.each([450, 650])(
  'what goes along with a wall that its move divides follows the piece beside it: %i',
  async (at) => {
    // Measures the thickness of the upper right wall, once on either side of the place where the
    // move will divide it.
    const thick = await measure([at, 390], [at, 410], [at + 20, 400])
    await moveWall(wallAt(550, 400), '200,50')
    const [{ attrs }] = [thick]
    // The dimension's own position tells which piece is beside it: 450 + 200 = 650 or 650 + 200 =
    // 850.
    await moveWall(wallAt(attrs.linePoint1.x, 450), '0,30')
    // The axis is at 450 + 30 = 480, the faces 10 to either side of it.
    expect([measures(thick), round(thick.attrs.linePoint1.y), round(thick.attrs.linePoint2.y)]).toEqual([20, 470, 490])
  },
)

test('a plan that is scaled has its dimensions measured anew, since walls keep their thickness', async () => {
  const [outside, height] = [await level([90, 90], [710, 90]), await measure([90, 90], [90, 410], [30, 200])]
  const rooms = await chain([110, 110], [390, 110], [410, 110], [690, 110])
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  await editor.triggerCmd('scale')
  editor.type('0,0')
  editor.type('2')
  await editor.settled()
  // The axes are doubled, the thickness of 20 isn't: 1410 - 190 = 1220 instead of 1240, and 790 -
  // 210 = 580 in a room.
  expect([outside, height, rooms].map(measures)).toEqual([1220, 620, [580, 20, 580]])
  await editor.undo()
  expect([outside, height, rooms].map(measures)).toEqual([620, 320, [280, 20, 280]])
})

test('dimensions follow openings and pillars as well', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    // The hole names its wall itself; it spans 210 to 290 on the lower left piece.
    const wallId = wallAt(250, 100).selId
    const hole = { name: 'hole', type: 'hole', width: 80, holeType: 'lintel', wallId }
    transaction.newEntity('customDoorWindow', { position: { x: 250, y: 100 }, sx: 80, sy: 20, customedProps: hole })
    transaction.newEntity('pillar', { position: { x: 550, y: 250 }, horizontalSpace: 40, verticalSpace: 40 })
  })
  const [before, width, pillar] = [
    await level([110, 110], [210, 110]),
    await level([210, 90], [290, 90]),
    await level([530, 230], [690, 110]),
  ]
  expect([before, width, pillar].map(measures)).toEqual([100, 80, 160])
  await moveWall(stored('customDoorWindow')[0], '30,0')
  await moveWall(stored('pillar')[0], '-20,5')
  // The hole now starts at 240 and keeps its width; the pillar's left side goes from 530 to 510.
  expect([before, width, pillar].map(measures)).toEqual([130, 80, 180])
})

test('what was moved clear of the plan goes on measuring it, until it stands at something else', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    const hole = { name: 'hole', type: 'hole', width: 80, holeType: 'lintel', wallId: wallAt(250, 100).selId }
    transaction.newEntity('customDoorWindow', { position: { x: 250, y: 100 }, sx: 80, sy: 20, customedProps: hole })
  })
  const all = [await level([110, 110], [210, 110]), await chain([110, 110], [210, 110], [290, 110], [390, 110])]
  // Far below the plan the dimensions touch nothing, yet keep what they were measured on.
  for (const one of all) await moveWall(one, '0,-300')
  await moveWall(stored('customDoorWindow')[0], '30,0')
  // The hole spans 240 to 320, so 130 before it, 80 in it and 390 - 320 = 70 after it.
  expect(all.map(measures)).toEqual([130, [130, 80, 70]])
  await moveWall(wallAt(100, 250), '-20,0')
  expect(all.map(measures)).toEqual([150, [150, 80, 70]])
  // The next storey stands above it.
  await draw([80, 1000, 700, 1000], [80, 1000, 80, 1300], [250, 1000, 250, 1300])
  for (const one of all) await moveWall(one, '0,1200')
  await moveWall(wallAt(80, 250), '-10,0')
  // The wall of the lower plan went on by 10, but the dimensions belong to the upper one by now.
  expect(all.map(measures)).toEqual([150, [150, 80, 70]])
})

test('across a wall its thickness is measured, also where a door stands; along it the door', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    const hole = { name: 'hole', type: 'hole', width: 80, holeType: 'lintel', wallId: wallAt(250, 100).selId }
    transaction.newEntity('customDoorWindow', { position: { x: 250, y: 100 }, sx: 80, sy: 20, customedProps: hole })
  })
  const middle = await measure([250, 110], [250, 390], [150, 200])
  // Both x = 250 and x = 230 lie within the door, which spans 210 to 290.
  const beside = await measure([230, 110], [230, 390], [150, 200])
  const aside = await level([110, 110], [250, 110])
  await moveWall(stored('customDoorWindow')[0], '30,60')
  // The door moves along its wall, but the distance across the room is still that between the
  // walls.
  expect([middle, beside].map(measures)).toEqual([280, 280])
  await moveWall(wallAt(350, 100), '0,-50')
  // The lower wall's inner face goes from 110 to 60, and 390 - 60 = 330. The third dimension ends
  // at the door's middle, now 280, and 280 - 110 = 170.
  expect([middle, beside, aside].map(measures)).toEqual([330, 330, 170])
})

test('a distance between lines follows them wherever it was measured, and stays in its row', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const x of [900, 1200]) transaction.newEntity('line', { x1: x, y1: 0, x2: x, y2: 900 })
  })
  const between = await measure([900, 600], [1200, 600], [1000, 640])
  // Only the 50 across the line matter. The 80 along it must shift neither the measured point from
  // y = 600 nor the dimension line from 640.
  await moveWall(stored('line')[1], '50,-80')
  expect([measures(between), between.attrs.linePoint2, between.attrs.dimLinePoint.y]).toEqual([
    350,
    { x: 1250, y: 600 },
    640,
  ])
})

test('a chain copied along its axes with some of them no longer hears of the others', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const x of [900, 1200, 1600]) transaction.newEntity('line', { x1: x, y1: 0, x2: x, y2: 900 })
  })
  const own = await chain([900, 600], [1200, 600], [1600, 600])
  // The third axis isn't selected, so the copy has no copied line for its last point.
  editor.drawing.selectSet.addEntities([own, ...stored('line').slice(0, 2)])
  await editor.triggerCmd('clone')
  for (const text of ['0,0', '0,4000', '']) editor.type(text)
  await editor.settled()
  const copy = stored('continueDimension').at(-1) as DbEntity
  await moveWall(stored('line')[2], '100,0')
  // The original follows the third axis to 1700; the copy keeps 400.
  expect([own, copy].map(measures)).toEqual([
    [300, 500],
    [300, 400],
  ])
})

test.each(['alignedDimension', 'rotatedDimension'])('%s: lines lie on each other and part again', async (kind) => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const y of [1000, 1300]) transaction.newEntity('line', { x1: 0, y1: y, x2: 900, y2: y })
  })
  await editor.triggerCmd(kind)
  for (const at of [
    [400, 1000],
    [400, 1300],
    [450, 1150],
  ] as At[])
    editor.click(...at)
  await editor.settled()
  const told: number[][] = []
  // The offsets add up: from 1300 the second line goes to 1000, onto the first one, then to 1500,
  // back to 1000 and past it to 800.
  for (const by of [-300, 500, -500, -200]) {
    await moveWall(stored('line')[1], `0,${by}`)
    const { linePoint1, linePoint2, dimLinePoint } = stored(kind)[0].attrs
    told.push([linePoint1.y, linePoint2.y, dimLinePoint.x].map(round))
  }
  // The first point and the dimension line stay put, even while the length is 0 or the order is
  // reversed.
  expect(told).toEqual([1000, 1500, 1000, 800].map((y) => [1000, y, 450]))
})

test('what was measured from axis to axis stays with them when a wall or a pillar that stands there goes', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const x of [400, 700]) transaction.newEntity('line', { x1: x, y1: 0, x2: x, y2: 900 })
    // The middle of its lower side lies on the axis.
    transaction.newEntity('pillar', { position: { x: 400, y: 280 }, horizontalSpace: 40, verticalSpace: 40 })
  })
  // The first point lies both on the axis and on the pillar's lower side; the chain also starts at
  // the pillar's left corner at 380.
  const all = [await level([400, 260], [700, 260]), await chain([380, 260], [400, 260], [700, 260])]
  await moveWall(stored('pillar')[0], '-60,30')
  await moveWall(wallAt(700, 250), '60,0')
  // Only that corner follows the pillar, to 320, which makes 400 - 320 = 80. The points on the
  // axes stay at 400 and 700.
  expect(all.map(measures)).toEqual([300, [80, 300]])
  await moveWall(stored('line')[1], '50,0')
  // Moving the axis itself does change them: 750 - 400 = 350.
  expect(all.map(measures)).toEqual([350, [80, 350]])
})

test('a door stays in a wall that is locked, though a window holds both; in a free one it goes along', async () => {
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'draw', [], (transaction) => {
    for (const y of [200, 300])
      transaction.newEntity('customDoorWindow', {
        ...{ position: { x: y === 200 ? 400 : 700, y }, rotate: 90, sx: 50, sy: 20 },
        customedProps: { name: 'hole', width: 50 },
      })
  })
  const places = () => stored('customDoorWindow').map(({ attrs: { position } }) => round(position.x))
  wallAt(400, 250).setLocked(true)
  // From x = 350 to 900 the window holds both walls and both holes, so the lock alone makes the
  // difference.
  await pull([900, 500], [350, 60], '60,0')
  expect(places()).toEqual([400, 760])
})

test.each<[string, Segment]>([
  ['upright', [200, 100, 200, 400]],
  ['level', [100, 200, 400, 200]],
])(
  'an %s partition near a corner that is drawn and erased again leaves the total dimensions as they were',
  async (_, partition) => {
    const all = [await level([90, 90], [710, 90]), await measure([90, 90], [90, 410], [30, 200])]
    // Coordinates rather than lengths, as a point could slip along a wall without changing the
    // distance.
    const ends = () => all.map(({ attrs: { linePoint1: a, linePoint2: b } }) => [a.x, a.y, b.x, b.y].map(round))
    const before = ends()
    await draw(partition)
    const [x1, y1, x2, y2] = partition
    // Looked up by its middle, away from the joints at its ends.
    const drawn = wallAt((x1 + x2) / 2, (y1 + y2) / 2)
    expect(ends()).toEqual(before)
    await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'erase', [drawn], (transaction) =>
      transaction.destroyEntity(drawn),
    )
    // Erasing takes the division of the outer wall away again, and the dimensions must come
    // through that as well.
    expect(ends()).toEqual(before)
  },
)
