/*
 * Lays out lamps, detectors, cabinets, wires, trays and a room in separate regions of one plan,
 * then edits some of them. Most steps run a single command through `plan.person`; the ones that
 * need a key or a selection in the middle drive the editor directly and end with `leave`. The
 * wires start from places where lamps were put, and later steps find entities again through
 * `plan.near`, so the regions and the order of steps belong together.
 */
import type { Point } from '#geometry/base/types.ts'
import { symbols as roomSymbols } from '#plugins/electrical/commands/layouts/symbols.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

const [LAMP, HEAT] = ['a', 'b'].map((letter) => `s:1:${letter.repeat(32)}`)
const WIRE = 'planeWiring'

/**
 * `wiringPosition` is 0 for the wires between the lamps and 1 for the two that cross them, so the
 * crossings have wires of different positions.
 */
const wire = ({ person }: Plan, loopNumber: string, wiringPosition: number, ...points: Point[]) =>
  person.click('arbitraryWiring', { loopNumber, wiringPosition }, ...points)
const tray = ({ person }: Plan, width: number, ...points: Point[]) =>
  person.click('drawBridge', { system: '强电', width, height: 100 }, ...points)
const detectors = ({ person }: Plan, params: object, ...points: Point[]) =>
  person.click('warmSmokeSensation', { symbolId: HEAT, ...params }, ...points)

/** Devices in all arrangements with their wires, cabinets and trays. */
export const electricalWork: Work = {
  symbols: async ({ person: { drawing } }) => {
    // A circle of diameter 1 about the origin, shared by all symbols registered here.
    const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
    drawing.addSymbol(LAMP, { id: LAMP, description: '普通灯', type: '灯具', nestedEntities })
    // Those of rooms keep their names in the library.
    for (const id of Object.values(roomSymbols)) drawing.addSymbol(id, { id, description: '吸顶灯', nestedEntities })
    drawing.addSymbol(HEAT, { id: HEAT, description: '感温探测器', type: '消防', nestedEntities })
  },
  // Awaits each click so that one command is done before the next begins. The three lamps form a
  // right angle whose sides the first two wires follow.
  lamps: async (plan) => {
    for (const at of [plan.at(0, 0), plan.at(3000, 0), plan.at(3000, 3000)])
      await plan.person.click('arbitraryArrange', { symbolId: LAMP, autoConnect: false }, at)
  },
  // Runs at y 0 from x 0 to 3000. The wire at x 1500 and the slanted one from (500, -700) to
  // (2500, 700) both cross it at (1500, 0), so three wires meet in one point.
  wire: (plan) => wire(plan, 'WL1', 0, plan.at(0, 0), plan.at(3000, 0)),
  'wire across': (plan) => wire(plan, 'WL1', 0, plan.at(3000, 0), plan.at(3000, 3000)),
  'wire below it': (plan) => wire(plan, 'WL2', 1, plan.at(1500, -1000), plan.at(1500, 1000)),
  'wire at a slant below both': (plan) => wire(plan, 'WL3', 1, plan.at(500, -700), plan.at(2500, 700)),
  'wire on top': (plan) => plan.person.use('wireUp', [plan.near(WIRE, 1500, 900)], ''),
  'wire below': (plan) => plan.person.use('wireDown', [plan.near(WIRE, 1000, 0)], ''),
  'number of conductors': (plan) => plan.person.click('numberOfWires', { count: 3 }, plan.at(3000, 1500)),
  'loop number': (plan) => plan.person.click('loopNumber', {}, plan.at(2500, 0), plan.at(2800, -800)),
  'lamps in rows': (plan) => {
    const params = { symbolId: LAMP, rowNum: 2, colNum: 3, distanceToEdges: 0.5 }
    return plan.person.click('rectArrange', params, plan.at(6000, 0), plan.at(15_000, 6000), plan.at(7000, 3000))
  },
  'lamps on an arc': (plan) => {
    // The first two places lie level, 8000 apart, and the third is 3000 above their middle.
    const places = [plan.at(6000, 9000), plan.at(14_000, 9000), plan.at(10_000, 12_000)]
    return plan.person.click('arcUniformArrange', { symbolId: LAMP, count: 4 }, ...places)
  },
  detectors: (plan) => detectors(plan, { isAuto: true }, plan.at(20_000, 0), plan.at(32_000, 8000)),
  'detectors beside the pointer': (plan) =>
    detectors(
      plan,
      { isAuto: false, layoutModes: 'free', offestX: 700, offestY: 200 },
      ...[plan.at(20_000, 10_000), plan.at(25_000, 10_000)],
    ),
  'detectors on arcs': (plan) =>
    detectors(
      plan,
      { isAuto: false, layoutModes: 'sector' },
      ...[plan.at(20_000, 15_000), plan.at(32_000, 15_000), plan.at(26_000, 21_000)],
    ),
  // Numbers three cabinets from 1, so the next row starts at 4 to carry on without a repeated
  // number.
  cabinets: (plan) => {
    const params = { startNumber: 1, count: 3, length: 800, thickness: 300, XOffset: 100, YOffset: 50 }
    return plan.person.click('electricalCabinet', params, plan.at(40_000, 0))
  },
  'cabinets across': async (plan) => {
    const { editor } = plan.person
    // The editor's `move` and `click` take bare coordinates, so the place is brought into the
    // turned and shifted plan first.
    const { x, y } = plan.at(50_000, 3000)
    await editor.triggerCmd('electricalCabinet', { params: { startNumber: 4, count: 2, length: 800, thickness: 300 } })
    editor.move(x, y)
    // The letter has to be typed after the pointer has moved and before the click, which is why
    // this step doesn't go through `person.click`.
    editor.inputViewController.type('a')
    editor.click(x, y)
    await plan.person.leave()
  },
  'wire to a cabinet': (plan) => wire(plan, 'WL5', 0, plan.at(40_000, 3000), plan.at(40_900, 50)),
  'cabinets numbered anew': (plan) => plan.person.use('markEleCabinet', [plan.near('cabinet', 40_000, 0)], '#0,0'),
  // The corner at x 46000 makes two runs. Both branches start on the level one, at 43000 and
  // 41000, and the upright one is pushed aside by 500 afterwards.
  trays: (plan) => tray(plan, 200, plan.at(40_000, 10_000), plan.at(46_000, 10_000), plan.at(46_000, 14_000)),
  'tray branch': (plan) => tray(plan, 100, plan.at(43_000, 10_000), plan.at(43_000, 13_000)),
  'tray branch at a slant': (plan) => tray(plan, 100, plan.at(41_000, 10_000), plan.at(41_800, 8500)),
  'a tray pushed aside': (plan) => plan.person.move([plan.near('bridge', 46_000, 12_000)], plan.by(500, 0)),
  'a lamp moved': (plan) => plan.person.move([plan.near('device', 3000, 3000)], plan.by(600, 400)),
  room: async (plan) => {
    // Listed in order around the room, because each wall runs from one corner to the next.
    const corners = [plan.at(60_000, 0), plan.at(66_000, 0), plan.at(66_000, 9000), plan.at(60_000, 9000)]
    await plan.person.change([], (transaction) => {
      for (const [i, start] of corners.entries()) {
        // The remainder closes the ring: for i = 3 the end is `corners[0]`, so the last wall runs
        // from (60000, 9000) back to (60000, 0).
        const customedProps = { start, end: corners[(i + 1) % 4], leftWidth: 100, rightWidth: 100 }
        transaction.newEntity('wall', { customedProps })
      }
    })
    // Needs the four walls in the drawing already, as the place only tells which enclosed space is
    // meant.
    await plan.person.click('createRoom', {}, plan.at(63_000, 4000))
  },
  'lamps of the room': async (plan) => {
    const { editor, drawing } = plan.person
    await editor.triggerCmd('autoArrangeOfLight')
    // The command is given a cabinet first and a room second, each confirmed with Enter, so the
    // order of this list matters.
    for (const typeName of ['cabinet', 'room']) {
      // The place is that of the first cabinet, but it serves for the room too: `near` takes the
      // nearest of a kind however far off, and this work draws just one room.
      drawing.selectSet.addEntities([plan.near(typeName, 40_000, 0)])
      editor.key('Enter')
    }
    // Waits for the command to finish its work before leaving it.
    await editor.settled()
    await plan.person.leave()
  },
  undo: (plan) => plan.person.replay('undo', 3),
}
