import { tell, UserError } from '#common/program/notify.ts'
import { ownNames } from '#common/objects.ts'
import type { CommentGeometry, CommentItem, CommentRecord, StoredComment } from '#common/protocol/comments.ts'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { getCoeditSessionId } from '#database/commit/coedit.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'

/** What a comment can be composed of. The name is the `type` of the item and the sub-type that starts the tool. */
export const PadCommentCmd = ownNames([
  'drawCloudLine',
  'textComment',
  'HandDrawCmd',
  'leadDimension',
  'voice',
  'image',
  'members',
])
export type PadCommentCmd = keyof typeof PadCommentCmd

/** What happened to the parts of a comment that isn't sent yet. */
export const OperateOption = ownNames(['CREATE', 'DELETE', 'CLEAR', 'CANCEL', 'UNDO', 'REDO'])
export type OperateOption = keyof typeof OperateOption

/** As `onAddComment` announces it. */
export interface Comment extends StoredComment {
  richContent: CommentItem[]
  /** Nothing when the comment is about the whole drawing. */
  position?: Point
}

/** A comment that stands at a point; without one it is about the whole drawing. */
export function commentRecord(drawing: DbDrawing, at: Point | undefined, items: readonly CommentItem[]): CommentRecord {
  const { id: creator, displayName: username } = DbUser.instance
  const { activeLayout: sheet } = drawing
  const layoutId = sheet && !sheet.activeViewport ? (sheet.id as string) : undefined
  const geometry: CommentGeometry | undefined = at && {
    tag: 'rect',
    attrs: { x: at.x, y: at.y, width: 1, height: 1, ...(layoutId && { layoutId }) },
  }
  return {
    creator,
    username,
    drawingId: drawing.sourceDrawingId ?? (drawing.id as string),
    geometry: geometry ? JSON.stringify(geometry) : '',
    title: '',
    content: JSON.stringify(items),
    members: [],
  }
}

export function readComment<T extends CommentRecord>(stored: T): T & Pick<Comment, 'richContent' | 'position'> {
  const { geometry, content } = stored
  const attrs = geometry ? (JSON.parse(geometry) as CommentGeometry).attrs : undefined
  return { ...stored, richContent: JSON.parse(content), position: attrs && { x: attrs.x, y: attrs.y } }
}

/**
 * Sends a comment and announces it on the drawing. Nothing when the server has not taken it: the user has been told by
 * then, and whoever calls keeps what was drawn.
 */
export async function submitComment(drawing: DbDrawing, record: CommentRecord): Promise<Comment | undefined> {
  let stored: StoredComment
  try {
    stored = await ApiService.instance.createComment(record, getCoeditSessionId(drawing))
  } catch (error) {
    console.warn('A comment was not stored', error)
    const { messageId, values } = error instanceof UserError ? error : new UserError('tips.comment.notStored')
    tell(messageId, values, 'error')
    return undefined
  }
  const comment = readComment(stored)
  drawing.events.onAddComment.dispatch(comment)
  return comment
}
