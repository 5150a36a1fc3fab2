import type { Point, PolylineItem } from '#geometry/base/types.ts'
import type { CommentItem } from '#common/protocol/comments.ts'

/** What people have drawn into a comment, as paths and texts of a picture. Others wrote it, so every value is looked at. */

export interface DrawnPath {
  d: string
  color: string
  /** In drawing units; 0 is a thin line on every scale. */
  width: number
}
export interface DrawnText {
  lines: string[]
  at: Point
  size: number
  color: string
}
export interface PlacedFile {
  type: 'voice' | 'image'
  pos: Point
  item: Exclude<CommentItem, string>
}
export interface Drawn {
  paths: DrawnPath[]
  texts: DrawnText[]
  files: PlacedFile[]
}

type Fields = Record<string, any>

const colorOf = (value: unknown) =>
  typeof value === 'string' && /^(#[\da-f]{3,8}|[a-z]+)$/i.test(value) ? value : 'white'
const isPoint = (value: unknown): value is Point => {
  const { x, y } = (value ?? {}) as Partial<Point>
  return Number.isFinite(x) && Number.isFinite(y)
}

function segment(item: PolylineItem, write: (p: Point) => string, isFirst: boolean): string {
  const start = isFirst ? `M${write(item.startPoint)}` : ''
  if (item.type !== 'arc' || !Number.isFinite(item.radius)) return `${start}L${write(item.endPoint)}`
  const { radius, isLargeArc, isSweep, endPoint } = item
  // In the drawing y points upwards, so the other way round is clockwise.
  return `${start}A${radius} ${radius} 0 ${isLargeArc ? 1 : 0} ${isSweep ? 0 : 1} ${write(endPoint)}`
}

/** Strokes as they are listed in one item: a colour, then start and end of each segment. */
function strokes(info: unknown, write: (p: Point) => string): DrawnPath[] {
  const paths: DrawnPath[] = []
  let from: Point | undefined
  for (const value of Array.isArray(info) ? info : []) {
    if (typeof value === 'string') paths.push({ d: '', color: colorOf(value), width: 0 })
    else if (isPoint(value)) {
      const path = paths.at(-1)
      if (!from) from = value
      else if (path) {
        path.d += `M${write(from)}L${write(value)}`
        from = undefined
      }
    }
  }
  return paths
}

/** Coordinates count from `origin`: a browser draws large numbers coarsely. */
export function drawnOf(items: readonly CommentItem[], origin: Point): Drawn {
  const write = ({ x, y }: Point) => `${x - origin.x} ${y - origin.y}`
  const drawn: Drawn = { paths: [], texts: [], files: [] }
  for (const item of items) {
    if (typeof item === 'string') continue
    const line = item.line as Fields | undefined
    const text = item.text as Fields | undefined
    const segments = (Array.isArray(line?.dataArray) ? line.dataArray : []).filter(
      (one: Partial<PolylineItem> | null) => isPoint(one?.startPoint) && isPoint(one.endPoint),
    ) as PolylineItem[]
    if (segments.length)
      drawn.paths.push({
        d: segments.map((one, i) => segment(one, write, i === 0)).join(''),
        color: colorOf(line?.color),
        width: Number(segments[0].startWidth) || 0,
      })
    if (item.type === 'handDraw') drawn.paths.push(...strokes(item.info, write))
    if (isPoint(text?.pos) && Number(text?.fontSize) > 0)
      drawn.texts.push({
        lines: String(text.content ?? '').split('\n'),
        at: { x: text.pos.x - origin.x, y: text.pos.y - origin.y },
        size: Number(text.fontSize),
        color: colorOf(text.color),
      })
    for (const type of ['voice', 'image'] as const) {
      const pos = item.type === type && (item[type] as Fields | undefined)?.pos
      if (isPoint(pos)) drawn.files.push({ type, pos, item })
    }
  }
  return drawn
}

/** Parts that never change places are known by them. */
export const numbered = <T>(parts: readonly T[]): { part: T; key: number }[] =>
  parts.map((part, key) => ({ part, key }))
