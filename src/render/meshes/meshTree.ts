import type { Bbox, Point } from '#geometry/base/types.ts'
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

  /** One with twice the room takes the place of a mesh, with all its pieces. */
  widenMesh(old: Mesh): Mesh {
    const mesh = new Mesh(old.kind, old.id, 0, 2 * old.room)
    mesh.takeAll(old)
    this.meshStore[old.id] = mesh
    this.onDrop?.(old)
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

/** What a long list that is being drawn will bring. */
export interface Prospect {
  /** The part of it that is here; it grows while a container takes in what was drawn. */
  share: number
  /** The part that was here before that. */
  readonly before: number
  /** Where some of its entities lie. */
  places(): readonly Point[]
}

const leaf = (mesh: Mesh): Node => ({ mesh, axis: 'x', at: 0 })

function regionOf(node: Node, x: number, y: number): Node {
  let found = node
  while (!found.mesh) found = (found.axis === 'x' ? x : y) < found.at ? found.low! : found.high!
  return found
}

/** Below this many indices it isn't worth the trouble to close gaps. */
const MIN_DEAD = 600
/**
 * In so many regions a drawing is cut; in larger ones the meshes grow. Each mesh is a call or two in every frame, which
 * shouldn't take longer the more there is to see.
 */
const MAX_REGIONS = 16
/** Regions get more room than they probably need: filling one too many costs more than leaving some free. */
const MARGIN = 1.25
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
    private readonly prospect: () => Prospect | undefined = () => undefined,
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

  /** Takes a shape into the mesh of its region. Answers the box of the shape, until there is another one. */
  addMesh(shape: Shape, piece: number): Readonly<Bbox> {
    const bbox = shape.measure()
    this.meshFor(bbox, shape.vertexCount).add(shape, bbox, piece, this.table)
    return bbox
  }

  private meshFor(bbox: Readonly<Bbox>, vertexCount: number): Mesh {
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
      const node = regionOf(this.roots[world], x, y)
      const mesh = node.mesh!
      if (world < MAX_WORLDS - 1 && !mesh.suits(bbox)) world++
      else if (mesh.free >= vertexCount) return mesh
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
      node.mesh = this.meshes.widenMesh(mesh)
      this.list = undefined
      return
    }
    if (this.cutAhead(node, mesh)) return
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

  /**
   * Cuts the first full mesh at once into as many regions as the whole drawing will need. Cutting one after the other
   * would copy everything several times. Answers whether there is anything to cut for.
   */
  private cutAhead(node: Node, mesh: Mesh): boolean {
    const prospect = this.prospect()
    if (!prospect?.share || this.roots.length > 1 || this.roots[0] !== node) return false
    const expected = mesh.vertexCount / prospect.share
    const count = Math.min(MAX_REGIONS, Math.ceil((MARGIN * expected) / MAX_VERTICES))
    const places = prospect.places()
    if (count < 3 || places.length < count) return false
    const each = Math.ceil(expected / count)
    const next = this.regions([...places], count, mesh, each > MAX_VERTICES ? Math.ceil(MARGIN * each) : MAX_VERTICES)
    mesh.forPieces(this.table, (piece, start, length) => {
      const x = mesh.frame.x + mesh.along('x', start) * mesh.frame.unit
      const y = mesh.frame.y + mesh.along('y', start) * mesh.frame.unit
      regionOf(next, x, y).mesh!.revertAVertexPositionArr(mesh, start, length, piece, this.table)
    })
    this.updateMeshGeometry(node, next)
    for (const one of this.all) if (one.vertexCount > 1) one.measure()
    return true
  }

  /** Regions with as many of the places in each, and empty meshes for them. */
  private regions(places: Point[], count: number, like: Mesh, room: number): Node {
    if (count === 1) {
      // Memory that nobody writes to is never taken.
      const mesh = this.meshes.createMesh(this.kind, room, room)
      mesh.frame = like.frame
      return leaf(mesh)
    }
    const extent = (axis: 'x' | 'y') =>
      places.reduce((most, place) => Math.max(most, place[axis]), Number.NEGATIVE_INFINITY) -
      places.reduce((least, place) => Math.min(least, place[axis]), Number.POSITIVE_INFINITY)
    const axis = extent('x') > extent('y') ? 'x' : 'y'
    places.sort((a, b) => a[axis] - b[axis])
    const lower = count >> 1
    const cut = Math.floor((places.length * lower) / count)
    return {
      axis,
      at: places[cut][axis],
      low: this.regions(places.slice(0, cut), lower, like, room),
      high: this.regions(places.slice(cut), count - lower, like, room),
    }
  }

  /** Builds a mesh anew of the pieces that are left in it. */
  private setMeshNewChildGeometry(node: Node, mesh: Mesh): void {
    this.updateMeshGeometry(node, leaf(this.mergeGeometries(mesh, () => true)))
  }

  /** Other meshes draw the region from now on. */
  private updateMeshGeometry(node: Node, next: Node): void {
    this.meshes.removeMesh(node.mesh!.id)
    this.list = undefined
    Object.assign(node, { mesh: undefined }, next)
  }

  /** A new mesh with some of the pieces of another, which are counted as they come. */
  private mergeGeometries(from: Mesh, wanted: (n: number) => boolean): Mesh {
    const mesh = this.meshes.createMesh(this.kind, from.vertexCount, from.room)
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
    this.dispose()
  }

  /** Gives up all buffers. */
  dispose(): void {
    for (const mesh of this.all) this.meshes.removeMesh(mesh.id)
    this.roots.length = 0
    this.large.length = 0
    this.list = undefined
  }
}
