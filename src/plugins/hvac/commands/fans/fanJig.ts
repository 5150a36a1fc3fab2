/*
 * Holds a fan on the pointer until it is clicked into place, building on the jig of the valves.
 * sample() makes a fan from the values of the panel, and below() looks for a duct under the
 * pointer with room for it. layIn() lays the preview into what below() found, and placed() adds
 * the height and the ducts at both ends to the records that the command gets. These steps rest on
 * sample(), which gives nothing while the drawing lacks the symbol of the fan.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { fetchSymbol } from '#plugins/shared/symbols/fetchSymbol.ts'
import { HvacType, LayerCategory, type LayerCategoryName } from '../../names.ts'
import { isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import { reachOf } from '../../objects/fans/content.ts'
import { type DbFan, type FanProps, type FanValues, fanFields, fanScale } from '../../objects/fans/fan.ts'
import type { AirValveValues } from '../../objects/valves/airValve.ts'
import { AirValveJig } from '../airValves/airValveJig.ts'
import { type Found, type Host, hostAt, isHost } from '../airValves/hosts.ts'

/**
 * Both ends name the same duct, as it is still in one piece when the fan is placed. The second end
 * is a copy, so that a change to one doesn't show in the other.
 */
const endsIn = ({ duct }: Host): FanProps['ends'] => {
  const end = { airDuctId: duct.selId, width: isDbAirDuct(duct) ? duct.width : undefined }
  return [end, { ...end }]
}

/** A fan hangs on the pointer and lies down in the duct below it, which it never exceeds in width. */
export class FanJig extends AirValveJig {
  override readonly fields = fanFields as unknown as readonly ParamField<AirValveValues>[]
  protected override readonly panelKey = 'fanPanel'
  protected override placePrompt = 'hvac.fan.insertPoint'
  protected override readonly layerCategory: LayerCategoryName = LayerCategory.device

  override onPrepare(): void {
    super.onPrepare()
    this.fetchConnection()
  }
  protected override onParamsChanged(changes: Partial<FanValues>): void {
    super.onParamsChanged(changes)
    // Another symbol for the soft connections has to be fetched too, as the one fetched in
    // onPrepare() was for the earlier choice.
    if (changes.airValveSymbolId) this.fetchConnection()
  }
  private fetchConnection(): void {
    // Nothing here waits for the symbol, so the callback does nothing.
    fetchSymbol(this.drawing, (this.params as FanValues).airValveSymbolId, () => undefined)
  }

  protected override sample(): (Placed & { customedProps: FanProps }) | undefined {
    const { symbolId, ...params } = this.params as FanValues
    const symbol = symbolId ? this.drawing.getSymbol(symbolId) : undefined
    // Without a sample, below() finds no duct either.
    if (!symbol) return undefined
    const name = (symbol.attrs.description as string | undefined) ?? ''
    // Empty ends stand for a fan in no duct; placed() fills them in when there is one.
    const customedProps = { ...params, name, ends: [{}, {}] }
    // The scales come from the size: a fan 400 long and 600 wide gets 0.4 and 0.6.
    return { typeName: HvacType.FAN, symbolId, ...fanScale(customedProps), customedProps }
  }

  protected override below(point: Point | undefined): Found {
    const props = this.sample()?.customedProps
    if (!point || !props) return undefined
    // This first look has no length and just tells which duct is there. The length that the fan
    // needs depends on the width of that duct, so it can't be asked for yet.
    const found = hostAt(this.drawing, point, { length: 0, isCap: false })
    if (!isHost(found) || !isDbAirDuct(found.duct)) return found
    const { width } = found.duct
    // The reach is what the fan takes up on one side of its middle. With a fan of 400, connections
    // of 200 and reducers of 300 it is 200 + 200 + 300 = 700, so the second look asks for 1400. A
    // fan as wide as the duct needs no reducers and reaches 400.
    const reach = reachOf({ ...props, width: Math.min(props.width, width) }, width)
    return hostAt(this.drawing, point, { length: 2 * reach, isCap: false })
  }
  protected override layIn(held: DbEntity, point: Point): void {
    const fan = held as DbFan
    const host = this.below(point)
    const own = this.sample()?.customedProps.width ?? 0
    // A fan set to 800 is laid as 600 into a duct of 600. Outside an air duct it keeps its own
    // width.
    if (isHost(host) && isDbAirDuct(host.duct)) this.lay(fan, host, Math.min(own, host.duct.width))
    else this.lay(fan, undefined, own)
  }
  protected override placed(): Placed[] {
    // The place is looked up again from the current point, since the records of the valve jig have
    // to be given the ends of a fan.
    const host = this.below(this.acquirePoint()?.point)
    const height = this.sample()?.customedProps.height
    return super.placed().map((fan) => {
      const ends = isHost(host) ? endsIn(host) : [{}, {}]
      // Height and ends are spread last, so they win over what the record already holds.
      return { ...fan, customedProps: { ...(fan.customedProps as FanProps), height, ends } }
    })
  }
}
