/*
 * Drives the wall feature through a fake editor and checks what is in the drawing after commits
 * and commands. A test fills a transaction or triggers a command, waits for it to finish, then
 * reads the walls back as rounded axis ends, corners or drawn lines. The joints, the divided
 * pieces and the links to openings are not set up by hand but read after the commit, so an
 * assertion made before the wait would see the old state. Results are often picked by their place
 * in the drawing's entity list, so the order in which walls are drawn matters.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { commitMotions } from '#commands/modify/commitMotions.ts'
import { withPassives } from '#commands/framework/withPassives.ts'
import { feature } from '#common/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import breaking from '#commands/modify/break/feature.ts'
import trimming from '#commands/modify/trim/feature.ts'
import stretching from '#commands/modify/stretch/feature.ts'
import extending from '#commands/modify/extend/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { getArchSetting } from '../../shared/archSettings.ts'
import shared from '../../shared/feature.ts'
import { followWallsOf } from '../opening/hosting.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'
import type { WallParams } from './wallProps.ts'

const p = (x: number, y: number): Point => ({ x, y })

/** A hole of 1000 in a wall that runs to the right. */
class DbHole extends DbCustomBlockEntity<{ wallId: string; width: number }> {
  static override readonly typeName = 'testHole'
  static override readonly refs = [{ path: 'customedProps.wallId', lone: 'drop' as const }]
  override onInitialized() {
    followWallsOf(this._drawing)
  }
  /**
   * The ports lie half of 1000 to either side of the position and ignore the stored width. A hole
   * at x 2000 gives 1500 and 2500, which is where the openings tests expect the faces to stop.
   */
  portPos() {
    const { x, y } = this.attrs.position
    return { leftPortPos: p(x - 500, y), rightPortPos: p(x + 500, y) }
  }
  setWall(wallId: string) {
    // The callback changes the props it is given in place; void keeps the arrow from returning the
    // assigned string.
    this.updateCustomedProps((props) => void (props.wallId = wallId))
  }
}

/**
 * Replaced before every test, so nothing drawn in one test is there in the next. The helpers below
 * read it when they are called, not when they are defined.
 */
let editor: FakeEditor
beforeEach(() => {
  const holes = feature({ customClasses: [DbHole] })
  editor = new FakeEditor([
    core,
    line,
    arc,
    hatch,
    block,
    shared,
    walls,
    holes,
    breaking,
    trimming,
    extending,
    stretching,
  ])
})

/**
 * Whole units keep floating-point noise from trigonometry and intersections out of the exact
 * comparisons.
 */
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]

/**
 * Whatever is filled in goes into one commit. The callback is not awaited, so it has to do its
 * work synchronously.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
type Drawn = Partial<WallParams> & { start: Point; end: Point }
/**
 * One call is one commit. Tests call it twice when the second wall has to meet one that is already
 * stored, and once with several walls when these should arrive together.
 */
const draw = (...list: Drawn[]) =>
  step((transaction) => {
    for (const customedProps of list) transaction.newEntity('wall', { customedProps })
  })
/**
 * The extra props are spread last, so they would also win over the two ends.
 */
const straight = (x1: number, y1: number, x2: number, y2: number, more: Partial<WallParams> = {}): Drawn => ({
  start: p(x1, y1),
  end: p(x2, y2),
  ...more,
})
/**
 * Tests take walls from this list by index. When a wall is divided, the piece that keeps its start
 * stays at its place and the rest is found behind the walls stored before it.
 */
const stored = () => editor.drawing.entities().filter((entity): entity is DbWall => entity.typeName === 'wall')
/**
 * The direction counts: the same wall drawn the other way round gives a different row.
 */
const spans = () => stored().map((wall) => [...round(wall.start()), ...round(wall.end())])
/**
 * The order goes round the outline, so slice(0, 2) is the start, left corner first, while slice(2)
 * is the end, right corner first. For a wall that runs to the right, left is the side with the
 * larger y.
 */
const corners = ({ widthData: { startLeft, startRight, endRight, endLeft } }: DbWall) =>
  [startLeft, startRight, endRight, endLeft].map(round)
/** The content, as others get it. */
const content = (wall: DbWall) => (wall.extract().entities() ?? []).filter(({ typeName }) => typeName !== 'hatch')
/**
 * Looks for one line with exactly these ends, so it also tells whether a face is drawn in one
 * piece: two halves of a face don't match the whole.
 */
const has = (wall: DbWall, ...ends: number[]) =>
  content(wall).some(({ attrs: { x1, y1, x2, y2 } }) => {
    // An entity without these four attributes gives NaN here, which matches no expected number, so
    // arcs need no filter of their own.
    const found = [x1, y1, x2, y2].map(Math.round)
    // The second candidate has its ends swapped, as the direction in which a face is drawn doesn't
    // matter. From 1500,100,0,100 it makes 0,100,1500,100.
    return [found, [...found.slice(2), ...found.slice(0, 2)]].some((one) => one.join() === ends.join())
  })

describe('joints', () => {
  test('a wall that ends on another one divides it, and leaves it whole when it goes', async () => {
    await draw(straight(0, 0, 5000, 0))
    await draw(straight(2000, 0, 2000, 3000))
    expect(spans()).toEqual([
      [0, 0, 2000, 0],
      [2000, 0, 2000, 3000],
      [2000, 0, 5000, 0],
    ])
    const [left, stub] = stored()
    // The stub's axis starts at y 0, but its body starts at the face of the other wall, 100
    // further up. It runs upwards, so its left corner is the one at x 1900.
    expect(corners(stub).slice(0, 2)).toEqual([
      [1900, 100],
      [2100, 100],
    ])
    // What it meets was built anew as well.
    expect([has(left, 0, 100, 1900, 100), has(left, 0, -100, 2000, -100)]).toEqual([true, true])
    await step((transaction) => transaction.destroyEntity(stub))
    expect(spans()).toEqual([[0, 0, 5000, 0]])
    expect(has(stored()[0], 0, 100, 5000, 100)).toBe(true)
    // A single undo brings back the stub and the division together, which shows that joining the
    // two halves belonged to the same commit as the deletion.
    await editor.commitUndo()
    expect(spans()).toHaveLength(3)
  })

  test('a wall that was copied to another one divides it, though picked points leave a gap that nobody sees', async () => {
    await draw(straight(0, 0, 5000, 0))
    await draw(straight(2000, 0.0004, 2000, 3000))
    expect(spans()).toHaveLength(3)
    // The count includes the wall that is asked: the stub and the two halves make three.
    expect(stored()[1].getRefWallHasSamePoint('start')).toHaveLength(3)
  })

  test('crossing walls divide each other; one that was divided on purpose stays so', async () => {
    await draw(straight(0, 0, 2000, 0), straight(2000, 0, 5000, 0))
    expect(spans()).toHaveLength(2)
    await draw(straight(1000, -1000, 1000, 1000))
    expect(spans()).toHaveLength(5)
    // Four pieces meet at 1000,0. Of these, the right-hand one and the upper one start there,
    // hence two; the other two end there.
    const crossing = stored().filter((wall) => wall.getRefWallHasSamePoint('start').length === 4)
    expect(crossing).toHaveLength(2)
    const upright = stored().filter((wall) => wall.start().x === wall.end().x)
    // Both halves of the crossing wall go in one commit. The cut at 1000 then closes, whereas the
    // one at 2000 was there before the crossing and has to remain.
    await step((transaction) => upright.forEach((wall) => void transaction.destroyEntity(wall)))
    expect(spans()).toEqual([
      [0, 0, 2000, 0],
      [2000, 0, 5000, 0],
    ])
  })

  // Walls reach 100 to either side of their axis. So y 100 is the near face and -60 is past the
  // axis but still inside the wall; both ends have to be pulled to y 0.
  test.each([
    ['to its face', straight(2000, 3000, 2000, 100)],
    ['a little too far', straight(2000, 3000, 2000, -60)],
  ])('a wall drawn up to another one, %s, ends on its axis', async (_where, stub) => {
    await draw(straight(0, 0, 5000, 0))
    await draw(stub)
    expect(spans()[1]).toEqual([2000, 3000, 2000, 0])
    expect(spans()).toHaveLength(3)
  })

  test('a moved partition leaves one wall and divides another stretch of it', async () => {
    await draw(straight(0, 0, 5000, 0))
    await draw(straight(2000, 0, 2000, 3000))
    const [, stub] = stored()
    // Changing the entity is not enough: updateEntity tells the transaction about it, so that the
    // joints at the old and the new place are worked out in the commit.
    await step((transaction) => {
      stub.translate(p(1000, 0))
      transaction.updateEntity(stub)
    })
    // Two rows start at x 3000. The sort is stable and leaves them in stored order, with the
    // partition before the newly added rest.
    expect(spans().sort((a, b) => a[0] - b[0])).toEqual([
      [0, 0, 3000, 0],
      [3000, 0, 3000, 3000],
      [3000, 0, 5000, 0],
    ])
  })

  /** A partition in two pieces at a cross wall, and an end wall that meets both outer walls. */
  const room: Drawn[] = [
    straight(0, 0, 6000, 0),
    straight(6000, 0, 6000, 4000),
    straight(6000, 4000, 0, 4000),
    straight(3000, 0, 3000, 4000),
    straight(0, 2000, 3000, 2000),
  ]
  // A row names points on the walls to be moved, the offset, and axes that must be among the
  // results. The partition at x 3000 divides both outer walls, so moving the end wall from 6000 by
  // 500 stretches the piece from 3000 to 6500 and leaves the one up to 3000 alone. Where nothing
  // is taken along, the expected axis is the unchanged one.
  test.each<[string, from: Point[], by: Point, number[][]]>([
    [
      'outwards takes both corners along',
      [p(6000, 3000)],
      p(500, 0),
      [
        [3000, 0, 6500, 0],
        [6500, 4000, 3000, 4000],
      ],
    ],
    [
      'inwards leaves no stubs',
      [p(6000, 3000)],
      p(-500, 0),
      [
        [3000, 0, 5500, 0],
        [5500, 4000, 3000, 4000],
      ],
    ],
    ['as one piece of two: the cross wall reaches it', [p(3000, 3000)], p(700, 0), [[3000, 2000, 3700, 2000]]],
    ['far away takes nothing along', [p(6000, 3000)], p(50_000, 0), [[3000, 0, 6000, 0]]],
    ['past another wall takes nothing along', [p(3000, 3000)], p(4000, 0), [[0, 2000, 3000, 2000]]],
    [
      'together with the opposite one takes what stands between them along',
      [p(5000, 0), p(5000, 4000)],
      p(0, 300),
      [[6000, 300, 6000, 4300]],
    ],
  ])('a wall that is moved %s', async (_, at, by, expected) => {
    await draw(...room)
    // The default sort compares the rows as text. That order means nothing in itself, but it is
    // the same before and after, so a changed storage order doesn't matter.
    const before = spans().sort()
    // Found once, before the first move, because the same entities are moved back later. They
    // therefore have to survive the first commit.
    const walls = at.map((point) => stored().find(({ axis }) => axis.isPtOn(point))!)
    const move = (offset: Point) =>
      step((transaction) => {
        // Walls that move together must share a transaction; otherwise the wall between them would
        // be adjusted to one before the other had moved.
        for (const wall of walls) {
          wall.translate(offset)
          transaction.updateEntity(wall)
        }
      })
    await move(by)
    for (const one of expected) expect(spans()).toContainEqual(one)
    // The way back has to restore the room exactly, so a move may neither lose a piece nor leave
    // an extra division behind.
    await move(p(-by.x, -by.y))
    expect(spans().sort()).toEqual(before)
  })

  test("a wall doesn't follow a moved one over another that stands in its line", async () => {
    await draw(straight(0, 0, 3000, 0), straight(3000, 0, 3000, 2000), straight(4000, 0, 6000, 0))
    const wall = stored()[1]
    await step((transaction) => {
      // The upright goes from x 3000 to 5000, into the middle of the third wall. Following it
      // would lay the first wall over the stretch from 4000 to 5000.
      wall.translate(p(2000, 0))
      transaction.updateEntity(wall)
    })
    expect(spans()).toContainEqual([0, 0, 3000, 0])
  })

  test('a room that is pushed together leaves no stub of the walls between its sides', async () => {
    await draw(...room)
    editor.triggerCmd('stretch')
    editor.click(9000, 9000)
    editor.click(1000, -9000)
    editor.key('Enter')
    // The second point lies 3000 to the left of the first. Ends at x 3000 move to 0 and those at
    // 6000 to 3000, while ends at 0 are outside the window and stay. The outer pieces from 0 to
    // 3000 and the cross wall shrink to nothing, and without the cross wall the two halves of the
    // partition become one.
    for (const text of ['#0,0', '#-3000,0']) editor.type(text)
    await editor.settled()
    expect(spans().sort()).toEqual([
      [0, 0, 0, 4000],
      [0, 0, 3000, 0],
      [3000, 0, 3000, 4000],
      [3000, 4000, 0, 4000],
    ])
  })

  test('materials: equal ones flow together, a weaker one stops at the face of a stronger one', async () => {
    await draw(
      straight(0, 0, 3000, 0, { material: '钢筋砼' }),
      straight(3000, 0, 6000, 0, { material: '混凝土' }),
      straight(3000, 0, 3000, 3000, { material: '砖' }),
    )
    const [left, right, brick] = stored()
    // Index 3 is the left corner at the end. It lies right on the joint, as the face simply goes
    // on in the next wall.
    expect(corners(left)[3]).toEqual([3000, 100])
    // Both upper faces reach x 3000 although the brick wall stands there from 2900 to 3100. A stub
    // of equal material would interrupt them, as in the first joint test, where the face stops at
    // 1900.
    expect([has(left, 0, 100, 3000, 100), has(right, 3000, 100, 6000, 100)]).toEqual([true, true])
    expect(corners(brick).slice(0, 2)).toEqual([
      [2900, 100],
      [3100, 100],
    ])
    // At a corner concrete runs through to the outside.
    await draw(straight(0, 9000, 3000, 9000, { material: '钢筋砼' }), straight(3000, 9000, 3000, 12_000))
    const [concrete, other] = stored().slice(3)
    // The axis ends at 3000, but the body goes on for another 100, half the width of the other
    // wall, and so fills the corner. The other wall starts at 9100, the face of this one.
    expect(corners(concrete).slice(2)).toEqual([
      [3100, 8900],
      [3100, 9100],
    ])
    expect(corners(other).slice(0, 2)).toEqual([
      [2900, 9100],
      [3100, 9100],
    ])
    // Glass in line with one of two walls that form a corner ends at that corner, with all of its lines.
    await draw(
      straight(0, 20_000, 3000, 20_000, { material: '玻璃幕墙' }),
      straight(3000, 20_000, 6000, 20_000),
      straight(3000, 20_000, 3000, 23_000),
    )
    // Five walls were stored before, so index 5 is the glass one. The larger x of a line tells how
    // far to the right it reaches.
    const ends = stored()[5]
      .entities()
      .map(({ attrs }) => Math.round(Math.max(attrs.x1, attrs.x2)))
    // Four lines along the wall stop at 2900, the face of the upright whose axis is at 3000. The 0
    // is a line across the start.
    expect(ends.sort()).toEqual([0, 2900, 2900, 2900, 2900])
  })

  test('a round wall goes on from a straight one, and only what is near is looked at', async () => {
    await draw(
      straight(0, 0, 2000, 0),
      { ...straight(2000, 0, 4000, 2000), type: 'arc', radius: 2000, largeArc: false, sweep: false },
      straight(900_000, 0, 901_000, 0),
    )
    // Inside this test the name round means the arc wall and hides the rounding helper; corners
    // still uses the helper, as it is defined outside.
    const [line, round] = stored()
    expect(corners(line).slice(2)).toEqual([
      [2000, -100],
      [2000, 100],
    ])
    // The arc bends to the left round 2000,2000, so the left face is the inner one: 2000 less 100,
    // and 2000 plus 100 on the right.
    expect(round.widthData).toMatchObject({ leftRadius: 1900, rightRadius: 2100 })
    expect([line.endLeft(), round.startRight()]).toEqual([round, line])
  })
})

test('a wall on a hidden layer is found where it stands, and nowhere else', async () => {
  const layer = editor.drawing.createLayer({ id: `6:${'a'.repeat(32)}:9`, name: 'Walls', visible: true }, true)
  await step((transaction) => {
    const { id: layerId } = layer
    transaction.newEntity('wall', { layerId, customedProps: straight(5000, 5000, 8000, 5000) })
  })
  const [wall] = stored()
  // As drawings from elsewhere have it.
  for (const part of wall.extract().entities() ?? []) part.replaceAttrs({ ...part.attrs, layerId: layer.id })
  const near = (x: number, y: number) =>
    editor.drawing.searchEntities({ minX: x - 10, minY: y - 10, maxX: x + 10, maxY: y + 10 }).includes(wall)
  // Taken while the layer is visible, to be compared at the end, after the layer was hidden and
  // shown again.
  const shown = wall.bbox()
  for (const visible of [false, true]) {
    layer.replaceAttrs({ ...layer.attrs, visible })
    await step((transaction) => transaction.updateLayer(layer))
    // Hiding changes display but not whether the search finds the wall. The two other spots make
    // sure that its box has neither grown nor slipped to the origin.
    expect([wall.display, near(6000, 5000), near(3000, 3000), near(0, 0)]).toEqual([visible, true, false, false])
  }
  expect(wall.bbox()).toEqual(shown)
})

test('what comes back with its layer is found as far as it reaches now', async () => {
  const [body, lining] = ['Walls', 'Lining'].map((name, i) =>
    editor.drawing.createLayer({ id: `6:${'a'.repeat(32)}:${i + 7}`, name, visible: true }, true),
  )
  // With 500 on the left the face lies at y 5500. The search box from 5400 to 5450 is thus inside
  // the wall, but well away from its axis at 5000.
  const customedProps = { ...straight(5000, 5000, 8000, 5000), leftWidth: 500 }
  await step((transaction) => transaction.newEntity('wall', { layerId: body.id, customedProps }))
  const [wall] = stored()
  for (const part of wall.extract().entities() ?? []) part.replaceAttrs({ ...part.attrs, layerId: lining.id })
  const box = { minX: 6000, minY: 5400, maxX: 6100, maxY: 5450 }
  const change = (visible: boolean, ...layers: (typeof body)[]) =>
    step((transaction) => {
      for (const layer of layers) {
        layer.replaceAttrs({ ...layer.attrs, visible })
        transaction.updateLayer(layer)
      }
    })
  const isFound = () => editor.drawing.searchEntities(box).includes(wall)
  // The layers are hidden together and one after the other, because the wall's own layer and that
  // of its content affect it separately. Being found is checked after the steps that show both
  // again.
  const steps: [boolean, (typeof body)[]][] = [
    [false, [body, lining]],
    [true, [body, lining]],
    [false, [lining]],
    [false, [body]],
    [true, [body, lining]],
  ]
  for (const [visible, layers] of steps) {
    await change(visible, ...layers)
    if (visible) expect(isFound()).toBe(true)
  }
  await change(false, lining)
  // Now the wall itself is shown but its content is not, so it no longer reaches as far as the
  // box.
  expect([wall.display, isFound()]).toEqual([true, false])
})

test('concrete and brick are filled by the scale, glass never', async () => {
  const isFilled = (props: Partial<WallParams>) => {
    const wall = editor.drawing.createNormalEntity<DbWall>('wall', { customedProps: straight(0, 0, 1000, 0, props) })
    // Undefined stands for no filling, so one value tells both whether and with what a wall is
    // filled.
    return wall.hatchVisible ? wall.hatchName : undefined
  }
  expect(isFilled({ material: '钢筋砼' })).toBeUndefined()
  getArchSetting(editor.drawing).updateProperties((draft) => void (draft.wallColumnFilling = true))
  // The drawing's setting is on from here. Concrete has its pattern at 50 and turns solid at 100,
  // while brick has no filling at 100.
  expect([50, 100].map((drawingRatio) => isFilled({ material: '钢筋砼', drawingRatio }))).toEqual([
    '钢筋混凝土',
    'SOLID',
  ])
  expect([50, 100].map((drawingRatio) => isFilled({ material: '砖', drawingRatio }))).toEqual(['普通砖', undefined])
  // Even an explicit hatchVisible doesn't give glass a filling.
  expect(isFilled({ material: '玻璃幕墙', hatchVisible: true })).toBeUndefined()
  // Patterns keep their size on paper.
  const customedProps = straight(0, 0, 1000, 0, {
    hatchVisible: true,
    hatchName: 'ANSI31',
    hatchDensity: 2,
    drawingRatio: 50,
  })
  const wall = editor.drawing.createNormalEntity<DbWall>('wall', { customedProps })
  // The scale is the density times the drawing ratio, 2 × 50 = 100. The hatch is the last of the
  // wall's entities.
  expect(wall.entities().at(-1)?.attrs.patternScale).toBe(100)
})

describe('openings', () => {
  const holes = () => editor.drawing.entities().filter((entity): entity is DbHole => entity.typeName === 'testHole')
  // Gives the index of each hole's wall in the stored list, or -1 when no stored wall has that id.
  const hosts = () => holes().map((hole) => stored().findIndex(({ selId }) => selId === hole.customedProps.wallId))
  beforeEach(async () => {
    await draw(straight(0, 0, 9000, 0))
    await step((transaction) => {
      const [wall] = stored()
      for (const x of [2000, 7000]) {
        const customedProps = { wallId: wall.selId, width: 1000 }
        // The link is kept on both sides: the hole stores the wall's id, and the wall is told of
        // the hole. The wall is then updated in the same commit, so that its faces are built with
        // the openings.
        wall.addRefDoorWindow(transaction.newEntity('testHole', { position: p(x, 0), customedProps }))
      }
      transaction.updateEntity(wall)
    })
  })

  test('the wall is open where they stand, and each stays with its piece when the wall is divided', async () => {
    const [wall] = stored()
    // The holes are open from 1500 to 2500 and from 6500 to 7500. The third line crosses the wall
    // at 1500 and closes it beside the opening.
    expect([has(wall, 0, 100, 1500, 100), has(wall, 2500, -100, 6500, -100), has(wall, 1500, 100, 1500, -100)]).toEqual(
      [true, true, true],
    )
    await draw(straight(4000, 0, 4000, 3000))
    expect(spans()[2]).toEqual([4000, 0, 9000, 0])
    // The hole at 7000 has changed to the new piece at index 2. The stub at index 1 has none,
    // which the partner counts confirm from the walls' side.
    expect(hosts()).toEqual([0, 2])
    expect(stored().map((one) => one.partners().length)).toEqual([1, 0, 1])
    expect(has(stored()[2], 4100, 100, 6500, 100)).toBe(true)
    await step((transaction) => transaction.destroyEntity(stored()[1]))
    expect(hosts()).toEqual([0, 0])
    expect(has(stored()[0], 2500, 100, 6500, 100)).toBe(true)
  })

  test('a wall is moved with them; a dragged end takes them along only when it turns the wall', async () => {
    const [wall] = stored()
    const cmd = { drawing: editor.drawing, view: editor.drawingView, editor } as never
    commitMotions(cmd, 'MoveCmd', withPassives([wall], 'moveCmd'), [{ translate: p(0, 1000) }])
    await editor.settled()
    const places = () => holes().map(({ attrs }) => round(attrs.position))
    expect(places()).toEqual([
      [2000, 1000],
      [7000, 1000],
    ])
    const drag = (index: number, to: Point) =>
      step((transaction) => {
        wall.moveGripPointsAt(index, to)
        transaction.updateEntity(wall)
      })
    // Grip 2 is the wall's end. Here it moves along the axis, so the direction stays the same and
    // the holes keep their places.
    await drag(2, p(10_000, 1000))
    expect(places()[1]).toEqual([7000, 1000])
    // The start stays at 0,1000 and the wall now points upwards. The holes keep their distance
    // from the start: 2000 gives y 3000 and 7000 gives y 8000.
    await drag(2, p(0, 11_000))
    expect(places()).toEqual([
      [0, 3000],
      [0, 8000],
    ])
    expect(holes()[0].attrs.rotate).toBeCloseTo(90)
    expect(hosts()).toEqual([0, 0])
  })

  test('a broken wall leaves each in its piece, none twice; one in the gap stands alone', async () => {
    editor.triggerCmd('break')
    editor.click(5000, 100)
    editor.click(8000, 100)
    await editor.settled()
    expect(spans()).toEqual([
      [0, 0, 5000, 0],
      [8000, 0, 9000, 0],
    ])
    // The gap from 5000 to 8000 swallows the hole at 7000. It stays in the drawing without a wall,
    // hence -1.
    expect(hosts()).toEqual([0, -1])
    expect(stored()[0].partners()).toEqual([holes()[0]])
  })
})

test('a scaled block shows its walls with scaled widths, and taken apart they keep them', async () => {
  await draw(straight(0, 0, 900, 0), straight(900, 0, 900, 900))
  await step((transaction) => {
    const block = { blockName: 'room', basePoint: p(0, 0), entities: stored(), sx: 1 }
    editor.drawing.addExtract(createDbExtractInTransaction(transaction, block, editor.drawing).extract)
  })
  const [block] = editor.drawing.entities()
  // The scale is applied to the block as a whole; its walls take it over when it is taken apart,
  // before the block is destroyed below.
  block.scale?.(p(0, 0), 2)
  const parts = block.explodeModel?.() ?? []
  await step((transaction) => {
    for (const part of parts) transaction.newEntityByDbModel(part)
    transaction.destroyEntity(block)
  })
  expect(spans()).toEqual([
    [0, 0, 1800, 0],
    [1800, 0, 1800, 1800],
  ])
  expect(stored().map(({ leftWidth }) => leftWidth)).toEqual([200, 200])
  // The axes meet at x 1800 and the half width is now 200, so the mitre runs from 2000 on the
  // outside to 1600 on the inside.
  expect(corners(stored()[0]).slice(2)).toEqual([
    [2000, -200],
    [1600, 200],
  ])
})

describe('edits', () => {
  const one = async (props: Partial<WallParams> = {}) => {
    // The two widths differ so that a swap of the sides shows.
    await draw(straight(0, 0, 900, 0, { leftWidth: 100, rightWidth: 200, ...props }))
    return stored()[0]
  }

  test('mirrored, turned, scaled: faces keep their widths', async () => {
    const wall = await one({ leftInsulation: true })
    wall.mirror(p(0, 0), p(1, 0))
    expect(wall.customedProps).toMatchObject({ leftWidth: 200, rightWidth: 100, leftInsulation: false })
    expect(wall.customedProps.rightInsulation).toBe(true)
    wall.scale(p(0, 0), 2)
    wall.rotate(Math.PI / 2, p(0, 0))
    // The left width is 200 because of the mirroring, not the scaling: unlike the scaled block
    // above, a wall that is scaled itself gets longer, from 900 to 1800, and keeps its widths.
    expect([...round(wall.end()), wall.leftWidth]).toEqual([0, 1800, 200])

    const bow = await editor.drawing.createNormalEntity<DbWall>('wall', {
      customedProps: { ...straight(1000, 0, -1000, 0), type: 'arc', radius: 1000, largeArc: false, sweep: false },
    })
    bow.scale(p(0, 0), 3)
    bow.mirror(p(0, 0), p(1, 0))
    expect(bow.customedProps).toMatchObject({ radius: 3000, sweep: true })
    // Grip 1 is the middle of the arc. Dragging it changes the bend, while both ends have to stay
    // where they are.
    bow.moveGripPointsAt(1, p(0, -4000))
    expect(bow.customedProps).toMatchObject({ start: p(3000, 0), end: p(-3000, 0) })
  })

  test('trimmed and extended up to the axis of another wall, which closes the joint', async () => {
    const thin = { leftWidth: 10, rightWidth: 10 }
    await draw(straight(500, 100, 500, 900, thin), straight(100, 500, 300, 500, thin))
    await editor.triggerCmd('extend')
    editor.click(280, 510)
    editor.key('Escape')
    await editor.settled()
    // The first row, the lower half of the upright, is left out. The extended wall reaches the
    // axis at x 500, not the face at 490, and by that divides the upright.
    expect(spans().slice(1)).toEqual([
      [100, 500, 500, 500],
      [500, 500, 500, 900],
    ])
    await editor.triggerCmd('trim')
    editor.click(510, 800)
    editor.key('Escape')
    await editor.settled()
    expect(spans()).toEqual([
      [500, 100, 500, 500],
      [100, 500, 500, 500],
    ])
    // A line ends at the face.
    editor.store('line', 1, { x1: 700, y1: 300, x2: 900, y2: 300 })
    await editor.triggerCmd('extend')
    editor.click(710, 300)
    editor.key('Escape')
    await editor.settled()
    // The upright's axis is at 500 and its width to that side is 10, so the line stops at 510,
    // whereas the wall above was extended to the axis.
    expect(editor.drawing.entities().find(({ typeName }) => typeName === 'line')?.attrs.x1).toBe(510)
  })

  test('a parallel wall has openings of its own and no neighbours of its source', async () => {
    await draw(straight(0, 0, 900, 0), straight(900, 0, 900, 900))
    const [wall] = stored()
    const [copy] = wall.getOffsetCurves(300) as DbWall[]
    expect([...round(copy.start()), ...round(copy.end())]).toEqual([0, 300, 900, 300])
    // The source meets another wall at 900,0. The copy must not inherit that relation, since its
    // own end is at 900,300.
    expect(copy.getConnectRelationship()).toEqual([])
  })
})
