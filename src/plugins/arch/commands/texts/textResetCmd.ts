/*
 * Asks for annotations that have a textReset method, calls it on each of them and saves the
 * results in one commit. The filter of the question limits the choice to such entities, and the
 * jig empties the selection set when it is cleaned up.
 */
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ArchCmd } from '../shared/archCmd.ts'

/** An annotation whose texts can be dragged away, and that knows where they belong. */
type Resettable = DbEntity & { textReset(): void }
/**
 * Looks for the name alone, also along the prototype chain, so a method declared in the class
 * counts.
 */
const isResettable = (entity: DbEntity): entity is Resettable => 'textReset' in entity

interface Answers {
  entities: Resettable[]
}

class TextResetJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    {
      ...{ key: 'entities', kind: 'objects', ask: 'arch.textReset.selectObjects', filter: isResettable },
      options: { cancelWithoutSelection: true },
    },
  ]
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Puts the texts of annotations back where they belong. */
export default class TextResetCmd extends ArchCmd<Answers> {
  protected readonly label = 'TextResetCmd'

  override initJig(attrs: this['attrs']) {
    return new TextResetJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    // Entities erased since they were selected are dropped here; without an answer, or with none
    // left, nothing is committed.
    const entities = answers?.entities.filter((entity) => !entity.isDestroyed()) ?? []
    if (!entities.length) return undefined
    return this.commit((transaction) => {
      for (const entity of entities) {
        entity.textReset()
        transaction.updateEntity(entity)
      }
    }, entities)
  }
}
