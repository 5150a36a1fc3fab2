/*
 * Finds the points that get a mark when a whole selection is marked at once. The switches in
 * BatchParams say which kinds of point count; crossings are gathered first, then the points of the
 * single objects, and places that coincide are merged at the end. The order of the result matters
 * to the jig, which numbers the marks in that order.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbArc } from '#database/entities/arc/arc.ts'
import { DbBasePolyline } from '#database/entities/base/outline.ts'
import { isDbCircle } from '#database/entities/circle/circle.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbPoint } from '#database/entities/point/point.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'

/** Which points of the selected objects get a mark. */
export interface BatchParams {
  intersect: boolean
  /**
   * Meant for lines and arcs; the corners of outlines follow polylineVertex instead.
   */
  endPoint: boolean
  polylineVertex: boolean
  /**
   * Covers the centers of arcs as well as those of circles.
   */
  circleCenter: boolean
  point: boolean
  elevationInsertPoint: boolean
}

const isElevation = (entity: DbEntity) => entity.typeName === ArchObjectNameEnum.ElevationDimension
const isOutline = (entity: DbEntity) => entity instanceof DbBasePolyline || isDbPolyline(entity)

export const canBeMarked = (entity: DbEntity): boolean =>
  [isElevation, isDbPoint, isOutline, isDbLine, isDbArc, isDbCircle].some((is) => is(entity))

/**
 * An arc can answer to two switches and then gives both its ends and its center. A circle gives
 * its center or nothing.
 */
function pointsOf(entity: DbEntity, params: BatchParams): Point[] {
  if (isElevation(entity)) return params.elevationInsertPoint ? [entity.attrs.position] : []
  if (isDbPoint(entity)) return params.point ? [{ x: entity.attrs.x, y: entity.attrs.y }] : []
  const { geometry, center } = {
    geometry: isOutline(entity) ? params.polylineVertex : (isDbLine(entity) || isDbArc(entity)) && params.endPoint,
    center: isDbArc(entity) || isDbCircle(entity) ? params.circleCenter && entity.center() : undefined,
  }
  return [...(geometry ? entity.getEndPoints() : []), ...(center ? [center] : [])]
}

/** Where an outline crosses itself, apart from its corners. */
function ownCrossings(entity: DbEntity): Point[] {
  const geo = entity.toGeo?.() as { getSelfIntersection?(): Point[] } | undefined
  const corners = isOutline(entity) ? entity.getEndPoints() : []
  // Corners are dropped here so that they do not get a mark when polylineVertex is off. Objects
  // without a geometry or a test for self-intersection give an empty list.
  return (geo?.getSelfIntersection?.() ?? []).filter((point) => !corners.some((corner) => samePoint(corner, point)))
}

/** Each place once, however many objects meet there. */
export function batchPoints(entities: readonly DbEntity[], params: BatchParams): Point[] {
  // Levels and point objects have no course that could cross another.
  const curves = entities.filter((entity) => !isElevation(entity) && !isDbPoint(entity))
  // Pairing an object just with those after it meets each pair once.
  const crossings = params.intersect
    ? curves.flatMap((one, i) => [
        ...ownCrossings(one),
        ...curves.slice(i + 1).flatMap((other) => one.intersectWith(other)),
      ])
    : []
  const all = [...crossings, ...entities.flatMap((entity) => pointsOf(entity, params))]
  // Keeps the first of several equal points. Two lines that share an end have four ends but give
  // three points. The comparison goes through samePoint, so a Set of point objects would not do
  // the same.
  return all.filter((point, i) => all.findIndex((other) => samePoint(other, point)) === i)
}
