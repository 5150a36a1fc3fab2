import {
  Box3,
  BufferGeometry,
  type Color,
  type Group,
  type LineSegments,
  type Material,
  Matrix4,
  type Mesh,
  type Sprite,
  Vector3,
} from 'three'
import type { MeasureData, SplitFile } from '#common/protocol/models.ts'
import type { PickKind } from './kinds.ts'

/** One face or edge within the merged triangles or lines of its part. */
export interface ColorIndex {
  /** Unique among all that can be picked, never 0. */
  colorIndex: number
  /** Key of the face or edge and of its measures. */
  id: string
  /** The part. */
  parentId: string
  index: number
  /** Which of the part's merged meshes or edge objects holds it. */
  subIndex: number
  isEdge: boolean
  /** Its stretch of the index buffer. */
  offset: number
  count: number
}

/** What pickable objects carry. */
export interface ModelTags {
  solidId?: string
  /** Key of a face or an edge. */
  occId?: string
  topoIndex?: number
  specificType?: PickKind
  measureData?: MeasureData
  /** The packed list of a measuring record. */
  vertices?: number[]
  originColor?: string
  isReferencePlane?: boolean
  /** Where the pointer hit it. */
  point?: Vector3
}

export type FaceMesh = Mesh<BufferGeometry, Material> & ModelTags
export type EdgeLine = LineSegments<BufferGeometry, Material> & ModelTags
export type ModelObject = FaceMesh | EdgeLine | (Sprite & ModelTags)

/**
 * One part of the model where it stands: what it consists of, and what was done to it since it was loaded. Nobody else
 * keeps its place, colour or opacity; they are changed through the scene view, which shows them.
 */
export class MeshData {
  /** Triangles and lines. Parts that repeat another share its geometry, and none of them is drawn by itself. */
  readonly mergedMeshes: FaceMesh[] = []
  readonly mergedEdges: EdgeLine[] = []
  /** Single faces and edges, cut out when somebody needs them. */
  readonly faces: FaceMesh[] = []
  readonly edges: EdgeLine[] = []
  /** For each merged mesh its faces. */
  readonly faceColorIndex: ColorIndex[][] = []
  readonly edgeColorIndex: ColorIndex[] = []
  refCount = 0
  /** The first of the numbers by which its faces, and then its edges, are found in a picture. */
  pickNumber = 0

  visible = true
  /** In place of its own colour. */
  color?: Color
  alpha = 1
  lineAlpha = 1
  /** Keys of single faces that are not shown. */
  readonly hiddenFaces = new Set<string>()
  /** Where it was put in place of where it was loaded. */
  placed?: Matrix4
  /** How far it was moved from there. */
  readonly offset = new Vector3()
  /** Where it stands now. */
  readonly place = new Matrix4()
  private readonly ownBox = new Box3()
  private boxIsOld = true

  constructor(
    readonly id: string,
    readonly index: number,
    /** Where it was loaded. */
    readonly matrix = new Matrix4(),
    readonly references?: readonly string[],
  ) {
    this.updatePlace()
  }

  updatePlace(): void {
    const { x, y, z } = this.offset
    this.place.copy(this.placed ?? this.matrix).premultiply(move.makeTranslation(x, y, z))
    for (const object of [...this.mergedMeshes, ...this.mergedEdges, ...this.faces, ...this.edges])
      put(object, this.place)
    this.boxIsOld = true
  }

  addMesh(mesh: FaceMesh, faces: ColorIndex[] = []): void {
    this.mergedMeshes.push(put(mesh, this.place))
    this.faceColorIndex.push(faces)
    this.boxIsOld = true
  }

  addEdges(edges: EdgeLine, records: ColorIndex[] = []): void {
    this.mergedEdges.push(put(edges, this.place))
    this.edgeColorIndex.push(...records)
    this.boxIsOld = true
  }

  /** Takes the triangles and lines of another form of this part, coarser or finer than its own. */
  showAs(form: MeshData): void {
    for (const name of ['mergedMeshes', 'mergedEdges', 'faceColorIndex', 'edgeColorIndex'] as const)
      this[name].splice(0, Infinity, ...(form[name] as never[]))
    this.pickNumber = form.pickNumber
    this.updatePlace()
  }

  /** The triangles of a merged mesh, without the faces that are hidden. */
  shownGeometry(subIndex: number): BufferGeometry {
    const { geometry } = this.mergedMeshes[subIndex]
    const records = this.faceColorIndex[subIndex]
    const index = geometry.index?.array
    if (!index || !records.some(({ id }) => this.hiddenFaces.has(id))) return geometry
    const shown = new BufferGeometry()
    for (const [name, attribute] of Object.entries(geometry.attributes)) shown.setAttribute(name, attribute)
    const triangles: number[] = []
    for (const { id, offset, count } of records)
      if (!this.hiddenFaces.has(id)) for (let i = offset; i < offset + count; i++) triangles.push(index[i])
    shown.setIndex(triangles)
    return shown
  }

  /** The box round this part as it stands now. Whoever wants to change it makes a copy. */
  get box(): Box3 {
    if (this.boxIsOld) {
      this.ownBox.makeEmpty()
      // Edges lie on faces.
      for (const object of this.mergedMeshes.length ? this.mergedMeshes : this.mergedEdges) expand(this.ownBox, object)
      this.boxIsOld = false
    }
    return this.ownBox
  }

  /** The box where it stands when nothing is pulled apart. */
  get boxAtRest(): Box3 {
    return this.box.isEmpty() ? new Box3() : this.box.clone().translate(way.copy(this.offset).negate())
  }
}

const move = new Matrix4()
const way = new Vector3()
const own = new Box3()
const point = new Vector3()

const isUpright = ({ elements: e }: Matrix4) =>
  [0, 4, 8].every((column) => [0, 1, 2].filter((row) => Math.abs(e[column + row]) > 1e-12).length <= 1)

/** The box of a turned box is too large: there the points themselves count. */
function expand(box: Box3, { geometry, matrixWorld }: FaceMesh | EdgeLine): void {
  if (isUpright(matrixWorld)) {
    if (!geometry.boundingBox) geometry.computeBoundingBox()
    box.union(own.copy(geometry.boundingBox as Box3).applyMatrix4(matrixWorld))
    return
  }
  const points = geometry.getAttribute('position')
  for (let i = 0; i < points.count; i++)
    box.expandByPoint(point.fromBufferAttribute(points, i).applyMatrix4(matrixWorld))
}

function put<T extends FaceMesh | EdgeLine>(object: T, place: Matrix4): T {
  object.matrixAutoUpdate = false
  object.matrix.copy(place)
  object.matrixWorld.copy(place)
  return object
}

/** What was made of one structure tree. */
export interface StructureMeshData {
  meshDataMap: Map<string, MeshData>
  /** Single faces and edges that were cut out, by their key. */
  topoMeshes: Map<string, ModelObject>
  group: Group
  groupArr?: Group[]
  splitFiles?: Record<string, SplitFile>
  zip?: string[]
  levelData?: string[][]
}
