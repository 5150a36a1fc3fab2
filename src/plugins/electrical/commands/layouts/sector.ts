import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { type Axis, between, directionOf, isArc, parallel } from '#plugins/shared/joints/axis.ts'
import { MOST_PLACES, placeAt, placesByCount } from '#plugins/shared/placing/arranging.ts'
import { arcThrough } from '../devices/onArc.ts'

/** Rows on arcs round one centre. */
export interface SectorParams {
  sectorRows: number
  /** Between the rows. */
  sectorSpace: number
  /** In each row. */
  sectorCount: number
}

/** The other rows lie within the clicked one. */
function rowsOf(axis: Axis, { sectorRows, sectorSpace }: SectorParams): Axis[] {
  const inwards = isArc(axis) && axis.isSweep ? -sectorSpace : sectorSpace
  const offsets = Array.from({ length: Math.max(0, Math.floor(sectorRows)) }, (_, i) => i * inwards)
  return offsets.flatMap((offset) => {
    if (offset && isArc(axis) && Math.abs(offset) >= axis.radius) return []
    return offset ? parallel(axis, offset) : axis
  })
}

interface Sector {
  /** The place of each detector, and the way of its row there in radians. */
  rows: { point: Point; turn: number }[][]
  pieceBetween(from: Point, to: Point): PolylineItem
}

export function inSector(points: readonly Point[], params: SectorParams): Sector {
  const axis = arcThrough(points)
  const { sectorRows, sectorCount, sectorSpace } = params
  const isSound = sectorRows * Math.max(1, sectorCount) <= MOST_PLACES && (sectorSpace > 0 || sectorRows < 2)
  return {
    rows: (points.length > 2 && isSound ? rowsOf(axis, params) : []).map((row) =>
      placesByCount(row.getLength(), params.sectorCount, 0.5).map((from) => {
        const { point, travel } = placeAt(row, from)
        return { point, turn: directionOf(travel) }
      }),
    ),
    pieceBetween: (from, to) => between(axis, from, to).toPolylineItem(),
  }
}
