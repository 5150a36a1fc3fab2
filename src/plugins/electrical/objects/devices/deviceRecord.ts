import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbDevice, TextOffset } from '#database/entities/device/device.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { findLayer, getLayerAttrs, upsertLayerByAttrs } from '#database/layers/layers.ts'
import { _VCH_DIM, previewTextStyle, queueTextStyle } from '#database/styles/textStyles.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, mul, rotateVector } from '#geometry/base/vec.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { partWires } from './connecting.ts'
import { ELEC_TEXT_STYLE, ElecLayers, ElecObjectNameEnum } from '../../names.ts'

/** How large a symbol of one unit is drawn at 1:100. */
export const DEVICE_SCALE = 500

export interface DeviceValues {
  symbolId: string
  position: Point
  /** Degrees. */
  rotate?: number
  scale: number
  customedProps?: Record<string, unknown>
  /** Of detectors, which are devices with more to say. */
  typeName?: string
}

const textStyle = { ..._VCH_DIM, name: ELEC_TEXT_STYLE }

const symbolOf = (drawing: DbDrawing, id: string | undefined) => drawing.getSymbol(id) as DbSymbol | undefined

/** Without what belongs to one object only. */
const freed = ({ id: _id, cid: _cid, parent_id: _parent, ...record }: ObjectAttrs): ObjectAttrs => ({
  ...record,
  typeName: ObjectNameEnum.Annotation,
})

/** The texts that a device made of the symbol has, where they stand in the symbol. */
const textsIn = (symbol: DbSymbol): ObjectAttrs[] =>
  symbol.fields.filter(({ isVisible }) => isVisible !== false).map((text) => freed(structuredClone(text)))

const textsOf = (drawing: DbDrawing, id: string | undefined): ObjectAttrs[] => {
  const symbol = symbolOf(drawing, id)
  return symbol ? textsIn(symbol) : []
}

const offsetOf = ({ position, fontSize, direction }: ObjectAttrs): TextOffset => ({ ...position, fontSize, direction })

/** A device with the texts of its symbol around it. Nothing while the drawing doesn't have the symbol. */
export function deviceRecord(
  drawing: DbDrawing,
  { typeName = ElecObjectNameEnum.Device, scale, rotate = 0, ...values }: DeviceValues,
): Placed | undefined {
  const symbol = symbolOf(drawing, values.symbolId)
  if (!symbol) return undefined
  const record = { typeName, ...values, rotate, sx: scale, sy: scale, sz: 1 }
  const texts = textsIn(symbol)
  if (!texts.length) return record
  const textStyleId = previewTextStyle(drawing, textStyle)
  const nestedEntities = texts.map((text) => ({ ...text, textStyleId }))
  const device = drawing.createTempEntity<DbDevice>(typeName, { ...record, nestedEntities })
  device.updateAnos(texts.map(offsetOf))
  return { ...record, nestedEntities: device.annotations().map(({ attrs }) => freed(attrs)) }
}

const layerOf = (typeName: string) =>
  typeName === ElecObjectNameEnum.SENSATION ? ElecLayers.SENSATION : ElecLayers.DEVICE

/** As it will look, on a layer that the drawing may not have yet. */
export function devicePreview(drawing: DbDrawing, values: DeviceValues): Placed | undefined {
  const record = deviceRecord(drawing, values)
  if (!record) return undefined
  const attrs = layerOf(record.typeName)
  let layer = findLayer(drawing, attrs.name) ?? [...drawing.layerMap.values()].find(({ name }) => name === attrs.name)
  if (!layer) {
    layer = drawing.createLayer(getLayerAttrs(drawing, attrs))
    drawing.layerMap.set(layer.selId, layer)
  }
  return { layerId: layer.selId, color: 'ByLayer', lineType: 'ByLayer', ...record }
}

/** A symbol that is made of other symbols only stands for a device each. */
function partsOf(drawing: DbDrawing, { rotate = 0, ...values }: DeviceValues): DeviceValues[] {
  const parts = symbolOf(drawing, values.symbolId)?.entities() ?? []
  const isPart = ({ typeName, attrs }: (typeof parts)[number]) =>
    typeName === ObjectNameEnum.BlockReference && symbolOf(drawing, attrs.symbolId) !== undefined
  if (!parts.length || !parts.every(isPart)) return [{ ...values, rotate }]
  return parts.map(({ attrs }) => ({
    ...values,
    symbolId: attrs.symbolId,
    rotate: rotate + attrs.rotate,
    scale: values.scale * attrs.sx,
    position: add(values.position, rotateVector(mul(attrs.position, values.scale), toRadian(rotate))),
  }))
}

/** Makes devices in a step, each on the layer of its kind. */
export function createDevices(devices: readonly DeviceValues[], transaction: BatchRequestTransaction): DbDevice[] {
  const { drawing } = transaction
  return devices
    .flatMap((one) => partsOf(drawing, one))
    .flatMap((one) => {
      const record = deviceRecord(drawing, one)
      if (!record) return []
      const { typeName, nestedEntities = [], ...attrs } = record
      const texts = nestedEntities as ObjectAttrs[]
      const textStyleId = texts.length && queueTextStyle(transaction, textStyle).selId
      const device = transaction.newEntity<DbDevice>(typeName, {
        ...newEntityAttrs(drawing),
        ...attrs,
        layerId: upsertLayerByAttrs(transaction, layerOf(typeName)),
        nestedEntities: texts.map((text) => ({ ...text, textStyleId })),
      })
      partWires(device, transaction)
      return device
    })
}

/**
 * Gives a device another symbol with its texts. What was written at it stays where the new symbol asks for it too, and so
 * do its place, direction and size.
 */
export function replaceSymbol(device: DbDevice, symbolId: string, transaction: BatchRequestTransaction): void {
  const { drawing } = transaction
  const symbol = symbolOf(drawing, symbolId)
  if (!symbol) return
  const former = device.annotations()
  const ownWords = new Map(textsOf(drawing, device.attrs.symbolId).map(({ name, format }) => [name, format]))
  const written = new Map(
    former.flatMap(({ attrs: { name, format } }) => (ownWords.get(name) === format ? [] : [[name, format]])),
  )
  const texts = textsIn(symbol)
  const textStyleId = texts.length && queueTextStyle(transaction, textStyle).selId
  const others = device.childEntities().filter((child) => !former.includes(child))
  const { name: _name, deviceType: _type, ...customedProps } = device.attrs.customedProps
  device.replaceAttrs(
    device.beforeSetAttrs({
      ...device.attrs,
      ...{ symbolId, customedProps: customedProps as DbDevice['attrs']['customedProps'] },
      nestedEntities: texts.map((text) => ({ ...text, textStyleId, format: written.get(text.name) ?? text.format })),
    }),
  )
  if (!texts.length) device.setChildEntities([])
  device.setChildEntities([...device.annotations(), ...others])
  device.updateAnos(texts.map(offsetOf))
  for (const text of former) transaction.destroyEntity(text)
  transaction.updateEntity(device)
}
