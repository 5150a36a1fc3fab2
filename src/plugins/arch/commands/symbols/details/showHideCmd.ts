/*
 * Shows the hidden entities of a drawing as dashed preview copies and makes the picked ones
 * visible again. The jig gathers them once when it is prepared, submits one entity for each click
 * that hits, and returns to its first stage until none is left. Enter ends it with all that
 * remain. The command then commits the change for whatever it is handed, one entity or many.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { getShowEntities } from './hidden.ts'

/** What is hidden shows in dashes; a click brings one back, Enter all of them. */
class ShowHideJig extends BaseJig<DbEntity[]> {
  /**
   * `hidden` and `shown` run in parallel: the copy at an index of `shown` stands for the entity at
   * that index of `hidden`. Whoever changes `hidden` must call show() afterwards, or a click finds
   * the wrong entity.
   */
  private hidden: DbEntity[] = []
  private shown: DbEntity[] = []

  override onPrepare(): void {
    const { drawing } = this
    // The search also goes into blocks. What is nested there has another parent and is left out
    // here.
    this.hidden = getShowEntities(drawing).hiddenEntities.filter(({ attrs }) => attrs.parent_id === drawing.id)
    if (this.hidden.length) this.show()
    else {
      tell('arch.hide.none', {}, 'info')
      this.cancel()
    }
  }
  private show(): void {
    // The copies drop id and cid, so they do not carry the identity of their originals. Both signs
    // of being hidden are undone on them.
    const copies = this.hidden.map(({ typeName, attrs: { id: _id, cid: _cid, ...attrs } }) => ({
      ...{ ...attrs, typeName, lineType: 'DASHED' },
      ...{ visibility: true, opacity: 0 },
    }))
    this.shown = this.setPreviewEntities('hidden', copies) ?? []
  }

  override onStartStage(): void {
    this.setCursor('rect')
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.hide.showHide'))
  }
  private at(point: Point): DbEntity | undefined {
    const rect = this.view.getSelectRect(point)
    // A miss gives index -1, which reads as undefined from the array.
    return this.hidden[this.shown.findIndex((copy) => copy.isIntersectedWith(rect))]
  }
  override onUpdate(): void {
    this.acquirePoint()
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const point = source === 'click' ? this.acquirePoint()?.point : undefined
    return point !== undefined && this.at(point) !== undefined
  }
  override onStopStage(): void {
    // The casts rest on canMoveToNextStage, which lets a stage pass only for a click that hits a
    // copy.
    const picked = this.at(this.acquirePoint()?.point as Point) as DbEntity
    void this.submit([picked])
    // The list shrinks without waiting for the submit, so the same entity cannot be picked twice.
    this.hidden = this.hidden.filter((entity) => entity !== picked)
    this.show()
    if (this.hidden.length) this.resetStage(0)
    else this.end()
  }
  override onEnterEmpty(): void {
    this.end(this.hidden)
  }
}

/** Brings back what was hidden. */
export default class ShowHideCmd extends ArchCmd<DbEntity[]> {
  protected readonly label = 'showHide'

  override initJig(attrs: this['attrs']) {
    return new ShowHideJig(attrs)
  }
  override onEnd(picked: DbEntity[] = []): Promise<unknown> | undefined {
    const entities = picked.filter((entity) => !entity.isDestroyed())
    if (!entities.length) return undefined
    return this.commit((transaction) => {
      for (const entity of entities) {
        const { opacity } = entity.attrs
        // Opacity 100 hides by itself, so it has to become 0 as well. Another value, such as 40,
        // is kept.
        entity.replaceAttrs({ ...entity.attrs, visibility: true, ...(opacity === 100 && { opacity: 0 }) })
        transaction.updateEntity(entity)
      }
    }, entities)
  }
}
