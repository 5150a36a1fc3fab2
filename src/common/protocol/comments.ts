import { type ById, forAccounts, forReaders } from './endpoints.ts'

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

export interface StoredReply {
  id: string
  /** The comment that it answers. */
  reviewId: string
  sender: string
  username: string
  createTime: string
  /** As `content` of a comment. */
  message: string
  read: boolean
}

export interface StoredComment extends CommentRecord {
  id: string
  createTime: string
  /** By whoever asks. */
  read: boolean
  resolved: boolean
  /** Deleted by its author or the owner of the drawing. */
  destroyed?: boolean
  replies: StoredReply[]
}

/** `review_type` of a list. All but the last leave out what was deleted. */
export const CommentFilterTypeEnum = {
  All: 1,
  /** About the whole drawing. */
  Global: 2,
  /** At a place of its own. */
  Local: 3,
  Unresolved: 4,
  Resolved: 5,
  Destroyed: 6,
} as const
export type CommentFilterType = keyof typeof CommentFilterTypeEnum

export interface CommentQuery {
  page_size: number
  /** From 1. */
  page_no: number
  /** How many of the page are there already: an answer ends early when its comments are long. */
  known?: number
  review_type: number
  sort_by?: 'createTime' | 'creator' | 'resolved'
  /** "0" for everybody, "-1" for people from outside, of which this server has none. */
  dept_id?: string
  /** Milliseconds. */
  start_date?: number
  end_date?: number
  [name: string]: string | number | boolean | undefined
}

/** Characters that the content of a comment or a reply may have: a drawing by hand of a thousand strokes. */
export const MAX_COMMENT_TEXT = 128 * 1024
export const MAX_COMMENT_PAGE = 500

/** The action of the notice that tells other pages of a drawing that its comments have changed. */
export const COMMENTS_CHANGED = 'comment'

const REVIEW = 'api/exchangeHub/v1.0/review'
const REPLY = 'api/exchangeHub/v1.0/reply'
// Quotes are written with a stroke before them, since the texts are JSON themselves.
const maxBody = 4 * MAX_COMMENT_TEXT

/** The page that asks is named, so that only the others are told. */
type OnePage = { path: { id: string; sessionId: string }; answer: { result: true } }

/**
 * Who may read a drawing may comment on it and answer. Comments and replies are named by their own identifiers there,
 * and the handlers look up the drawing.
 */
export const commentEndpoints = {
  createComment: forReaders<{ query: { sessionId?: string }; body: CommentRecord; answer: StoredComment }>(
    'POST',
    REVIEW,
    'body.drawingId',
    { maxBody },
  ),
  /** The body names users whose comments are wanted; without one it is everybody. */
  comments: forReaders<
    ById & { query: CommentQuery; body: string[] | undefined; answer: { items: StoredComment[]; total: number } }
  >('POST', `${REPLY}/drawing/:id/page`, 'path.id'),
  readAllComments: forReaders<ById & { answer: { result: true } }>('PUT', `${REVIEW}/drawing/:id/read`, 'path.id'),
  /** Whoever may open the drawing, and so can be called to a comment. */
  commentMembers: forReaders<ById & { answer: { id: string; displayName: string }[] }>(
    'GET',
    `${REVIEW}/drawing/:id/members`,
    'path.id',
  ),
  readComment: forAccounts<ById & { answer: { result: true } }>('PUT', `${REVIEW}/:id/read`),
  /** By the author, and by whoever may edit the drawing. */
  resolveComment: forAccounts<OnePage>('PUT', `${REVIEW}/:id/resolved/session/:sessionId`),
  unresolveComment: forAccounts<OnePage>('PUT', `${REVIEW}/:id/unresolved/session/:sessionId`),
  /** By the author, and by the owner of the drawing. */
  deleteComment: forAccounts<OnePage>('DELETE', `${REVIEW}/:id/session/:sessionId`),
  createReply: forAccounts<{
    query: { sessionId?: string }
    body: { reviewId: string; message: string }
    answer: StoredReply
  }>('POST', REPLY, { maxBody }),
  readReply: forAccounts<ById & { answer: { result: true } }>('PUT', `${REPLY}/:id/read`),
  deleteReply: forAccounts<OnePage>('DELETE', `${REPLY}/:id/session/:sessionId`),
}
