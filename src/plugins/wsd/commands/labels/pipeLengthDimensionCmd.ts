/*
 * Places a text that tells a pipe's length, or deletes such a text while the panel's type is
 * 'delete'. The jig follows the pointer, previews the text through shown, and hands over either a
 * pipe with its place or the label to remove. The command turns that one answer into a single
 * commit. Both modes run through the same stages, so the stage overrides branch on isDeleting and
 * leave ordinary placing to PipeLabelJig.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { WaterType } from '../../names.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { type DbPipeLengthDimension, isDbPipeLengthDimension } from '../../objects/valve/lengthDimension.ts'
import { type PipeLengthParams, pipeLengthFields, pipeLengthText } from '../../panels/pipes/labelFields.ts'
import { besidePipe, type BesidePipe } from './besidePipe.ts'
import { PipeLabelJig } from './labelJig.ts'
import { pipeTextLooks } from './textLayer.ts'

/**
 * The two shapes are told apart by the key 'label', which onEnd tests with in; the placing shape
 * must not gain a key of that name.
 */
type Told = { pipe: DbWaterPipe; place: BesidePipe; params: PipeLengthParams } | { label: DbPipeLengthDimension }

class PipeLengthDimensionJig extends PipeLabelJig<PipeLengthParams, Told> {
  readonly fields = pipeLengthFields

  private get isDeleting(): boolean {
    return this.params.type === 'delete'
  }
  /**
   * Preview and result both get their place here, so the text lands where it was shown.
   */
  private placeAt({ axis }: DbWaterPipe, pointer: Point): BesidePipe {
    const layout = this.view.coordinate.currentRotate
    return besidePipe(axis, pointer, { textHeight: this.params.textHeight, layout, ratio: symbolRatio(this) })
  }
  protected shown(pipe: DbWaterPipe, pointer: Point): TemplateRecord[] {
    const { position, rotate } = this.placeAt(pipe, pointer)
    // Text height counts on paper and the ratio brings it to drawing units: height 3 at ratio 100
    // gives letters of 300.
    const fontSize = this.params.textHeight * symbolRatio(this)
    const delta = deltaOf(pipeLengthText(pipe.axis.getLength(), this.params))
    return [
      { typeName: ObjectNameEnum.MultiText, delta, position, rotate, fontSize, alignment: 'middle', verticalMode: 2 },
    ]
  }
  protected made(pipe: DbWaterPipe, pointer: Point): Told {
    return { pipe, place: this.placeAt(pipe, pointer), params: this.params }
  }

  // ----- taking one away -----

  private get labelHere(): DbPipeLengthDimension | undefined {
    // Without a mouse position nothing is looked up and the result is undefined, as when no length
    // label lies under the pointer.
    const point = this.mousePos
    const found = point && this.view.getSelectUtil().getEntitiesByPos(point)
    return found?.find((entity): entity is DbPipeLengthDimension => isDbPipeLengthDimension(entity))
  }
  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (this.isDeleting) this.setMessage(this.text('wsd.pipeLabel.pickLabel'))
  }
  protected override onParamsChanged(changes: Partial<PipeLengthParams>): void {
    super.onParamsChanged(changes)
    // A change of type switches between placing and deleting, so the step under way is left;
    // before the jig runs there is none to leave.
    if (changes.type && this.isRunning) this.leave()
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.isDeleting) return super.canMoveToNextStage(stage, source)
    // Deleting needs a click, because the label is found by the mouse position; typed input or
    // enter can't point at one.
    if (source !== 'click') return false
    if (this.labelHere) return true
    this.setHint(this.text('wsd.pipeLabel.pickLabel'))
    return false
  }
  override onStopStage(stage: number): void {
    if (!this.isDeleting) {
      super.onStopStage(stage)
      return
    }
    // The label is looked up afresh rather than kept from canMoveToNextStage, hence the check
    // before it is submitted.
    const label = this.labelHere
    if (label) void this.submit({ label })
    this.leave()
  }
}

/** Labels that tell how long their pipe is, whatever becomes of it. */
export default class PipeLengthDimensionCmd extends BaseCmd<Told> {
  override initJig(attrs: this['attrs']) {
    return new PipeLengthDimensionJig(attrs)
  }
  override onEnd(told?: Told): Promise<unknown> | undefined {
    if (!told) return undefined
    const drawingRatio = symbolRatio(this)
    const layout = this.view.coordinate.currentRotate
    return commitChanges(this, 'PipeLengthDimensionCmd', [], (transaction) => {
      if ('label' in told) {
        transaction.destroyEntity(told.label)
        return
      }
      const { pipe, place, params } = told
      const { layerId, textStyleId } = pipeTextLooks(pipe.getCategory(), transaction)
      const { textHeight, prefix, decimals } = params
      // The layer is spread in after newEntityAttrs, so it replaces a layer from there, and
      // without one in the settings that default stays.
      transaction.newEntity(WaterType.PIPE_LENGTH_DIMENSION, {
        ...{ ...newEntityAttrs(this.drawing), ...(layerId && { layerId }), position: place.position },
        rotate: place.rotate,
        customedProps: {
          pipeId: pipe.selId,
          textHeight,
          prefix,
          decimals,
          drawingRatio,
          layout,
          textStyleId,
          length: pipe.axis.getLength(),
        },
      })
    })
  }
}
