/*
 * Puts new air handling units into the drawing, one for a click. The jig keeps the unit on the
 * pointer: it straightens the remembered sections, builds its sample from the panel's values and
 * refreshes when section symbols arrive late. What was placed then goes to the command, which
 * writes it as a new entity on the device layer of the supply air system.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { HvacType, LayerCategory, SystemNameEnum, WsdDlgKeyEnum } from '../../names.ts'
import { createLayer, getPipelineLayer, initAirDuctSetting } from '../../settings/ductSetting.ts'
import { straight } from './sectionTable.ts'
import { type AirUnitValues, lookFields, propsOf } from './unitParams.ts'

/** What the panel puts together hangs on the pointer. */
class AirUnitJig extends HeldJig<AirUnitValues> {
  readonly fields = lookFields
  protected override readonly panelKey = WsdDlgKeyEnum.AIR_UNIT_PANEL

  override onPrepare(): void {
    const { drawing, params } = this
    void initAirDuctSetting(drawing)
    const symbolData = straight(params.symbolData ?? [])
    // The cleared turns must be in the params before the base class prepares, as sample() reads
    // the sections from there.
    this.changeParams({ symbolData })
    super.onPrepare()
    // Those of last time may be new to this drawing.
    const missing = symbolData.flatMap(({ symbolId }) => (drawing.getSymbol(symbolId) ? [] : symbolId))
    if (!missing.length) return
    // Preparing does not wait for the symbols. The empty change refreshes the held unit once they
    // are there; a failed load leaves only a warning.
    loadSymbols(drawing, missing).then(
      () => this.onParamsChanged({}),
      (error) => console.warn('The sections could not be loaded', error),
    )
  }
  protected previewLayer(): string | undefined {
    return this.drawing.zeroLayer?.selId
  }
  protected sample(): Placed | undefined {
    const { params } = this
    if (!params.symbolData?.length) return undefined
    return { typeName: HvacType.AIR_UNIT, sx: 1, sy: 1, customedProps: { ...propsOf(params), isMirror: false } }
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.sample()) this.setHint(this.text('hvac.airUnit.empty'))
    return super.canMoveToNextStage(stage, source)
  }
}

/** Places air handling units. Each click is a step. */
export default class AirUnitCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new AirUnitJig(attrs)
  }
  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    // Without a placed unit there is nothing to commit, so no step arises.
    if (!placed) return undefined
    const { typeName, ...unit } = placed
    return commitChanges(this, 'AirUnitCmd', [], (transaction) => {
      const { drawing } = transaction
      const layer = getPipelineLayer(SystemNameEnum.AirSupply, LayerCategory.device, drawing)
      const layerId = createLayer(drawing, layer, transaction)
      // Later spreads win: the layer replaces the one of the default attributes only if
      // createLayer gave an id.
      transaction.newEntity(typeName, { ...newEntityAttrs(drawing), ...(layerId && { layerId }), ...unit })
    })
  }
}
