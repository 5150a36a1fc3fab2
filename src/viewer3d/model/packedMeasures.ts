import type { MeasureData } from '#common/protocol/models.ts'
import type { Point3 } from '#common/protocol/solids.ts'

const origin: Point3 = { x: 0, y: 0, z: 0 }
const upwards: Point3 = { x: 0, y: 0, z: 1 }

const list = ({ x, y, z }: Point3) => [x, y, z]

/** Centre, direction and the numbers of its kind. A stored record doesn't know the radius of a cone. */
export function getFaceVerticesFromMeasureData(record: MeasureData, type: number): number[] {
  const { bBox, radius = 0, height = 0, SemiAngle = 0, majorRadius = 0, minorRadius = 0 } = record
  const numbers = [
    [bBox?.width ?? 0, bBox?.height ?? 0],
    [radius, height],
    [SemiAngle, 0, height],
    [radius],
    [majorRadius, minorRadius],
  ]
  return [...list(record.center ?? origin), ...list(record.vDir ?? upwards), ...(numbers[type] ?? [])]
}

/** Start, end, direction and the numbers of its kind. */
export function getEdgeVerticesFromMeasureData(record: MeasureData, type: number): number[] {
  const { radius = 0, rx = 0, ry = 0, majorRadius = 0, minorRadius = 0, focal = origin } = record
  const numbers = [[], [radius], [rx, ry], [majorRadius, minorRadius], list(focal)]
  const ends = [record.startVertex ?? origin, record.endVertex ?? origin, record.vDir ?? upwards]
  return [...ends.flatMap(list), ...(numbers[type] ?? [])]
}
