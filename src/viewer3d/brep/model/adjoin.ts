import type { Model } from './record.ts'
import type { Shape } from './shapes.ts'
import type { DataStore } from './store.ts'

export interface EdgeInWire {
  id: string
  ori: string
}

/** How a face is bent, seen from outside. */
export type FaceKind = 'tangent' | 'concave' | 'convex'
export type EdgeKind = FaceKind | 'concave-tangent' | 'convex-tangent'

/** How two faces meet in an edge: its kind, and the angle between them in radians. */
export interface EdgeDirection {
  type: EdgeKind
  angle: number
}

type Key = Model | string
const idOf = (key: Key) => (typeof key === 'string' ? key : key.id)

const rotated = <T>(list: readonly T[], first: number): T[] => [...list.slice(first), ...list.slice(0, first)]

/** Which faces and edges of a model border on each other. Lists of a face have an entry for each of its wires. */
export class AdjoinStore {
  private readonly faceAdjoin = new Map<string, (string | undefined)[][]>()
  private readonly faceEdgeAdjoin = new Map<string, EdgeInWire[][]>()
  private readonly edgeFaces = new Map<string, string[]>()
  private readonly faceKinds = new Map<string, FaceKind>()
  private readonly edgeKinds = new Map<string, EdgeDirection>()

  constructor(private readonly store: DataStore) {}

  /** Finds out about all faces at once. */
  fill(faces: readonly Shape[]): void {
    for (const face of faces) {
      this.addFaceEdgeAdjoin(face)
      for (const { id } of this.getFaceEdgeAdjoin(face).flat()) {
        const known = this.edgeFaces.get(id)
        if (!known) this.edgeFaces.set(id, [face.id])
        else if (!known.includes(face.id)) known.push(face.id)
      }
    }
    for (const [edge, ids] of this.edgeFaces) {
      for (const one of ids) for (const other of ids) if (one !== other) this.addFace(one, other, edge)
    }
    this.processFaceAdjoin()
  }

  /** Notes that the second face lies across the edge from the first. */
  addFace(face1: Key, face2: Key, edge?: Key): void {
    if (!edge) {
      console.error('缺少参数')
      return
    }
    const wires = this.getFaceEdgeAdjoin(face1)
    const edgeId = this.store.get(idOf(edge))?.id ?? idOf(edge)
    const isIt = (entry: EdgeInWire) => entry.id === edgeId
    const wire = wires.findIndex((edges) => edges.some(isIt))
    if (wire < 0) {
      console.error('something error')
      return
    }
    const id = idOf(face1)
    const entry = this.faceAdjoin.get(id) ?? wires.map(() => [])
    entry[wire][wires[wire].findIndex(isIt)] = idOf(face2)
    this.faceAdjoin.set(id, entry)
  }

  /** Leaves out the places of edges without a neighbour. */
  processFaceAdjoin(): void {
    for (const [face, wires] of this.faceAdjoin) {
      this.faceAdjoin.set(
        face,
        wires.map((faces) => faces.filter((id) => id)),
      )
    }
  }

  addFaceEdgeAdjoin(face: Shape): void {
    const wires = face.members().map((wire) => {
      const orients = wire.subShapeOrients()
      return wire.subShapes().flatMap((id, i) => (id ? [{ id, ori: orients[i] }] : []))
    })
    this.faceEdgeAdjoin.set(face.cid, wires)
  }

  /** The edges of each wire of a face, by their identifiers. */
  private edgesOf(face: Key): string[][] {
    return this.getFaceEdgeAdjoin(face).map((wire) => wire.map(({ id }) => id))
  }

  private sharedEdges(face1: Key, face2: Key): string[] {
    const known = new Set(this.edgesOf(face1).flat())
    return this.edgesOf(face2)
      .flat()
      .filter((id) => known.has(id))
  }

  hasEdgeByFaces(face1: Key, face2: Key): boolean {
    return this.sharedEdges(face1, face2).length > 0
  }

  getEdgeByFaces<T extends Model = Model>(face1: Key, face2: Key): T[] {
    const ids = this.sharedEdges(face1, face2)
    if (!ids.length) console.error('no adj edges')
    return ids.map((id) => this.store.ensure<T>(id))
  }

  /** The neighbours of a face, for each of its wires. */
  getAdjoinFaces(face: Key): string[][] | undefined {
    return this.faceAdjoin.get(idOf(face)) as string[][] | undefined
  }

  getAllFaceAdjoin(): ReadonlyMap<string, string[][]> {
    return this.faceAdjoin as Map<string, string[][]>
  }

  getFaceEdgeAdjoin(face: Key): EdgeInWire[][] {
    const record = typeof face === 'string' ? this.store.get(face) : face
    return (record && this.getFaceEdgeAdjoinByCid(record.cid)) ?? []
  }

  getFaceEdgeAdjoinByCid(cid: string): EdgeInWire[][] | undefined {
    return this.faceEdgeAdjoin.get(cid)
  }

  getFaceEdgeOri(face: Key, edge: Key): EdgeInWire | undefined {
    const id = idOf(edge)
    return this.getFaceEdgeAdjoin(face)
      .flat()
      .find((entry) => entry.id === id)
  }

  /** The faces that meet at an edge. */
  getEdge(edge: Key): string[] {
    return this.edgeFaces.get(idOf(edge)) ?? []
  }

  setFaceDirection(face: Key, type: FaceKind): void {
    this.faceKinds.set(idOf(face), type)
  }

  getFaceDirection(face: Key): FaceKind | undefined {
    return this.faceKinds.get(idOf(face))
  }

  setEdgeDirection(edge: Key, type: EdgeKind, angle: number): void {
    this.edgeKinds.set(idOf(edge), { type, angle })
  }

  getEdgeDirection(edge: Key): EdgeDirection | undefined {
    return this.edgeKinds.get(idOf(edge))
  }

  /** Puts what is known of one wire of a face before that of the others. */
  reverseFace(face: Shape, first: number): void {
    const faces = this.faceAdjoin.get(face.id)
    if (faces) this.faceAdjoin.set(face.id, rotated(faces, first))
    this.faceEdgeAdjoin.set(face.cid, rotated(this.getFaceEdgeAdjoin(face), first))
  }
}
