/*
 * Lays ducts and fittings in a fake editor, changes some of them and checks where the others end
 * up. Each test draws with `lay`, makes its changes with `step`, `push` or editor commands, and
 * then compares rounded coordinates or partner ids, while `expectWhole` checks the ties between
 * ducts, mouths and flanges. The helpers share one `editor`, which is made anew before each test.
 * Tests pick ducts by their index in `runs()`, so the order of laying matters.
 */
import { beforeEach, expect, test } from 'vitest'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import mirror from '#commands/modify/mirror/feature.ts'
import move from '#commands/modify/move/feature.ts'
import moveVertex from '#commands/modify/moveVertex/feature.ts'
import { feature } from '#common/feature.ts'
import { setNotifier } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type DbAirDuct, isPtOnDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import ducts from '#plugins/hvac/objects/ducts/feature.ts'
import type { DbFlange } from '#plugins/hvac/objects/ducts/flange.ts'
import fittings from '#plugins/hvac/objects/fittings/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { ConnectionLine } from '../lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '../lines/device.ts'
import type { Fitting } from './contacts.ts'
import { isFitting } from './contacts.ts'

type Ends = [x1: number, y1: number, x2: number, y2: number]
const p = (x: number, y: number): Point => ({ x, y })

/** It sits in a duct, also beside its middle. */
class DbVent extends DbBaseDevice<{ ductId: string }> {
  static override readonly typeName = 'vent'
  static override readonly lineField = 'ductId'
  static override readonly refs = lineRefs('ductId')
  override get reach(): number {
    return 1000
  }
  override standsOn(run: ConnectionLine): boolean {
    return isPtOnDuct(run as ConnectionLine & DbAirDuct, this.position)
  }
}

let editor: FakeEditor
beforeEach(() => {
  const commands = [clone, erase, mirror, move, moveVertex]
  const vents = feature({ customClasses: [DbVent] })
  editor = new FakeEditor([core, line, polyline, block, ducts, fittings, vents, ...commands])
})

/**
 * `fill` gathers everything for one commit, so its changes are settled together and one undo takes
 * them back. Await it before reading positions, as neighbours follow during the commit.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
const all = <T extends DbEntity>(typeName: string) =>
  editor.drawing.entities().filter((entity): entity is T => entity.typeName === typeName)

/** In the order in which they were laid. */
const runs = () => all<DbAirDuct>('airDuct')
const places = () =>
  runs().map(({ start, end }) => [start.x, start.y, end.x, end.y].map((n) => Math.round(n * 1e3) / 1e3))
const joints = () => editor.drawing.entities().filter((one): one is Fitting & DbEntity => isFitting(one))
const centers = () =>
  joints().map(({ joint: { center } }) => [center.x, center.y].map((n) => Math.round(n * 1e3) / 1e3))

const duct = ([x1, y1, x2, y2]: Ends, more = {}) => ({ customedProps: { start: p(x1, y1), end: p(x2, y2), ...more } })
/** With a mouth at each of the points. */
const fitting = (center: Point, points: Point[], width = 400) => ({
  customedProps: { position: center, endPoints: points.map((point) => ({ point, width })) },
})
/**
 * Neither the ducts nor the fittings given here name each other. Their ties come from ends and
 * mouths that lie on the same point.
 */
const lay = (list: Ends[], rest: [typeName: string, record: object][] = []) =>
  step((t) => {
    for (const ends of list) t.newEntity('airDuct', duct(ends))
    for (const [typeName, record] of rest) t.newEntity(typeName, record)
  })

/** Every end is in the mouth that names it, every flange across its mouth. */
function expectWhole(): void {
  for (const one of joints())
    for (const [port, { point, width, partnerId }] of one.joint.mouths.entries()) {
      const partner = editor.drawing.getObject(partnerId) as DbAirDuct | undefined
      if (partner?.typeName === 'airDuct') {
        // Looked up from the duct's side: the end that names this fitting must lie in this very
        // mouth. If the duct does not name it back, `end` is undefined and the check fails. Free
        // mouths skip this, but not the flange check.
        const end = (['start', 'end'] as const).find((at) => partner.partnerId(at) === one.selId)
        expect(end && samePoint(partner[end], point, 1e-3) && partner.width === width).toBe(true)
      }
      const flanges = all<DbFlange>('flange').filter(
        ({ customedProps }) => customedProps.fittingId === one.selId && customedProps.port === port,
      )
      // Exactly one flange per mouth: a missing one gives `[]`, and one left over gives a second
      // entry.
      expect(flanges.map((flange) => samePoint(flange.center(), point, 1e-3))).toEqual([true])
    }
}

const push = (run: DbAirDuct, x: number, y: number) =>
  step((t) => {
    run.translate(p(x, y))
    t.updateEntity(run)
  })
const select = (...entities: DbEntity[]) => editor.drawing.selectSet.addEntities(entities)

/**
 * Both mouths are 400 from the corner at (1000, 0). Mouth 0 holds the lying duct, `runs()[0]`, and
 * mouth 1 the upright one, `runs()[1]`.
 */
const elbow: Parameters<typeof lay> = [
  [
    [0, 0, 600, 0],
    [1000, 400, 1000, 2000],
  ],
  [['airDuctElbow', fitting(p(1000, 0), [p(600, 0), p(1000, 400)])]],
]

test.each([
  ['by its grip', () => {}],
  ['by moving it', () => editor.triggerCmd('move')],
])('a duct that is pushed aside %s takes its elbow along, and the next one becomes longer', async (_, begin) => {
  await lay(...elbow)
  select(runs()[0])
  begin()
  editor.click(300, 0)
  editor.click(300, -250)
  await editor.settled()
  // The lying duct keeps its length and takes the corner down to y = -250. The upright one then
  // starts at 400 - 250 = 150, and its far end stays.
  expect(places()).toEqual([
    [0, -250, 600, -250],
    [1000, 150, 1000, 2000],
  ])
  expect(centers()).toEqual([[1000, -250]])
  expectWhole()
  // One batch for laying and one for the push. Whatever follows is in the same commit, so a single
  // undo restores both ducts and the elbow.
  expect(editor.batches).toHaveLength(2)
  await editor.commitUndo()
  expect([places(), centers()]).toEqual([elbow[0], [[1000, 0]]])
  expectWhole()
})

test('whoever leaves a fitting no room is told that it has let go', async () => {
  await lay(...elbow)
  const told: string[] = []
  const restore = setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined })
  // At 600 the bend takes 650 from the corner at x = 1000, which leaves the duct 350, and nobody
  // is told. At 2600 it would take 2650, more than the 1000 there are, so the one message comes
  // from the second round.
  for (const width of [600, 2600])
    await step((t) => {
      runs()[0].write({ width })
      t.updateEntity(runs()[0])
    })
  restore()
  expect(told).toEqual(['fitting.letGo'])
  expect(runs().map((run) => [run.partnerId('start'), run.partnerId('end')].filter(Boolean).length)).toEqual([0, 1])
})

test('a wider duct has wider mouths, and its neighbours give way; both ducts may be pushed at once', async () => {
  await lay(...elbow)
  const [first, second] = runs()
  await step((t) => {
    first.write({ width: 600 })
    t.updateEntity(first)
  })
  // A bend as wide as its wider duct, and 50 more.
  expect(places()).toEqual([
    [0, 0, 350, 0],
    [1000, 650, 1000, 2000],
  ])
  expectWhole()
  // The corner goes to where the two moved axes cross, (1300, -100). With mouths 650 away from it
  // the lying duct ends at 650 and the upright one starts at -100 + 650 = 550.
  await step((t) => {
    first.translate(p(0, -100))
    second.translate(p(300, 0))
    for (const one of [first, second]) t.updateEntity(one)
  })
  expect([places(), centers()]).toEqual([
    [
      [0, -100, 650, -100],
      [1300, 550, 1300, 2000],
    ],
    [[1300, -100]],
  ])
  expectWhole()
})

test('through a tee and a reducer a push goes on to the next elbow; vents come along', async () => {
  // The two end lines lie 150 to either side of `x` and are 400 long, so `reducer(1150)` fills the
  // gap between the ducts that meet it at 1000 and 1300.
  const reducer = (x: number) =>
    [-1, 1].map((way) => ({
      ...{ leftPoint: p(x + way * 150, 200), rightPoint: p(x + way * 150, -200), section: 'rect', thickness: 400 },
    }))
  await lay(
    [
      [0, 0, 1000, 0],
      [1300, 0, 2000, 0],
      [2900, 0, 4000, 0],
      [2450, 450, 2450, 2000],
      [4450, -450, 4450, -2000],
    ],
    [
      ['reducer', { customedProps: { endLines: reducer(1150) } }],
      ['airDuctTee', fitting(p(2450, 0), [p(2000, 0), p(2900, 0), p(2450, 450)])],
      ['airDuctElbow', fitting(p(4450, 0), [p(4000, 0), p(4450, -450)])],
      ['vent', { position: p(3500, 0) }],
    ],
  )
  expectWhole()
  // Everything in line with the pushed duct shifts by 100, the vent included. The branch and the
  // last duct run in the direction of the push, so just their near ends move: 450 to 550 and -450
  // to -350.
  await push(runs()[0], 0, 100)
  expect(places()).toEqual([
    [0, 100, 1000, 100],
    [1300, 100, 2000, 100],
    [2900, 100, 4000, 100],
    [2450, 550, 2450, 2000],
    [4450, -350, 4450, -2000],
  ])
  expect(centers()).toEqual([
    [1150, 100],
    [2450, 100],
    [4450, 100],
  ])
  expect(all('vent')[0].attrs.position).toEqual(p(3500, 100))
  expectWhole()
  // The branch slides along the main duct, of which one part becomes longer and the other shorter.
  await push(runs()[3], 200, 0)
  // The tee goes from x = 2450 to 2650 and its mouths, 450 to either side, to 2200 and 3100. The
  // outer ends at 1300 and 4000 stay.
  expect(places().slice(1, 3)).toEqual([
    [1300, 100, 2200, 100],
    [3100, 100, 4000, 100],
  ])
  expectWhole()
})

// Turned by 45°, the bend begins 400·(1 + √2) + 50 before the corner.
test.each<[string, (first: DbAirDuct) => void, Ends, boolean]>([
  ['was pulled along its axis is put back', (duct) => duct.moveGripPointsAt(2, p(300, 0)), [0, 0, 600, 0], true],
  ['was turned ends in its turned elbow', (duct) => duct.moveGripPointsAt(0, p(0, 600)), [0, 600, 282, 318], true],
  ['leaves the next one no length stays alone', (duct) => duct.translate(p(0, 1800)), [0, 1800, 600, 1800], false],
])('a duct that %s', async (_, change, ends, isTied) => {
  await lay(...elbow)
  const [first] = runs()
  await step((t) => {
    change(first)
    t.updateEntity(first)
  })
  expect(places()[0].map(Math.round)).toEqual(ends.map(Math.round))
  expect(Boolean(first.partnerId('end'))).toBe(isTied)
  expect(centers()).toHaveLength(1)
  expectWhole()
})

test('of two ducts on each other the one that is left when the other is erased belongs to the mouth', async () => {
  await lay(...elbow)
  await lay([[1000, 400, 1000, 1200]])
  const [, tied, other] = runs()
  await step((t) => t.destroyEntity(tied))
  const [{ mouths }] = joints().map(({ joint }) => joint)
  expect(mouths[1].partnerId).toBe(other.selId)
  expectWhole()
})

test('of two tees on each other the one that is left when the other is erased has the ducts of both', async () => {
  const tee = fitting(p(0, 0), [p(-450, 0), p(450, 0), p(0, 450)])
  await lay([[-3000, 0, -450, 0]], [['airDuctTee', tee]])
  // The second tee lies exactly on the first. Whichever of them holds a duct before the erasing,
  // both ducts must name the remaining one afterwards.
  await lay([[450, 0, 3000, 0]], [['airDuctTee', tee]])
  const [first] = joints()
  await step((t) => t.destroyEntity(first))
  expect(runs().map((run) => run.partnerId('start') ?? run.partnerId('end'))).toEqual(Array(2).fill(joints()[0].selId))
  expectWhole()
})

test('a duct at another height passes a mouth by', async () => {
  await lay(...elbow)
  await step((t) => t.destroyEntity(runs()[1]))
  await step((t) => void t.newEntity('airDuct', duct([1000, 400, 1000, 2000], { centerLineElevation: 5 })))
  expect(runs()[1].partnerId('start')).toBeUndefined()
  await step((t) => void t.newEntity('airDuct', duct([1000, 400, 1000, 2000])))
  expect(runs()[2].partnerId('start')).toBe(joints()[0].selId)
})

test('a vent beside the middle of a duct that is drawn under it later belongs to it', async () => {
  // No duct is there yet, so the vent cannot find one in its own commit. The tie has to be made
  // when the duct is laid.
  await step((t) => void t.newEntity('vent', { position: p(500, 150) }))
  await lay([[0, 0, 1000, 0]])
  const [vent] = all<DbVent>('vent')
  expect(vent.customedProps.ductId).toBe(runs()[0].selId)
  await push(runs()[0], 0, 70)
  expect(vent.position).toEqual(p(500, 220))
  // Longer at its start it leaves the vent where it is.
  await step((t) => {
    runs()[0].moveGripPointsAt(0, p(-500, 70))
    t.updateEntity(runs()[0])
  })
  expect(vent.position).toEqual(p(500, 220))
})

test('a fitting that names its ducts has them cut back to its mouths, and one that it names twice divided', async () => {
  await lay([
    [0, 0, 6000, 0],
    [6000, 100, 6000, 3000],
    [3000, 0, 3000, 2000],
  ])
  await step((t) => void t.newEntity('vent', { position: p(5000, 100) }))
  // Gives each mouth the id of the duct whose index stands at the same position in `places`, with
  // `runs()` read at the time of the call. The parameter hides the helper `places` in here.
  const named = (record: ReturnType<typeof fitting>, ...places: number[]) => {
    const ids = runs().map(({ selId }) => selId)
    const endPoints = record.customedProps.endPoints.map((end, i) => ({ ...end, id: ids[places[i]] }))
    return { customedProps: { ...record.customedProps, endPoints } }
  }
  const corner = named(fitting(p(6000, 0), [p(5550, 0), p(6000, 450)]), 0, 1)
  await step((t) => void t.newEntity('airDuctElbow', corner))
  expect(places().slice(0, 2)).toEqual([
    [0, 0, 5550, 0],
    [6000, 450, 6000, 3000],
  ])
  // Indexes `0, 0, 2` name the long duct for both mouths in line, so it is divided. The part up to
  // 2550 keeps its id, and the part from 3450 is a new entity and comes last in `runs()`.
  const tee = named(fitting(p(3000, 0), [p(2550, 0), p(3450, 0), p(3000, 450)]), 0, 0, 2)
  await step((t) => void t.newEntity('airDuctTee', tee))
  expect(places()).toEqual([
    [0, 0, 2550, 0],
    [6000, 450, 6000, 3000],
    [3000, 450, 3000, 2000],
    [3450, 0, 5550, 0],
  ])
  expectWhole()
  expect(
    joints()
      .flatMap(({ joint }) => joint.mouths)
      .every(({ partnerId }) => partnerId),
  ).toBe(true)
  expect(all<DbVent>('vent')[0].customedProps.ductId).toBe(runs()[3].selId)
  // What is cut in the middle is still held at its end.
  await step((t) => {
    const [, , , rest] = runs()
    // The stretch from 4000 to 4500 is dropped. New ducts from 3450 to 4000 and from 4500 to 5550
    // replace `rest`, and tee and elbow must each find theirs.
    for (const piece of rest.getBreakCurves(p(4000, 0), p(4500, 0))) t.newEntityByDbModel(piece)
    t.destroyEntity(rest)
  })
  expectWhole()
  expect(
    joints()
      .flatMap(({ joint }) => joint.mouths)
      .every(({ partnerId }) => partnerId),
  ).toBe(true)
})

test('where two whole ducts cross, a four-way divides both', async () => {
  await lay([
    [0, 0, 4000, 0],
    [2000, 2000, 2000, -2000],
  ])
  const [across, down] = runs().map(({ selId }) => selId)
  const record = fitting(p(2000, 0), [p(1500, 0), p(2500, 0), p(2000, 500), p(2000, -500)])
  // Mouths 0 and 1 name the lying duct, 2 and 3 the upright one. That one runs downwards, so the
  // part that keeps its id is the upper one.
  const endPoints = record.customedProps.endPoints.map((end, i) => ({ ...end, id: i < 2 ? across : down }))
  await step((t) => void t.newEntity('airDuctFourWay', { customedProps: { ...record.customedProps, endPoints } }))
  expect(places()).toEqual([
    [0, 0, 1500, 0],
    [2000, 2000, 2000, 500],
    [2500, 0, 4000, 0],
    [2000, -500, 2000, -2000],
  ])
  expectWhole()
  await step((t) => t.destroyEntity(joints()[0]))
  expect(places()).toEqual([
    [0, 0, 4000, 0],
    [2000, 2000, 2000, -2000],
  ])
})

test('what stood between two ducts in line leaves one whole duct; its flanges go with it', async () => {
  await lay(
    [
      [0, 0, 2000, 0],
      [2900, 0, 4000, 0],
      [2450, 450, 2450, 2000],
      [4450, -450, 4450, -2000],
    ],
    [
      ['airDuctTee', fitting(p(2450, 0), [p(2000, 0), p(2900, 0), p(2450, 450)])],
      ['airDuctElbow', fitting(p(4450, 0), [p(4000, 0), p(4450, -450)])],
    ],
  )
  // The ducts up to 2000 and from 2900 are joined across the gap of 900. The branch stands at a
  // right angle to them and stays as it is.
  await step((t) => t.destroyEntity(joints()[0]))
  expect(places()).toEqual([
    [0, 0, 4000, 0],
    [2450, 450, 2450, 2000],
    [4450, -450, 4450, -2000],
  ])
  expect(all('flange')).toHaveLength(2)
  expectWhole()
  // The elbow was tied to the duct that has been absorbed, so this push shows that the joined duct
  // took over the tie.
  await push(runs()[0], 0, -50)
  expect(centers()).toEqual([[4450, -50]])
  await editor.commitUndo()
  await editor.commitUndo()
  expect(places()).toHaveLength(4)
  expectWhole()
})

test('copies and mirror images belong together as their originals do; one alone is free', async () => {
  await lay(...elbow)
  select(...runs(), ...joints())
  editor.triggerCmd('clone')
  editor.click(0, 0)
  editor.click(0, 5000)
  editor.key('Escape')
  await editor.settled()
  expect(all('flange')).toHaveLength(4)
  expectWhole()
  // `runs()[2]` is the copy of the lying duct. It has to pull the copied elbow to 4750 and leave
  // the original at 0, so copies must name copies.
  await push(runs()[2], 0, -250)
  expect(centers()).toEqual([
    [1000, 0],
    [1000, 4750],
  ])
  expectWhole()

  editor.drawing.selectSet.reset()
  select(joints()[0])
  editor.triggerCmd('clone')
  editor.click(0, 0)
  editor.click(9000, 0)
  editor.key('Escape')
  await editor.settled()
  expect(joints()[2].joint.mouths.map(({ partnerId }) => partnerId)).toEqual([undefined, undefined])
  expect(all('flange')).toHaveLength(6)
  expectWhole()

  await step((t) => {
    // The loop covers flanges too. Mirrored at x = 0 and doubled about the origin, the duct from 0
    // to 600 runs from 0 to -1200, and its width of 400 becomes 800.
    for (const one of editor.drawing.entities()) {
      one.mirror?.(p(0, 0), p(0, 1))
      one.scale?.(p(0, 0), 2)
      t.updateEntity(one)
    }
  })
  expect(places()[0]).toEqual([0, 0, -1200, 0])
  expect(runs()[0].width).toBe(800)
  expectWhole()
})

test('a fitting that was stretched past the end of a duct lets go of it, though another one tore off as well', async () => {
  await lay(
    [
      [-3000, 0, -450, 0],
      [450, 0, 3000, 0],
      [0, 450, 0, 3000],
    ],
    [['airDuctTee', fitting(p(0, 0), [p(-450, 0), p(450, 0), p(0, 450)])]],
  )
  const [left, right, branch] = runs()
  // Tee and left duct rise by 5000 together and stay tied. The right duct starts at the moved
  // mouth but slants down to (3000, 0), so it is not in line with it. The branch still ends at
  // 3000, while its mouth is now at 5450.
  await step((t) => {
    left.translate(p(0, 5000))
    right.moveGripPointsAt(0, p(450, 5000))
    joints()[0].translate?.(p(0, 5000))
    for (const one of [left, right, ...joints()]) t.updateEntity(one)
  })
  expect(joints()[0].joint.mouths.map(({ partnerId }) => partnerId)).toEqual([left.selId, undefined, undefined])
  expect([left, right, branch].map((run) => run.partnerId('start') ?? run.partnerId('end'))).toEqual([
    joints()[0].selId,
    undefined,
    undefined,
  ])
  expectWhole()
})
