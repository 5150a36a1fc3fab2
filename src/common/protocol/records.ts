/** What page and drawing server say to each other. */

export type Action = 'create' | 'update' | 'destroy'

/** An object as it is stored; fields that the server does not know are kept as they come. */
export interface StoredRecord {
  id: string
  parent_id?: string
  [key: string]: unknown
}

/** One change in a batch on its way to the server. */
export interface BatchItem {
  action: Action
  /** Type code of the object; -1 for the matrix of an entity. */
  type: number
  /** The whole record, or the identifier of an object that is destroyed. */
  payload: StoredRecord | string
  /**
   * The record as the sender himself had left it, where more has followed from his step; null when all of it has. Who
   * takes an earlier step back does this one again by what was decided in it.
   */
  own?: StoredRecord | null
}

/** The matrix of an entity, sent as an update of type -1. */
export interface MatrixPayload extends StoredRecord {
  /** a, b, c, d, tx, ty */
  array: number[]
}

/** Objects of one drawing that were moved alike, in place of their records: order indexes by type code. */
export interface Move {
  offset: [x: number, y: number]
  moved: Record<string, number[]>
}

/** The other payload of an update of type -1; `id` names the drawing. */
export interface MovePayload extends StoredRecord, Move {}

/** One change as the server hands it on: the payload is JSON text. */
export interface ChangeItem {
  action: Action
  type: number
  payload: string
  /** As in `BatchItem`. */
  own?: string
}

/** A batch that others made, from the socket or from the list of missed ones. */
export interface DrawingBatch {
  drawingId: string
  sessionId: string
  revision: number
  lastUpdate: string
  commandName: string
  operator: string
  username: string
  content: ChangeItem[]
}

/** What others announce without changing anything stored; it has no revision of its own. */
export interface DrawingNotice extends Omit<DrawingBatch, 'content' | 'lastUpdate'> {
  notice: true
  content: { action: string; type: number; payload: string }[]
}

/** Takes or gives back the right to edit a block in place, with the identifier of its reference. */
export interface LockItem {
  action: 'lock' | 'unlock'
  type: number
  payload: string
}

export interface BatchAnswer {
  revision: number
  lastUpdate: string
  content: ChangeItem[]
  /** Identifiers of objects whose update was left out because somebody had deleted them. */
  skipped: string[]
  /** Batches between the sender's revision and this one. */
  missed: DrawingBatch[]
  /**
   * Nothing was stored: others have changed objects of the batch since the sender's revision, and it has to put its
   * changes onto theirs first.
   */
  overtaken?: boolean
}

export interface DrawingSummary {
  id: string
  name: string
  revision: number
  lastUpdate: string
  ownerId: string
  status: string
  /** Of its picture, below the server's address. */
  thumbnailPath?: string
}

export interface SessionUser {
  id: string
  account: string
  displayName: string
  /** Somebody without an account, whom the server has let in. */
  type?: 'anonymous'
  /** The name of the organisation. */
  organization?: string
  organizationId?: string
  identify?: 'member' | 'admin'
}

export interface Session {
  user: SessionUser
  token: string
}

export interface WriteAuth {
  code: number
  data: { updateAuth: boolean; isPublic: boolean; noAuth?: boolean }
}

/** Who besides its owner may open a drawing. */
export interface DrawingAccess {
  /** Every account of the server may read the drawing. */
  isPublic: boolean
  members: { account: string; right: 'read' | 'edit' }[]
}

export interface PartialEntity {
  deleted?: boolean
  rawString?: string
}

export interface FontItem {
  id: string
  name: string
  path: string
}

export interface FontLists {
  private: FontItem[]
  company: FontItem[]
  system: FontItem[]
}

/** The form of every refusal. */
export interface ErrorBody {
  error: { code: string; message: string }
  fieldErrors: unknown[]
}

/** First message of a page on the co-editing socket; the server answers with `SocketReady` or closes with 3000. */
export interface SocketHello {
  token: string
  drawingId: string
  sessionId: string
}

/** Where the drawing stands: the answer to the greeting, and from then on every `SOCKET_PING_TIME`. */
export interface SocketReady {
  ready: true
  drawingId: string
  revision: number
  lastUpdate?: string
  /** Who has the drawing open, each account once. Sent again when somebody comes or goes. */
  people?: { id: string; displayName: string }[]
}

export type SocketMessage = SocketReady | DrawingBatch | DrawingNotice

/** Milliseconds. A page that hears nothing for much longer has lost its connection without noticing. */
export const SOCKET_PING_TIME = 30_000

/** Close code of a socket whose session is unknown or over. */
export const SOCKET_SESSION_OVER = 3000
