/*
 * Opens the chosen pipes in their middle and puts a symbol at each end of the gap. The jig gathers
 * the pipes, from the present selection too, and onEnd leaves out those already open there. The
 * rest are handled in one commit, where each pipe stores the ids of its symbols and each symbol
 * that of its pipe.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import { valveAngle } from '#plugins/shared/pipes/valve.ts'
import { WaterType } from '../../names.ts'
import { openingsOf } from '../../objects/pipe/props.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'

interface Answers {
  pipes: DbWaterPipe[]
}

class BrokenPipeSymbolJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    {
      key: 'pipes',
      kind: 'objects',
      ask: 'wsd.pipe.brokenPipeSymbol.selectPipe',
      filter: isDbWaterPipe,
      takesSelected: true,
    },
  ]
}

/** Between the two, in millimetres on paper; a short pipe keeps something on both sides. */
const APART = 10

/**
 * Positions are fractions of the axis, and the ends of a pair may come in either order, hence min
 * and max. An opening elsewhere on the pipe doesn't count.
 */
function isOpenInTheMiddle({ axis, customedProps }: DbWaterPipe): boolean {
  return openingsOf(customedProps).some((pair) => {
    const [start, end] = [pair.start, pair.end].map((point) => positionOn(axis, point))
    return Math.min(start, end) < 0.5 && Math.max(start, end) > 0.5
  })
}

function openInTheMiddle(pipe: DbWaterPipe, transaction: BatchRequestTransaction): void {
  const { axis, customedProps, attrs } = pipe
  const drawingRatio = customedProps.drawingRatio || 100
  // At ratio 100 a pipe of 5000 gives 1000 / 5000 = 0.2, so it opens from 0.4 to 0.6. One of 1500
  // is held to 0.5 and opens from 0.25 to 0.75.
  const half = Math.min((APART * drawingRatio) / axis.getLength(), 0.5) / 2
  const [start, end] = [0.5 - half, 0.5 + half].map((at) => pointOn(axis, at))
  // The symbols come before the pair, which needs their ids.
  const [first, second] = [start, end].map((position) =>
    transaction.newEntity(WaterType.BrokenPipeSymbol, {
      position,
      rotate: valveAngle(axis, position),
      layerId: attrs.layerId,
      parent_id: attrs.parent_id,
      customedProps: { drawingRatio, pipeId: pipe.selId },
    }),
  )
  const pair = { start, end, startSymbolId: first.selId, endSymbolId: second.selId }
  // Openings the pipe already has are kept, and the new pair goes after them.
  pipe.write({ brokenPipeSymbolPairs: [...openingsOf(customedProps), pair] })
  transaction.updateEntity(pipe)
}

export default class BrokenPipeSymbolCmd extends BaseCmd<Answers> {
  override initJig(attrs: this['attrs']) {
    return new BrokenPipeSymbolJig(attrs)
  }
  override onEnd(data?: Answers): void {
    if (!data) return
    // Whoever presses Enter out of habit begins anew, and doesn't open them twice.
    this.drawing.selectSet.reset()
    const whole = data.pipes.filter((pipe) => !isOpenInTheMiddle(pipe))
    if (!whole.length) return
    void commitChanges(this, 'BrokenPipeSymbolCmd', whole, (transaction) => {
      // A pipe that is gone when this runs is passed over.
      for (const pipe of whole) if (!pipe.isDestroyed()) openInTheMiddle(pipe, transaction)
    })
  }
}
