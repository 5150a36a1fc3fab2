/*
 * Drives a small tap type through a fake editor by clicks, keywords and selection, and reads the
 * result back from the drawing. DbHose gives the valve jig a straight pipe to sit on, TapJig
 * chooses the symbol in place of a panel, and TapCmd commits what the jig submits. A new editor
 * with two symbols and one hose from (0, 0) to (0, 1000) is built before each test, so no tap
 * passes from one test to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { feature } from '#common/feature.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { Axis } from '../joints/axis.ts'
import { DbBaseWaterPipe, type PipeParams } from './baseWaterPipe.ts'
import messages from './feature.ts'
import { DbBaseValve } from './valve.ts'
import { BaseValveJig, type ValveData } from './valveJig.ts'

interface HoseProps extends PipeParams {
  start: { x: number; y: number }
  end: { x: number; y: number }
}
class DbHose extends DbBaseWaterPipe<HoseProps> {
  static override readonly typeName = 'testHose'
  static override readonly defaultProps = { type: '', shelter: 0, connectIds: [] }
  readonly jointKeys = ['start', 'end']
  protected curveOf({ start, end }: HoseProps): Axis {
    return new GeoLine(start, end)
  }
  protected alongCurve(props: HoseProps, { start, end }: Axis): HoseProps {
    return { ...props, start, end }
  }
  protected drawnRecords() {
    const { start, end } = this.customedProps
    return [{ typeName: 'line', x1: start.x, y1: start.y, x2: end.x, y2: end.y }]
  }
}
class DbTap extends DbBaseValve {
  static override readonly typeName = 'testTap'
}
class TapJig extends BaseValveJig {
  protected readonly valveType = 'testTap'
  override onPrepare(): void {
    // With isLate the choice waits in a microtask, so a click made right after the command starts
    // finds no valve at the pointer yet.
    const choose = () => this.chooseSymbol({ symbolId: this.attrs.symbolId as string }, 1)
    if (this.attrs.isLate) queueMicrotask(choose)
    else choose()
  }
}
class TapCmd extends BaseCmd<ValveData> {
  override initJig(attrs: this['attrs']) {
    return new TapJig(attrs)
  }
  override onEnd(data?: ValveData): void {
    if (!data) return
    // A pipeLine tells new valves from changed ones, since the jig sends it only from its insert
    // step.
    void commitChanges(this, 'PlacedVentCmd', data.pipeLine ? [] : data.devices, (transaction) => {
      for (const device of data.devices)
        if (data.pipeLine) transaction.newEntityByDbModel(device)
        else transaction.updateEntity(device)
    })
  }
}

const [GATE, BALL] = ['s0:1:1', 's0:1:2']
const p = (x: number, y: number) => ({ x, y })
let editor: FakeEditor
beforeEach(async () => {
  const own = feature({ customClasses: [DbHose, DbTap], commands: [{ name: 'testTap', cmd: TapCmd, internal: true }] })
  editor = new FakeEditor([core, line, arc, block, symbol, messages, own])
  // One stroke across the pipe has no width along it, so halfLength is 0 and a tap makes no gap
  // and gets no flanges.
  const nestedEntities = [{ typeName: 'line', x1: 0, y1: -5, x2: 0, y2: 5 }]
  for (const id of [GATE, BALL]) editor.drawing.addSymbol(id, { id, nestedEntities })
  await commitChanges(editor as never, 'test', [], (transaction) => {
    transaction.newEntity('testHose', { customedProps: { start: p(0, 0), end: p(0, 1000) } })
  })
})
const taps = () => editor.drawing.getModelsByTypeName('testTap') as DbTap[]

test('valves are put on pipes one after the other; those of a kind get another symbol at once', async () => {
  await editor.triggerCmd('testTap', { symbolId: GATE })
  // This one is far off the hose, so placed() finds no pipe and the click is refused: three
  // clicks, two taps.
  editor.click(500, 500)
  editor.click(0, 300)
  editor.click(0, 600)
  expect(
    taps().map(({ attrs: { position, rotate }, customedProps }) => [position, rotate, customedProps.symbolId]),
  ).toEqual([
    [p(0, 300), 90, GATE],
    [p(0, 600), 90, GATE],
  ])
  const [hose] = editor.drawing.getModelsByTypeName('testHose')
  // Neither TapJig nor TapCmd writes pipeId; the taps get it in the course of the commit.
  expect(taps().map(({ customedProps }) => customedProps.pipeId)).toEqual([hose.selId, hose.selId])
  editor.activeCmd?.cancel()

  await editor.triggerCmd('testTap', { symbolId: BALL })
  // R leaves placing and S asks for an example. Enter takes GATE from the picked tap, and A then
  // gives BALL to the taps that share it.
  editor.type('R')
  editor.type('S')
  editor.drawing.selectSet.addEntities([taps()[0]])
  editor.key('Enter')
  editor.type('A')
  expect(taps().map(({ customedProps }) => customedProps.symbolId)).toEqual([BALL, BALL])
  // Both taps went out in one submit, so a single undo brings both symbols back.
  await editor.commitUndo()
  expect(taps().map(({ customedProps }) => customedProps.symbolId)).toEqual([GATE, GATE])
})

test('a click made while the chosen symbol is on its way counts', async () => {
  // Awaiting the command here would let the symbol arrive before the click.
  const started = editor.triggerCmd('testTap', { symbolId: GATE, isLate: true })
  editor.click(0, 300)
  expect(taps()).toEqual([])
  await started
  await editor.settled()
  expect(taps().map(({ position }) => position)).toEqual([p(0, 300)])
})
