/*
 * Builds the rows of the polyline's property palette, and reads and replaces the values behind
 * them for the vertex on show. Vertices count from 1 and items from 0, and reading and width
 * changes share one mapping between the two. A width change returns a new list and leaves the
 * given items as they are.
 */
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { isClosed } from '#geometry/polyline/items.ts'
import { lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'

/** The palette shows one vertex at a time, and the segment that begins there. */

type Items = readonly PolylineItem[]

export const VERTEX_KEY = 'topIndex'

/**
 * Maps the palette's row names to the fields of an item; reading and writing both go through it.
 */
const widthKeys = { startLineWidth: 'startWidth', endLineWidth: 'endWidth' } as const
export const isWidthKey = (key: string): key is keyof typeof widthKeys => key in widthKeys

/** Where a ring closes there is one vertex, not two. */
export const countVertices = (items: Items, closed: boolean): number =>
  items.length + (closed && items.length && isClosed(items) ? 0 : 1)

export const polylineGroup = (items: Items, closed: boolean): PropertyGroup =>
  shapeGroup([
    {
      name: VERTEX_KEY,
      intlId: 'noun.property.currentTopPoint',
      kind: 'int-number',
      ...{ min: 1, max: countVertices(items, closed) },
      reload: true,
      nonCommit: true,
    },
    ...pointItems('x', 'y', 'noun.property.topPointCoordinates', { reload: true }),
    lengthItem('startLineWidth', 'noun.property.startLineWidth', { min: 0 }),
    lengthItem('endLineWidth', 'noun.property.endLineWidth', { min: 0 }),
    { name: 'closed', intlId: 'noun.property.closed', kind: 'switch', reload: true },
    lengthItem('area', 'word.area', { disabled: true }),
    lengthItem('length', 'noun.length.default', { intlParams: { upper: true }, disabled: true }),
  ])

/** At the last vertex the segment is the one that ends there. */
const segmentAt = (items: Items, vertex: number): number => Math.min(vertex, items.length) - 1

/**
 * With three open items, vertices 1 to 3 read the start points of items 0 to 2. Vertex 4 falls
 * back to item 2, so it reads that item's end point and its widths.
 */
export function readVertex(items: Items, vertex: number, key: string): number | undefined {
  const item = items[segmentAt(items, vertex)]
  // Vertex 0 and an empty list both lead to index -1, which ends here.
  if (!item) return undefined
  if (isWidthKey(key)) return item[widthKeys[key]] ?? 0
  if (key !== 'x' && key !== 'y') return undefined
  return (vertex > items.length ? item.endPoint : item.startPoint)[key]
}

export function withWidth(items: Items, vertex: number, key: keyof typeof widthKeys, width: number): PolylineItem[] {
  // Written as a negation so that NaN is turned away along with negative widths.
  if (!(width >= 0)) return [...items]
  return items.map((item, i) => (i === segmentAt(items, vertex) ? { ...item, [widthKeys[key]]: width } : item))
}
