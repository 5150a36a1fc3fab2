/*
 * Turns the measured structure of a cut into meshes in one group, which ProfileJig puts into the
 * scene and takes away again. The constructor does all the building: it loads the structure, makes
 * a mesh for each face and, if there aren't too many, each edge, and then writes measuring data
 * onto those meshes. The two steps meet in the topoMeshes map, so meshes have to be entered by id
 * before the records are matched with them.
 */
import { Group, LineBasicMaterial, type Material, MeshBasicMaterial, DoubleSide } from 'three'
import type { MeasureData, StructureNode } from '#common/protocol/models.ts'
import { DEFAULT_LINE_COLOR } from '../../model/colors.ts'
import { EDGE_KINDS, FACE_KINDS, kindCode } from '../../model/kinds.ts'
import type { ModelObject, StructureMeshData } from '../../model/meshData.ts'
import type { PickNumbers } from '../../viewer/loading/loadData.ts'
import { loadData } from '../../viewer/loading/loadData.ts'
import { createMeshByColorIndex } from '../../viewer/picking/singleMesh.ts'

/** More edges than this are shown, but can't be picked one by one. */
const MOST_EDGES = 3000

/** The faces and edges of a cut as things that can be picked and measured. */
export class SectionFaces {
  readonly group = new Group()
  readonly data: StructureMeshData
  private readonly fill: MeshBasicMaterial
  private readonly line = new LineBasicMaterial({ color: DEFAULT_LINE_COLOR })

  constructor(structure: StructureNode, numbers: PickNumbers, color: string) {
    // Edges lie in the faces, and are seen.
    const behind = { polygonOffset: true, polygonOffsetFactor: 1, polygonOffsetUnits: 1 }
    this.fill = new MeshBasicMaterial({ color, side: DoubleSide, ...behind })
    this.data = loadData(structure, { numbers })
    const { meshDataMap, topoMeshes } = this.data
    const parts = [...meshDataMap.values()]
    // Summed over all parts, not for each: two parts with 2000 and 1000 edges stay pickable, one
    // edge more and both fall back to their merged edges.
    const canPickEdges = parts.reduce((sum, part) => sum + part.edgeColorIndex.length, 0) <= MOST_EDGES
    for (const part of parts) {
      const records = [...part.faceColorIndex.flat(), ...(canPickEdges ? part.edgeColorIndex : [])]
      for (const record of records) {
        const mesh = createMeshByColorIndex(part, record)
        if (!mesh) continue
        topoMeshes.set(record.id, mesh)
        this.show(mesh, record.isEdge ? this.line : this.fill)
      }
      if (!canPickEdges)
        for (const edges of part.mergedEdges) this.show(Object.assign(edges, { solidId: undefined }), this.line)
    }
    // Only the grandchildren of the structure are looked at: the faces and edges that its direct
    // children hold.
    const nodes = (structure.subShapes ?? []).flatMap(({ subShapes = [] }) => subShapes)
    for (const [kinds, isEdge] of [[FACE_KINDS, false] as const, [EDGE_KINDS, true] as const]) {
      const records = nodes.filter(({ type }) => (kinds as readonly string[]).includes(type))
      // The code made here is used as an index into the same list of kinds in inteTopoData, so
      // both have to be given the same list. A record without a type gets index -1 there, and so
      // an undefined specificType.
      this.inteTopoData(
        records.map((node) => ({ ...node, type: kindCode(node.type, isEdge) })),
        kinds,
      )
    }
  }

  private show(object: ModelObject, material: Material): void {
    ;(object as { material: Material }).material = material
    this.group.add(object)
  }

  /** Lets faces or edges know what measuring asks of them. */
  inteTopoData(model: readonly MeasureData[], typeDict: readonly string[]): void {
    for (const record of model) {
      const mesh = this.data.topoMeshes.get(record.occId ?? '')
      if (!mesh) continue
      mesh.specificType = typeDict[record.type ?? -1]
      mesh.vertices = record.vertices
      mesh.measureData = { ...record }
    }
  }

  dispose(): void {
    this.group.removeFromParent()
    // Each object has its own geometry to free, while the two materials are shared by all and
    // freed once afterwards.
    for (const object of this.group.children) (object as Exclude<ModelObject, { isSprite: true }>).geometry.dispose()
    this.fill.dispose()
    this.line.dispose()
  }
}
