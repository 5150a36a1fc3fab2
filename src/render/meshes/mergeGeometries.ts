import { BlockGeometry } from '../blockGeometry.ts'
import { type GpuGeometry, LeafGeometry } from '../geometry/gpuGeometry.ts'
import { NormalLineGeometry } from '../geometry/normalLineGeometry.ts'
import { sameLook } from '../geometry/target.ts'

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

/** Neighbours of one colour and transparency. The draw order stays as it is. */
function groupWithSort(geometries: readonly GpuGeometry[]): GpuGeometry[][] {
  const groups: GpuGeometry[][] = []
  let last: GpuGeometry | undefined
  for (const geometry of geometries) {
    const isAlike = last instanceof LeafGeometry && geometry instanceof LeafGeometry && sameLook(last, geometry)
    if (isAlike) groups[groups.length - 1].push(geometry)
    else groups.push([geometry])
    last = geometry
  }
  return groups
}

function mergeSameGeometries(geometries: readonly GpuGeometry[]): GpuGeometry[] {
  const groups = groupWithSort(geometries).flatMap((group) => NormalLineGeometry.groupBySelf(group))
  return groups.map((group) => {
    if (group.length === 1) return asEntity(group[0])
    const lines = group as NormalLineGeometry[]
    return asEntity(lines[0].mergeSameGeometries(lines))
  })
}

/** Lines that follow one another and look alike become one. */
export function mergeSameTypeGeometry(geometries: readonly GpuGeometry[]): GpuGeometry[] {
  const parts = geometries.flatMap(buildGeos)
  const lines = parts.filter((part) => part instanceof NormalLineGeometry)
  return lines.length < MIN_LINES ? parts.map(asEntity) : mergeSameGeometries(parts)
}
