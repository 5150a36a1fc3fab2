import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'

/** One finger moves the drawing with it, two scale it about the point between the places where they came down. */
export function gestureTransform(start: MatrixRecord, from: Point[], to: Point[]): Matrix {
  const next = Matrix.create(start)
  if (from.length === 1) return next.translate(to[0].x - from[0].x, to[0].y - from[0].y)
  const factor = distance(to[0], to[1]) / (distance(from[0], from[1]) || 1)
  const middle = midPoint(from[0], from[1])
  return next.translate(-middle.x, -middle.y).scale(factor).translate(middle.x, middle.y)
}

/** Follows the fingers on the canvas. */
export class TouchGesture {
  private readonly fingers = new Map<number, { from: Point; to: Point }>()
  private start?: MatrixRecord

  get active(): boolean {
    return this.fingers.size > 0
  }

  /** Every finger that comes or goes begins the movement anew from where the drawing is, so nothing jumps. */
  private restart(transform: MatrixRecord): void {
    this.start = Matrix.create(transform)
    for (const finger of this.fingers.values()) finger.from = finger.to
  }

  down(id: number, at: Point, transform: MatrixRecord): void {
    if (this.fingers.size < 2) this.fingers.set(id, { from: at, to: at })
    this.restart(transform)
  }

  move(id: number, at: Point): Matrix | undefined {
    const finger = this.fingers.get(id)
    if (!finger || !this.start) return undefined
    finger.to = at
    const list = [...this.fingers.values()]
    return gestureTransform(
      this.start,
      list.map((f) => f.from),
      list.map((f) => f.to),
    )
  }

  up(id: number, transform: MatrixRecord): void {
    if (this.fingers.delete(id)) this.restart(transform)
  }

  clear(): void {
    this.fingers.clear()
    this.start = undefined
  }
}
