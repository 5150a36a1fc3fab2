/*
 * Finds, makes, switches, changes and deletes the multileader styles that are the drawing's own.
 * Names and deletions are checked before anything is altered, so a refusal leaves the drawing as
 * it was. Each change is then applied at once and gathered in one transaction. The commits started
 * here aren't awaited: a resolved promise means that the drawing has changed, not that the commit
 * has ended.
 */
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type DbMLeader, isDbMLeader } from '#database/entities/mleader/mleader.ts'
import type { DbMLeaderStyle, MLeaderStyleAttrs } from '#database/entities/mleader/style.ts'
import { checkDeletable, checkName, deleteStyle, isStyleNamed, makeCurrent, ownStyles, type Redrawn } from './tables.ts'

/** The same services as for dimension styles. */

const STEP = 'mleaderStyle'

const stylesOf = (drawing: DbDrawing) => ownStyles<DbMLeaderStyle>(drawing, drawing.mLeaderStyles)

/** The style of new multileaders. */
export function findCurrentMLeaderStyle(drawing: DbDrawing): DbMLeaderStyle | undefined {
  const styles = stylesOf(drawing)
  // Falls back from the flagged style to the standard one and then to the first, so the answer is
  // undefined only when the drawing has no style of its own.
  return styles.find(({ attrs }) => attrs.current) ?? styles.find(({ attrs }) => attrs.standard) ?? styles[0]
}

/** For drawings that come without any. */
export async function createDefaultMLeaderStyle(drawing: DbDrawing, view?: Redrawn): Promise<DbMLeaderStyle> {
  const styles = stylesOf(drawing)
  const known = styles.find(({ attrs }) => attrs.standard)
  if (known) return known
  const transaction = new BatchRequestTransaction(drawing, view)
  // It becomes current only in a drawing without styles; otherwise those that are there keep their
  // roles.
  const made = transaction.newMLeaderStyle({ name: 'STANDARD', standard: true, current: !styles.length })
  void transaction.commit(STEP)
  // A style of that name that isn't the standard one serves as well.
  return (made ?? styles.find(({ attrs }) => attrs.name === 'STANDARD')) as DbMLeaderStyle
}

export async function newBuildMLeaderStyle(
  drawing: DbDrawing,
  view: Redrawn,
  currentStyle: DbMLeaderStyle | undefined,
  attrs: Partial<MLeaderStyleAttrs> & { name: string },
): Promise<DbMLeaderStyle> {
  const styles = stylesOf(drawing)
  checkName(styles, attrs.name)
  const transaction = new BatchRequestTransaction(drawing, view)
  // Handing over a current style means that the new one replaces it, even if `attrs.current` is
  // false. Without one, `attrs.current` decides.
  const current = Boolean(currentStyle ?? attrs.current)
  if (current) makeCurrent(transaction, styles, undefined)
  // A record copied from another style would bring its identity along, so both ids are dropped.
  // The clone keeps later changes of the caller's object out of the style.
  const { id: _id, cid: _cid, ...record } = structuredClone(attrs)
  const made = transaction.newMLeaderStyle({ ...record, current, parent_id: drawing.id })
  void transaction.commit(STEP)
  return made as DbMLeaderStyle
}

export async function setCurrentMLeaderStyle(
  drawing: DbDrawing,
  view: Redrawn,
  currentStyle: DbMLeaderStyle | undefined,
  newStyle: DbMLeaderStyle,
): Promise<void> {
  // Does nothing when no current style is given, unlike the function below.
  if (currentStyle && currentStyle !== newStyle) await makeMLeaderStyleCurrent(drawing, view, newStyle)
}

/** Also where none is current. */
export async function makeMLeaderStyleCurrent(drawing: DbDrawing, view: Redrawn, style: DbMLeaderStyle): Promise<void> {
  const transaction = new BatchRequestTransaction(drawing, view)
  makeCurrent(transaction, stylesOf(drawing), style)
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

export async function deleteMLeaderStyle(drawing: DbDrawing, view: Redrawn, style: DbMLeaderStyle): Promise<true> {
  const styles = stylesOf(drawing)
  // Leaders are searched apart from the names, by the style that each one really resolves to.
  checkDeletable(styles, style, isStyleNamed(drawing, style) || leadersOf(drawing, style).length > 0)
  deleteStyle(view, styles, style, STEP)
  return true
}

/** In the drawing and on its sheets. */
function leadersOf(drawing: DbDrawing, style: DbMLeaderStyle): DbMLeader[] {
  return [drawing, ...drawing.layouts]
    .flatMap((space) => space.entities())
    .filter(isDbMLeader)
    .filter((one) => one.getMLeaderStyleInfo() === style)
}

/** Where only the landing becomes longer or shorter, the leaders stay and the texts move. */
export async function modifyMLeaderStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbMLeaderStyle,
  attrs: Partial<MLeaderStyleAttrs>,
): Promise<void> {
  if (attrs.name !== undefined) checkName(stylesOf(drawing), attrs.name, style)
  const { id, cid, parent_id, current, leaderInfo } = style.attrs
  const gap = attrs.leaderInfo?.leaderStructure?.landingGap
  const isMoved = typeof gap === 'number' && gap !== leaderInfo.leaderStructure.landingGap
  // The new places are worked out while the style still has its old gap. If the gap grows from 20
  // to 30, a leader with its base point at x 100 may move to 110, while one with a gap of its own
  // stays at 100.
  const moved = (isMoved ? leadersOf(drawing, style) : []).flatMap((leader) => {
    const isOwn = typeof leader.attrs.leaderInfo?.leaderStructure?.landingGap === 'number'
    const place =
      leader.attrs.conectBasePoint && !isOwn && leader.toMLeaderGeo().updateBasePtByChangeLangdingGaps(gap as number)
    return place ? [{ leader, place }] : []
  })
  const transaction = new BatchRequestTransaction(drawing, view)
  // Identity, parent and the current flag are put last, so `attrs` can't change them; switching
  // has its own function.
  const next = { ...style.attrs, ...structuredClone(attrs), id, cid, parent_id, current }
  style.replaceAttrs(style.beforeSetAttrs(next))
  transaction.updateMLeaderStyle(style)
  for (const { leader, place } of moved) {
    leader.replaceAttrs({ ...leader.attrs, conectBasePoint: place })
    transaction.updateEntity(leader)
  }
  void transaction.commit(STEP)
}
