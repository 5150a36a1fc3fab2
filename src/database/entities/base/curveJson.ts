import { convertTypeName } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'

/** Curves that stand as JSON text in the record of another entity. Some writers say `type`, others `typeName`. */
export interface CurveJson {
  type?: string
  typeName?: string
  attrs: EntityAttrs
}

/** Nothing for a text that names no curve. */
export function readCurve(drawing: DbDrawing, text: unknown, style: EntityAttrs = {}): DbEntity | undefined {
  if (typeof text !== 'string' || !text) return undefined
  try {
    const { type, typeName = type, attrs } = JSON.parse(text) as CurveJson
    const name = convertTypeName(typeName ?? '')
    return drawing.classes.isRegisteredClass(name) ? drawing.createTempEntity(name, { ...attrs, ...style }) : undefined
  } catch {
    return undefined
  }
}

/** Only the shape: style and names belong to the entity that holds the text. */
export function writeCurve(curve: DbEntity, nameKey: 'type' | 'typeName' = 'type'): string {
  const { id: _id, cid: _cid, parent_id: _parent, ...attrs } = curve.attrs
  const shape: EntityAttrs = { ...attrs }
  for (const key of Object.keys(curve.cloneStyleAttrs())) delete shape[key]
  return JSON.stringify({ [nameKey]: curve.typeName, attrs: shape })
}
