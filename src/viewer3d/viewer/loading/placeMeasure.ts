import { Matrix3, type Matrix4, Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import type { Point3 } from '#common/protocol/solids.ts'
import { getEdgeVerticesFromMeasureData, getFaceVerticesFromMeasureData } from '../../model/packedMeasures.ts'

const points = ['loc', 'center', 'startVertex', 'endVertex', 'focal'] as const
const directions = ['vDir', 'vxDir', 'vyDir'] as const

/** The measures of a part that stands at another place: lengths stay, points and directions go along. */
export function placeMeasure(record: MeasureData, matrix: Matrix4): MeasureData {
  const placed = structuredClone(record)
  const rotation = new Matrix3().setFromMatrix4(matrix)
  const plain = ({ x, y, z }: Vector3): Point3 => ({ x, y, z })
  const from = ({ x, y, z }: Point3) => new Vector3(x, y, z)
  for (const name of points) {
    const value = record[name]
    if (value) placed[name] = plain(from(value).applyMatrix4(matrix))
  }
  for (const name of directions) {
    const value = record[name]
    if (value) placed[name] = plain(from(value).applyMatrix3(rotation).normalize())
  }
  if (record.vertices && record.type !== undefined)
    placed.vertices = record.startVertex
      ? getEdgeVerticesFromMeasureData(placed, record.type)
      : getFaceVerticesFromMeasureData(placed, record.type)
  return placed
}

/** Where the records of a placed part are kept: those of a solid under the part itself. */
export const placedKey = (partId: string, key: string, { volume }: MeasureData): string =>
  volume === undefined ? `${partId}-${key}` : partId
