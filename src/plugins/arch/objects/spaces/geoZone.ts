import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { type ContourMap, GeoHatch } from '#geometry/region/hatch.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import type { ContourRecord } from '#geometry/region/search.ts'
import type { HostWall, JointPillar } from '../../shared/contacts.ts'
import { type Bounding, boundaryLines } from './border.ts'
import { areaWithin, loopArea } from './loops.ts'

/** Copies, each named after its owner: the walls' own lines belong to them. */
const namedLines = (owners: readonly Bounding[]): DbEntity[] =>
  owners.flatMap((owner) =>
    boundaryLines(owner).map(({ typeName, attrs, drawing }, i) =>
      drawing.createTempEntity<DbEntity>(typeName, { ...attrs, id: `${owner.selId}-${i}` }),
    ),
  )

/** Geometry of rooms, suites and floors. It keeps nothing. */
export class GeoZone {
  /** All closed spaces among some lines. */
  static generateContour(entities: readonly DbEntity[]): ContourMap {
    return new GeoHatch().getContours(entities.map((entity) => ({ id: entity.selId, geo: entity.toGeo() as GeoCurve })))
  }
  generateContour(entities: readonly DbEntity[]): ContourMap {
    return GeoZone.generateContour(entities)
  }

  static getWallEnts(walls: readonly HostWall[]): DbEntity[] {
    return namedLines(walls)
  }
  static getPillarEnts(pillars: readonly JointPillar[]): DbEntity[] {
    return namedLines(pillars)
  }

  /** The names of the lines round a space and round its holes, and the loops as a hatch stores them. */
  static getHatchPath(
    target: ContourRecord | undefined,
    { maxConInfo, treeInfo }: ContourMap,
  ): [ids: string[][], loops: EdgeRecord[][]] | undefined {
    if (!target) return undefined
    const holes = treeInfo.get(target.index) ?? []
    const inner = holes.flatMap((hole) => maxConInfo.find(({ index }) => index === hole) ?? [])
    const ids = [target, ...inner].map(({ graph }) => graph.map(({ modelId }) => modelId))
    return [ids, GeoHatch.graphToEntityEdge(target.graph, holes, maxConInfo)]
  }

  static getZoneArea(loops: readonly EdgeRecord[][] | undefined, drawing: DbDrawing | undefined): number {
    return (loops?.length && drawing && areaWithin(loops)) || 0
  }
  static getCloseArea(loop: readonly EdgeRecord[], drawing: DbDrawing | undefined): number {
    return drawing ? loopArea(loop) : 0
  }
}
