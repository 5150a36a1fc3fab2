import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { allWireLayers, currentWireLayer, wireLayerOf } from '../../settings/wireSetting.ts'
import { categoryOf, type WiringParams, wiringFields } from '../wires/wiringParams.ts'

export interface SymbolParams {
  symbolId: string
}

export const symbolField: ParamField<SymbolParams> = {
  ...{ field: 'symbolId', message: 'archElectrical.device.symbol', kind: 'electricSymbol', default: '' },
}

/** Which wires join the devices. */
export type WireParams = Pick<WiringParams, 'wiringCategory' | 'wireLayer' | 'loopNumber'> &
  Partial<Pick<WiringParams, 'wiringPosition'>>
const asked: readonly string[] = ['wiringCategory', 'wireLayer', 'loopNumber']

/** The panel "wiringPanel" knows how they follow each other. */
export const wireFields = <P extends WireParams>(
  isWired: (params: P) => boolean,
  more: readonly (keyof WireParams)[] = [],
): readonly ParamField<P>[] =>
  (wiringFields as readonly ParamField[])
    .filter(({ field }) => [...asked, ...more].includes(field))
    .map((field) => ({ ...field, when: isWired }) as unknown as ParamField<P>)

/** Until a layer has been chosen for them, they lie on that of their category, or on that on which wires are drawn. */
export function firstWire({ wireLayer }: WireParams, drawing: DbDrawing, category?: string): Partial<WireParams> {
  if (allWireLayers(drawing).some(({ name }) => name === wireLayer)) return {}
  const { name, loopNumber } = category ? wireLayerOf(category, drawing) : currentWireLayer(drawing)
  return { wireLayer: name, loopNumber, wiringCategory: categoryOf(name, drawing) }
}
