import type { Bbox } from '#geometry/base/types.ts'
import { MAX_VERTICES, Mesh, type MeshKind, type Shape } from './mesh.ts'
import type { PieceTable } from './pieces.ts'

/** Every mesh of a canvas by its number, under which pieces know it. */
export class MeshList {
  private readonly meshStore: (Mesh | undefined)[] = []
  private readonly free: number[] = []
  /** Told when a mesh is given up, so that the graphics memory lets go of it. */
  onDrop?: (mesh: Mesh) => void

  createMesh(kind: MeshKind, capacity?: number, room?: number): Mesh {
    const id = this.free.pop() ?? this.meshStore.length
    const mesh = new Mesh(kind, id, capacity, room)
    this.meshStore[id] = mesh
    return mesh
  }

  get(id: number): Mesh {
    return this.meshStore[id] as Mesh
  }

  removeMesh(id: number): void {
    const mesh = this.get(id)
    this.meshStore[id] = undefined
    this.free.push(id)
    this.onDrop?.(mesh)
  }

  get vertexCount(): number {
    return this.meshStore.reduce((sum, mesh) => sum + (mesh?.vertexCount ?? 0), 0)
  }
}

/** Either a mesh, or a cut of the plane with what lies on either side of it. */
interface Node {
  mesh?: Mesh
  axis: 'x' | 'y'
  at: number
  low?: Node
  high?: Node
}

const leaf = (mesh: Mesh): Node => ({ mesh, axis: 'x', at: 0 })

/** Below this many indices it isn't worth the trouble to close gaps. */
const MIN_DEAD = 600
/**
 * In so many regions a drawing is cut; in larger ones the meshes grow. Each mesh is a call or two in every frame, which
 * shouldn't take longer the more there is to see.
 */
const MAX_REGIONS = 16
/** So many times a drawing may hold things that are too far apart for one mesh. Beyond that they become coarse. */
const MAX_WORLDS = 8

/**
 * The meshes of one kind. A full mesh is cut in two halves that lie apart, so each keeps to a region of its own: what is
 * out of view is skipped whole, and coordinates near a mesh's middle are exact.
 */
export class MeshTree {
  /** Nearly always one. What lies too far away, or reaches too far, for the meshes of one stands in the next. */
  private readonly roots: Node[] = []
  /** Pieces that are too large for an ordinary mesh have one each. */
  private readonly large: Mesh[] = []
  private list?: Mesh[]

  constructor(
    readonly kind: MeshKind,
    private readonly meshes: MeshList,
    private readonly table: PieceTable,
  ) {}

  /** Those that hold anything. */
  get all(): readonly Mesh[] {
    if (!this.list) {
      this.list = [...this.large]
      for (const root of this.roots) this.collect(root, this.list)
    }
    return this.list
  }

  private collect(node: Node, list: Mesh[]): void {
    if (node.mesh) list.push(node.mesh)
    else {
      this.collect(node.low!, list)
      this.collect(node.high!, list)
    }
  }

  /** Takes a shape into the mesh of its region. Answers the box of the shape. */
  addMesh(shape: Shape, piece: number): Bbox {
    const bbox = shape.bbox()
    this.meshFor(bbox, shape.vertexCount).add(shape, bbox, piece, this.table)
    return bbox
  }

  private meshFor(bbox: Bbox, vertexCount: number): Mesh {
    if (vertexCount >= MAX_VERTICES) {
      const mesh = this.meshes.createMesh(this.kind, vertexCount + 1, Number.POSITIVE_INFINITY)
      this.large.push(mesh)
      this.list = undefined
      return mesh
    }
    const x = (bbox.minX + bbox.maxX) / 2
    const y = (bbox.minY + bbox.maxY) / 2
    for (let world = 0; ; ) {
      if (world === this.roots.length) {
        this.roots.push(leaf(this.meshes.createMesh(this.kind)))
        this.list = undefined
      }
      let node = this.roots[world]
      while (!node.mesh) node = (node.axis === 'x' ? x : y) < node.at ? node.low! : node.high!
      if (world < MAX_WORLDS - 1 && !node.mesh.suits(bbox)) world++
      else if (node.mesh.free >= vertexCount) return node.mesh
      else this.makeRoom(node)
    }
  }

  /** Closes gaps; when there are few, cuts the mesh in two, or gives it twice the room. */
  private makeRoom(node: Node): void {
    const mesh = node.mesh!
    if (mesh.dead * 4 > mesh.indexCount) {
      this.setMeshNewChildGeometry(node, mesh)
      return
    }
    if (this.all.length - this.large.length >= MAX_REGIONS) {
      this.setMeshNewChildGeometry(node, mesh, 2 * mesh.room)
      return
    }
    const width = mesh.bbox.maxX - mesh.bbox.minX
    const axis = width > mesh.bbox.maxY - mesh.bbox.minY ? 'x' : 'y'
    // One corner says well enough where a piece lies.
    const places: number[] = []
    mesh.forPieces(this.table, (_, start) => places.push(mesh.along(axis, start)))
    const sorted = Float64Array.from(places).sort()
    const at = sorted[sorted.length >> 1]
    // Where half of them are at one place, the cut goes through the middle of that crowd.
    let ties = (sorted.length >> 1) - sorted.indexOf(at)
    const isLow = places.map((place) => place < at || (place === at && ties-- > 0))
    const low = leaf(this.mergeGeometries(mesh, (n) => isLow[n]))
    const high = leaf(this.mergeGeometries(mesh, (n) => !isLow[n]))
    this.updateMeshGeometry(node, { axis, at: mesh.frame[axis] + at * mesh.frame.unit, low, high })
  }

  /** Builds a mesh anew of the pieces that are left in it. */
  private setMeshNewChildGeometry(node: Node, mesh: Mesh, room = mesh.room): void {
    this.updateMeshGeometry(node, leaf(this.mergeGeometries(mesh, () => true, room)))
  }

  /** Other meshes draw the region from now on. */
  private updateMeshGeometry(node: Node, next: Node): void {
    this.meshes.removeMesh(node.mesh!.id)
    this.list = undefined
    Object.assign(node, { mesh: undefined }, next)
  }

  /** A new mesh with some of the pieces of another, which are counted as they come. */
  private mergeGeometries(from: Mesh, wanted: (n: number) => boolean, room = from.room): Mesh {
    const mesh = this.meshes.createMesh(this.kind, from.vertexCount, room)
    mesh.frame = from.frame
    let n = 0
    // The table still says where pieces were: only their new place is written while they are read.
    from.forPieces(this.table, (piece, start, count) => {
      if (wanted(n++)) mesh.revertAVertexPositionArr(from, start, count, piece, this.table)
    })
    mesh.measure()
    return mesh
  }

  /** Closes the gaps that removals left where they are large. Answers whether it closed any. */
  tidy(): boolean {
    const loose = this.all.filter(
      ({ dead, indexCount }) => dead && (dead === indexCount || (dead > MIN_DEAD && dead * 2 > indexCount)),
    )
    let isTidied = false
    for (const mesh of loose) {
      const isEmpty = mesh.dead === mesh.indexCount
      const node = isEmpty ? undefined : this.nodeOf(mesh)
      if (isEmpty) this.empty(mesh)
      else if (node) this.setMeshNewChildGeometry(node, mesh)
      isTidied ||= isEmpty || node !== undefined
    }
    return isTidied
  }

  private empty(mesh: Mesh): void {
    const own = this.large.indexOf(mesh)
    if (own < 0) {
      mesh.clear()
      return
    }
    this.large.splice(own, 1)
    this.meshes.removeMesh(mesh.id)
    this.list = undefined
  }

  private nodeOf(mesh: Mesh, nodes: readonly Node[] = this.roots): Node | undefined {
    for (const node of nodes) {
      const found = node.mesh ? node : this.nodeOf(mesh, [node.low!, node.high!])
      if (found?.mesh === mesh) return found
    }
    return undefined
  }

  clear(): void {
    // What is shown anew all the time keeps its buffers.
    const [first, ...others] = this.roots
    if (first?.mesh && !others.length && !this.large.length) {
      first.mesh.clear()
      return
    }
    for (const mesh of this.all) this.meshes.removeMesh(mesh.id)
    this.roots.length = 0
    this.large.length = 0
    this.list = undefined
  }
}
