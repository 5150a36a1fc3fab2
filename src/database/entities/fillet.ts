import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/entity.ts'
import type { FilletEntry, FilletResult, GeoCurve } from '#geometry/curve.ts'
import { GeoType } from '#geometry/curve.ts'

/** Fillets and chamfers in terms of records: the geometry joins curves, commands store entities. */

export type NamedAttrs = EntityAttrs & { typeName: string }

export interface ChamferEntry {
  /** 1: the entity asked, 2: the other one, -1: a new one. */
  index: number
  ent: NamedAttrs
}

export interface ChamferResult {
  updateEnts: ChamferEntry[]
  createEnts: ChamferEntry[]
  destroyEnts: ChamferEntry[]
  isColinear?: boolean
  isFilletRadiusInCorrect?: boolean
  isFilletRadiusTooBig?: boolean
}

/** What the user picks in fillet and chamfer: an entity, or one segment of its `parent`. */
export interface ChamferItem {
  entity: DbEntity
  parent?: DbEntity
}

export const emptyChamfer = (): ChamferResult => ({ updateEnts: [], createEnts: [], destroyEnts: [] })

/** The record of the entity that a geometry stands for. */
export function geoToAttrs(geo: GeoCurve): NamedAttrs {
  const g = geo as any
  switch (geo.geoType) {
    case GeoType.Line:
      return { typeName: ObjectNameEnum.Line, x1: g.x1, y1: g.y1, x2: g.x2, y2: g.y2 }
    case GeoType.Arc:
      return {
        typeName: ObjectNameEnum.Arc,
        start: g.start,
        end: g.end,
        radius: g.radius,
        isLargeArc: g.isLargeArc,
        isSweep: g.isSweep,
      }
    case GeoType.Circle:
      return { typeName: ObjectNameEnum.Circle, cx: g.cx, cy: g.cy, radius: g.radius }
    case GeoType.Polyline:
      return { typeName: ObjectNameEnum.PolylinePlus, dataArray: g.dataArray, closed: g.closed }
    case GeoType.Ray:
      return { typeName: ObjectNameEnum.Ray, basePoint: g.basePoint, unitDir: g.unitDir }
    case GeoType.XLine:
      return { typeName: ObjectNameEnum.XLine, basePoint: g.basePoint, unitDir: g.unitDir }
    default:
      throw new Error(`No entity stands for geometry of kind ${geo.geoType}`)
  }
}

export function geoChamferResultToEntChamferResult(result: FilletResult): ChamferResult {
  const { createGeos, updateGeos, destroyGeos, ...flags } = result
  const toEnts = (entries: FilletEntry[]): ChamferEntry[] =>
    entries.map(({ index, geo }) => ({ index, ent: geoToAttrs(geo as GeoCurve) }))
  return {
    ...flags,
    updateEnts: toEnts(updateGeos),
    createEnts: toEnts(createGeos),
    destroyEnts: toEnts(destroyGeos),
  }
}

/** The same result seen from the other entity. */
export function swapChamferIndexes(result: ChamferResult): ChamferResult {
  const swap = (entries: ChamferEntry[]) =>
    entries.map((entry) => (entry.index > 0 ? { ...entry, index: 3 - entry.index } : entry))
  return { ...result, updateEnts: swap(result.updateEnts), destroyEnts: swap(result.destroyEnts) }
}

/** Entities with corners join other curves into their outline, so they are asked first. */
export const hasCorners = (entity: DbEntity): boolean =>
  entity.typeName === ObjectNameEnum.PolylinePlus ||
  entity.typeName === ObjectNameEnum.Rect ||
  entity.typeName === ObjectNameEnum.Polygon
