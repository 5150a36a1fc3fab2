import { BlockGeometry } from './blockGeometry.ts'
import { type GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'

/** Fewer lines aren't worth it. */
const MIN_LINES = 3

/** The parts of an entity from bottom to top, or the entity itself where one of them is placed or cut by itself. */
function buildGeos(entity: GpuGeometry): GpuGeometry[] {
  const leaves: LeafGeometry[] = []
  const isPlain = (geometry: GpuGeometry): boolean => {
    if (geometry.needNewContainer || geometry instanceof BlockGeometry) return false
    if (!(geometry instanceof LeafGeometry)) return geometry.geometries.every(isPlain)
    leaves.push(geometry)
    return true
  }
  return isPlain(entity) ? leaves.sort((a, b) => a.rank - b.rank) : [entity]
}

/** Shared geometries are never changed. */
function asEntity(geometry: GpuGeometry): GpuGeometry {
  if (geometry.isEntity) return geometry
  const entity = geometry.clone()
  entity.isEntity = true
  return entity
}

/** Lines that follow one another and look alike become one; the draw order stays as it is. */
export function mergeSameTypeGeometry(geometries: readonly GpuGeometry[]): GpuGeometry[] {
  const parts = geometries.flatMap(buildGeos)
  if (parts.filter((part) => part instanceof NormalLineGeometry).length < MIN_LINES) return parts.map(asEntity)
  return NormalLineGeometry.groupBySelf(parts).map((group) => {
    if (group.length === 1) return asEntity(group[0])
    const lines = group as NormalLineGeometry[]
    return asEntity(lines[0].mergeSameGeometries(lines))
  })
}
