/*
 * Asks for entities and commits them with visibility false. The command name decides which ones:
 * "localShow" hides the rest of the drawing, other names hide the selection itself. The same name
 * picks the prompt and the label.
 */
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ArchCmd } from '../../shared/archCmd.ts'

interface Answers {
  entities: DbEntity[]
}

class HideJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    {
      ...{ key: 'entities', kind: 'objects', ask: `arch.hide.${this.attrs.cmdName}`, takesSelected: true },
      options: { cancelWithoutSelection: true },
    },
  ]
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Hides what is selected, or with "localShow" everything else. */
export default class HideCmd extends ArchCmd<Answers> {
  protected get label(): string {
    return this.attrs.cmdName
  }
  override initJig(attrs: this['attrs']) {
    return new HideJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    if (!answers) return undefined
    const chosen = new Set(answers.entities)
    // With a, b and c in the drawing and b chosen, "localShow" hides a and c. Entities whose
    // display is already off stay out of the change.
    const entities =
      this.attrs.cmdName === 'localShow'
        ? this.drawing.entities().filter((entity) => entity.display && !chosen.has(entity))
        : answers.entities.filter((entity) => !entity.isDestroyed())
    return this.commit((transaction) => {
      for (const entity of entities) {
        // The attributes are replaced as a whole, so the old ones are copied in first.
        entity.replaceAttrs({ ...entity.attrs, visibility: false })
        transaction.updateEntity(entity)
      }
    }, entities)
  }
}
