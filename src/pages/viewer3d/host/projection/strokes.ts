import { type BufferGeometry, Matrix3, type Matrix4, Vector3 } from 'three'
import type { ColorIndex, MeshData } from '#viewer3d/model/meshData.ts'

/** A piece of an edge or outline in the model, and how far outside the body one has to stand to see past it. */
export interface Stroke {
  start: Vector3
  end: Vector3
  beside?: Vector3
}

/** Triangles of a file whose normals differ by less belong to one round face. */
const SMOOTH = Math.cos(Math.PI / 6)

/** Two triangles of a mesh that share an edge; an edge without a second one is open. */
interface SharedEdge {
  start: Vector3
  end: Vector3
  normals: Vector3[]
}

/** What can be drawn of a part. Its edges are the same from everywhere, its outlines aren't. */
export class PartStrokes {
  readonly edges: Stroke[]
  /** Of a file, which knows no edges. */
  private readonly shared: SharedEdge[] = []
  /** For each mesh its corners that are the tip of a round face. */
  private tips?: Uint8Array[]

  constructor(private readonly part: MeshData) {
    // Files may have single points as well.
    const lines = part.mergedEdges.filter((object) => 'isLine' in object)
    this.edges = lines.flatMap(({ geometry }) => segmentsOf(geometry, part.place))
    if (this.edges.length) return
    this.shared = part.mergedMeshes.flatMap(({ geometry }) => sharedEdges(geometry, part.place))
    this.edges = this.shared.filter(({ normals: [a, b] }) => !b || a.dot(b) < SMOOTH)
  }

  /** Where round faces turn away from the eye. */
  outlines(toEye: Vector3): Stroke[] {
    if (this.shared.length)
      return this.shared.filter(
        ({ normals: [a, b] }) => b && a.dot(b) >= SMOOTH && a.dot(toEye) > 0 !== b.dot(toEye) > 0,
      )
    this.tips ??= this.part.mergedMeshes.map(({ geometry }, i) => tipsOf(geometry, this.part.faceColorIndex[i]))
    return this.part.mergedMeshes.flatMap(({ geometry }, i) =>
      roundOutlines(geometry, this.part.place, toEye, this.tips![i]),
    )
  }
}

function segmentsOf(geometry: BufferGeometry, place: Matrix4): Stroke[] {
  const points = geometry.getAttribute('position')
  const count = geometry.index?.count ?? points.count
  const at = (i: number) => new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(place)
  return Array.from({ length: count >> 1 }, (_, i) => ({ start: at(2 * i), end: at(2 * i + 1) }))
}

/** Triangles round one corner of a face whose normals differ by more make a tip of it. */
const POINTED = Math.cos((50 / 180) * Math.PI)

/** The corners in which one of the faces ends like a cone. It has no normal there, whatever is stored. */
function tipsOf(geometry: BufferGeometry, faces: readonly Pick<ColorIndex, 'offset' | 'count'>[]): Uint8Array {
  const points = geometry.getAttribute('position')
  const corner = (i: number) => geometry.index?.getX(i) ?? i
  const isTip = new Uint8Array(points.count)
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()]
  for (const { offset, count } of faces) {
    /** A tip is stored several times, since each triangle gives it another normal. */
    const known = new Map<string, { normal: Vector3; vertices: number[]; isPointed: boolean }>()
    for (let i = offset; i + 2 < offset + count; i += 3) {
      const corners = [corner(i), corner(i + 1), corner(i + 2)]
      const keys = [a, b, c].map((point, k) => point.fromBufferAttribute(points, corners[k]).toArray().join())
      const normal = b.sub(a).cross(c.sub(a)).normalize().clone()
      if (!normal.lengthSq()) continue
      for (const [k, key] of keys.entries()) {
        const place = known.get(key) ?? { normal, vertices: [], isPointed: false }
        known.set(key, place)
        place.vertices.push(corners[k])
        place.isPointed ||= place.normal.dot(normal) < POINTED
      }
    }
    for (const { vertices, isPointed } of known.values())
      if (isPointed) for (const vertex of vertices) isTip[vertex] = 1
  }
  return isTip
}

/** Within each triangle the line on which the normals stand square to the line of sight. */
function roundOutlines(geometry: BufferGeometry, place: Matrix4, toEye: Vector3, tips: Uint8Array): Stroke[] {
  const [points, normals] = [geometry.getAttribute('position'), geometry.getAttribute('normal')]
  if (!normals) return []
  const turn = new Matrix3().getNormalMatrix(place)
  const facing = new Float64Array(points.count)
  const normal = new Vector3()
  const normalAt = (i: number) => new Vector3().fromBufferAttribute(normals, i).applyMatrix3(turn).normalize()
  for (let i = 0; i < points.count; i++) {
    const value = normal.fromBufferAttribute(normals, i).applyMatrix3(turn).normalize().dot(toEye)
    facing[i] = Math.abs(value) < 1e-6 ? 0 : value
  }
  const found: Stroke[] = []
  const count = geometry.index?.count ?? points.count
  const corner = (i: number) => geometry.index?.getX(i) ?? i
  for (let i = 0; i + 2 < count; i += 3) {
    const corners = [corner(i), corner(i + 1), corner(i + 2)]
    // The outline of a cone runs into its tip.
    const tip = corners.find((vertex) => tips[vertex])
    const sides = corners.filter((vertex) => vertex !== tip)
    const away = sides.filter((vertex) => facing[vertex] < 0).length
    if (away === 0 || away === sides.length) continue
    const ends: Vector3[] = []
    const beside = new Vector3()
    for (const [k, a] of corners.entries()) {
      const b = corners[(k + 1) % 3]
      if (a === tip || b === tip || facing[a] < 0 === facing[b] < 0) continue
      const share = facing[a] / (facing[a] - facing[b])
      const [from, to] = [a, b].map((vertex) => new Vector3().fromBufferAttribute(points, vertex).applyMatrix4(place))
      const [first, second] = [normalAt(a), normalAt(b)]
      // A round face bulges this much over its triangle.
      const bulge = from.distanceTo(to) * first.distanceTo(second)
      beside.addScaledVector(first.lerp(second, share).normalize(), bulge / 4)
      ends.push(from.lerp(to, share))
    }
    if (tip !== undefined) ends.push(new Vector3().fromBufferAttribute(points, tip).applyMatrix4(place))
    if (ends.length === 2) found.push({ start: ends[0], end: ends[1], beside })
  }
  return found
}

/** Files repeat their points for each triangle: those at one place are one. */
function sharedEdges(geometry: BufferGeometry, place: Matrix4): SharedEdge[] {
  const points = geometry.getAttribute('position')
  const known = new Map<string, number>()
  const places: Vector3[] = []
  const numbers = Array.from({ length: points.count }, (_, i) => {
    const point = new Vector3().fromBufferAttribute(points, i)
    const key = point.toArray().map(Math.fround).join()
    let number = known.get(key)
    if (number === undefined) {
      known.set(key, (number = places.length))
      places.push(point.applyMatrix4(place))
    }
    return number
  })
  const edges = new Map<number, SharedEdge>()
  const count = geometry.index?.count ?? points.count
  const corner = (i: number) => numbers[geometry.index?.getX(i) ?? i]
  for (let i = 0; i + 2 < count; i += 3) {
    const corners = [corner(i), corner(i + 1), corner(i + 2)]
    const [a, b, c] = corners.map((number) => places[number])
    const normal = new Vector3().subVectors(b, a).cross(new Vector3().subVectors(c, a)).normalize()
    if (!normal.lengthSq()) continue
    for (const [k, from] of corners.entries()) {
      const to = corners[(k + 1) % 3]
      const key = Math.min(from, to) * places.length + Math.max(from, to)
      const edge = edges.get(key)
      if (edge) edge.normals.push(normal)
      else edges.set(key, { start: places[from], end: places[to], normals: [normal] })
    }
  }
  return [...edges.values()]
}
