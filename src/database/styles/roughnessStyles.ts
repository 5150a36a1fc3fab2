/*
 * Makes, switches, changes and deletes the styles of surface roughness symbols. Symbols refer to a
 * style by its `selId`, and what is drawn for them depends on it, so changing or deleting a style
 * also queues its symbols. Style and symbols go into the same transaction and therefore into one
 * commit. As with the multileader styles, the commits aren't awaited.
 */
import { objectReplace } from '#common/objects.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { MSR_STYLE } from '#database/core/tables/udo.ts'
import { type DbMechSurfaceRoughness, isDbMechSurfaceRoughness } from '#database/entities/roughness/roughness.ts'
import { deafultStyle, type DbMSRStyle, type RoughnessOverrides } from '#database/entities/roughness/style.ts'
import { checkName, entitiesEverywhere, makeCurrent, type Redrawn } from './tables.ts'

/** The same services as for dimension styles, except that the symbols of a deleted style get the current one. */

const STEP = 'roughnessStyle'
/**
 * These records keep the mark in `isCurrent`, so `makeCurrent` has to be told the name of the
 * field.
 */
const current = { flag: 'isCurrent' }

const stylesOf = (drawing: DbDrawing) => drawing.msrStyles as DbMSRStyle[]

/**
 * Looks inside blocks too. A symbol without a `styleId` isn't found, whatever it is drawn with.
 */
const symbolsOf = (drawing: DbDrawing, style: DbMSRStyle): DbMechSurfaceRoughness[] =>
  entitiesEverywhere(drawing)
    .filter(isDbMechSurfaceRoughness)
    .filter(({ customedProps: { styleId } }) => styleId === style.selId)

function queueSymbols(transaction: BatchRequestTransaction, symbols: readonly DbMechSurfaceRoughness[]): void {
  for (const symbol of symbols) {
    // Their pictures are built with the style.
    symbol.needUpdateAnonymous = true
    transaction.updateEntity(symbol)
  }
}

function newStyle(
  transaction: BatchRequestTransaction,
  name: string,
  isCurrent: boolean,
  look?: RoughnessOverrides,
): DbMSRStyle {
  const { drawing } = transaction
  const textStyleId = drawing.getStandardTextStyleId() || undefined
  const leaderStyle =
    drawing.getStandardMLeader() ?? drawing.mLeaderStyles.find(({ attrs }) => attrs.name === 'Standard')
  // The defaults are shared by all new styles and the next line writes into them, hence the clone.
  const properties = structuredClone(deafultStyle.properties)
  // A reference is entered only when the drawing has such a style, so no empty ids get into the
  // record.
  properties.styles = { ...(textStyleId && { textStyleId }), ...(leaderStyle && { leaderStyleId: leaderStyle.selId }) }
  const record = { sub_type: MSR_STYLE, name, isCurrent, properties: objectReplace(properties, look) }
  return transaction.newUDO<DbMSRStyle>(MSR_STYLE, record)
}

/** For drawings that come without any. */
export async function createDefaultMechSurfaceRoughnessStyle(drawing: DbDrawing, view?: Redrawn): Promise<DbMSRStyle> {
  // Any style will do here, whether or not it is current or has the default name.
  const [known] = stylesOf(drawing)
  if (known) return known
  const transaction = new BatchRequestTransaction(drawing, view)
  const made = newStyle(transaction, deafultStyle.name, true)
  void transaction.commit(STEP)
  return made
}

export async function createMechSurfaceRoughnessStyle(
  drawing: DbDrawing,
  view: Redrawn,
  name: string,
  look?: RoughnessOverrides,
): Promise<DbMSRStyle> {
  checkName(stylesOf(drawing), name)
  const transaction = new BatchRequestTransaction(drawing, view)
  // A new style never starts as the current one; that takes a separate call.
  const made = newStyle(transaction, name, false, look)
  void transaction.commit(STEP)
  return made
}

export async function setAsCurrentMechSurfaceRoughnessStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbMSRStyle | undefined,
): Promise<void> {
  if (!style) return
  const transaction = new BatchRequestTransaction(drawing, view)
  makeCurrent(transaction, stylesOf(drawing), style, current)
  // Choosing the style that is current already queues no update, and then no commit is made.
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

export async function updateMechSurfaceRoughnessStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbMSRStyle,
  { name = style.attrs.name, properties }: { name?: string; properties: RoughnessOverrides },
): Promise<void> {
  // The style itself is passed along so that it may keep its name, which is also the default.
  checkName(stylesOf(drawing), name, style)
  const transaction = new BatchRequestTransaction(drawing, view)
  // The properties are replaced as a whole and not merged, so the caller has to pass the complete
  // set.
  style.replaceAttrs({ ...style.attrs, name, properties: structuredClone(properties) })
  transaction.updateUDO(style)
  queueSymbols(transaction, symbolsOf(drawing, style))
  void transaction.commit(STEP)
}

/** The current one stays. */
export async function deleteMechSurfaceRoughnessStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbMSRStyle | undefined,
): Promise<void> {
  const next = drawing.currentMSRStyle
  // With no current style there would be nothing to give to the symbols, so nothing is deleted
  // then either.
  if (!style || !next || style === next) return
  const transaction = new BatchRequestTransaction(drawing, view)
  // They must be collected before the loop, since afterwards their `styleId` no longer leads to
  // the old style and the search would miss them.
  const symbols = symbolsOf(drawing, style)
  for (const symbol of symbols)
    symbol.updateCustomedProps((props) => {
      props.styleId = next.selId
    })
  queueSymbols(transaction, symbols)
  transaction.destroyEntity(style)
  void transaction.commit(STEP)
}
