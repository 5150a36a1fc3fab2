import { getTypeCode, isDrawingId, isFrameId } from '#common/ids.ts'
import { convertTypeName, getTypeName, ObjectNameEnum } from '#common/objectTypes.ts'
import type { ClassRegistry, DbDrawing } from '../drawing/drawing.ts'
import type { ObjectAttrs } from './record.ts'

/** Whether a block reference shows a title block. */
export function isFrameRecord(drawing: DbDrawing, attrs: ObjectAttrs): boolean {
  if (attrs.symbolId && isFrameId(attrs.symbolId)) return true
  return Boolean(attrs.extractId && drawing.getObject(attrs.extractId)?.attrs.isTemplate)
}

/** The type under which the server keeps objects of a class: it knows neither title blocks nor plug-in objects. */
export function storedTypeName(typeName: string, classes: ClassRegistry): string {
  if (typeName === ObjectNameEnum.Frame || typeName === ObjectNameEnum.ExternalReference)
    return ObjectNameEnum.BlockReference
  if (classes.isCustomClass(typeName)) return classes.getBaseCustomClass(typeName)?.typeName ?? typeName
  return convertTypeName(typeName)
}

/**
 * The class that a stored record becomes. A plug-in that is not loaded leaves its objects to the class that they
 * extend, so that they stay visible. Nothing for a type that nobody knows.
 */
export function localTypeName(
  drawing: DbDrawing,
  attrs: ObjectAttrs,
  stored: string | undefined = getTypeName(attrs.typeCode ?? getTypeCode(attrs.id)),
): string | undefined {
  const { customType, sub_type, subType } = attrs
  // Most of a drawing.
  if (stored !== undefined && stored !== ObjectNameEnum.BlockReference && !customType && !sub_type && !subType)
    return convertTypeName(stored)
  const { classes } = drawing
  const known = (name: unknown): name is string => typeof name === 'string' && classes.isRegisteredClass(name)
  const typeName = stored === undefined ? attrs.typeName : stored
  if (typeName === undefined) return undefined
  if (typeName === ObjectNameEnum.BlockReference) {
    if (known(ObjectNameEnum.Frame) && isFrameRecord(drawing, attrs)) return ObjectNameEnum.Frame
    if (known(ObjectNameEnum.ExternalReference) && isDrawingId(attrs.extractId)) return ObjectNameEnum.ExternalReference
  }
  for (const own of [customType, sub_type, subType]) if (known(own)) return own
  return convertTypeName(typeName)
}
