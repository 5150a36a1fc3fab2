/*
 * Turns a model's flat lists of shapes, surfaces and curves into a nested structure tree, with
 * measures of faces, edges and solids beside it. Lookup maps by index come first; then a recursive
 * walk starts at the root compound, or at the solids themselves when there is none. A solid with
 * triangles adds its measures to shared lists as the walk passes it, so the tree has to be
 * finished before those lists are handed out. A copy of a solid only refers to its original.
 */
import { Vector3 } from 'three'
import type { MeasureData, NativeContent, StructureNode } from '#common/protocol/models.ts'
import type {
  Point3,
  ShapeItem,
  SolidModel,
  SolidTriangulation,
  TopologyItem,
  TriangulationData,
  TriangulationRun,
} from '#common/protocol/solids.ts'
import { kindCode } from './kinds.ts'
import { getEdgeVerticesFromMeasureData, getFaceVerticesFromMeasureData } from './packedMeasures.ts'

/** What surfaces and curves bring along for measuring. */
type Form = TopologyItem &
  Pick<MeasureData, 'loc' | 'vDir' | 'vxDir' | 'vyDir' | 'radius' | 'majorRadius' | 'minorRadius'> & {
    /**
     * The measuring record spells this SemiAngle, so measureFace has to rename it while the other
     * fields keep their names.
     */
    semiAngle?: number
  }

const negative = ({ x, y, z }: Point3): Point3 => ({ x: -x, y: -y, z: -z })

/** Turns an exact description of bodies into the tree, triangles and measures that the viewer shows. */
export function solidContent(model: SolidModel): NativeContent {
  const { shapes, surfaces, curve3ds } = model.topology
  const byIndex = (items: readonly TopologyItem[]) => new Map(items.map((item) => [item.index, item as Form]))
  const surfaceAt = byIndex(surfaces)
  const curveAt = byIndex(curve3ds)
  const shapeAt = new Map(shapes.map((shape) => [shape.index, shape]))
  // An index that no shape answers to is dropped without an error.
  const below = ({ subShapes = [] }: ShapeItem) => subShapes.flatMap((index) => shapeAt.get(index) ?? [])
  // The search goes no deeper on a branch once it has a match. An edge shared by two faces is
  // reached twice, and the Set keeps it once because the map hands out the same object both times.
  const allBelow = (shape: ShapeItem, type: string): ShapeItem[] => [
    ...new Set(below(shape).flatMap((sub) => (sub.type === type ? [sub] : allBelow(sub, type)))),
  ]
  const content = { faces: [] as MeasureData[], edges: [] as MeasureData[], solids: [] as MeasureData[] }
  const idOf = ({ id, index }: ShapeItem) => id ?? String(index)
  // Along its seam a round face meets itself.
  const girth = (wire: ShapeItem) =>
    below(wire).reduce((sum, { length = 0, isSewnEdge }) => (isSewnEdge ? sum : sum + length), 0)

  const measureEdge = (edge: ShapeItem): MeasureData => {
    const curve = curveAt.get(edge.geometry?.[0]?.curve3d ?? -1)
    // A name such as "circle3d" loses its ending and becomes "circle", code 1. An unknown curve
    // gets -1, and its packed list then stops after the nine numbers of start, end and direction.
    const type = kindCode((curve?.type ?? '').replace(/3d$/, ''), true)
    // An edge with a single vertex ends where it starts.
    const [start, end = start] = below(edge)
    const { loc, vDir, vxDir, vyDir, radius, majorRadius, minorRadius } = curve ?? ({} as Form)
    const record: MeasureData = {
      occId: idOf(edge),
      type,
      length: edge.length,
      startVertex: start?.pnt,
      endVertex: end?.pnt,
      ...{ loc, vDir, vxDir, vyDir, radius, majorRadius, minorRadius },
      ...(radius !== undefined && { center: loc }),
    }
    // The packed list is read from the finished record, so the record has to be complete before
    // this call.
    return { ...record, vertices: getEdgeVerticesFromMeasureData(record, type) }
  }

  // The points matter only for planes, whose width and height are their spread along the surface's
  // own two axes.
  const measureFace = (face: ShapeItem, points: readonly Point3[]): MeasureData => {
    const surface = surfaceAt.get(face.surface ?? -1)
    const type = kindCode(surface?.type ?? '', false)
    const { loc, vDir, vxDir, vyDir, radius, semiAngle, majorRadius, minorRadius } = surface ?? ({} as Form)
    const isFlat = surface?.type === 'plane'
    const wires = below(face)
    // If no wire has the key of the outer one, the first stands in for it, and the others add up
    // to the inner girth.
    const outer = wires.find((wire) => wire.id === face.outerWire) ?? wires[0]
    const record: MeasureData = {
      occId: idOf(face),
      type,
      ...{ loc, vxDir, vyDir, radius, majorRadius, minorRadius, SemiAngle: semiAngle },
      // Normals point out of the body.
      vDir: isFlat && vDir && face.orient === '-' ? negative(vDir) : vDir,
      center: face.center,
      height: face.height,
      totalArea: face.totalArea ?? face.area,
      outerGirth: outer && girth(outer),
      innerGirth: wires.filter((wire) => wire !== outer).reduce((sum, wire) => sum + girth(wire), 0),
      ...(isFlat && vxDir && vyDir && { bBox: { width: extent(points, vxDir), height: extent(points, vyDir) } }),
    }
    return { ...record, vertices: getFaceVerticesFromMeasureData(record, type) }
  }

  // The result is a list so that a shape without a node can return an empty one and disappear in
  // the caller's flatMap.
  const nodeOf = (shape: ShapeItem): StructureNode[] => {
    const { index, name, color } = shape as ShapeItem & { color?: string }
    const id = idOf(shape)
    const node = { id, occId: shape.occId ?? id, index, name, color }
    if (shape.type === 'compound' || shape.type === 'compSolid')
      return [
        {
          ...node,
          type: shape.type === 'compound' ? 'tCompound' : 'tCompSolid',
          subShapes: below(shape).flatMap(nodeOf),
        },
      ]
    if (shape.type !== 'solid') return []
    // A copy is finished here, before anything is measured: it brings its own matrix and the key
    // of its original, but no triangles and no records.
    if (shape.copyOf !== undefined) {
      const original = shapes.find((other) => other.id === shape.copyOf)
      return [{ ...node, type: 'tSolid', refId: shape.copyOf, refName: original?.name ?? name, matrix: shape.matrix }]
    }
    const triangulation = model.triangulations[id]
    // Leaving before the lists are filled keeps measures of a solid that isn't in the tree out of
    // them.
    if (!triangulation) return []
    const pointsOf = facePoints(triangulation)
    const edges = allBelow(shape, 'edge')
    content.edges.push(...edges.map(measureEdge))
    content.faces.push(...allBelow(shape, 'face').map((face) => measureFace(face, pointsOf(idOf(face)))))
    content.solids.push({ solidId: id, volume: shape.volume ?? 0 })
    // Where a round face closes there is no edge to see.
    const seams = new Set(edges.filter(({ isSewnEdge }) => isSewnEdge).map(idOf))
    const { triangulations, faces, matrix } = triangulation
    return [
      {
        ...node,
        type: 'tSolid',
        volume: shape.volume,
        matrix,
        triangulations,
        faces,
        ...withoutRuns(triangulation, seams),
      },
    ]
  }

  // The last compound holds everything.
  const root = shapes.findLast(({ type }) => type === 'compound' || type === 'compSolid')
  const structure = root
    ? nodeOf(root)[0]
    : { id: 'model', type: 'tCompound', subShapes: shapes.filter(({ type }) => type === 'solid').flatMap(nodeOf) }
  return { structure: { name: model.name, ...structure, version: 1 }, ...content, dimensions: model.dimensions }
}

function extent(points: readonly Point3[], direction: Point3): number {
  let [min, max] = [Infinity, -Infinity]
  for (const { x, y, z } of points) {
    const along = x * direction.x + y * direction.y + z * direction.z
    min = Math.min(min, along)
    max = Math.max(max, along)
  }
  // Without points both limits are still infinite, hence the 0. Points at 2 and 7 along a unit
  // direction give 5, wherever the origin lies.
  return points.length ? max - min : 0
}

/** The points of each face, by its key. */
function facePoints({ faces, triangulations }: SolidTriangulation): (id: string) => Point3[] {
  // Runs lie one after another in the triangle list of their group: counts of 6 and 3 take entries
  // 0 to 5 and 6 to 8. The Set leaves each corner once, though several triangles use it.
  const found = new Map<string, Point3[]>()
  faces.forEach((runs, group) => {
    const { points, triangles } = triangulations[group]
    let at = 0
    for (const { id, count } of runs) {
      const used = new Set(triangles.slice(at, at + count))
      found.set(
        id,
        [...used].map((i) => new Vector3(points[3 * i], points[3 * i + 1], points[3 * i + 2])),
      )
      at += count
    }
  })
  return (id) => found.get(id) ?? []
}

function withoutRuns({ edges, edgeTriangulations: [lines] }: SolidTriangulation, away: ReadonlySet<string>) {
  if (!lines) return {}
  const kept: TriangulationRun[] = []
  const triangles: number[] = []
  let at = 0
  for (const run of edges) {
    if (!away.has(run.id)) {
      kept.push(run)
      for (let i = at; i < at + run.count; i++) triangles.push(lines.triangles[i])
    }
    // Dropped runs move the position on too, or later ones would read the wrong lines. With runs
    // of 4, 2 and 4 and the middle one away, entries 0 to 3 and 6 to 9 stay.
    at += run.count
  }
  return { edges: kept, edgeTriangulations: [{ ...lines, triangles } satisfies TriangulationData] }
}
