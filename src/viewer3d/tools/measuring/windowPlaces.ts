import type { Vector2 } from 'three'
import type { WindowPlace } from '../../viewer/drawnMarks.ts'

/** Pixels. */
export const WINDOW = { width: 184, least: 150, most: 400, header: 26, row: 20 } as const
const GAP = 8
/** How far the nearest window stands from the point that it is tied to. */
const NEAR = 48

interface Size {
  width: number
  height: number
}

/** A single value stands in the header. */
const heightOf = (rows: number) => WINDOW.header + (rows > 1 ? rows * WINDOW.row + 4 : 0)

export const sizeOf = ({ width }: Pick<WindowPlace, 'width'>, rows: number): Size => ({ width, height: heightOf(rows) })

/** Keeps a window on the canvas; one that is too large begins at its corner. */
export const boundaryControl = ({ x, y }: { x: number; y: number }, canvas: Size, size: Size) => ({
  x: `${Math.max(0, Math.min(x, canvas.width - size.width))}px`,
  y: `${Math.max(0, Math.min(y, canvas.height - size.height))}px`,
})

/** The place nearest to a point of the canvas where a new window covers neither the point nor another window. */
export function freePlace(
  anchor: Vector2,
  rows: number,
  taken: readonly (WindowPlace & { rows: number })[],
  canvas: Size,
): WindowPlace {
  const { width } = WINDOW
  const height = heightOf(rows)
  const isFree = (place: { x: string; y: string }) => {
    const [left, top] = [Number.parseFloat(place.x), Number.parseFloat(place.y)]
    const covers = (x: number, y: number, w: number, h: number) =>
      left < x + w + GAP && x < left + width + GAP && top < y + h + GAP && y < top + height + GAP
    return (
      !covers(anchor.x, anchor.y, 0, 0) &&
      !taken.some((other) =>
        covers(Number.parseFloat(other.x), Number.parseFloat(other.y), other.width, heightOf(other.rows)),
      )
    )
  }
  let first: { x: string; y: string } | undefined
  for (let ring = 1; ring < 12; ring++)
    for (const [right, down] of [
      [1, -1],
      [1, 1],
      [-1, -1],
      [-1, 1],
    ]) {
      const x = anchor.x + (right > 0 ? NEAR : -NEAR - width)
      const y = anchor.y + down * ring * NEAR - (down < 0 ? height : 0)
      const place = boundaryControl({ x, y }, canvas, { width, height })
      first ??= place
      if (isFree(place)) return { ...place, width }
    }
  return { ...(first as { x: string; y: string }), width }
}
