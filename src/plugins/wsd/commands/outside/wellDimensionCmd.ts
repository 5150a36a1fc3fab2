/*
 * Labels wells in two picks, first the well and then the point where the leader turns, and starts
 * over for the next one. The jig builds the same properties for preview and submission, so the
 * label drawn is the one that was shown. The command then stores it as an entity tied to the well
 * by its id.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { WaterType } from '../../names.ts'
import type { WellDimensionProps, WellText } from '../../objects/well/dimensionShape.ts'
import type { DbLayoutWell, WellProps } from '../../objects/well/well.ts'
import { wellTexts } from '../../objects/well/wellLabels.ts'
import { wellDimensionFields } from '../../panels/outside/wellFields.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { wellTextStyle } from './wells.ts'
import { wellUnder } from './wellUnder.ts'

interface Told {
  well: DbLayoutWell
  props: Partial<WellDimensionProps>
}

/**
 * The stage that picks a well; the one after it picks the turning point.
 */
const WELL = 0

/** Texts that the panel leaves empty are those of the well, and follow it. */
function textsOf(well: DbLayoutWell, typed: Partial<WellDimensionProps>): Partial<WellDimensionProps> {
  const own = wellTexts(well)
  // Names with an empty text in the panel are recorded as followed, and just these are filled from
  // the well. If one of two texts is typed, only the other is returned, and the typed one stays in
  // the panel's values.
  const followed = (Object.keys(own) as WellText[]).filter((name) => !typed[name])
  return { ...Object.fromEntries(followed.map((name) => [name, own[name]])), followed }
}

class WellDimensionJig extends ParamsJig<WellDimensionProps, Told> {
  readonly fields = wellDimensionFields
  protected override readonly panelKey = 'WELL_DIMENSION_PANEL'
  private well?: DbLayoutWell

  private propsTo(well: DbLayoutWell, turnPoint: Point): Partial<WellDimensionProps> {
    // The well's texts must come after the parameters, whose empty texts would otherwise overwrite
    // them.
    return { ...this.params, ...textsOf(well, this.params), turnPoint, drawingRatio: symbolRatio(this) }
  }
  override onStartStage(stage: number): void {
    this.setCursor(stage === WELL ? 'rect' : 'cross')
    // Undefined while a well is being picked, so nothing is measured from the previous one.
    this.startPos = this.well?.position
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.setMessage(this.text(stage === WELL ? 'wsd.well.pick' : 'wsd.well.turn'))
  }
  override onUpdate(stage: number): void {
    const { well } = this
    const point = this.acquirePoint()?.point
    // A leader without length has no direction, so nothing is shown while the pointer is on the
    // well's own position.
    const isShown = stage !== WELL && well && point && !samePoint(point, well.position)
    const look = { typeName: WaterType.WELL_DIM, color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntity(
      'label',
      isShown ? { ...look, position: copyPoint(well.position), customedProps: this.propsTo(well, point) } : undefined,
    )
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = this.acquirePoint()?.point
    // Besides a click, a typed value may end a stage; a bare Enter may not.
    if (!point || (source !== 'click' && !this.values.typed)) return false
    // The same condition as in the preview, so a label that can't be shown can't be placed either.
    if (stage !== WELL) return Boolean(this.well && !samePoint(point, this.well.position))
    if (wellUnder(point, this)) return true
    this.setHint(this.text('wsd.well.none'))
    return false
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    if (stage === WELL) {
      // Looked up again, since the check before it keeps no result.
      this.well = wellUnder(point, this)
      this.resetStage(WELL + 1)
      return
    }
    const { well } = this
    // The properties are worked out before leave() forgets the well.
    if (well) void this.submit({ well, props: this.propsTo(well, point) })
    this.leave()
  }
  /**
   * Back to picking a well, after a label was placed as well as after Esc.
   */
  private leave(): void {
    this.well = undefined
    this.setPreviewEntity('label')
    this.resetStage(WELL)
  }
  override onEsc(): void {
    // The first Esc drops the chosen well, the next one ends the command.
    if (this.well) this.leave()
    else this.cancel()
  }
}

/** Heights and number of wells on leaders, one after the other. */
export default class WellDimensionCmd extends BaseCmd<Told> {
  override initJig(attrs: this['attrs']) {
    return new WellDimensionJig(attrs)
  }
  override onEnd(told?: Told): Promise<unknown> | undefined {
    if (!told) return undefined
    const { well, props } = told
    return commitChanges(this, 'WellDimensionCmd', [], (transaction) => {
      const { pipeType } = well.customedProps as WellProps
      // The layer depends on the system of the well's pipe, so labels of different systems can lie
      // on different layers. Without one the default attributes stand.
      const layer = getPipelineLayer(PipelineLayerCategories.DIMENSION, pipeType, this.drawing)
      const textStyleId = wellTextStyle(transaction)
      transaction.newEntity(WaterType.WELL_DIM, {
        ...{ ...newEntityAttrs(this.drawing), position: copyPoint(well.position) },
        ...(layer && { layerId: pipelineLayerId(layer, transaction) }),
        customedProps: { ...props, wellId: well.selId, ...(textStyleId && { textStyleId }) },
      })
    })
  }
}
