import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { type DbDimension, isDbDimension } from '#database/entities/dimension/dimension.ts'
import type { DbDimensionStyle, DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import {
  checkDeletable,
  checkName,
  deleteStyle,
  findQueued,
  isStyleNamed,
  makeCurrent,
  ownStyles,
  type Redrawn,
} from './tables.ts'

/**
 * Each service is one step. What it changes is there and announced when it completes; nobody waits for the server.
 * Functions that take a transaction only queue, for commands that need a style together with what uses it.
 */

const STEP = 'dimensionStyle'
/** The style that was current loses what was laid over it meanwhile. */
const left = { whenLeft: { alternate: null } }

const stylesOf = (drawing: DbDrawing) => ownStyles<DbDimensionStyle>(drawing, drawing.dimensionStyles)

/** The style of new dimensions. */
export function findCurrentDimensionStyle(drawing: DbDrawing): DbDimensionStyle | undefined {
  const styles = stylesOf(drawing)
  return (
    styles.find((style) => drawing.choices.isCurrent(style)) ?? styles.find(({ attrs }) => attrs.standard) ?? styles[0]
  )
}

/** The style of that name. A drawing without it gets it, in the same step as what uses it. */
export function queueDimensionStyle(
  transaction: BatchRequestTransaction,
  attrs: Partial<DimensionStyleAttrs> & { name: string },
): DbDimensionStyle {
  const { drawing } = transaction
  const known = findQueued(transaction, stylesOf(drawing), ObjectNameEnum.DimensionStyle, attrs.name)
  // The caller's record may be one that all drawings share.
  return (
    known ?? (transaction.newDimensionStyle({ ...structuredClone(attrs), parent_id: drawing.id }) as DbDimensionStyle)
  )
}

export async function findDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  attrs: Partial<DimensionStyleAttrs> & { name: string },
): Promise<DbDimensionStyle> {
  const transaction = new BatchRequestTransaction(drawing, view)
  const style = queueDimensionStyle(transaction, attrs)
  if (transaction.createItems.size) void transaction.commit(STEP)
  return style
}

/** For drawings that come without any. */
export const createDefaultDimensionStyle = (drawing: DbDrawing, view?: Redrawn): Promise<DbDimensionStyle> =>
  findDimensionStyle(drawing, view, { name: 'STANDARD', standard: true, current: !findCurrentDimensionStyle(drawing) })

/** Also where none is current. */
export async function setCurrentDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbDimensionStyle,
): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  makeCurrent(transaction, stylesOf(drawing), style, left)
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

export async function mergeDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  currentStyle: DbDimensionStyle | undefined,
  newCurrent: DbDimensionStyle,
): Promise<void> {
  if (currentStyle && currentStyle !== newCurrent) await setCurrentDimensionStyle(drawing, view, newCurrent)
}

export async function renameDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  dimensionStyle: DbDimensionStyle,
  newName: string,
): Promise<void> {
  checkName(stylesOf(drawing), newName, dimensionStyle)
  const transaction = new BatchRequestTransaction(drawing, view)
  dimensionStyle.replaceAttrs({ ...dimensionStyle.attrs, name: newName })
  transaction.updateDimensionStyle(dimensionStyle)
  void transaction.commit(STEP)
}

/** With a `dimensionStyle` that has to make way, the new one is current afterwards. */
export async function newlyBuildDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  dimensionStyle: DbDimensionStyle | undefined,
  attrs: DimensionStyleAttrs,
): Promise<DbDimensionStyle> {
  const styles = stylesOf(drawing)
  checkName(styles, attrs.name)
  const transaction = new BatchRequestTransaction(drawing, view)
  const current = Boolean(dimensionStyle ?? attrs.current)
  if (current) makeCurrent(transaction, styles, undefined, left)
  const { id: _id, cid: _cid, ...record } = structuredClone(attrs) as ObjectAttrs
  const made = transaction.newDimensionStyle({ ...record, current, parent_id: drawing.id })
  void transaction.commit(STEP)
  return made as DbDimensionStyle
}

const takesStandard = (dimension: DbDimension) => !dimension.attrs.styleId

/** Dimensions whose texts the change puts somewhere else are placed anew in the same step. */
export function queueStyleChange(
  transaction: BatchRequestTransaction,
  style: DbDimensionStyle,
  attrs: Partial<DimensionStyleAttrs>,
): void {
  const { drawing } = transaction
  const { id, cid, parent_id, current } = style.attrs
  const next = { ...style.attrs, ...structuredClone(attrs), id, cid, parent_id, current } as DimensionStyleAttrs
  const placed = [drawing, ...drawing.layouts]
    .flatMap((space) => space.entities())
    .filter(isDbDimension)
    .filter((one) => (takesStandard(one) ? style.attrs.standard : one.attrs.styleId === style.selId))
    .filter((one) => one.needUpdateDimensionByStyle({ attrs: next }))
  style.replaceAttrs(next)
  transaction.updateDimensionStyle(style)
  for (const dimension of placed) {
    dimension.updateDimensionByStyle()
    transaction.updateEntity(dimension)
  }
}

export async function modifyDimensionStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbDimensionStyle,
  attrs: Partial<DimensionStyleAttrs>,
): Promise<void> {
  if (attrs.name !== undefined) checkName(stylesOf(drawing), attrs.name, style)
  const transaction = new BatchRequestTransaction(drawing, view)
  queueStyleChange(transaction, style, attrs)
  void transaction.commit(STEP)
}

export async function deleteDimensionStyle(drawing: DbDrawing, view: Redrawn, style: DbDimensionStyle): Promise<void> {
  const styles = stylesOf(drawing)
  const isStandardUsed = () =>
    [drawing, ...drawing.layouts, ...drawing.extracts].some((space) =>
      (space as unknown as DbDrawing).entities().some((entity) => isDbDimension(entity) && takesStandard(entity)),
    )
  checkDeletable(styles, style, isStyleNamed(drawing, style) || Boolean(style.attrs.standard && isStandardUsed()))
  deleteStyle(view, styles, style, STEP)
}
