import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { changeRank } from './ranks.ts'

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
    return new ShelterJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    if (!answers?.pipes.length) return undefined
    const { drawing, isDown } = this
    const pipes = answers.pipes as DbWaterPipe[]
    drawing.selectSet.reset()
    return commitChanges(this, isDown ? 'pipeLineDown' : 'pipeLineShelter', pipes, (transaction) => {
      const gone = new Set<DbWaterPipe>()
      for (const pipe of pipes) {
        if (gone.has(pipe)) continue
        for (const other of changeRank(pipe, isDown, drawing)) {
          gone.add(other)
          transaction.destroyEntity(other)
        }
        transaction.updateEntity(pipe)
      }
    })
  }
}

/** Pipes pass under those that they cross. */
export class PipeLineDownCmd extends PipeLineShelterCmd {
  protected override readonly isDown = true
}
