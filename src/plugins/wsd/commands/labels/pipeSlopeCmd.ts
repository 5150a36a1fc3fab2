/*
 * Draws arrows beside pipes, with a text for slope and length, for one pipe at a time or for a
 * whole selection. For one pipe, the first stage fixes a foot on its axis and the second a side
 * and direction; the third stage labels the selected pipes without a pointer. The fourth reads a
 * slope from an existing text into the parameters. Each way builds its records with told, and the
 * command writes them in one commit. The foot and the selection set carry state between stages,
 * and leave clears both.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchObjectNameEnum } from '../../../arch/shared/names.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { slopeText } from '../../objects/pipe/slope.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import {
  NO_SLOPE,
  OWN_SLOPE,
  type PipeSlopeParams,
  pipeSlopeFields,
  slopeStart,
  tellsSlope,
  WSD_PIPESLEOPE,
} from '../../panels/pipes/slopeFields.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'
import { PipeLabelJig } from './labelJig.ts'
import { getMultitextNum, slopeArrow } from './slopeArrow.ts'

/**
 * The attrs hold the whole record for the new entity, its typeName included, which onEnd takes out
 * again.
 */
interface Told {
  pipe: DbWaterPipe
  attrs: TemplateRecord
}

/** The third stage takes many pipes at once, the fourth a text of the drawing that tells the slope. */
const [PIPE, PLACE, PIPES, REFERENCE] = [0, 1, 2, 3]

class PipeSlopeJig extends PipeLabelJig<PipeSlopeParams, Told[]> {
  readonly fields = pipeSlopeFields
  protected override readonly panelKey = 'PIPE_SLOPE_PANEL'
  protected override readonly placePrompt = 'wsd.pipeslope.placeArrow'
  /**
   * Nearest point on the axis to the click that picked the pipe; set when PIPE ends and used while
   * the arrow is placed.
   */
  private foot?: Point
  /** What was selected before, for whoever labels all that is selected. */
  private chosen: readonly DbWaterPipe[] = []

  protected override get storageKey(): string {
    return WSD_PIPESLEOPE
  }
  override onPrepare(): void {
    // The selection is read first, before the parameters change and the base class prepares, and
    // waits in chosen until a selecting stage begins.
    this.chosen = this.drawing.selectSet.data.filter(isDbWaterPipe)
    this.changeParams(slopeStart)
    super.onPrepare()
  }

  /**
   * Builds the record for preview and result alike. The slope enters toldOf unless it is
   * OWN_SLOPE, and NO_SLOPE turns the telling of a slope off. With waterFlowDir set no length is
   * told, whatever pipeLineLen says. Without a pointer the foot is withheld too, so slopeArrow
   * starts from the middle of the pipe.
   */
  private told(pipe: DbWaterPipe, pointer?: Point): TemplateRecord {
    const { params } = this
    const { slope } = params
    const toldOf = {
      id: pipe.selId,
      tellsSlope: tellsSlope(params) && slope !== NO_SLOPE,
      tellsLength: !params.waterFlowDir && params.pipeLineLen,
      ...(slope !== OWN_SLOPE && { slope }),
    }
    const text = slopeText(pipe, toldOf)
    const ratio = symbolRatio(this)
    const layout = this.view.coordinate.currentRotate
    return {
      typeName: ArchObjectNameEnum.ArrowDimension,
      dataArray: slopeArrow(pipe, params, { foot: pointer && this.foot, pointer, ratio, layout }),
      arrow1: params.ifHalfArrow ? 'semiClosedFilled' : 'closedFilled',
      ...{ arrowSize: params.arrowSize, fontSize: params.LabelHeight, drawingRatio: ratio, drawingRotate: layout },
      ...{ upText: text, downText: '', distRatio: 0.3, toldOf: { ...toldOf, text } },
    }
  }
  protected shown(pipe: DbWaterPipe, pointer: Point): TemplateRecord[] {
    // The preview goes without toldOf, the link to the pipe and what is told of it; the record
    // made for the drawing keeps it.
    const { toldOf: _link, ...record } = this.told(pipe, pointer)
    return [record]
  }
  protected made(pipe: DbWaterPipe, pointer: Point): Told[] {
    return [{ pipe, attrs: this.told(pipe, pointer) }]
  }

  // ----- what the panel asks for -----

  protected override onParamsChanged(changes: Partial<PipeSlopeParams>): void {
    super.onParamsChanged(changes)
    if (!this.isRunning) return
    // A wish for a reference text goes first, even if labelType changed along with it; a new
    // labelType alone leaves the current step.
    if (changes.changeKeys?.includes('selectSlope')) this.resetStage(REFERENCE)
    else if (changes.labelType) this.leave()
  }
  /**
   * The selection is emptied because canMoveToNextStage counts it and onStopStage reads it, so
   * leftovers would pass as a new choice. With labelType '1' the jig then goes to PIPES, after the
   * base class has done its own leaving.
   */
  protected override leave(): void {
    this.foot = undefined
    super.leave()
    this.drawing.selectSet.reset()
    if (this.params.labelType === '1') this.resetStage(PIPES)
  }

  override onStartStage(stage: number): void {
    if (stage < PIPES) {
      super.onStartStage(stage)
      return
    }
    const isReference = stage === REFERENCE
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(isReference ? 'wsd.pipeslope.selectReferenceDimension' : 'wsd.pipeslope.selectWaterPipe'))
    const isText = (entity: DbEntity) => isDbMultiText(entity) || entity.typeName === ArchObjectNameEnum.ArrowDimension
    const { chosen } = this
    // What was selected beforehand serves one round. Later rounds find chosen empty, start with no
    // entities and ask for a reset.
    this.chosen = []
    void this.acquireSelectionSet(isReference ? [] : [...chosen], undefined, {
      isReset: isReference || !chosen.length,
      ...(isReference && { onlySelectByClick: true, maxSelectionCount: 1 }),
      filterFunction: isReference ? isText : (entity: DbEntity) => isDbWaterPipe(entity),
    })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage < PIPES) return super.canMoveToNextStage(stage, source)
    // One click on a reference text is enough to go on, while a set of pipes may keep growing
    // until enter ends it. Neither passes with an empty selection.
    return this.drawing.selectSet.getSelectNum() > 0 && (stage === REFERENCE || source === 'enter')
  }
  override onStopStage(stage: number): void {
    const { data } = this.drawing.selectSet
    if (stage === REFERENCE) this.readSlope(data[0])
    else if (stage === PIPES) {
      // The records are built before leave is called, since leave empties the selection they come
      // from.
      void this.submit(data.filter(isDbWaterPipe).map((pipe) => ({ pipe, attrs: this.told(pipe) })))
      this.leave()
    } else {
      // The point is acquired before the base class ends the stage, while the foot is worked out
      // afterwards from the pipe the jig then holds.
      const point = this.acquirePoint()?.point
      super.onStopStage(stage)
      if (stage === PIPE && point) this.foot = this.pipe?.axis.getNearest(point).snapPos
    }
  }
  private readSlope(entity: DbEntity | undefined): void {
    const texts = entity?.typeName === ObjectNameEnum.MultiText ? [deltaText(entity.attrs.delta)] : []
    // An entity with an upText gives its upper and lower text; otherwise a multitext gives its one
    // text, and anything else none.
    const written = entity?.attrs.upText ? [String(entity.attrs.upText), String(entity.attrs.downText ?? '')] : texts
    // Each text yields its first number, texts without one drop out, and the last number left
    // wins. "i = 0.003" above an empty lower text gives "0.003"; with "0.005" below, that would
    // win. No number at all gives NO_SLOPE.
    const slope = written.flatMap((text) => getMultitextNum(text) ?? []).at(-1) ?? NO_SLOPE
    // The empty changeKeys stands in for a list with 'selectSlope', which onParamsChanged would
    // answer by asking for a reference again.
    this.changeParams({ slope, changeKeys: [] })
    this.leave()
  }
  override onEsc(): void {
    // Esc steps back from placing an arrow or picking a reference, and ends the command from the
    // two stages that pick pipes.
    if (this.currentStage === PLACE || this.currentStage === REFERENCE) this.leave()
    else this.cancel()
  }
}

/** Arrows beside pipes that tell slope and length, as one step. They go on telling what is true. */
export default class PipeSlopeCmd extends BaseCmd<Told[]> {
  override initJig(attrs: this['attrs']) {
    return new PipeSlopeJig(attrs)
  }
  override onEnd(told?: Told[]): Promise<unknown> | undefined {
    if (!told?.length) return undefined
    const { drawing } = this
    return commitChanges(this, 'PipeSlopeCmd', [], (transaction) => {
      const style = getTextStyleByType(DimensionCategories.OTHER_DIMENSION, drawing)
      // The text style is the same for all arrows and is queued once; the layer depends on the
      // category of each pipe and is looked up in the loop.
      const textStyleId = style && queueTextStyle(transaction, textStyleValues(style)).selId
      for (const { pipe, attrs } of told) {
        const layer = getPipelineLayer(PipelineLayerCategories.DIMENSION, pipe.getCategory(), drawing)
        const { typeName, ...record } = attrs
        // Later spreads win: the record overrides the general attributes, and a style or layer
        // found in the settings overrides both.
        transaction.newEntity(String(typeName), {
          ...{ ...newEntityAttrs(drawing), ...record, ...(textStyleId && { textStyleId }) },
          ...(layer && { layerId: pipelineLayerId(layer, transaction) }),
        })
      }
    })
  }
}
