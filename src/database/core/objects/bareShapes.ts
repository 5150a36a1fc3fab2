import { getTypeCode } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from './record.ts'

const shapes = new Set<number | undefined>([TypeEnum.line, TypeEnum.arc, TypeEnum.circle])

/**
 * Lines, arcs and circles of which nobody said more. They make up most of a drawing, and name no symbol, picture or
 * font: whoever looks for these needn't look into them.
 */
export const isBareShape = (record: ObjectAttrs): boolean =>
  shapes.has(getTypeCode(record.id)) &&
  record.customedProps === undefined &&
  record.customType === undefined &&
  record.sub_type === undefined &&
  record.subType === undefined
