import { forReaders } from './endpoints.ts'

/** Where a comment stands: JSON text of this. */
export interface CommentGeometry {
  tag: 'rect'
  attrs: {
    x: number
    y: number
    width: number
    height: number
    /** The sheet on which it stands; nothing in the model. */
    layoutId?: string
  }
}

/** What is sent to leave a comment on a drawing. */
export interface CommentRecord {
  drawingId: string
  /** `CommentGeometry` as text; empty when the comment is about the whole drawing. */
  geometry: string
  title: string
  /** JSON text of a list of `CommentItem`s. */
  content: string
  members: string[]
  /** The server writes whoever is signed in, whatever these two say. */
  creator: string
  username: string
}

/** One part of a comment: a text, or what was drawn, said or shown, or who is meant to read it. */
export type CommentItem = string | { type: string; [field: string]: unknown }

export interface StoredComment extends CommentRecord {
  id: string
  createTime: string
  /** By whoever asks. */
  read: boolean
  resolved: boolean
  replies: unknown[]
}

/** Characters that `geometry` and `content` may have each. */
export const MAX_COMMENT_TEXT = 1024 * 1024

export const commentEndpoints = {
  /** Who may read a drawing may comment on it. */
  createComment: forReaders<{ query: { sessionId?: string }; body: CommentRecord; answer: StoredComment }>(
    'POST',
    'api/exchangeHub/v1.0/review',
    'body.drawingId',
    // Quotes are written with a stroke before them, since the texts are JSON themselves.
    { maxBody: 4 * MAX_COMMENT_TEXT },
  ),
}
