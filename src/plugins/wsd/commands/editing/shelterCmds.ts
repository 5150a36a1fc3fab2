/*
 * Puts the selected pipes over or under those that they cross. The jig gathers the pipes,
 * `changeRanks` alters them, and the commit then records the outcome. Both commands share this
 * path and differ only in `isDown` and the label that follows from it.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { changeRanks } from './ranks.ts'

interface Answers {
  pipes: DbEntity[]
}

class ShelterJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    {
      ...{ key: 'pipes', kind: 'objects', ask: 'wsd.shelter.select', takesSelected: true },
      filter: (entity) => isDbWaterPipe(entity),
    },
  ]
}

/** Pipes pass over those that they cross. */
export class PipeLineShelterCmd extends BaseCmd<Answers> {
  protected readonly isDown: boolean = false

  override initJig(attrs: this['attrs']) {
    return new ShelterJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    if (!answers?.pipes.length) return undefined
    const { drawing, isDown } = this
    const pipes = answers.pipes as DbWaterPipe[]
    drawing.selectSet.reset()
    return commitChanges(this, isDown ? 'pipeLineDown' : 'pipeLineShelter', pipes, (transaction) => {
      // This already changes the pipes, so it has to come before both loops. The pipes in `gone`
      // may include some that were never selected, which is why they are destroyed from that set.
      // Selected ones among them must be skipped in the second loop, or a destroyed pipe would be
      // updated.
      const gone = changeRanks(pipes, isDown, drawing)
      for (const pipe of gone) transaction.destroyEntity(pipe)
      for (const pipe of pipes) if (!gone.has(pipe)) transaction.updateEntity(pipe)
    })
  }
}

/** Pipes pass under those that they cross. */
export class PipeLineDownCmd extends PipeLineShelterCmd {
  protected override readonly isDown = true
}
