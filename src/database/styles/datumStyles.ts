/*
 * Lists, creates, changes and deletes the styles of datum letters, and moves the mark of the
 * current one. Each change collects the style and the letters it touches in one transaction, so
 * they belong to the same step. Commits are not awaited: the promises resolve without the outcome
 * of the commit. Letters are looked up by scanning the entities for the style they use, so a
 * change to a style has to queue its letters as well.
 */
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type DbDatumIdentifier, isDbDatumIdentifier } from '#database/entities/datum/datumIdentifier.ts'
import {
  DATUM_STYLE,
  type DatumStyleProps,
  type DbDatumIdentifierStyle,
  letterHeight,
  standardDatumStyle,
} from '#database/entities/datum/datumStyle.ts'
import { checkDeletable, checkName, entitiesEverywhere, isStyleNamed, makeCurrent, type Redrawn } from './tables.ts'

/** The same services as for dimension styles. Names and the mark of the current one stand in `properties`. */

const STEP = 'datumStyle'

/**
 * Styles that are only temporary are left out, so they count neither for name checks nor as a
 * successor to the current one.
 */
export const getDatumIdentifierStyles = (drawing: DbDrawing): DbDatumIdentifierStyle[] =>
  (drawing.getUdosByType(DATUM_STYLE) as DbDatumIdentifierStyle[]).filter(({ status }) => status !== 'temp')

const current = { flag: 'properties.current' }

/** Letters without a style of their own have the standard one. */
const lettersWith = (drawing: DbDrawing, test: (letter: DbDatumIdentifier) => boolean): DbDatumIdentifier[] =>
  entitiesEverywhere(drawing).filter(isDbDatumIdentifier).filter(test)

/** Their pictures are built with the style. */
function updateEntitiesUsingStyle(
  style: DbDatumIdentifierStyle,
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
): void {
  for (const letter of lettersWith(drawing, (one) => one.usedStyle === style)) {
    letter.needUpdateAnonymous = true
    transaction.updateEntity(letter)
  }
}

export async function createDatumIdentifierStyle(
  drawing: DbDrawing,
  view: Redrawn,
  props: Partial<DatumStyleProps> & { name: string },
): Promise<DbDatumIdentifierStyle> {
  const styles = getDatumIdentifierStyles(drawing)
  // Stands before the transaction, so that a refused name leaves nothing queued.
  checkName(styles, props.name)
  const transaction = new BatchRequestTransaction(drawing, view)
  // No successor is passed, because the new style does not exist yet; it brings the mark itself
  // through `props`.
  if (props.current) makeCurrent(transaction, styles, undefined, current)
  // Later spreads win: standard values fill the gaps, the marks are off unless the caller sets
  // them, and the clone keeps the caller's object apart from the style.
  const properties = { ...standardDatumStyle, current: false, isStandard: false, ...structuredClone(props) }
  const made = transaction.newUDO<DbDatumIdentifierStyle>(DATUM_STYLE, { sub_type: DATUM_STYLE, properties })
  void transaction.commit(STEP)
  return made
}

export async function setCurrentDatumIdentifierStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbDatumIdentifierStyle | undefined,
): Promise<void> {
  if (!style) return
  const transaction = new BatchRequestTransaction(drawing, view)
  makeCurrent(transaction, getDatumIdentifierStyles(drawing), style, current)
  // Where nothing had to change, no empty step is committed.
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

export async function modifyDatumIdentifierStyle(
  drawing: DbDrawing,
  view: Redrawn,
  styleEntity: DbDatumIdentifierStyle,
  props: DatumStyleProps,
): Promise<void> {
  checkName(getDatumIdentifierStyles(drawing), props.name, styleEntity)
  const transaction = new BatchRequestTransaction(drawing, view)
  // Has to be taken before `replaceAttrs`, while the style still holds the old height. From 3.5 to
  // 7 the factor is 2, and a letter of size 5 becomes 10.
  const factor = letterHeight(props) / letterHeight(styleEntity.properties)
  // The properties are replaced as a whole, not merged, so `props` must be complete.
  styleEntity.replaceAttrs({ ...styleEntity.attrs, properties: structuredClone(props) })
  transaction.updateUDO(styleEntity)
  if (factor !== 1)
    for (const letter of lettersWith(drawing, (one) => one.usedStyle === styleEntity))
      letter.updateCustomedProps((draft) => {
        draft.fontSize *= factor
      })
  // Also queues the letters resized above, which are not queued there.
  updateEntitiesUsingStyle(styleEntity, transaction, drawing)
  void transaction.commit(STEP)
}

export async function deleteDatumIdentifierStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbDatumIdentifierStyle,
): Promise<void> {
  const styles = getDatumIdentifierStyles(drawing)
  // The last argument tells whether the style is in use, either named somewhere in the drawing or
  // worn by a letter.
  checkDeletable(
    styles,
    style,
    isStyleNamed(drawing, style) || lettersWith(drawing, (one) => one.usedStyle === style).length > 0,
  )
  const transaction = new BatchRequestTransaction(drawing, view)
  transaction.destroyEntity(style)
  const others = styles.filter((other) => other !== style)
  // The mark passes to the standard style, or to the first one left if there is no standard.
  if (style.properties.current)
    makeCurrent(transaction, others, others.find(({ properties }) => properties.isStandard) ?? others[0], current)
  void transaction.commit(STEP)
}

function queueStyleId(transaction: BatchRequestTransaction, drawing: DbDrawing, id: string): void {
  // A missing and an empty id are treated alike.
  for (const letter of lettersWith(drawing, ({ customedProps }) => !customedProps.styleId)) {
    letter.updateCustomedProps((props) => {
      props.styleId = id
    })
    transaction.updateEntity(letter)
  }
}

export async function updateDatumIdentifierWithEmptyStyleId(
  id: string,
  drawing: DbDrawing,
  view: Redrawn,
): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  queueStyleId(transaction, drawing, id)
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

/** For drawings that come without any. */
export async function createStandardDatumIdentifierStyleAndUpdateEnts(
  drawing: DbDrawing,
  view: Redrawn,
): Promise<DbDatumIdentifierStyle> {
  const transaction = new BatchRequestTransaction(drawing, view)
  const made = transaction.newUDO<DbDatumIdentifierStyle>(DATUM_STYLE, {
    sub_type: DATUM_STYLE,
    properties: { ...standardDatumStyle },
  })
  // The style has its `selId` before the commit, so letters can refer to it within the same step.
  queueStyleId(transaction, drawing, made.selId)
  void transaction.commit(STEP)
  return made
}
