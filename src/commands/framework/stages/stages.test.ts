/*
 * Drives the looping stage, the run status and the step machine without an editor, with plain
 * hooks that log or count their calls. The cases centre on what must not happen: work before the
 * start, steps after the end, and a second move after a hook has already moved or stopped things.
 */
import { expect, test, vi } from 'vitest'
import { JigAcquireInputMode } from '../input/vocabulary.ts'
import { BaseLoopStage } from './loopStage.ts'
import { StageMachine } from './stageMachine.ts'
import { BaseStatus } from './status.ts'

test('a stage does nothing before its start, loops or stops after its last step', () => {
  const log: string[] = []
  class Stage extends BaseLoopStage {
    override onPrepare() {
      this.maxStage = 2
    }
    override onStopStage = (stage: number) => void log.push(`stop ${stage}`)
    override onCleanup = () => void log.push('cleanup')
  }
  // An empty object will do as the jig, since the constructor only reads its view and intl. The
  // arguments are joined into the text: a final end logs "end true", the end of a round "end "
  // with nothing behind it.
  const make = () => new Stage({} as never, undefined, undefined, { onEndStage: (...args) => log.push(`end ${args}`) })
  const stage = make()
  stage.triggerStage('onStopStage')
  expect(log).toEqual([])
  stage.start()
  stage.jumpStage(-3)
  expect(stage.currentStage).toBe(0)
  stage.triggerStage('onStopStage')
  stage.triggerStage('onStopStage')
  // With two steps the second stop has already ended the stage, so this third one is ignored.
  stage.triggerStage('onStopStage')
  expect(log.splice(0)).toEqual(['stop 0', 'stop 1', 'end true', 'cleanup'])
  expect(stage.status).toBe('stopped')

  const looping = make().start()
  looping.loopStage = true
  looping.jumpStage(2)
  expect(log).toEqual(['end '])
  expect([looping.currentStage, looping.status]).toEqual([0, 'runing'])
})

test('what has stopped is not resumed, and what has not begun is not paused', () => {
  const status = new BaseStatus()
  status.pause(false)
  expect(status.status).toBe('inited')
  status.status = 'stoped'
  status.pause(true)
  expect(status.status).toBe('stoped')
})

test('a step that jumps elsewhere or ends the jig does not go on to the next one', () => {
  let isRunning = true
  const start = vi.fn()
  const stop = vi.fn()
  const end = vi.fn()
  const stages = new StageMachine({
    isRunning: () => isRunning,
    canMove: (_stage, source) => source !== 'manual',
    start,
    stop,
    update: () => {},
    end,
  })
  stages.max = 3
  stages.next('manual')
  expect(stop).not.toHaveBeenCalled()
  // The jump inside the stop hook is counted, so `next` gives up its own move; otherwise step 1
  // would follow the step 0 just restarted.
  stop.mockImplementationOnce(() => stages.jump(0))
  stages.next('enter')
  expect(stages.current).toBe(0)
  expect(start).toHaveBeenCalledExactlyOnceWith(0, true)
  // From step 0 three clicks reach 3, which equals `max`, and `end` runs once.
  stages.next('click')
  stages.next('click')
  stages.next('click')
  expect(end).toHaveBeenCalledOnce()
  stages.current = 1
  stop.mockImplementationOnce(() => {
    isRunning = false
  })
  stages.next('click')
  expect(end).toHaveBeenCalledOnce()
  // A numeric enum also maps back from number to name, which ties SelectionSet to 5.
  expect(JigAcquireInputMode[5]).toBe('SelectionSet')
})
