/*
 * Exercises door and window objects against a fake editor: how their records are filled up, what
 * they draw, how they move and how they keep to their walls. The shared setup registers a door and
 * a window symbol drawn at unit size, so that the scales of an opening are its sizes in the
 * drawing. Tests of a lone opening make a temporary one and call its methods directly. Tests about
 * walls commit steps instead, because an opening finds, follows or loses its wall while a step is
 * committed. They then look at both sides of that link: the wall that the opening names, and the
 * gaps or partners of the wall.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoSelect } from '#database/core/objects/geoSelect.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import annotation from '#database/entities/annotation/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import { mirroring } from '#database/entities/base/motions.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import ellipseArc from '#database/entities/ellipseArc/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import { bboxToRect, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import walls from '../wall/feature.ts'
import type { DbWall } from '../wall/wall.ts'
import type { DbDoorWindow } from './blockOpening.ts'
import openings from './feature.ts'
import { GeoDoorWindow } from './geoDoorWindow.ts'
import type { DbCustomDoorWindow } from './opening.ts'
import type { OpeningParams } from './openingProps.ts'

const DOOR = 's:1:00000000000000000000000000000001'
const WINDOW = 's:1:00000000000000000000000000000002'
const p = (x: number, y: number): Point => ({ x, y })
/**
 * At unit width the ends stand half a unit from the middle, so an sx of 900 puts them at -450 and
 * 450. The angles are what portsOf looks ports up by, and have to be exactly 180 and 0.
 */
const ports = [
  { position: p(-0.5, 0), connAngle: 180 },
  { position: p(0.5, 0), connAngle: 0 },
]
const side = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: 'line', x1, y1, x2, y2 })
const swing = (start: Point, end: Point, radius: number, isSweep = false) => ({
  typeName: 'arc',
  start,
  end,
  radius,
  isLargeArc: false,
  isSweep,
})
/** Two leaves, half as wide as the opening, that open upwards. */
const doubleDoor = [
  side(-0.5, 0, -0.5, 0.5),
  side(0.5, 0, 0.5, 0.5),
  swing(p(0, 0), p(-0.5, 0.5), 0.5),
  swing(p(0.5, 0.5), p(0, 0), 0.5),
]
/**
 * The panes are one unit apart, which makes sy the depth of the window. Having no arcs, this
 * symbol also serves as one from which no double door can be made.
 */
const paneLines = [side(-0.5, -0.5, 0.5, -0.5), side(-0.5, 0.5, 0.5, 0.5)]

/**
 * Replaced before each test, so the helpers below read it when they are called and don't keep a
 * drawing of their own.
 */
let editor: FakeEditor
beforeEach(() => {
  const features = [
    core,
    line,
    arc,
    ellipseArc,
    polyline,
    hatch,
    text,
    annotation,
    multiText,
    block,
    symbol,
    shared,
    walls,
    openings,
  ]
  editor = new FakeEditor(features)
  editor.drawing.addSymbol(DOOR, { id: DOOR, ports, description: '双扇平开门', nestedEntities: doubleDoor })
  editor.drawing.addSymbol(WINDOW, { id: WINDOW, ports, nestedEntities: paneLines })
})

/**
 * Adding 0 turns the -0 that Math.round gives for a value such as -0.2 into 0. Without it toEqual
 * would fail, since it tells the two zeros apart.
 */
const round = ({ x, y }: Point) => [x, y].map((value) => Math.round(value) + 0)
const size = (entity: DbEntity) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return [maxX - minX, maxY - minY].map(Math.round)
}
/**
 * The door symbol is a default that attrs may override: tests of openings built from their
 * parameters pass an undefined symbolId to be rid of it.
 */
const make = (attrs: ObjectAttrs = {}, customedProps: Partial<OpeningParams> = {}): DbCustomDoorWindow =>
  editor.drawing.createTempEntity('customDoorWindow', { symbolId: DOOR, ...attrs, customedProps })
/**
 * The text has to be a child of the opening before the adjustment can place it, hence the order.
 * What is returned is the text as the opening holds it, so later changes to it can be observed.
 */
const withTag = (opening: DbCustomDoorWindow, content = 'M1') => {
  opening.addChildEntities([opening.createTag(content)])
  opening.adjustDoorWindowTag()
  return opening.getTagTexts()[0]
}

/**
 * Whatever is done in the callback belongs to one commit, and so to one step that commitUndo takes
 * back. Openings meet their walls during the commit, so a test has to await it before it looks at
 * them.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}

test('a record is filled up at every level, and an old number becomes a text that is placed and kept', () => {
  const old = { typeName: 'annotation', format: 'M1', position: p(5, 6), fontSize: 3 }
  // The number settings lack their numberOrder on purpose, which the cast hides from the type
  // check. The expected 'SIZE' shows that defaults are also filled in inside nested records,
  // beside the given prefix.
  const opening = make({ nestedEntities: [old] }, { width: 1200, numberSettingParams: { prefixStr: 'M' } as never })
  expect(opening.attrs).toMatchObject({ sx: 100, sy: 100, rotate: 0 })
  expect(opening.customedProps).toMatchObject({
    type: '普通门',
    width: 1200,
    height: 2100,
    name: 'door',
    numberSettingParams: { prefixStr: 'M', numberOrder: 'SIZE' },
  })
  const [tag] = opening.getTagTexts()
  expect(tag.attrs.position).toEqual(p(5, 6))
  expect(tag.customedProps).toMatchObject({ content: 'M1', alignment: 'middle', verticalMode: 2, drawingRatio: 1 })
})

// In the first row the left port is -0.5 * 900 = -450 along the opening; turned by 90 degrees that
// is (0, -450), and with the position (1000, -450). In the second row the negative sx swaps the
// ports: the one at 0.5 lands at 1000 - 450 = 550 and is now the left one, so its angle is 0.
test.each([
  { sx: 900, rotate: 90, left: [1000, -450], right: [1000, 450], first: 180 },
  { sx: -900, rotate: 0, left: [550, 0], right: [1450, 0], first: 0 },
])('ports of an opening scaled by $sx and turned by $rotate', ({ sx, rotate, left, right, first }) => {
  const opening = make({ position: p(1000, 0), sx, sy: 900, rotate })
  const { leftPortPos, rightPortPos } = opening.portPos()
  expect([leftPortPos, rightPortPos].map((port) => round(port as Point))).toEqual([left, right])
  // Relative ports are scaled but neither turned nor moved, so both rows give the same point.
  expect(round(opening.portPos({ relative: true }).leftPortPos as Point)).toEqual([-450, 0])
  expect(opening.leftPort()?.connAngle).toBe(first)
})

describe('what is built', () => {
  // The main leaf takes 800 of 1200 and the other one the remaining 400. As leaves are scaled
  // evenly in both directions, their swings stay round with these widths as radii, and the wider
  // leaf sets the height of 800. The other leaf comes first in the list that proportionedLeaves
  // returns.
  test('the leaves of an unequal double door keep their shapes and share its width', () => {
    const params = { specialDoor: 'mainDoor', symbolId: DOOR, width: 1200, mainDoorWidth: 800 } as const
    const opening = make({ symbolId: undefined, sx: 1200, sy: 1200 }, params)
    const arcs = opening.entities().filter(({ typeName }) => typeName === 'arc')
    expect(arcs.map(({ attrs }) => Math.round(attrs.radius))).toEqual([400, 800])
    expect(size(opening)).toEqual([1200, 800])
    // Two swings that meet are needed to tell the leaves apart. The window symbol has none, so
    // nothing is built.
    expect(make({ symbolId: undefined }, { ...params, symbolId: WINDOW }).entities()).toEqual([])
    const half = make(
      { symbolId: undefined, sx: 1200, sy: 1200 },
      { ...params, specialDoor: 'openFan', openFanWidth: 800 },
    )
    // A shut leaf loses its swing and is turned about its hinge towards the meeting point. One arc
    // of 800 is left, while the whole width of 1200 is still covered.
    const swings = half.entities().filter(({ typeName }) => typeName === 'arc')
    // The shut leaf lies in the opening.
    expect(swings.map(({ attrs }) => Math.round(attrs.radius))).toEqual([800])
    expect(size(half)[0]).toBeCloseTo(1200)
  })

  // Bay windows are built from their parameters: their sides reach 2400 / 2 = 1200 from the middle
  // although no sx is given. Their ports lie further in than that, unlike those of a symbol, which
  // stand at half the width.
  test.each([
    { specialDoor: 'trapezoidalWindow', port: 980 },
    { specialDoor: 'rectangularBayWindow', port: 1048 },
  ] as const)('$specialDoor, also in place of a hole', ({ specialDoor, port }) => {
    const opening = make({ symbolId: undefined }, { specialDoor, name: 'hole', width: 2400 })
    expect([opening.leftPortPos(), opening.rightPortPos()].map((one) => round(one as Point))).toEqual([
      [-port, 0],
      [port, 0],
    ])
    const box = opening.entities()[3].bbox()
    expect([box.minX, box.maxX].map(Math.round)).toEqual([-1200, 1200])
    // The answer may be the angle asked for or its opposite; here it is 170 + 180 = 350.
    expect(opening.findSuitableAngle(170)).toBe(350)
  })

  // The comparison is by identity, so a second block with the same content would fail. An ordinary
  // window keeps the symbol it names.
  test('high windows share one block', () => {
    const [first, second, plain] = [true, true, false].map((highWindow) =>
      make({ symbolId: WINDOW }, { name: 'window', highWindow }),
    )
    expect(first.extract().attrs.name).toBe('hight_window')
    expect(second.extract()).toBe(first.extract())
    expect(plain.extract().id).toBe(WINDOW)
  })
})

describe('moving', () => {
  // The text follows the opening up to 90 degrees inclusive and is turned by a further 180 beyond
  // that, so that it isn't read upside down: 85 + 10 = 95 becomes 275. The angle of the opening
  // itself isn't changed in this way.
  test.each([
    { from: 80, by: 10, tag: 90 },
    { from: 85, by: 10, tag: 275 },
    { from: 95, by: 5, tag: 280 },
  ])('turned from $from by $by degrees its number reads at $tag', ({ from, by, tag }) => {
    const opening = make({ rotate: from, sx: 900, sy: 900 })
    const text = withTag(opening)
    opening.rotate((by * Math.PI) / 180)
    expect(text.attrs.rotate).toBeCloseTo(tag)
    expect(opening.attrs.rotate).toBeCloseTo(from + by)
  })

  // Doubling keeps the sign of sx, and with it the hinge side. The automatic number follows the
  // new width of 1800 while the height stays 2100, hence M1821. The text keeps its font size and
  // its distance from the wall line, which is why y is noted before scaling.
  test('a scaled door grows with its number, a window stays as deep as it is', () => {
    const numbered = { isAutoTag: true, numberSettingParams: { prefixStr: 'M', numberOrder: 'SIZE' } } as const
    const opening = make({ position: p(100, 0), sx: -900, sy: 900 }, numbered)
    const text = withTag(opening)
    const { y } = text.attrs.position
    opening.scale(p(0, 0), 2)
    expect(opening.attrs).toMatchObject({ sx: -1800, sy: 1800, position: p(200, 0) })
    expect(opening.customedProps).toMatchObject({ width: 1800, tag: 'M1821' })
    expect(text.customedProps).toMatchObject({ content: 'M1821', fontSize: 3.5 })
    expect(text.attrs.position).toEqual(p(200, y))
    // The depth of a window belongs to its wall, so its sy of 240 is left alone while its width
    // doubles.
    const window = make({ symbolId: WINDOW, sx: 900, sy: 240 }, { name: 'window' })
    window.scale(p(0, 0), 2)
    expect(window.attrs).toMatchObject({ sx: 1800, sy: 240 })
  })

  // A mirror image can't be had by turning, so it needs a negative scale. Across the x axis 270
  // degrees becomes -270 with sy negated; moving the minus sign to sx costs half a turn, and -270
  // + 180 = -90.
  test('the mirror changes the hinge side and takes bay windows along', () => {
    const opening = make({ position: p(0, 500), rotate: 270, sx: 900 })
    opening.mirror(p(0, 0), p(1, 0))
    expect(opening.attrs).toMatchObject({ rotate: -90, sx: -900, position: p(0, -500) })
    // A bay window juts out to one side and is drawn from its parameters, so its sx stays 1. That
    // it was really mirrored shows in its box, which now reaches more than 500 below its position.
    const bay = make({ symbolId: undefined, position: p(0, 500) }, { specialDoor: 'rectangularBayWindow', width: 2000 })
    bay.mirror(p(0, 0), p(1, 0))
    expect(bay.attrs).toMatchObject({ sx: 1, position: p(0, -500) })
    expect(bay.bbox().minY).toBeLessThan(-1000)
  })

  test('grips widen it, and hang it at the other end or on the other side', () => {
    const opening = make({ sx: 900, sy: 900 })
    // Grip 2 is the right end. The left one stays at -450, so the width is 750 + 450 = 1200 and
    // the middle (750 - 450) / 2 = 150. The 30 across the opening is ignored, and the door grows
    // in sy as well.
    opening.moveGripPointsAt(2, p(750, 30))
    expect(opening.attrs).toMatchObject({ sx: 1200, sy: 1200, position: p(150, 0) })
    expect(round(opening.absoluteTowardPoint())).toEqual([-150, 600])
    // Grip 3 chooses the side by where it is dropped. A point right of the middle at 150 and below
    // the opening flips it both ways: the toward point goes from 300 left and 600 above the middle
    // to 300 right and 600 below.
    opening.moveGripPointsAt(3, p(400, -300))
    expect(round(opening.absoluteTowardPoint())).toEqual([450, -600])
    expect(opening.bbox()).toMatchObject({ minY: -600, maxY: 0 })
  })
})

// Selection has to go by the box of what is shown, since the full box is over 100 taller. One unit
// more or less around the shown box decides the outcome.
test('a selection window takes an opening whose grips lie beyond it, as long as all that is seen of it is inside', () => {
  const opening = make({ symbolId: WINDOW, sx: 900 }, { name: 'window' })
  const seen = opening.shownBbox()
  const window = (margin: number) => bboxToRect(expandBbox(seen, margin))
  expect(GeoSelect.contain(opening, window(1))).toBe(true)
  expect(GeoSelect.contain(opening, window(-1))).toBe(false)
  expect(opening.bbox().maxY - opening.bbox().minY).toBeGreaterThan(seen.maxY - seen.minY + 100)
})

test('numbers stand clear of swinging leaves', () => {
  const symbolId = 's:1:00000000000000000000000000000003'
  editor.drawing.addSymbol(symbolId, { id: symbolId, nestedEntities: [side(0, -1, 0, 0)], description: '平开门' })
  // The leaf is as long as the opening is wide, so the number is moved out by 900 and a further
  // 400, whichever way the door is hung. The window has no leaf and gets the 400 alone.
  for (const sx of [900, -900]) expect(make({ symbolId, sx }).calcTagOffset()).toBe(1300)
  expect(make({ symbolId: WINDOW }, { name: 'window' }).calcTagOffset()).toBe(400)
  // Sizes are given in hundreds with two digits: 1500 by 600 is 15 and 06. Without arguments the
  // prefix comes from the type and the sizes from the opening, and an empty prefix gives no number
  // at all.
  expect(make().setWidthHeightTag('M', 1500, 600)).toBe('M1506')
  expect(make({}, { type: '防火门' }).setWidthHeightTag()).toBe('FM0921')
  expect(make().setWidthHeightTag('')).toBe('')
})

test('a door that a mirrored block shows keeps its number on that side once it is free', () => {
  // The mirror lines through the origin are upright, level and slanting, so the result can't
  // depend on a convenient direction.
  for (const line of [p(0, 1), p(1, 0), p(2, 1)]) {
    const door = make({ position: p(1000, 300), sx: 900, sy: 900, rotate: 90 })
    const tag = withTag(door)
    door.placeBy(mirroring(p(0, 0), line))
    const seen = round(tag.attrs.position)
    // Placing the text anew must find it where the mirrored block showed it. If the side were not
    // carried over by placeBy, the number would jump across the wall here.
    door.adjustDoorWindowTag()
    expect(round(tag.attrs.position)).toEqual(seen)
  }
})

// Size and number come from the source, position and hinge side from the target. The source is
// hung the other way with its sx of -1200, yet the target gets 1200. Its toward point moves with
// the width, so just the side of the middle on which it lies is compared.
test('a matched door becomes what the other one is and keeps its hinge side', () => {
  const target = make({ position: p(5000, 0), sx: 900, sy: 900 })
  const source = make({ sx: -1200, sy: 1200 }, { width: 1200, tag: 'M2' })
  withTag(source, 'M2')
  const before = target.absoluteTowardPoint()
  target.format(source)
  expect(target.attrs).toMatchObject({ sx: 1200, position: p(5000, 0) })
  expect(target.absoluteTowardPoint().x - 5000).toBeLessThan(0)
  expect(before.x - 5000).toBeLessThan(0)
  expect(target.getTagTexts().map(({ customedProps }) => customedProps.content)).toEqual(['M2'])
})

describe('a plain block of an older drawing', () => {
  const old = (attrs: ObjectAttrs = {}) =>
    editor.drawing.createNormalEntity<DbDoorWindow>('doorWindow', { symbolId: WINDOW, name: 'window', ...attrs })

  test('its texts become objects, once', () => {
    const id = '20:d:5'
    // Three kinds of entry: an id stays as it is, a record with an id becomes an object and leaves
    // its id behind, and a record without one is dropped. The sx of 0, which would flatten the
    // block, becomes 1.
    const record = { annos: ['20:d:4', { id, format: 'C1', position: p(0, 0) }, { format: 'lost' }], sx: 0 }
    const opening = old(record)
    expect(opening.attrs).toMatchObject({ sx: 1, rotate: 0, tag: '', annos: ['20:d:4', id] })
    const text = editor.drawing.getObject(id)
    expect(text?.attrs.format).toBe('C1')
    // Reading the same record again must find the existing text by its id instead of making a
    // second one.
    old(record)
    expect(editor.drawing.getObject(id)).toBe(text)
  })

  test('it stays with its piece when its wall is divided', async () => {
    const wall = (start: Point, end: Point) => (transaction: BatchRequestTransaction) =>
      void transaction.newEntity('wall', { customedProps: { start, end } })
    await step(wall(p(0, 0), p(9000, 0)))
    const [whole] = editor.drawing.entities() as DbWall[]
    await step((transaction) => {
      const place = { symbolId: WINDOW, name: 'window', position: p(7000, 0), sx: 1000, wallId: whole.id }
      whole.addRefDoorWindow(transaction.newEntity('doorWindow', place))
      transaction.updateEntity(whole)
    })
    // The new wall ends on the first one at 4000 and divides it. The window at 7000 lies in the
    // further piece, so its link has to move there from the wall it named, which is left without
    // partners.
    await step(wall(p(4000, 0), p(4000, 3000)))
    const host = (editor.drawing.entities()[1] as DbDoorWindow).hostWall as DbWall
    expect([host.start(), host.partners().length, whole.partners()]).toEqual([p(4000, 0), 1, []])
  })

  test('a window is bent with a round wall that is long enough', async () => {
    await step((transaction) => {
      transaction.newEntity('wall', {
        customedProps: { type: 'arc', start: p(3000, 0), end: p(0, 3000), radius: 3000, sweep: false },
      })
    })
    const [wall] = editor.drawing.entities()
    const placed = (sx: number) => {
      // The middle of the chord lies nearer to the centre than the arc does: for a width of 1000
      // it is sqrt(3000² - 500²), about 2958, away. In this way both ends of the window stand on
      // the arc.
      const position = GeoDoorWindow.getFinalPosInArc(p(3000, 3000), p(0, 0), sx, 3000)
      return { wallId: wall.id, position, rotate: 135, sx, sy: 1 }
    }
    const window = old(placed(1000))
    // The stored sy of 1 is not used: the depth is that of the wall, 200. The panes therefore run
    // 100 inside and 100 outside the middle line of radius 3000.
    expect(window.getSy()).toBe(200)
    const radii = window.entities().map(({ attrs }) => Math.round(attrs.radius))
    expect(radii.sort()).toEqual([2900, 3100])
    // With a width of 5000 the ends still lie on the full circle, but one of them is near (-595,
    // 2940), past the end of the quarter that the wall covers. Such a window isn't bent.
    expect(old(placed(5000)).isArcSymbol()).toBe(false)
    expect(old({ ...placed(1000), name: 'door' }).isArcSymbol()).toBe(false)
  })
})

test('lines and arcs as records of entities', () => {
  const [start, end] = [p(0, 0), p(1, 0)]
  // The circle in the list below has no counterpart among the nodes and is left out, without
  // leaving a gap in the result.
  const arc = { type: 'arc', start, end, radius: 1, isLargeArc: false, isSweep: true }
  expect(GeoDoorWindow.getNodes([{ type: 'line', start, end }, { type: 'circle' }, arc] as never)).toEqual([
    { type: 'line', attrs: { x1: 0, y1: 0, x2: 1, y2: 0 } },
    { type: 'arc', attrs: { start, end, radius: 1, isLargeArc: false, isSweep: true } },
  ])
})

describe('in a wall', () => {
  // Tests pick entities by index, which relies on their being listed in the order in which they
  // were added.
  const stored = <T extends DbEntity>(type: string) =>
    editor.drawing.entities().filter(({ typeName }) => typeName === type) as T[]
  const gapsOf = (wall: DbWall) => wall.getWallConnectAttrs().gaps.map((gap) => gap.map(round))

  // Runs after the outer setup, so the editor is new. The walls are committed before the window,
  // which then finds the lower one at y = 0. Their thicknesses are 200 and 300, so the depth of a
  // window tells in which of them it stands.
  beforeEach(async () => {
    await step((transaction) => {
      const wall = (start: Point, end: Point, width: number) =>
        transaction.newEntity('wall', { customedProps: { start, end, leftWidth: width, rightWidth: width } })
      wall(p(0, 0), p(6000, 0), 100)
      wall(p(0, 4000), p(6000, 4000), 150)
    })
    await step((transaction) => {
      const window = editor.drawing.createNormalEntity<DbCustomDoorWindow>('customDoorWindow', {
        symbolId: WINDOW,
        position: p(2000, 0),
        sx: 1000,
        sy: 100,
        customedProps: { name: 'window', width: 1000, tag: 'C1' },
      })
      withTag(window, 'C1')
      transaction.newEntityByDbModel(window)
    })
  })

  test('a window is as deep as its wall, and the gap goes with it into another one', async () => {
    const [lower, upper] = stored<DbWall>('wall')
    const [window] = stored<DbCustomDoorWindow>('customDoorWindow')
    expect([window.customedProps.wallId, window.attrs.sy]).toEqual([lower.id, 200])
    expect(gapsOf(lower)).toEqual([
      [
        [1500, 0],
        [2500, 0],
      ],
    ])
    await step((transaction) => {
      // Grip 0 moves the whole window. At 5900 it would stick out of the wall, which ends at 6000;
      // half its width is needed as margin, so it settles at 5500, and on the middle line at y =
      // 4000.
      window.moveGripPointsAt(0, p(5900, 4030))
      transaction.updateEntity(window)
    })
    expect([window.customedProps.wallId, window.attrs.sy, gapsOf(lower)]).toEqual([upper.id, 300, []])
    expect(round(window.getTagTexts()[0].attrs.position)).toEqual([5500, 3600])
    expect(gapsOf(upper)).toEqual([
      [
        [5000, 4000],
        [6000, 4000],
      ],
    ])
    await editor.commitUndo()
    expect([window.customedProps.wallId, window.attrs.sy]).toEqual([lower.id, 200])
  })

  test('it follows a new thickness, and stays behind when its wall is erased', async () => {
    const [lower] = stored<DbWall>('wall')
    const [window] = stored<DbCustomDoorWindow>('customDoorWindow')
    await step((transaction) => {
      lower.write({ leftWidth: 150, rightWidth: 150 })
      transaction.updateEntity(lower)
    })
    expect(window.attrs.sy).toBe(300)
    await step((transaction) => transaction.destroyEntity(lower))
    // The window outlives its wall, with an empty wallId. It may be taken in later by a wall that
    // passes both tests of strayIn: the window lies between its faces and runs along it. The
    // crossing wall fails the second one, as the sine of 90 degrees is far above the limit.
    expect(window.customedProps.wallId).toBe('')
    // A wall that is built there again takes it in, one that only crosses it doesn't.
    const build = (start: Point, end: Point) =>
      step((transaction) => void transaction.newEntity('wall', { customedProps: { start, end } }))
    await build(p(2000, -900), p(2000, 900))
    expect(window.customedProps.wallId).toBe('')
    await build(p(1000, 0), p(5000, 0))
    expect((window.hostWall as DbWall).partners()).toEqual([window])
  })

  test('in the middle of a round wall it stays there when the wall bulges more', async () => {
    await step((transaction) => {
      const customedProps = { type: 'arc', start: p(9000, 0), end: p(9000, 6000), radius: 3000, sweep: false } as const
      transaction.newEntity('wall', { customedProps })
      transaction.newEntity('customDoorWindow', { symbolId: DOOR, position: p(12_000, 3000), rotate: 90, sx: 900 })
    })
    const wall = stored<DbWall>('wall')[2]
    const door = stored<DbCustomDoorWindow>('customDoorWindow')[1]
    // The wall alone is put into the step. Its middle moves from 12000 to 13000, and carryOpenings
    // takes the door along, since the door isn't queued itself.
    await step((transaction) => {
      wall.moveGripPointsAt(1, p(13_000, 3000))
      transaction.updateEntity(wall)
    })
    expect([round(door.attrs.position), Math.round(door.attrs.rotate)]).toEqual([[13_000, 3000], 90])
  })

  test('bent with a round wall, it lies as before when the step is taken back', async () => {
    await step((transaction) => {
      const customedProps = { type: 'arc', start: p(9000, 0), end: p(9000, 6000), radius: 3000, sweep: false } as const
      transaction.newEntity('wall', { customedProps })
      const look = { symbolId: WINDOW, rotate: 90, sx: 2000, sy: 200 }
      const own = { name: 'window', width: 2000 }
      transaction.newEntity('customDoorWindow', { ...look, position: p(12_000, 3000), customedProps: own })
    })
    const wall = stored<DbWall>('wall')[2]
    const bent = stored<DbCustomDoorWindow>('customDoorWindow')[1]
    const before = bent.bbox()
    // The view measures what has changed, one after the other.
    editor.drawing.events.onUpdateEntity.addEventListener((entity) => void [entity].flat().map((one) => one.bbox()))
    await step((transaction) => {
      wall.moveGripPointsAt(1, p(10_000, 3000))
      bent.translate(p(-2000, 0))
      for (const one of [bent, wall]) transaction.updateEntity(one)
    })
    // Makes sure that the step had an effect, as the comparison after the undo would otherwise
    // prove nothing.
    expect(bent.bbox()).not.toEqual(before)
    await editor.commitUndo()
    expect(bent.bbox()).toEqual(before)
  })

  test('a stretch takes it along with one end of its wall, which turns', async () => {
    const [lower] = stored<DbWall>('wall')
    const [window] = stored<DbCustomDoorWindow>('customDoorWindow')
    await step((transaction) => {
      // The box catches the start of the wall, which goes to (0, -4500), while the end stays at
      // (6000, 0). The window is moved by the same amount to (2000, -4500), which is what
      // pullIntoWall recognises as a stretch. Along the new direction (0.8, 0.6) it lies 2000 *
      // 0.8 = 1600 from the start, hence (1280, -3540), turned by about 37 degrees.
      lower.updateStretchModel(lower.getSelectPoints({ x: -10, y: 10, width: 20, height: 20 }), p(0, -4500))
      window.translate(p(0, -4500))
      for (const one of [lower, window]) transaction.updateEntity(one)
    })
    expect(window.customedProps.wallId).toBe(lower.id)
    // The foot of the perpendicular from where the stretch has put it.
    expect([...round(window.attrs.position), Math.round(window.attrs.rotate)]).toEqual([1280, -3540, 37])
  })

  test('inside a block the gap stays, wherever the block is inserted', async () => {
    const members = [...stored('wall').slice(0, 1), ...stored('customDoorWindow')]
    await step((transaction) => {
      const options = { blockName: 'part', basePoint: p(1000, 500), entities: members }
      const { extract } = createDbExtractInTransaction(transaction, options, editor.drawing)
      editor.drawing.addExtract(extract)
    })
    const [reference] = stored<DbBlockReference>('blockReference')
    const parts = reference.explodeModel()
    const window = parts.find(({ typeName }) => typeName === 'customDoorWindow') as DbCustomDoorWindow
    // Exploding brings the members back to the coordinates they had, whatever base point the block
    // was given.
    expect(round(window.attrs.position)).toEqual([2000, 0])
    const wall = (reference.definitionEntities() as DbWall[]).find(({ typeName }) => typeName === 'wall')
    // Inside the block positions count from the base point, so the middle of the gap on the upper
    // face, (2000, 100), is at (1000, -400). The small box around it must not touch a face.
    expect(wall?.entities().some((face) => face.isIntersectedWith({ x: 990, y: -390, width: 20, height: 20 }))).toBe(
      false,
    )
    expect(wall?.partners()).toHaveLength(1)
  })

  test('doorway lines stand on the faces of the wall', () => {
    const [window] = stored<DbCustomDoorWindow>('customDoorWindow')
    // Works on a copy, so the stored window and the other cases don't see the changed parameter.
    // The wall is 200 deep, which puts the inside line at y = 100 and the middle one at 0.
    const lines = (posType: 'middle' | 'inside' | 'double') => {
      const opening = window.clone()
      opening.updateCustomedProps((props) => void (props.doorwayParam = { posType }))
      return opening.creatDoorwayLine().map(({ attrs }) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2].map(Math.round))
    }
    expect(lines('middle')).toEqual([[1500, 0, 2500, 0]])
    expect(lines('inside')).toEqual([[1500, 100, 2500, 100]])
    expect(lines('double')).toHaveLength(2)
  })
})
