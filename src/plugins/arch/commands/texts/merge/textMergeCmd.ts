/*
 * Asks for the texts, for the way to join them and for a place, then swaps the sources for one new
 * text. Every pointer move or empty Enter at the last question builds the merged record again from
 * the answers so far, and the latest record is both the preview and what the command stores.
 * Sources are erased and the new text is added in one transaction.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { isMergeable, type MergeMode, mergedText } from './mergedText.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

interface Answers {
  entities: DbEntity[]
  mode: MergeMode
  /** "original" leaves the text where the first of them stood. */
  place: Point | 'original'
}
interface Merged {
  destroyEnts: DbEntity[]
  newEnt: Placed
}

class TextMergeJig extends AskJig<Answers> {
  private merged?: Placed

  readonly questions: readonly Question<Answers>[] = [
    {
      ...{ key: 'entities', kind: 'objects', ask: 'arch.mergeText.selectMergeTexts', takesSelected: true },
      filter: (entity) => isMergeable(entity),
      options: { cancelWithoutSelection: true },
    },
    {
      ...{ key: 'mode', kind: 'text', ask: 'arch.mergeText.mode' },
      keywords: () => [this.modeKeyword('row', 'D', 'mergeSingleRow'), this.modeKeyword('rows', 'M', 'mergeMultiRow')],
      // Stacked lines are proposed, the same mode that the preview falls back to.
      proposal: () => 'M',
      refuse: () => 'noun.inputErr',
    },
    { key: 'place', kind: 'point', ask: () => this.text('arch.mergeText.moveToTargetPosion') },
  ]

  private modeKeyword(mode: MergeMode, abbreviation: string, name: string) {
    const handle = () => {
      // The answer has to be stored before asking again, since the jig goes on from its answers.
      this.answers.mode = mode
      this.askAgain()
    }
    return { intlId: `arch.mergeText.${name}`, abbreviation, skipEnter: true, handle }
  }

  private show(at?: Point): void {
    const { entities = [], mode = 'rows' } = this.answers
    const texts = entities.filter(isMergeable)
    this.merged = mergedText(texts, mode, symbolRatio(this), at)
    this.setPreviewEntity('merged', { ...this.merged })
  }
  protected override onPoint(point: Point): void {
    this.show(point)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (this.question?.key !== 'entities' || this.drawing.selectSet.getSelectNum() > 1)
      return super.canMoveToNextStage(stage, source)
    // With fewer than two texts the stage stays open, and only Enter brings up the hint, not each
    // click.
    if (source === 'enter') this.setHint(this.text('arch.mergeText.several'))
    return false
  }
  /** The text takes the place of those that it is made of. */
  override onEnterEmpty(source?: StepSource): void {
    if (this.question?.key !== 'place') {
      super.onEnterEmpty(source)
      return
    }
    // Without a point the record begins at the corner of the first text in reading order. It is
    // rebuilt here because the last preview followed the pointer.
    this.show()
    this.answers.place = 'original'
    this.askAgain()
  }
  /** What a colleague erased meanwhile is not brought back. */
  protected override complete(): boolean {
    // If all the sources are gone by now, the jig ends with nothing and no text is added.
    const destroyEnts = this.answers.entities?.filter((entity) => !entity.isDestroyed()) ?? []
    this.end((destroyEnts.length && this.merged ? { destroyEnts, newEnt: this.merged } : undefined) as never)
    return false
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Makes one text of several lines. */
export default class TextMergeCmd extends ArchCmd<Merged> {
  protected readonly label = 'textMergeCmd'

  override initJig(attrs: this['attrs']) {
    return new TextMergeJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(merged?: Merged): Promise<unknown> | undefined {
    if (!merged) return undefined
    // The type is passed on by itself, so it is split from the rest. The record is spread last, so
    // the layer, colour and rotation of the first text win over the defaults for new entities.
    const { typeName, ...record } = merged.newEnt
    return this.commit((transaction) => {
      for (const entity of merged.destroyEnts) transaction.destroyEntity(entity)
      transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...record })
    }, merged.destroyEnts)
  }
}
