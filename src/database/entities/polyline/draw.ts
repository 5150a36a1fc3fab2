import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { arcBox, arcPoints } from '#geometry/arc/arcMath.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { itemArc } from '#geometry/polyline/segments.ts'
import { getBboxByDataArray } from '#geometry/polyline/widths.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { piecesOfTurn } from '../base/precision.ts'

type Items = readonly PolylineItem[]

/** Narrower items are thin lines. */
const THIN = 0.1
/** Longer items, in widths, would have no visible width. */
const SLIMMEST = 1e6

export function isWide(item: PolylineItem): boolean {
  const width = Math.max(item.startWidth ?? 0, item.endWidth ?? 0)
  if (width <= THIN) return false
  const length = item.type === 'arc' ? item.radius : distance(item.startPoint, item.endPoint)
  return length / width < SLIMMEST
}

/** The item as a run of points; nothing for an item without ends. */
function runOf(item: PolylineItem, piecesFor: (radius: number) => number): Point[] | undefined {
  const { startPoint, endPoint } = item
  if (!startPoint || !endPoint) return undefined
  if (item.type !== 'arc' || samePoint(startPoint, endPoint)) return [startPoint, endPoint]
  return arcPoints(itemArc(item), piecesFor(item.radius))
}

export function runsOf(items: Items, piecesFor: (radius: number) => number): Point[][] {
  const runs: Point[][] = []
  for (const item of items) {
    const run = runOf(item, piecesFor)
    if (run) runs.push(run)
  }
  return runs
}

/** One chain through all items, a shared point once. */
export function chainOf(items: Items, piecesFor: (radius: number) => number): Point[] {
  const chain: Point[] = []
  for (const run of runsOf(items, piecesFor)) {
    const last = chain[chain.length - 1]
    for (let i = last && samePoint(last, run[0]) ? 1 : 0; i < run.length; i++) chain.push(run[i])
  }
  return chain
}

/** A thin line along all items, and bands along the wide ones. */
export function drawPolyline(
  items: Items,
  closed: boolean,
  style: DrawStyle,
  renderer: EntityRenderer,
  options: RenderOptions,
): RenderGeometry {
  const geometries = renderer.drawLines(
    runsOf(items, (radius) => piecesOfTurn(radius, options)),
    style,
  )
  const wide = items.filter(isWide)
  // Whoever asks for the scale is drawn anew when it changes.
  const scale = wide.some((item) => item.type === 'arc') ? options.scale : undefined
  if (wide.length) geometries.push(renderer.drawPolyline(wide, style, closed, scale))
  return renderer.drawSubGeometries(geometries)
}

const hasWidth = ({ startWidth, endWidth }: PolylineItem) => !!startWidth || !!endWidth

/**
 * `offset` is the least width of a straight item, for texts that stand beside the line. The side that closes a thin
 * polyline lies in the box of the others, so only wide ones are asked for it.
 */
export function boxOf(items: Items, closed: boolean, withClosing: () => Items, offset = 0): Bbox {
  if (offset || items.some(hasWidth)) return getBboxByDataArray(withClosing(), closed, offset)
  if (!items.length) return { minX: 0, minY: 0, maxX: 0, maxY: 0 }
  // Thin polylines are by far the most, and a drawing loads tens of thousands of them.
  const box = getBboxFromPoints([items[0].startPoint])
  const add = ({ x, y }: Point) => {
    if (x < box.minX) box.minX = x
    if (y < box.minY) box.minY = y
    if (x > box.maxX) box.maxX = x
    if (y > box.maxY) box.maxY = y
  }
  for (const item of items) {
    add(item.startPoint)
    add(item.endPoint)
    if (item.type !== 'arc') continue
    const { minX, minY, maxX, maxY } = arcBox(itemArc(item))
    add({ x: minX, y: minY })
    add({ x: maxX, y: maxY })
  }
  return box
}
