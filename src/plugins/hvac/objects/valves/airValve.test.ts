/*
 * Checks how dampers, caps and upright ducts keep together with the ducts they are attached to.
 * Before every test a fake editor is set up with one duct from x = 0 to 4000 and a damper at 1000.
 * The tests then change objects in transactions and read the outcome from the drawing, since the
 * adjustments to the neighbours show after a commit. The variables editor and duct are shared and
 * set anew each time, so no test depends on another.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../ducts/airDuct.ts'
import ducts from '../ducts/feature.ts'
import type { DbAirValve } from './airValve.ts'
import valves from './feature.ts'

let editor: FakeEditor
let duct: DbAirDuct
const p = (x: number, y: number): Point => ({ x, y })
/**
 * Fills one transaction and commits it. Callers have to await it before they look at the drawing.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
const all = <T>(typeName: string) => editor.drawing.getModelsByTypeName(typeName) as unknown as T[]
/**
 * Start x, end x and y of each duct, from left to right. Adding 0 turns -0 into 0, which toEqual
 * would tell apart.
 */
const runs = () =>
  all<DbAirDuct>('airDuct')
    .map(({ start, end }) => [start.x, end.x, start.y].map((value) => Math.round(value) + 0))
    .sort((a, b) => a[0] - b[0])
/**
 * The damper from the setup, as it is the first of its type to be created.
 */
const valve = () => all<DbAirValve>('ariValve')[0]

beforeEach(async () => {
  editor = new FakeEditor([core, annotation, viewport, block, polyline, line, ducts, valves])
  await step((t) => {
    const customedProps = { start: p(0, 0), end: p(4000, 0), width: 400, height: 200 }
    duct = t.newEntity<DbAirDuct>('airDuct', { customedProps }) as DbAirDuct
  })
  // A step of its own, so that the duct is already in the drawing when the damper refers to it.
  await step((t) => {
    // Both ends name the same duct, which is what the damper then divides.
    const ends = [{ airDuctId: duct.selId }, { airDuctId: duct.selId }]
    t.newEntity('ariValve', {
      position: p(1000, 0),
      sx: 0.6,
      sy: 0.4,
      customedProps: { length: 300, width: 400, ends },
    })
  })
})

test('a damper divides its duct, goes with it, is as wide, and leaves it whole', async () => {
  // The damper is 300 long with its middle at 1000, so it takes up 850 to 1150 and the duct keeps
  // what lies on either side.
  const parted = (y: number) => [
    [0, 850, y],
    [1150, 4000, y],
  ]
  expect(runs()).toEqual(parted(0))
  expect(all('flange')).toHaveLength(2)
  // Just one piece is moved, yet the other piece and the damper are expected to follow.
  await step((t) => {
    duct.translate(p(0, 500))
    t.updateEntity(duct)
  })
  expect(runs()).toEqual(parted(500))
  expect(valve().attrs.position).toEqual(p(1000, 500))
  // Widens one piece alone. The damper goes by the wider side, and its scale across is the width
  // by 1000: 600 gives 0.6.
  await step((t) => {
    duct.updateCustomedProps((props) => void (props.width = 600))
    t.updateEntity(duct)
  })
  expect(valve().attrs).toMatchObject({ sx: 0.6, sy: 0.6, customedProps: { width: 600 } })
  // With both sides at 300 the damper has to become narrower again.
  await step((t) => {
    for (const one of all<DbAirDuct>('airDuct')) {
      one.updateCustomedProps((props) => void (props.width = 300))
      t.updateEntity(one)
    }
  })
  expect(valve().props.width).toBe(300)
  // A length of 500 around 1000 reaches from 750 to 1250, so both pieces give way by 100.
  await step((t) => {
    valve().editEntityByUIParams({ length: 500 })
    t.updateEntity(valve())
  })
  expect(runs()).toEqual([
    [0, 750, 500],
    [1250, 4000, 500],
  ])
  // Without the damper the two pieces join into one duct, and the flanges go as well.
  await step((t) => t.destroyEntity(valve()))
  expect(runs()).toEqual([[0, 4000, 500]])
  expect(all('flange')).toHaveLength(0)
})

test('a damper is as wide as the wider one of the ducts that are there', async () => {
  // Both are still 400 wide here; the names tell what the steps below make of them.
  const [narrow, wide] = all<DbAirDuct>('airDuct')
  await step((t) => {
    wide.updateCustomedProps((props) => void (props.width = 600))
    t.updateEntity(wide)
  })
  expect(valve().props.width).toBe(600)
  // With the wider piece gone, the 400 of the remaining one decides.
  await step((t) => t.destroyEntity(wide))
  expect(valve().props.width).toBe(400)
  await step((t) => {
    narrow.updateCustomedProps((props) => void (props.width = 300))
    t.updateEntity(narrow)
  })
  expect(valve().attrs).toMatchObject({ sy: 0.3, customedProps: { width: 300 } })
})

test.each<[string, (one: DbAirValve) => void]>([
  ['turned round', (one) => one.rotate(Math.PI, one.attrs.position)],
  ['mirrored', (one) => one.mirror(one.attrs.position, p(1000, 100))],
])('a damper %s stays in its duct', async (_name, change) => {
  await step((t) => {
    change(valve())
    t.updateEntity(valve())
  })
  // Moving the duct afterwards shows whether the damper is still attached, as a detached one would
  // stay at y = 0.
  await step((t) => {
    duct.translate(p(0, 500))
    t.updateEntity(duct)
  })
  expect(runs().map(([, , y]) => y)).toEqual([500, 500])
  expect(valve().attrs.position.y).toBe(500)
})

test('a cap stands on its upright duct and goes with it', async () => {
  await step((t) => {
    // newEntity may return nothing as far as its type goes, hence the optional access to the id
    // below.
    const upright = t.newEntity('standAirDuct', { position: p(0, 3000) })
    // A cap has a single end, unlike the damper with its two.
    const customedProps = { name: '圆形风帽', length: 400, ends: [{ airDuctId: upright?.selId }] }
    t.newEntity('ariValve', { position: p(0, 3000), customedProps })
  })
  const [upright] = all<DbAirValve>('standAirDuct')
  await step((t) => {
    upright.translate(p(700, 0))
    t.updateEntity(upright)
  })
  // Looks among all valves, because the damper from the setup is there too.
  expect(all<DbAirValve>('ariValve').map(({ attrs }) => attrs.position)).toContainEqual(p(700, 3000))
})

test('an upright duct at the end of a duct is pushed aside with it, under its cap and flange', async () => {
  await step((t) => {
    // Its wall is where the duct ends.
    const upright = t.newEntity('standAirDuct', { position: p(4200, 0) })
    const customedProps = { name: '圆形风帽', length: 400, ends: [{ airDuctId: upright?.selId }] }
    t.newEntity('ariValve', { position: p(4200, 0), customedProps })
  })
  // Takes the last of each type: the damper from the setup comes before the cap.
  const places = () =>
    ['standAirDuct', 'standDuctBorder', 'ariValve'].map((typeName) => all<DbAirValve>(typeName).at(-1)?.attrs.position)
  await step((t) => {
    duct.translate(p(0, 500))
    t.updateEntity(duct)
  })
  expect(places()).toEqual([p(4200, 500), p(4200, 500), p(4200, 500)])
  await step((t) => {
    // The damper has divided the duct, so the piece that ends at 4000 must be picked out.
    const [last] = all<DbAirDuct>('airDuct').filter(({ end }) => end.x === 4000)
    last.end = p(3000, 500)
    t.updateEntity(last)
  })
  // Drawing the end of the duct back to 3000 leaves upright, flange and cap in place, whereas
  // moving the whole duct took them along.
  expect(places()).toEqual([p(4200, 500), p(4200, 500), p(4200, 500)])
})
