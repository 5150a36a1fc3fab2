/*
 * Listens to completed commits and makes a destroyed style again when it is gone from the drawing
 * but something there still names it. All lost styles of one commit return in a single
 * transaction, and then they are reported.
 */
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { tellStillUsed } from '#database/commit/records/patches.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isStyleNamed } from './tables.ts'

const styleTypes: ReadonlySet<string> = new Set([
  ObjectNameEnum.DimensionStyle,
  ObjectNameEnum.TextStyle,
  ObjectNameEnum.MLeaderStyle,
  ObjectNameEnum.TableStyle,
])

/** A style that somebody deletes comes back when this window has drawn with it and he couldn't know. Answers what ends it. */
export function keepUsedStyles(drawing: DbDrawing): () => void {
  return drawing.events.onCompleteCommit.addEventListener((actions) => {
    const lost = actions.flatMap(({ action, entity }) =>
      action === 'destroy' && entity?.id && styleTypes.has(entity.typeName) && isGoneAndNamed(drawing, entity)
        ? entity
        : [],
    )
    // Without this return every completed commit would start a further one with nothing in it.
    if (!lost.length) return
    const transaction = new BatchRequestTransaction(drawing)
    transaction.isStep = false
    // It comes back without the flag, so it can't stand as a second current style.
    for (const style of lost) transaction.createAgain(style, { ...style.attrs, current: false })
    void transaction.commit('keepStyles')
    tellStillUsed(lost)
  })
}
const isGoneAndNamed = (drawing: DbDrawing, style: DbObject): boolean =>
  !drawing.getObject(style.selId) && isStyleNamed(drawing, style)
