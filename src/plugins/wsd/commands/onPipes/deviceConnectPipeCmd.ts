/*
 * Joins chosen sprinklers to a spray pipe with square branches and lengthens that pipe where
 * sprinklers lie beyond its ends. The jig asks for a point on the pipe and then for the
 * sprinklers. The command finds the pipe again from that point, has branchesTo work out the lines
 * along the whole run, and commits longer pieces and new branches together.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { isArc } from '#plugins/shared/joints/axis.ts'
import { pieceAt, runOf } from '../../objects/pipe/searching.ts'
import { type DbNozzle, isDbNozzle } from '../../objects/valve/nozzle.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { queuePipeLike } from '../pipe/newPipe.ts'
import { branchesTo } from './branches.ts'
import { pipeUnder } from './ontoPipe.ts'

interface Answers {
  pipe: Point
  devices: DbEntity[]
}

class DeviceConnectPipeJig extends AskJig<Answers> {
  /**
   * Arcs are refused like pipes of other systems, since the branches are worked out from a
   * straight line between two ends.
   */
  private refusal(point: Point): string | undefined {
    const pipe = pipeUnder(point, this)
    if (!pipe) return 'wsd.pipe.none'
    return pipe.getCategory() === PipelineKind.spray && !isArc(pipe.axis) ? undefined : 'wsd.deviceConnectPipe.noSpray'
  }
  readonly questions: readonly Question<Answers>[] = [
    { key: 'pipe', kind: 'point', ask: 'wsd.deviceConnectPipe.pick', refuse: (point) => this.refusal(point) },
    {
      ...{ key: 'devices', kind: 'objects', ask: 'wsd.deviceConnectPipe.pickDevice', takesSelected: true },
      // The cast to nozzles in onEnd relies on this filter.
      filter: (entity) => isDbNozzle(entity),
    },
  ]
}

/** Leads pipes from a sprinkler pipe to sprinklers beside it. Those in one line share theirs. */
export default class DeviceConnectPipeCmd extends BaseCmd<Answers> {
  override initJig(attrs: this['attrs']) {
    return new DeviceConnectPipeJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    const pipe = answers && pipeUnder(answers.pipe, this)
    if (!pipe) return undefined
    const places = (answers.devices as DbNozzle[]).map(({ position }) => position)
    // The run may consist of several pieces, so its ends can lie beyond those of the clicked pipe.
    const { start, end } = runOf(pipe).axis
    const { branches, main } = branchesTo(places, [start, end])
    // Only an end that has moved is kept, with the piece found there: for a run from 0 to 3000 and
    // a sprinkler at 3500, just the far end is drawn out.
    const longer = main.flatMap((to, i) => (samePoint(to, [start, end][i]) ? [] : [{ to, piece: pieceAt(pipe, to) }]))
    const pieces = longer.map(({ piece }) => piece)
    this.drawing.selectSet.reset()
    return commitChanges(this, 'DeviceConnectPipeCmd', pieces, (transaction) => {
      // Lengthened before the branches are queued, as the foot of a branch may lie on the new
      // part.
      for (const { piece, to } of longer) {
        piece.goOnTo(to)
        transaction.updateEntity(piece)
      }
      // Each branch is modelled on the piece at its own foot, not on the clicked one.
      for (const ends of branches) queuePipeLike(pieceAt(pipe, ends[0]), new GeoLine(...ends), transaction)
    })
  }
}
