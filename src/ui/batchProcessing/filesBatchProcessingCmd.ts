/*
 * Runs a dialog-driven command in which the panel names a step and the user answers it in the
 * drawing, by two corners for the region or by one click on an entity for the other steps. A step
 * arrives in ask, which sets the state that onStartStage reads to choose cursor, message and kind
 * of input. canMoveToNextStage then holds the stage until the input is usable, and onStopStage
 * stores it. The result lives in marked and chosen; a copy of chosen goes to the panel after each
 * change. Only Close or another event than 'change' ends the command from the panel.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { BaseDlgJig, type DlgHandle } from '#commands/framework/panels/panelJigs.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { bboxToPoints, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import {
  BATCH_PANEL,
  type BatchChoice,
  type BatchStep,
  batchSteps,
  FilesBatchProcessingParamEventType,
} from './steps.ts'

const {
  Close,
  SelectReplaceRegion: REGION,
  SelectTablesToDelete: DELETED,
  SelectTablesToInsert: INSERTED,
  SelectMatchTextBlock: MATCHING,
} = FilesBatchProcessingParamEventType

/** The frames that stay on the drawing, each in a colour of its own. */
const frames: Partial<Record<BatchStep, string>> = {
  [REGION]: DEFAULT_COLOR.previewColor,
  [DELETED]: DEFAULT_COLOR.red,
  [INSERTED]: DEFAULT_COLOR.boxSelect.intersectColor,
  [MATCHING]: DEFAULT_COLOR.selectColor,
}

/** Waits for its panel to say what is to be chosen next, and marks it in the drawing. */
export class FilesBatchProcessingJig extends BaseDlgJig<void> {
  private asked?: BatchStep
  private corner?: Point
  private pointed?: Point
  private readonly chosen: BatchChoice['chosen'] = {}
  private panel?: DlgHandle

  override onPrepare(): void {
    this.panel = this.showDlg(BATCH_PANEL, {}, (event, step: FilesBatchProcessingParamEventType) =>
      this.ask(event === 'change' ? step : Close),
    )
  }

  private ask(step: FilesBatchProcessingParamEventType): void {
    if (!this.isRunning) return
    if (step === Close) {
      this.cancel()
      return
    }
    // Puts back the stored frame of the step being left, or removes its temporary one if nothing
    // was stored. This has to come before asked is overwritten.
    this.show(this.asked, this.asked && this.marked.get(this.asked))
    this.asked = step
    this.corner = undefined
    // asked and corner are set first because onStartStage reads them when the stage begins again.
    this.resetStage()
    this.tellPanel()
  }

  private tellPanel(): void {
    this.panel?.update?.({ asked: this.asked, chosen: { ...this.chosen } })
  }

  // ----- what is marked -----

  private readonly marked = new Map<BatchStep, readonly Point[]>()

  private show(step: BatchStep | undefined, points?: readonly Point[]): void {
    // Steps without a colour in frames are still stored and reported, but get no frame.
    const color = step && frames[step]
    if (!color) return
    const frame = points && { typeName: ObjectNameEnum.Polygon, points, closed: true, color }
    // One preview key per step, so a new frame replaces the old one of that step. An undefined
    // frame clears it.
    this.setPreviewEntity(`batch ${step}`, frame)
  }

  private choose(step: BatchStep, points: readonly Point[], name: string): void {
    this.marked.set(step, points)
    this.chosen[step] = name
    this.show(step, points)
    this.asked = undefined
    this.corner = undefined
    this.tellPanel()
  }

  // ----- stages -----

  override onStartStage(): void {
    const { asked, corner } = this
    // Drops the point of the previous stage, which would otherwise count as input for this one.
    this.pointed = undefined
    this.startPos = undefined
    this.setIsUseSnapControls(asked === REGION)
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      ReserveMessageOnly: true,
      HideDynamicInputInfo: true,
    })
    const name = batchSteps.find(([step]) => step === asked)?.[1]
    if (!asked || !name) {
      this.setCursor('cross')
      this.setMessage(this.text('cmd.filesBatchProcessing.choose'))
      return
    }
    if (asked === REGION) {
      this.setCursor('cross')
      this.setMessage(this.text('cmd.specify.A', { A: corner ? 'noun.point.next' : 'noun.point.first' }))
      return
    }
    this.setCursor('rect')
    this.setMessage(this.text('cmd.filesBatchProcessing.pick', { what: name }))
    const typeName = asked === DELETED || asked === INSERTED ? ObjectNameEnum.Table : ObjectNameEnum.BlockReference
    // The promise is not awaited: onStopStage takes the picked entity from the drawing's selection
    // set.
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity: DbEntity) => entity.typeName === typeName,
      onlySelectByClick: true,
      maxSelectionCount: 1,
      isReset: true,
      hideSelectedGripPoints: true,
    })
  }

  override onUpdate(): void {
    if (this.asked !== REGION) return
    // Without a point under the cursor, pointed becomes undefined, which also blocks the next
    // stage.
    this.pointed = this.acquirePoint()?.point
    const { corner, pointed } = this
    if (corner && pointed) this.show(REGION, bboxToPoints(countPointsBbox([corner, pointed])))
  }

  override canMoveToNextStage(): boolean {
    const { asked, corner, pointed } = this
    if (asked !== REGION) return asked !== undefined && this.drawing.selectSet.getSelectNum() === 1
    // A region has a width and a height.
    return pointed !== undefined && (!corner || (pointed.x !== corner.x && pointed.y !== corner.y))
  }

  override onStopStage(): void {
    const { asked, corner, pointed, drawing } = this
    if (asked === REGION && pointed) {
      if (!corner) this.corner = pointed
      else this.choose(REGION, bboxToPoints(countPointsBbox([corner, pointed])), '')
      return
    }
    const [entity] = drawing.selectSet.data
    if (!asked || !entity) return
    // An entity without a definition name gives an empty string. The step's key is then still
    // present in chosen, as it is for a region.
    this.choose(asked, bboxToPoints(entity.bbox()), definitionOf(entity)?.attrs.name ?? '')
    // Otherwise the picked entity would stay in the drawing's shared selection after its step is
    // done.
    drawing.selectSet.reset()
  }

  /** Everything is said in the panel. */
  override onEnter(): void {}
}

export default class FilesBatchProcessingCmd extends BaseCmd<void> {
  override initJig(attrs: this['attrs']) {
    return new FilesBatchProcessingJig(attrs)
  }
}
