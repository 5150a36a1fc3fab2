import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectStatus } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'

/** Records of entities inside the record of another object, and the entities made from them. */

/** The entity of one record; nothing for a record without a type, or of one that this program doesn't know. */
export function entityOf(
  drawing: DbDrawing,
  record: ObjectAttrs,
  status: ObjectStatus,
  typeWhenNone = '',
): DbEntity | undefined {
  const typeName = localTypeName(drawing, record) ?? typeWhenNone
  if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
  const { typeName: _name, typeCode: _code, ...attrs } = record
  const make =
    status === 'normal' ? 'createNormalEntity' : status === 'preview' ? 'createPreviewEntity' : 'createTempEntity'
  return drawing[make](typeName, attrs)
}

/** Stored records count by their place among all objects of the drawing, others stay as they are listed. */
export function sortNestedEntities(records: readonly ObjectAttrs[]): ObjectAttrs[] {
  if (!isId(records[0]?.id)) return [...records]
  const place = ({ id }: ObjectAttrs) => Number((id ?? '').slice((id ?? '').lastIndexOf(':') + 1))
  return [...records].sort((a, b) => place(a) - place(b))
}

/** The way back: what an object stores of the entities that belong to it. */
export const recordsOf = (entities: readonly DbEntity[]): ObjectAttrs[] =>
  entities.map((entity) => ({ ...entity.toJSON(), typeName: entity.typeName }))

/** Texts that a block reference or a device writes for itself, apart from whatever else it holds. */
export function splitFields(records: readonly ObjectAttrs[] | undefined): {
  fields: ObjectAttrs[]
  others: ObjectAttrs[]
} {
  const fields: ObjectAttrs[] = []
  const others: ObjectAttrs[] = []
  for (const record of records ?? []) {
    const isText = DbEntity.getTypeNameByAttrs(record) === ObjectNameEnum.Annotation
    ;(isText && record.direction !== undefined ? fields : others).push(record)
  }
  return { fields, others }
}
