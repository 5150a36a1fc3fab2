import type { CommentItem } from '#common/protocol/comments.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { nearestOnItem } from '#geometry/polyline/segments.ts'
import type { Picture } from '../reference/placeImage.ts'
import type { PadCommentCmd } from './comments.ts'

/** What was drawn, as the attributes of a polyline. */
export interface DrawnLine {
  dataArray: PolylineItem[]
  color: string
  closed: boolean
}

/** A part of a comment that isn't sent yet. It never changes. */
export interface Piece {
  readonly type: PadCommentCmd
  /** By which the panel of comments knows it. */
  readonly index: number
  readonly line?: DrawnLine
  readonly text?: { content: string; pos: Point }
  readonly voice?: { type: string; url: string; duration: number; pos: Point }
  readonly image?: {
    name: string
    pos: Point
    /** Where the server keeps it. */
    path?: string
    /** From the disk, until it is sent. */
    file?: Blob
    picture?: Picture
  }
}

/** Texts look as the user wants them when the comment is sent. */
export interface TextLook {
  color: string
  fontSize: number
}

export function itemOf({ type, line, text, voice, image }: Piece, look: TextLook): CommentItem {
  if (line) return { type, line }
  if (text) return { type, text: { ...text, ...look } }
  if (voice) return { type, voice }
  const { path = '', name = '', pos } = image ?? {}
  return { type, image: { path, name, pos } }
}

/** Its first point. A comment stands at that of its first piece. */
export const startOf = ({ line, text, voice, image }: Piece): Point =>
  line?.dataArray[0].startPoint ?? text?.pos ?? voice?.pos ?? image?.pos ?? { x: 0, y: 0 }

/** Whether an eraser touches a piece. */
export const isTouched = (piece: Piece, at: Point, reach: number): boolean =>
  piece.line?.dataArray.some((item) => nearestOnItem(item, at).distance <= reach) ??
  distance(startOf(piece), at) <= reach

/** Colours and points of all strokes in one list: a colour, then start and end of each segment. */
export const strokeList = (pieces: readonly Piece[]): (string | Point)[] =>
  pieces.flatMap(({ line }) =>
    line
      ? [line.color || 'white', ...line.dataArray.flatMap(({ startPoint, endPoint }) => [startPoint, endPoint])]
      : [],
  )
