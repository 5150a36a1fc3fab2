import { getTypeCode } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from './record.ts'

const shapes = new Set<number | undefined>([
  TypeEnum.line,
  TypeEnum.arc,
  TypeEnum.circle,
  TypeEnum.polyline,
  TypeEnum.polylinePlus,
])

/** Lines, arcs and the like of which nobody said more: they name no symbol, picture or font. */
const isBareShape = (record: ObjectAttrs | null | undefined): boolean =>
  record?.id !== undefined &&
  shapes.has(getTypeCode(record.id)) &&
  record.customedProps === undefined &&
  record.customType === undefined &&
  record.sub_type === undefined &&
  record.subType === undefined

/**
 * The record of a drawing for those who look for what its objects name. Bare shapes make up most of it, and looking into
 * each of them takes its time.
 */
export function withoutBareShapes(drawing: ObjectAttrs): ObjectAttrs {
  const { nestedEntities: list } = drawing
  return Array.isArray(list) ? { ...drawing, nestedEntities: list.filter((one) => !isBareShape(one)) } : drawing
}
