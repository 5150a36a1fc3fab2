/*
 * Holds a damper or cap on the pointer and fits it to the duct found below. While the pointer
 * moves, layIn looks up the host and lay sets position, angle and width; on placing, the duct is
 * looked up again and its id and values go into the new valve. The jig remembers how it last laid
 * the valve, so that it can tell a turn by the user from its own.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { previewLayerId } from '#plugins/shared/settings/settingLayers.ts'
import { fetchSymbol } from '#plugins/shared/symbols/fetchSymbol.ts'
import { valveName } from '../../library/usual.ts'
import { HvacType, LayerCategory, type LayerCategoryName } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import {
  type AirValveProps,
  type AirValveValues,
  airValveFields,
  airValveScale,
  type DbAirValve,
  isCapName,
} from '../../objects/valves/airValve.ts'
import { getPipelineLayer, initAirDuctSetting } from '../../settings/ductSetting.ts'
import { type Found, type Host, hostAt, isHost } from './hosts.ts'

export type PlacedValve = Placed & { position: Point; rotate: number; customedProps: AirValveProps }

/** What a damper takes from its duct besides the width. */
const valuesOf = ({ customedProps: { lineType: system, centerLineElevation: elevation, height } }: DbAirDuct) => ({
  ...{ system, elevation },
  ...(height && { height }),
})

/** A damper or cap hangs on the pointer and lies down in the duct below it. */
export class AirValveJig extends HeldJig<AirValveValues> {
  readonly fields: readonly ParamField<AirValveValues>[] = airValveFields
  protected override readonly panelKey: string = 'airValvePanel'
  protected override placePrompt = 'hvac.airValve.insertPoint'
  protected readonly layerCategory: LayerCategoryName = LayerCategory.AirValve

  /**
   * The layer follows the chosen system, so the preview looks like the valve will on its own
   * layer.
   */
  protected previewLayer(): string | undefined {
    const { name: layerName, ...look } = getPipelineLayer(this.params.system, this.layerCategory, this.drawing)
    return previewLayerId({ layerName, ...look }, this.drawing)
  }

  override onPrepare(): void {
    void initAirDuctSetting(this.drawing)
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<AirValveValues>): void {
    super.onParamsChanged(changes)
    // A newly chosen symbol may not be in the drawing yet. Until it is, sample() gives nothing.
    if (changes.symbolId) this.fetch()
  }
  private fetch(): void {
    // The answer can come after the command has ended, hence the check. The empty change only
    // refreshes what is shown.
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && super.onParamsChanged({}))
  }

  // ----- what is shown -----

  protected sample(): (Placed & { customedProps: AirValveProps }) | undefined {
    const { symbolId, ...params } = this.params
    const symbol = symbolId ? this.drawing.getSymbol(symbolId) : undefined
    if (!symbol) return undefined
    const name = valveName(symbol)
    const { currentRotate: layout } = this.view.coordinate
    // A cap is as wide as it is long. The rotation of the view is noted only if it is not 0.
    const own = { ...(isCapName(name) && { width: params.length }), ...(layout && { layout }) }
    const customedProps = { ...params, name, ...own, ends: [{}, {}] }
    return { typeName: HvacType.AIR_VALVE, symbolId, ...airValveScale(customedProps), customedProps }
  }
  /**
   * Gives the host, a message key that says why the valve cannot go there, or undefined where no
   * duct was found or nothing is held.
   */
  protected below(point: Point | undefined): Found {
    const props = this.sample()?.customedProps
    return point && props && hostAt(this.drawing, point, { length: props.length, isCap: isCapName(props.name) })
  }
  protected override layIn(held: DbEntity, point: Point): void {
    const valve = held as DbAirValve
    const host = this.below(point)
    // Off a duct, or on one that refuses the valve, the width of the panel comes back in place of
    // that of the last duct.
    if (!isHost(host)) this.lay(valve, undefined, this.sample()?.customedProps.width ?? 0)
    else this.lay(valve, host, isDbAirDuct(host.duct) ? host.duct.width : valve.props.width)
  }
  /**
   * The state in which lay() left the valve. A difference from it means that something else has
   * turned or scaled the valve since.
   */
  private laid?: Pick<DbAirValve['attrs'], 'rotate' | 'sx' | 'sy'> & { valve: DbAirValve }
  /**
   * The rotation the valve has away from ducts.
   */
  private free = 0
  private isTurned = false
  protected override onHeldAgain(held: DbEntity): void {
    // The held entity has been replaced by another. Without taking it over here, lay() would treat
    // it as new and forget the user's turn.
    if (this.laid) this.laid = { ...(held as DbAirValve).attrs, valve: held as DbAirValve }
  }
  /** As its user has turned it, whatever ducts it has passed. What nobody has turned lies as the air goes. */
  protected lay(valve: DbAirValve, host: Host | undefined, width: number): void {
    const { laid } = this
    const { position, rotate, sx, sy } = valve.attrs
    const isNew = laid?.valve !== valve
    const isOther = isNew || laid.rotate !== rotate || laid.sx !== sx || laid.sy !== sy
    if (isOther) Object.assign(this, { free: rotate, isTurned: !isNew })
    const angle = host?.angle
    // Picks the half turn along the duct that is nearest to the user's rotation. With free at 180,
    // a duct at 90 gives round(0.5) = 1 and so 270; a duct at 0 after it gives 180 again, because
    // free has not changed on the way.
    const turn = angle !== undefined && this.isTurned ? 180 * Math.round((this.free - angle) / 180) : 0
    valve.layOn(host?.position ?? position, angle === undefined ? this.free : (angle + turn) % 360, width)
    this.laid = { ...valve.attrs, valve }
  }

  protected override placed(): Placed[] {
    const host = this.below(this.acquirePoint()?.point)
    // Without a usable host the valve is placed as it hangs, with the values of the panel.
    if (!host || typeof host === 'string') return super.placed()
    const { duct, position } = host
    const airDuctId = duct.selId
    const values = isDbAirDuct(duct) ? valuesOf(duct) : { system: duct.values.lineType }
    return super.placed().map((valve) => {
      // The duct's values come last and win over those of the panel. Both ends name the same duct.
      const customedProps = {
        ...(valve.customedProps as AirValveProps),
        ...values,
        ends: [{ airDuctId }, { airDuctId }],
      }
      return { ...valve, position, customedProps }
    })
  }

  /** Those of vents. */
  protected override get turningKeywords(): Keyword[] {
    const letters: Readonly<Record<string, string>> = { S: 'F', D: 'S' }
    // Each letter is looked up once in its original form, so D becomes S and is not carried on to
    // F.
    return super.turningKeywords.map((key) => ({
      ...key,
      abbreviation: letters[key.abbreviation ?? ''] ?? key.abbreviation,
    }))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const found = this.below(this.acquirePoint()?.point)
    // Only a message key stops the step. Finding no duct is allowed, and the valve then stands
    // alone.
    if (typeof found !== 'string') return super.canMoveToNextStage(stage, source)
    this.setHint(this.text(found))
    return false
  }
}
