/*
 * Answers geometric questions about one face: its frame, normals, centre, corners, outline and
 * farthest edge or point. The underlying surface is asked first for frame, normal and centre, and
 * triangles or outline step in for some of these when it gives no answer. The first wire counts as
 * the outer boundary and the others as holes, so results are right only once adjustWireSort() has
 * put the outer wire first. Corners, quaternion and boundary identifiers are kept after the first
 * request and don't follow later changes.
 */
import { Vector3 } from 'three'
import { Mat } from '../math/mat.ts'
import { Quaternion } from '../math/quaternion.ts'
import { between, buildVector3, type Coords, meanPoint, VectorUtil } from '../space/vectors.ts'
import { BezierCurve3d, BSplineCurve3d, Circle3d, Ellipse3d, TrimmedCurve3d } from './curves.ts'
import { type EdgeInfo, merageCollinearEdge } from './mergedEdges.ts'
import { kind, READER, REFERENCE_READER } from './record.ts'
import { Shape, TEdge, type TVertex } from './shapes.ts'
import { BezierSurface, BSplineSurface, type TopoCurvedSurface } from './surfaces.ts'

/** Something of the outer wire of a face, and of each hole. */
export interface Loops<T> {
  boundarys: T[]
  holes: T[][]
}

export class TFace extends kind(Shape, 'tFace', {
  isTFace: true,
  surface: REFERENCE_READER<TopoCurvedSurface>('surface'),
  orient: READER<string>('orient', '+'),
  area: READER<number>('area', 0),
  normals: READER<Coords[][]>('normals', []),
}) {
  private _vertices?: Loops<Vector3>
  /**
   * Undefined until it is measured; null is a result too, for a face whose surface gives no fixed
   * frame.
   */
  private _quaternion?: number[] | null
  private _boundaryPts?: string[]

  surfaceType(): string | undefined {
    return this.surface()?.typeName
  }

  /** Flat faces look out of the body; the axis of a round one is that of its surface. */
  private isTurned(): boolean {
    return this.orient() === '-' && !!this.surface()?.isFlat()
  }

  /** Has no length when the description lacks the surface, and so is parallel to nothing. */
  direction(): Vector3 {
    return this.surface()?.direction(this.isTurned()) ?? new Vector3()
  }

  xDirection(): Vector3 {
    return this.surface()?.xDirection(this.isTurned()) ?? new Vector3()
  }

  yDirection(): Vector3 {
    return this.surface()?.yDirection(this.isTurned()) ?? new Vector3()
  }

  location(): Vector3 {
    return this.surface()?.location() ?? this.getCenterByPoints() ?? new Vector3()
  }

  /** The direction out of the body at a point of the face. */
  normalAt(point: Coords): Vector3 {
    const normal = this.surface()?.normalAt(point)
    // Unlike the frame, the normal is turned for curved faces too. negate() works in place, so the
    // surface has to hand out a new vector each time.
    if (normal) return this.orient() === '-' ? normal.negate() : normal
    return this.triangleNormal(point) ?? this.direction()
  }

  /** That of the nearest triangle. */
  private triangleNormal(point: Coords): Vector3 | undefined {
    // A flat list with three corners to each triangle.
    const corners = this.get<Vector3[]>('points', [])
    let best: { distance: number; normal: Vector3 } | undefined
    for (let i = 0; i + 2 < corners.length; i += 3) {
      const [a, b, c] = corners.slice(i, i + 3)
      const normal = between(a, b).cross(between(a, c))
      const distance = meanPoint([a, b, c])!.distanceTo(point as Vector3)
      // Triangles without area have no normal and are passed over. Nearness is measured to the
      // mean of the corners, not to the closest spot of the triangle.
      if (normal.lengthSq() > 0 && (!best || distance < best.distance)) best = { distance, normal }
    }
    return best?.normal.normalize()
  }

  /**
   * One list of edges per wire. Edges that aren't found are left out, and one that a wire names
   * twice, as at a seam, stays twice; getSubEdges() drops the repeats.
   */
  private loops(): TEdge[][] {
    return this.members().map((wire) =>
      wire.subShapes().flatMap((id) => {
        const edge = id && this.store.get(id)
        if (edge instanceof TEdge) return edge
        console.warn('为什么找不到edge了')
        return []
      }),
    )
  }

  private eachLoop<T>(of: (edges: TEdge[]) => T[]): Loops<T> {
    const [boundarys = [], ...holes] = this.loops().map(of)
    return { boundarys, holes }
  }

  getEdge(): Loops<TEdge> {
    return this.eachLoop((edges) => edges)
  }

  getSubEdges(): TEdge[] {
    return [...new Set(this.loops().flat())]
  }

  /** The points along its outlines; its triangles are the attribute "points". */
  points(): Loops<Vector3> {
    return this.eachLoop((edges) => this.getTriPoints(edges))
  }

  getBoundaryPoints(): Vector3[] {
    return this.points().boundarys
  }

  /**
   * The surface's own answer wins. Otherwise several edges are averaged by curveCenter(), while a
   * single one, such as a full circle, is judged by the kind of its curve.
   */
  getCenter(): Coords | undefined {
    const { boundarys } = this.getEdge()
    const center = this.surface()?.getCenter(boundarys)
    if (center) return center
    if (boundarys.length !== 1) return meanPoint(boundarys.flatMap((edge) => edge.curveCenter() ?? []))
    const curve = boundarys[0].get3DEdge()?.curve3d
    const basis = curve instanceof TrimmedCurve3d ? curve.basisCurve() : curve
    if (basis instanceof Circle3d || basis instanceof Ellipse3d) return basis.center()
    if (basis instanceof BezierCurve3d || basis instanceof BSplineCurve3d) return meanPoint(basis.getKnotsPoints())
    console.warn('平面边界数量为1且不是circle/ellipse/bSpline', curve?.typeName)
    return undefined
  }

  getCenterByPoints(): Vector3 | undefined {
    return meanPoint(this.getBoundaryPoints())
  }

  /** How its frame is turned, as w, x, y, z. */
  getFaceQuaternion(): number[] | null {
    if (this._quaternion === undefined) this._quaternion = this.measureQuaternion()
    return this._quaternion
  }

  private measureQuaternion(): number[] | null {
    const surface = this.surface()
    if (!surface || surface instanceof BezierSurface || surface instanceof BSplineSurface) {
      console.warn('some error!')
      return null
    }
    const turn = new Quaternion(new Mat(this.xDirection(), this.yDirection(), this.direction()))
    // A quaternion and its negative describe the same turn, so the one whose w isn't negative is
    // chosen: (-0.5, 0.5, 0.5, 0.5) becomes (0.5, -0.5, -0.5, -0.5).
    const sense = turn.w < 0 ? -1 : 1
    return [turn.w, turn.x, turn.y, turn.z].map((value) => value * sense)
  }

  ax2() {
    return { v: this.direction(), vx: this.xDirection(), vy: this.yDirection(), loc: this.location() }
  }

  /** Its corners, where one side ends and the next begins. */
  vertices(): Loops<Vector3> {
    const cornersOf = (sides: EdgeInfo[]) =>
      sides.flatMap((side, i) => {
        // The last side is followed by the first, so sides with the vertices AB, BC and CA give
        // the corners B, C and A.
        const next = sides[(i + 1) % sides.length]
        return side.subShapes.flatMap((id) => next.subShapes.filter((other) => other === id))
      })
    this._vertices ??= this.eachLoop((edges) =>
      cornersOf(merageCollinearEdge(edges)).map((id) => buildVector3(this.store.ensure<TVertex>(id).point())),
    )
    return this._vertices
  }

  /** Joins the points of edges that follow one another to one chain, whichever way each of them runs. */
  getTriPoints(contours: readonly TEdge[]): Vector3[] {
    let chain: Vector3[] = []
    for (const edge of contours) {
      const points = edge.points()
      if (points.length < 2) continue
      if (!chain.length) {
        chain = [...points]
        continue
      }
      const [first, last] = [chain[0], chain[chain.length - 1]]
      const end = points.length - 1
      // Both searches look for an end of the chain among the new points by exact equality; -1
      // means that it isn't there.
      const atFirst = points.findIndex((point) => point.equals(first))
      const atLast = points.findIndex((point) => point.equals(last))
      // An edge that touches both ends closes the ring and must be tested first, or a shared point
      // would stand twice. Chain A, B, C with points A, D, C becomes C, D, A, B. An edge that
      // touches neither end is just appended, so the contours have to come in order.
      if (atFirst === 0 && atLast === end) chain = [...points.toReversed(), ...chain.slice(1, -1)]
      else if (atFirst === end && atLast === 0) chain = [...chain.slice(1, -1), ...points]
      else if (atFirst === 0) chain = [...points.toReversed(), ...chain.slice(1)]
      else if (atFirst === end) chain = [...points, ...chain.slice(1)]
      else if (atLast === 0) chain = [...chain.slice(0, -1), ...points]
      else if (atLast === end) chain = [...chain.slice(0, -1), ...points.toReversed()]
      else chain.push(...points)
    }
    return chain
  }

  /** The normal of the plane through its corners; which of its two sides is the outer one it doesn't tell. */
  getNormalByVertices(): Vector3 {
    const corners = this.vertices().boundarys
    let sum: Vector3 | undefined
    for (let k = 0; k + 2 < corners.length; k++) {
      const normal = between(corners[k + 1], corners[k]).cross(between(corners[k + 1], corners[k + 2]))
      // Three corners nearly in line give no dependable normal. The bound applies to a squared
      // length, so it depends on how long the sides are.
      if (normal.lengthSq() < 1e-5) continue
      normal.normalize()
      // At an inward corner the cross product points the other way; beyond 1 radian it is flipped,
      // so that it adds to the sum instead of cancelling it.
      if (sum && sum.angleTo(normal) > 1) normal.negate()
      sum = sum ? sum.add(normal).normalize() : normal
    }
    return sum ?? this.direction()
  }

  getOutermostEdgeOnVDir(direction: Coords): TEdge | undefined {
    // Edges compete by their curveCenter(), so one that merely reaches farther with an end doesn't
    // win by that. Nothing is found only when the outline has no edges.
    const found = outermost(this.getEdge().boundarys, direction, (edge) => edge.curveCenter())
    if (!found) console.error('Error: 存在异常面 无法得到正确的最远边')
    return found
  }

  getOutermostPointOnVDir(direction: Coords): Vector3 | undefined {
    return outermost(this.getBoundaryPoints(), direction, (point) => point)
  }

  getBoundaryPts(): string[] {
    const ids = () => this.getEdge().boundarys.flatMap((edge) => edge.subShapes().filter((id) => id !== undefined))
    // Each vertex identifier stands once, in the order of its first appearance along the outer
    // wire; holes are left out.
    this._boundaryPts ??= [...new Set(ids())]
    return this._boundaryPts
  }

  /** The identifiers of the faces that it was merged of. */
  getMergedOccIds(): string[] {
    // Both - and ; separate identifiers, so "a-b;c" gives a, b and c. Without an occId the face's
    // own id is split the same way.
    return (this.occId() ?? this.id).split(/[-;]/).filter((id) => id)
  }

  protected override extentPoints(): readonly Coords[] {
    const corners = this.get<Vector3[]>('points', [])
    return corners.length ? corners : this.getSubEdges().flatMap((edge) => edge.points())
  }
}

/** The first of those that lie farthest along a direction. */
function outermost<T>(items: readonly T[], direction: Coords, placeOf: (item: T) => Coords | undefined): T | undefined {
  let best: { item: T; reach: number } | undefined
  for (const item of items) {
    const place = placeOf(item)
    // An item without a place loses to one that has a place, but the first item is still returned
    // when none has.
    const reach = place ? VectorUtil.project(place, direction) : Number.NEGATIVE_INFINITY
    if (!best || reach > best.reach) best = { item, reach }
  }
  return best?.item
}
