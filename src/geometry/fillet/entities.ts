/*
 * Turns the curves of a fillet or chamfer result into plain attribute records, tagged with the
 * type name of an entity. The three lists of the result go through one converter that chooses the
 * attributes by the class of the curve, while the remaining fields pass through unchanged. Entries
 * keep their index and order, so a caller can match them to the curves it joined.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { FilletEntry, FilletResult, GeoEntity } from '../curve/curve.ts'
import { GeoArc } from '../arc/arc.ts'
import { GeoCircle } from '../arc/circle.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { GeoRay } from '../line/ray.ts'
import { GeoXLine } from '../line/xline.ts'

export interface EntityEntry {
  /**
   * 1 or 2 stands for the first or second curve that was joined, -1 for a curve that is new.
   */
  index: number
  /** The attributes with the `typeName`. */
  ent: Record<string, any>
}

export interface EntityFilletResult extends Omit<FilletResult, 'createGeos' | 'updateGeos' | 'destroyGeos'> {
  createEnts: EntityEntry[]
  updateEnts: EntityEntry[]
  destroyEnts: EntityEntry[]
}

/** The result of a fillet or chamfer with the attributes of entities in place of curves. */
export function geoChamferResultToEntChamferResult(result: FilletResult): EntityFilletResult {
  const { createGeos, updateGeos, destroyGeos, ...reasons } = result
  const toEnts = (entries: FilletEntry[]) => entries.map(({ index, geo }) => ({ index, ent: geoToAttributes(geo) }))
  return {
    ...reasons,
    createEnts: toEnts(createGeos),
    updateEnts: toEnts(updateGeos),
    destroyEnts: toEnts(destroyGeos),
  }
}

function geoToAttributes(geo: GeoEntity): Record<string, any> {
  if (geo instanceof GeoLine) {
    const { x1, y1, x2, y2 } = geo
    return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
  }
  if (geo instanceof GeoArc) {
    const { start, end, radius, isLargeArc, isSweep } = geo
    // The end points are spread into new objects, so changing the record doesn't move the arc.
    return { typeName: ObjectNameEnum.Arc, start: { ...start }, end: { ...end }, radius, isLargeArc, isSweep }
  }
  if (geo instanceof GeoCircle) {
    const { cx, cy, radius } = geo
    return { typeName: ObjectNameEnum.Circle, cx, cy, radius }
  }
  if (geo instanceof GeoRay || geo instanceof GeoXLine) {
    const typeName = geo instanceof GeoRay ? ObjectNameEnum.Ray : ObjectNameEnum.XLine
    return { typeName, basePoint: { ...geo.basePoint }, unitDir: { ...geo.unitDir } }
  }
  if (geo instanceof GeoPolyline) {
    // Unlike the points above, the items are handed over without a copy here.
    return { typeName: ObjectNameEnum.PolylinePlus, dataArray: geo.dataArray, closed: geo.closed }
  }
  // A kind without a branch stops the conversion instead of giving a record with no type name.
  throw new Error(`A fillet gives no geometry of kind ${geo.geoType}`)
}
