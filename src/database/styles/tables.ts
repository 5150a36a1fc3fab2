import { UserError } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { readPath, writePath } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'

/** What the services of all kinds of styles have in common. */

export type Redrawn = { rerender(): void } | null | undefined

interface Updates {
  updateEntity(object: DbObject): void
}

/** Styles of referenced drawings stand in the same tables, and one that stands in for a missing standard. */
export const ownStyles = <S extends DbObject>(drawing: DbDrawing, styles: readonly DbObject[]): S[] =>
  styles.filter(
    ({ attrs, status }) =>
      status !== 'temp' && !drawing.externalReferenceManager?.externalReferenceDrawing.has(attrs.parent_id ?? ''),
  ) as S[]

/** The style of that name among the drawing's, or one that the step at work brings. */
export const findQueued = <S extends DbObject>(
  { createItems }: Pick<BatchRequestTransaction, 'createItems'>,
  styles: readonly S[],
  typeName: string,
  name: string,
): S | undefined =>
  styles.find(({ attrs }) => attrs.name === name) ??
  ([...createItems.values()].find((made) => made.typeName === typeName && made.attrs.name === name) as S | undefined)

/** Styles that are settings of the drawing have their name among their properties. */
const nameOf = ({ attrs }: DbObject): unknown => attrs.name ?? (attrs as ObjectAttrs).properties?.name

/**
 * Of styles of one kind at most one is current. `flag` says where that stands, also as "properties.current"; `whenLeft` is
 * what the one that was it loses besides.
 */
export function makeCurrent(
  transaction: Updates,
  styles: readonly DbObject[],
  next: DbObject | undefined,
  { flag = 'current', whenLeft = {} }: { flag?: string; whenLeft?: ObjectAttrs } = {},
): void {
  const isCurrent = (style: DbObject) => Boolean(readPath(style.attrs, flag))
  const change = (style: DbObject, current: boolean, more: ObjectAttrs = {}) => {
    style.updateAttrs((draft) => {
      writePath(Object.assign(draft, more), flag, current)
    })
    transaction.updateEntity(style)
  }
  for (const style of styles) if (style !== next && isCurrent(style)) change(style, false, whenLeft)
  if (next && !isCurrent(next)) change(next, true)
  else next?.drawing.choices.choose(next)
}

/** One step. Where the current style goes, the standard one takes over. */
export function deleteStyle(
  view: Redrawn,
  styles: readonly DbObject<{ current?: boolean; standard?: boolean }>[],
  style: DbObject,
  step: string,
): void {
  const transaction = new BatchRequestTransaction(style.drawing, view)
  transaction.destroyEntity(style)
  const others = styles.filter((other) => other !== style)
  if (style.attrs.current) makeCurrent(transaction, others, others.find(({ attrs }) => attrs.standard) ?? others[0])
  void transaction.commit(step)
}

/** Before anything changes: names are unique, whatever their letters are like. */
export function checkName(styles: readonly DbObject[], name: unknown, except?: DbObject): void {
  if (typeof name !== 'string' || !name.trim()) throw new UserError('tips.style.noName')
  const taken = name.trim().toLowerCase()
  if (styles.some((style) => style !== except && String(nameOf(style)).trim().toLowerCase() === taken))
    throw new UserError('tips.style.nameTaken', { name })
}

const hasValue = (record: unknown, wanted: string): boolean =>
  record === wanted ||
  (typeof record === 'object' && record !== null && Object.values(record).some((value) => hasValue(value, wanted)))

/** Whether anything names the style: entities, also those in blocks and on sheets, and other styles. */
export function isStyleNamed(drawing: DbDrawing, style: DbObject): boolean {
  for (const object of drawing.dataStore.objects())
    if (object !== style && !object.isDestroyed() && !object.isList && hasValue(object.attrs, style.selId)) return true
  return false
}

/** In the drawing, on its sheets and in its blocks. */
export const entitiesEverywhere = (drawing: DbDrawing): DbEntity[] => [
  ...[drawing, ...drawing.layouts].flatMap((space) => space.entities()),
  // Those of old blocks stand in the record of their block, and nobody can change them by themselves.
  ...drawing.extracts.flatMap((block) => (block as DbExtract).entities().filter(({ id }) => id)),
]

/** Before anything changes. */
export function checkDeletable(styles: readonly DbObject[], style: DbObject, isUsed: boolean): void {
  const name = String(nameOf(style))
  if (styles.length < 2) throw new UserError('tips.style.last', { name })
  if (isUsed) throw new UserError('tips.style.inUse', { name })
}
