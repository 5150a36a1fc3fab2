import { bboxToPoints, centerPos, isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'

const meets = (axis: Axis, box: Bbox): boolean => {
  const corners = bboxToPoints(box)
  return (
    isPointInBbox(box, axis.start) ||
    corners.some((corner, i) => new GeoLine(corner, corners[(i + 1) % 4]).intersectWith(axis).length > 0)
  )
}

/** The first of the places at which what is as large as the box, and centred there, keeps clear of all pipes. */
export function freePlace(box: Bbox, places: readonly Point[], pipes: readonly { axis: Axis }[]): Point | undefined {
  const center = centerPos(box)
  const [width, height] = [(box.maxX - box.minX) / 2, (box.maxY - box.minY) / 2]
  return places.find(({ x, y }) => {
    const there = { minX: x - width, maxX: x + width, minY: y - height, maxY: y + height }
    return Number.isFinite(center.x) && !pipes.some(({ axis }) => meets(axis, there))
  })
}
