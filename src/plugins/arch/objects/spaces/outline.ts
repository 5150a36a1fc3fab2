import type { DbEntity } from '#database/core/objects/entity.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoHatch } from '#geometry/region/hatch.ts'
import { type EdgeRecord, edgeRecord } from '#geometry/region/record.ts'
import type { ContourRecord } from '#geometry/region/search.ts'
import type { CurveRecord } from '#geometry/region/track.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { isWall } from './border.ts'

interface Bounded {
  getContoursEntities(): DbEntity[][] | undefined
}

/** What surrounds everything: a wing that stands apart has an outline of its own, a courtyard has none. */
function outermost(records: readonly CurveRecord[]): ContourRecord[] {
  const outlines = new GeoHatch().getContours(records).maxConInfo
  return outlines.filter((one) => !outlines.some((other) => other !== one && GeoHatch.contoursContain(other, one)))
}

const wallsOf = (rooms: readonly Bounded[]): HostWall[] => [
  ...new Set(rooms.flatMap((room) => room.getContoursEntities()?.flat() ?? []).filter(isWall)),
]

export interface Outline {
  /** Along the axes of the outer walls. */
  edges: EdgeRecord[]
  walls: HostWall[]
}

/** The outline of some rooms. Axes meet in the joints, where faces leave gaps towards walls of other rooms. */
export function outlineOfRooms(rooms: readonly Bounded[]): Outline {
  const walls = wallsOf(rooms)
  const byId = new Map(walls.map((wall) => [wall.selId, wall]))
  const contours = outermost(walls.map((wall) => ({ id: wall.selId, geo: wall.getMidLine().toGeo() as GeoCurve })))
  const edges = contours.flatMap(({ graph }) => graph)
  return {
    edges: edges.map(({ splitgeo }) => edgeRecord(splitgeo)),
    walls: [...new Set(edges.map(({ modelId }) => byId.get(modelId)!))],
  }
}

export const outerWalls = (rooms: readonly Bounded[]): HostWall[] => outlineOfRooms(rooms).walls

/** What outer walls cover with all that lies between them, to their outer faces. */
export function footprintOf(walls: readonly HostWall[]): number {
  const own = new Set(walls)
  const faces = walls.flatMap((wall) =>
    wall
      .originEntities((other) => own.has(other))
      .filter(({ typeName }) => typeName === 'line' || typeName === 'arc')
      .map((line) => ({ id: wall.selId, geo: line.toGeo() as GeoCurve })),
  )
  return outermost(faces).reduce((sum, { area }) => sum + area, 0)
}
