/*
 * Runs the wire commands in a fake editor, by clicks and parameters, and checks that tags and
 * conductor signs stay with their wire when it is edited, divided, moved, copied, trimmed,
 * mirrored or erased. Each test begins with one level wire from (100,500) to (900,500). The
 * helpers draw, tag and sign add to it, and wires are told apart in the expectations by the point
 * where they begin. Several tests await settled before they look, because the jigs submit without
 * waiting for the commit.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import clone from '#commands/modify/clone/feature.ts'
import erase from '#commands/modify/erase/feature.ts'
import mirror from '#commands/modify/mirror/feature.ts'
import move from '#commands/modify/move/feature.ts'
import trim from '#commands/modify/trim/feature.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import wires from '../../objects/wires/feature.ts'
import type { DbLoopNumber } from '../../objects/wires/loopNumber.ts'
import { divideWire } from '../../objects/wires/crossings.ts'
import type { DbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import command from './feature.ts'

let editor: FakeEditor
beforeEach(async () => {
  // Parameters kept in storage would carry over from one test to the next; without them the
  // defaults apply, such as reading the number from the wire.
  for (const key of ['lastPlaneWiring', 'currentWireLayerName', 'loopNumberParams', 'params.numberOfWires'])
    localTexts.removeItem(key)
  const entities = [annotation, block, line, multiText, polyline, texts]
  editor = new FakeEditor([core, ...entities, wires, command, clone, erase, mirror, move, trim])
  await draw([100, 500], [900, 500])
})

async function draw(...points: [number, number][]): Promise<void> {
  await editor.triggerCmd('planeWiring')
  for (const [x, y] of points) editor.click(x, y)
  editor.cancelCmd()
}
/**
 * Clicks the wire at x, then the turn, then a point to the right of it. The command is left
 * running for the next wire, so callers cancel it themselves where needed.
 */
async function tag(x: number): Promise<void> {
  await editor.triggerCmd('loopNumber')
  editor.click(x, 500)
  editor.click(x + 20, 540)
  editor.click(x + 90, 530)
}
/**
 * The count is set before the click, since the jig reads it when it submits the sign.
 */
async function sign(x: number, count: number): Promise<void> {
  await editor.triggerCmd('numberOfWires')
  editor.activeCmd.jig.changeParams({ count })
  editor.click(x, 500)
  editor.cancelCmd()
}

/**
 * The type argument is a mere cast. Signs are block references, typed as wirings here only to
 * reach their attrs.
 */
const ofType = <T>(typeName: string) => editor.drawing.getModelsByTypeName(typeName) as T[]
const stored = () => ofType<DbPlaneWiring>('planeWiring')
const tags = () => ofType<DbLoopNumber>('loopNumber')
const signs = () => ofType<DbPlaneWiring>('blockReference')
/** Wires by where they begin. */
const nameOf = (wire: unknown) => {
  const { x, y } = (wire as DbPlaneWiring).pieces[0].startPoint
  return `${Math.round(x)},${Math.round(y)}`
}
/**
 * Joins the starts of all linked wires, so an expected value with a single point also proves that
 * the tag has exactly one link.
 */
const wireOf = (one: DbLoopNumber) =>
  one.customedProps.connectIds.map((id) => nameOf(editor.drawing.getObject(id))).join()
/**
 * Wires that carry a conductor count, whether or not a sign is drawn for it.
 */
const holders = () =>
  stored()
    .filter(({ customedProps }) => customedProps.numberOfWires)
    .map(nameOf)

test('a locked wire gets no tag, and one hears why', async () => {
  stored()[0].setLocked(true)
  await editor.triggerCmd('loopNumber')
  // At y 500 the click meets the locked wire, at y 800 nothing; each has its own hint.
  for (const [y, hint] of [
    [500, 'tips.select.locked'],
    [800, 'electrical.wires.noWire'],
  ] as const) {
    editor.click(300, y)
    expect(editor.inputViewController.hint).toBe(hint)
  }
})

test('a tag tells the number of its wire; each changes with the other, and a new tag takes the place of the old one', async () => {
  await tag(300)
  const [first] = tags()
  expect([first.loopNumber, first.layer?.name, wireOf(first)]).toEqual(['WL1', 'DIM-照明', '100,500'])
  expect(first.customedProps.points.map(({ x, y }) => [x, y])).toEqual([
    [300, 500],
    [320, 540],
    [321, 540],
  ])
  // The command goes on with the next wire.
  editor.activeCmd.jig.changeParams({ numberMode: 'given', numberVal: 'WL7' })
  // Misses the wire, so the command stays at its first stage and the next click still picks the
  // wire.
  editor.click(300, 800)
  editor.click(600, 500)
  editor.click(580, 540)
  editor.click(500, 540)
  editor.cancelCmd()
  await editor.settled()
  // One tag is left, at x 600: the one at 300 was removed when the wire got WL7.
  expect(tags().map(({ loopNumber, anchor }) => [loopNumber, anchor.x])).toEqual([['WL7', 600]])
  const [wire] = stored()
  // Changes the number on one of the two objects and returns both numbers, wire first, so that
  // each direction can be checked.
  const write = async (object: DbLoopNumber | DbPlaneWiring, number: string) => {
    await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'write', [object], (transaction) => {
      object.setProperty('loopNumber', number)
      transaction.updateEntity(object)
    })
    return [wire.customedProps.loopNumber, tags()[0].loopNumber]
  }
  expect(wire.customedProps.loopNumber).toBe('WL7')
  expect(await write(wire, 'WL8')).toEqual(['WL8', 'WL8'])
  expect(await write(tags()[0], 'WL9')).toEqual(['WL9', 'WL9'])
})

test('tag and sign belong to the part of a divided wire on which they stand, and go with it', async () => {
  await sign(200, 3)
  await sign(700, 5)
  await tag(600)
  editor.cancelCmd()
  // The sign at 200 with 3 conductors is gone; the second one replaced it.
  expect(signs().map(({ attrs }) => [attrs.position.x, (attrs as { edit?: object }).edit])).toEqual([[700, { N: '5' }]])
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'divide', stored(), (transaction) => {
    const [whole] = stored()
    const [piece] = whole.pieces
    // Leaves a gap from 399 to 401. Tag (600) and sign (700) both stand to the right of it, so
    // they belong to the part that begins at 401.
    const parts = [{ endPoint: { x: 399, y: 500 } }, { startPoint: { x: 401, y: 500 } }]
    divideWire(
      whole,
      parts.map((part) => [{ ...piece, ...part }]),
      transaction,
    )
  })
  const [left, right] = [...stored()].sort((a, b) => a.pieces[0].startPoint.x - b.pieces[0].startPoint.x)
  expect([wireOf(tags()[0]), holders()]).toEqual(['401,500', ['401,500']])
  expect(left.getPassiveModels()).toEqual([])

  editor.drawing.selectSet.reset()
  editor.drawing.selectSet.addEntities([right])
  await editor.triggerCmd('move')
  editor.click(0, 0)
  editor.click(0, 100)
  // Only the wire was selected, yet both marks rise by 100 with it, from 500 to 600.
  expect([tags()[0].anchor.y, signs()[0].attrs.position.y]).toEqual([600, 600])

  editor.drawing.selectSet.reset()
  editor.drawing.selectSet.addEntities([right])
  await editor.triggerCmd('clone')
  editor.click(0, 0)
  editor.click(0, 300)
  editor.cancelCmd()
  await editor.settled()
  // The copy lies 300 higher, at y 900, with a tag and a count of its own, while the original
  // keeps its own at y 600.
  expect([tags().map(wireOf), holders()]).toEqual([
    ['401,600', '401,900'],
    ['401,600', '401,900'],
  ])

  editor.drawing.selectSet.reset()
  editor.drawing.selectSet.addEntities([right])
  await editor.triggerCmd('destroy')
  await editor.settled()
  // Erasing the original takes its tag and sign along; those of the copy remain.
  expect([tags().map(wireOf), signs().length]).toEqual([['401,900'], 1])
})

test('a sign that was moved beside its wire is put back onto it, where it is nearest', async () => {
  await sign(300, 4)
  editor.drawing.selectSet.reset()
  editor.drawing.selectSet.addEntities([signs()[0]])
  await editor.triggerCmd('move')
  editor.click(300, 500)
  editor.click(450, 700)
  await editor.settled()
  // The move by (150,200) would leave the sign at (450,700). The nearest point of the level wire
  // is (450,500).
  expect(signs()[0].attrs.position).toEqual({ x: 450, y: 500 })
})

test('a tag that was moved aside goes on telling the number of its wire, from which its leader begins', async () => {
  await tag(300)
  editor.cancelCmd()
  const [one] = tags()
  const step = (change: () => DbLoopNumber | DbPlaneWiring) =>
    commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'step', [], (transaction) => {
      transaction.updateEntity(change())
    })
  await step(() => {
    // The whole tag is shifted by 3000, but its first point returns to (300,500) on the wire; only
    // the turn and the tail stay up, at 540 + 3000 = 3540.
    one.translate({ x: 0, y: 3000 })
    return one
  })
  expect(one.customedProps.points.map(({ x, y }) => [x, y])).toEqual([
    [300, 500],
    [320, 3540],
    [321, 3540],
  ])
  await step(() => {
    stored()[0].write({ loopNumber: 'WL5' })
    return stored()[0]
  })
  expect(one.loopNumber).toBe('WL5')
})

test('a wire is trimmed up to what crosses it, not up to its own marks', async () => {
  // The two upright wires cross at x 400 and 800. The marks at 500 and 700 lie between them, so if
  // marks counted as cutting edges, the click at 600 would remove only the stretch from 500 to
  // 700.
  await draw([400, 300], [400, 700])
  await draw([800, 300], [800, 700])
  await sign(500, 3)
  await tag(700)
  editor.cancelCmd()
  await editor.triggerCmd('trim')
  editor.click(600, 500)
  editor.cancelCmd()
  await editor.settled()
  // Keeps the level pieces only, which leaves out the two upright wires.
  const level = stored().flatMap(({ pieces }) => pieces.filter(({ startPoint: a, endPoint: b }) => a.y === b.y))
  expect(level.map(({ startPoint: a, endPoint: b }) => [a.x, b.x])).toEqual([
    [100, 400],
    [800, 900],
  ])
})

test('the mirror image of a wire has marks of its own', async () => {
  await sign(300, 3)
  await tag(600)
  editor.cancelCmd()
  editor.drawing.selectSet.addEntities(stored() as never, null, true)
  await editor.triggerCmd('mirror')
  // The axis is the level line y 600, so the wire at y 500 has its image at y 700.
  editor.click(100, 600)
  editor.click(900, 600)
  // An empty answer to the last prompt; the original wire is still there afterwards.
  editor.type('')
  await editor.settled()
  expect(stored().map(nameOf)).toEqual(['100,500', '100,700'])
  expect(holders()).toEqual(['100,500', '100,700'])
  expect(tags().map(wireOf)).toEqual(['100,500', '100,700'])
})
