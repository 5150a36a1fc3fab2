/*
 * Runs in two stages: first a reference object is clicked, then a selection is made through a
 * filter that compares candidates with that reference. The parameters say which properties must
 * agree and whether the matching objects or the others are wanted. Changing them during the second
 * stage starts that stage anew. The result is the drawing's selection set itself; the jig ends
 * without handing over a record.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isAlike, type ObjectSelectOpts, ObjectSelectOptsEnum } from './alike.ts'

const ObjectSelectResultEnum = { In: 'In', Out: 'Out' } as const
type Params = Record<ObjectSelectOpts, boolean> & { selectRes: keyof typeof ObjectSelectResultEnum }

const all = Object.values(ObjectSelectOptsEnum)
/**
 * Switched on at the start: same type, and same form and size.
 */
const usual: readonly ObjectSelectOpts[] = ['ObjectType', 'Other']

const REFERENCE = 0

/** One object is clicked, then those like it are selected: in a window, or all of them. */
class ObjectSelectJig extends ParamsJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    {
      field: 'selectRes',
      message: 'arch.objectSelect.result',
      kind: 'select',
      default: ObjectSelectResultEnum.In,
      options: Object.values(ObjectSelectResultEnum).map((value) => ({ value, message: `arch.objectSelect.${value}` })),
    },
    ...all.map((field) => ({
      field,
      message: `arch.objectSelect.${field}`,
      kind: 'switch',
      default: usual.includes(field),
    })),
  ]
  private reference?: DbEntity

  /**
   * Both sides are booleans, so `Out` turns the answer round: an unlike object gives false ===
   * false and is taken. Under `In` the reference passes its own filter.
   */
  private isWanted(entity: DbEntity): boolean {
    const { reference, params } = this
    if (!reference) return false
    const wanted = all.filter((option) => params[option])
    return isAlike(reference, entity, wanted) === (params.selectRes === ObjectSelectResultEnum.In)
  }

  override onPrepare(): void {
    super.onPrepare()
    const { data } = this.drawing.selectSet
    // Exactly one object selected beforehand serves as the reference, and the first stage is
    // skipped. With none or several the user has to click one.
    if (data.length !== 1) return
    this.reference = data[0]
    this.initialStage = REFERENCE + 1
  }
  override onStartStage(stage: number): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    const isFirst = stage === REFERENCE
    this.setMessage(this.text(isFirst ? 'arch.objectSelect.reference' : 'arch.objectSelect.matching'))
    const options = isFirst
      ? { maxSelectionCount: 1, onlySelectByClick: true, cancelWithoutSelection: true }
      : { canSelectAllByEnter: true, filterFunction: (entity: DbEntity) => this.isWanted(entity) }
    void this.acquireSelectionSet([], undefined, { isReset: true, ...options })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // The click on the reference ends its stage at once. Later a click or window leaves the stage
    // open, so that more can be added until Enter.
    return this.drawing.selectSet.getSelectNum() > 0 && (stage === REFERENCE || source === 'enter')
  }
  /** The selection stays. */
  override onStopStage(stage: number): void {
    if (stage === REFERENCE) this.reference = this.drawing.selectSet.data[0]
    else this.end()
  }
  /** What was selected by other rules no longer counts. */
  protected override onParamsChanged(): void {
    if (this.isRunning && this.currentStage !== REFERENCE) this.resetStage()
  }
}

export default class ObjectSelectCmd extends BaseCmd {
  override initJig(attrs: this['attrs']) {
    return new ObjectSelectJig(attrs)
  }
}
