import { Matrix4, Vector3 } from 'three'
import { frame, measureSpan, placeFrame, type Frame, type Span, type Surface } from './surfaces.ts'

/** A piece of an outline: straight, or an arc that runs counter-clockwise about its axis. */
export interface Stretch {
  from: Vector3
  to: Vector3
  arc?: { center: Vector3; axis: Vector3; angle: number }
}

export type Outline = Stretch[]

/** A face of a body. Its outlines, the outer one first, have it on their left when it is seen from outside. */
export interface Face {
  surface: Surface
  /** The body lies on the side to which the surface's normal points. */
  reversed: boolean
  outlines: Outline[]
  /** Round faces cover a rectangle in the parameters of their surface. */
  span?: Span
}

export type Body = Face[]

/** Points that are nearer to each other are one. */
export const TOLERANCE = 1e-6

export const vec = (x: number, y: number, z = 0) => new Vector3(x, y, z)

const up = vec(0, 0, 1)

/** Full turns need this many straight pieces; all arcs are cut at the same angles, so that neighbours fit. */
const PIECES = 48

/** Always an even number, so that the middle of an arc, often its highest point, is among its points. */
export const piecesOf = (angle: number) => 2 * Math.max(1, Math.ceil((angle / (4 * Math.PI)) * PIECES - TOLERANCE))

export function pointAt({ from, to, arc }: Stretch, share: number): Vector3 {
  if (!arc) return from.clone().lerp(to, share)
  return from
    .clone()
    .sub(arc.center)
    .applyAxisAngle(arc.axis, arc.angle * share)
    .add(arc.center)
}

/** Its points from the first to the last one. */
export function pointsOf(stretch: Stretch): Vector3[] {
  const count = stretch.arc ? piecesOf(stretch.arc.angle) : 1
  return Array.from({ length: count + 1 }, (_, i) =>
    i === 0 ? stretch.from : i === count ? stretch.to : pointAt(stretch, i / count),
  )
}

export const lengthOf = ({ from, to, arc }: Stretch) =>
  arc ? from.distanceTo(arc.center) * arc.angle : from.distanceTo(to)

const reverseStretch = ({ from, to, arc }: Stretch): Stretch => ({
  from: to,
  to: from,
  arc: arc && { ...arc, axis: arc.axis.clone().negate() },
})

const reverseOutline = (outline: Outline): Outline => outline.map(reverseStretch).reverse()

const placeStretch = ({ from, to, arc }: Stretch, matrix: Matrix4): Stretch => ({
  from: from.clone().applyMatrix4(matrix),
  to: to.clone().applyMatrix4(matrix),
  arc: arc && {
    center: arc.center.clone().applyMatrix4(matrix),
    axis: arc.axis.clone().transformDirection(matrix),
    angle: arc.angle,
  },
})

const placeOutline = (outline: Outline, matrix: Matrix4): Outline => outline.map((s) => placeStretch(s, matrix))

// --- outlines in the xy plane

const line = (from: Vector3, to: Vector3): Stretch => ({ from, to })

/** A closed outline of pieces that follow one another, with straight lines where one doesn't begin at the end of the last. */
export const chain = (...stretches: Outline): Outline =>
  stretches
    .flatMap((stretch, i) => [stretch, line(stretch.to, stretches[(i + 1) % stretches.length].from)])
    .filter((stretch) => lengthOf(stretch) > TOLERANCE)

export const corner = (x: number, y: number): Stretch => line(vec(x, y), vec(x, y))

/** From one angle to another, clockwise when the second one is smaller. */
export function arc(x: number, y: number, radius: number, start: number, end: number): Stretch {
  const center = vec(x, y)
  const at = (angle: number) => vec(x + radius * Math.cos(angle), y + radius * Math.sin(angle))
  return {
    from: at(start),
    to: at(end),
    arc: { center, axis: vec(0, 0, Math.sign(end - start)), angle: Math.abs(end - start) },
  }
}

/** A corner, rounded when it has a radius. */
export type Corner = [x: number, y: number, radius?: number]

/** A closed outline through corners that are given counter-clockwise. */
export function polygon(...corners: Corner[]): Outline {
  const points = corners.map(([x, y]) => vec(x, y))
  const rounded = corners.map(([, , radius = 0], i): Stretch => {
    const point = points[i]
    if (!radius) return line(point, point)
    const back = points
      .at(i - 1)!
      .clone()
      .sub(point)
      .normalize()
    const on = points[(i + 1) % points.length].clone().sub(point).normalize()
    const half = back.angleTo(on) / 2
    const cut = radius / Math.tan(half)
    const center = back
      .clone()
      .add(on)
      .setLength(radius / Math.sin(half))
      .add(point)
    const axis = vec(0, 0, Math.sign(on.clone().cross(back).z))
    return {
      from: point.clone().addScaledVector(back, cut),
      to: point.clone().addScaledVector(on, cut),
      arc: { center, axis, angle: Math.PI - 2 * half },
    }
  })
  return chain(...rounded)
}

/** A regular polygon about the origin; two of its sides lie across the y axis, `width` apart. */
export const regular = (sides: number, width: number): Outline =>
  polygon(
    ...Array.from({ length: sides }, (_, i): Corner => {
      const angle = ((2 * i + 1) * Math.PI) / sides - Math.PI / 2
      const reach = width / 2 / Math.cos(Math.PI / sides)
      return [reach * Math.cos(angle), reach * Math.sin(angle)]
    }),
  )

export const rectangle = (x0: number, y0: number, x1: number, y1: number, radius = 0): Outline =>
  polygon([x0, y0, radius], [x1, y0, radius], [x1, y1, radius], [x0, y1, radius])

export function circle(x: number, y: number, radius: number): Outline {
  const start = vec(x + radius, y)
  return [{ from: start, to: start, arc: { center: vec(x, y), axis: up, angle: 2 * Math.PI } }]
}

// --- bodies

const plane = (loc: Vector3, z: Vector3, x: Vector3): Surface => ({ type: 'plane', frame: frame(loc, z, x) })

/** Pushes an outline of the xy plane up along z. One of straight lines may shrink or grow towards the z axis on its way. */
export function push(outline: Outline, height: number, scale = 1): Body {
  if (scale !== 1 && outline.some(({ arc }) => arc)) throw new Error('Arcs keep their size when they are pushed')
  const lifted = placeOutline(outline, new Matrix4().makeScale(scale, scale, 1).setPosition(0, 0, height))
  const sides = outline.map((stretch, i): Face => {
    const { from, to, arc } = stretch
    const outlines = [[stretch, line(to, lifted[i].to), reverseStretch(lifted[i]), line(lifted[i].from, from)]]
    if (!arc) {
      const along = to.clone().sub(from)
      return {
        surface: plane(from, along.clone().cross(lifted[i].from.clone().sub(from)), along),
        reversed: false,
        outlines,
      }
    }
    const hollow = arc.axis.z < 0
    return {
      surface: {
        type: 'cylindricalSurface',
        frame: frame(arc.center, up, (hollow ? to : from).clone().sub(arc.center)),
        radius: from.distanceTo(arc.center),
      },
      reversed: hollow,
      outlines,
      span: [0, arc.angle, 0, height],
    }
  })
  const x = vec(1, 0)
  return [
    { surface: plane(vec(0, 0), up, x), reversed: true, outlines: [reverseOutline(outline)] },
    { surface: plane(vec(0, 0, height), up, x), reversed: false, outlines: [lifted] },
    ...sides,
  ]
}

/** Turns an outline round the z axis; its x is the distance from the axis, which it may touch but not cross, its y is z. */
export function turn(outline: Outline): Body {
  const upright = placeOutline(outline, new Matrix4().makeRotationX(Math.PI / 2))
  const ring = ({ x, z }: Vector3): Outline => {
    const start = vec(x, 0, z)
    return x < TOLERANCE
      ? []
      : [{ from: start, to: start, arc: { center: vec(0, 0, z), axis: up, angle: 2 * Math.PI } }]
  }
  return upright.flatMap((stretch): Face[] => {
    const { from, to, arc } = stretch
    if (!arc && from.x < TOLERANCE && to.x < TOLERANCE) return []
    const [first, last] = [ring(from), reverseOutline(ring(to))]
    const x = vec(1, 0)
    const full = 2 * Math.PI
    if (!arc && Math.abs(to.z - from.z) < TOLERANCE) {
      const outwards = to.x > from.x
      const outlines = (outwards ? [last, first] : [first, last]).filter((o) => o.length)
      return [{ surface: plane(vec(0, 0, from.z), up, x), reversed: outwards, outlines }]
    }
    const outlines = [[...first, stretch, ...last, reverseStretch(stretch)]]
    if (arc) {
      const { center } = arc
      const rising = arc.axis.y < 0
      const radius = from.distanceTo(center)
      const start = Math.atan2(from.z - center.z, from.x - center.x)
      const v: [number, number] = rising ? [start, start + arc.angle] : [start - arc.angle, start]
      const system = frame(vec(0, 0, center.z), up, x)
      const surface: Surface =
        center.x < TOLERANCE
          ? { type: 'sphericalSurface', frame: system, radius }
          : { type: 'toroidalSurface', frame: system, majorRadius: center.x, minorRadius: radius }
      return [{ surface, reversed: !rising, outlines, span: [0, full, ...v] }]
    }
    const reversed = to.z < from.z
    const length = from.distanceTo(to)
    if (Math.abs(to.x - from.x) < TOLERANCE) {
      const loc = vec(0, 0, Math.min(from.z, to.z))
      const surface: Surface = { type: 'cylindricalSurface', frame: frame(loc, up, x), radius: from.x }
      return [{ surface, reversed, outlines, span: [0, full, 0, length] }]
    }
    // A cone stands on its wide end and widens along its axis.
    const [narrow, wide] = from.x < to.x ? [from, to] : [to, from]
    const axis = vec(0, 0, Math.sign(wide.z - narrow.z))
    const semiAngle = Math.asin((wide.x - narrow.x) / length)
    const system = frame(vec(0, 0, wide.z), axis, x)
    const surface: Surface = { type: 'conicalSurface', frame: system, radius: wide.x, semiAngle }
    return [{ surface, reversed, outlines, span: [0, full, -length, 0] }]
  })
}

export const place = (body: Body, matrix: Matrix4): Body =>
  body.map((face) => ({
    ...face,
    surface: { ...face.surface, frame: placeFrame(face.surface.frame, matrix) },
    outlines: face.outlines.map((outline) => placeOutline(outline, matrix)),
  }))

/** The matrix that stands a body at a point, its z axis along one direction and its x axis along another. */
export function standing(loc: Vector3, z: Vector3 = up, x: Vector3 = vec(1, 0)): Matrix4 {
  const system = frame(loc, z, x)
  return new Matrix4().makeBasis(system.x, system.y, system.z).setPosition(loc)
}

/** Pushes an outline that stands upright, its y pointing up, from front to back; the plane y = 0 halves the body. */
export const pushUpright = (outline: Outline, depth: number): Body =>
  place(push(outline, depth), standing(vec(0, depth / 2), vec(0, -1)))

const inverted = (body: Body): Body =>
  body.map((face) => ({ ...face, reversed: !face.reversed, outlines: face.outlines.map(reverseOutline) }))

export const flatNormal = ({ surface, reversed }: Face) => surface.frame.z.clone().multiplyScalar(reversed ? -1 : 1)

/** Twice the area inside an outline of a flat face, as a vector along its normal. */
export const areaVector = (outline: Outline) =>
  outline.reduce(
    (sum, { from, to, arc }) => {
      if (!arc) return sum.add(from.clone().cross(to))
      const turned = arc.angle * from.distanceToSquared(arc.center)
      return sum.add(arc.center.clone().cross(to.clone().sub(from))).addScaledVector(arc.axis, turned)
    },
    vec(0, 0),
  )

type Flat = [x: number, y: number]

const flatten = (outline: Outline, { x, y }: Frame): Flat[] =>
  outline.flatMap((stretch) => pointsOf(stretch).slice(1)).map((p) => [p.dot(x), p.dot(y)])

function isInside([px, py]: Flat, corners: Flat[]): boolean {
  let inside = false
  let [ax, ay] = corners.at(-1)!
  for (const [bx, by] of corners) {
    if (ay > py !== by > py && px < ax + ((py - ay) / (by - ay)) * (bx - ax)) inside = !inside
    ax = bx
    ay = by
  }
  return inside
}

const isSameOutline = (a: Outline, b: Outline) =>
  a.length === b.length &&
  a.every((s) =>
    b.some((t) => pointAt(s, 0.5).distanceTo(pointAt(t, 0.5)) < TOLERANCE && s.from.distanceTo(t.to) < TOLERANCE),
  )

/** What the openings of a face leave uncovered of another one that it lies on. */
const openingsIn = (face: Face, other: Face): Face[] =>
  face.outlines
    .slice(1)
    .filter((opening) => !other.outlines.some((outline) => isSameOutline(opening, outline)))
    .map((opening) => ({ ...other, outlines: [opening] }))

/** What is left of two flat faces that lie on each other; nothing when they don't. */
function glue(a: Face, b: Face): Face[] | undefined {
  if (a.surface.type !== 'plane' || b.surface.type !== 'plane') return undefined
  const normal = flatNormal(a)
  if (normal.dot(flatNormal(b)) > TOLERANCE - 1) return undefined
  if (Math.abs(b.surface.frame.loc.clone().sub(a.surface.frame.loc).dot(normal)) > TOLERANCE) return undefined
  if (isSameOutline(a.outlines[0], b.outlines[0])) return [...openingsIn(a, b), ...openingsIn(b, a)]
  for (const [large, small] of [
    [a, b],
    [b, a],
  ]) {
    const points = flatten(small.outlines[0], large.surface.frame)
    const covers = large.outlines.map((outline) => {
      const corners = flatten(outline, large.surface.frame)
      return points.filter((point) => isInside(point, corners)).length
    })
    if (covers[0] !== points.length || covers.some((count, i) => i && count)) continue
    return [{ ...large, outlines: [...large.outlines, small.outlines[0]] }, ...openingsIn(small, large)]
  }
  return undefined
}

/** One body of two that touch in flat faces: of each such pair one face lies inside the other, or both are alike. */
export function join(body: Body, other: Body): Body {
  let faces = body
  const added: Body = []
  for (const face of other) {
    let left: Face[] | undefined
    const touched = faces.findIndex((f) => (left = glue(f, face)))
    if (left) faces = faces.toSpliced(touched, 1, ...left)
    else added.push(face)
  }
  if (added.length === other.length) throw new Error('The bodies have no flat face in common')
  return [...faces, ...added]
}

/**
 * Bores an outline of the xy plane into a body, from the place to which the matrix carries it along its z axis. It starts
 * in a flat face and goes through when it ends in one.
 */
export const bore = (body: Body, outline: Outline, depth: number, matrix: Matrix4): Body =>
  join(body, inverted(place(push(outline, depth), matrix)))

/** Bores a round hole along x, from a flat face at `x` on. */
export const boreAcross = (body: Body, radius: number, depth: number, [x, y, z]: [number, number, number]): Body =>
  bore(body, circle(0, 0, radius), depth, standing(vec(x, y, z), vec(1, 0), vec(0, 1)))

// --- measures

export function areaOf({ surface, outlines, span, ...face }: Face): number {
  if (span) return measureSpan(surface, span).area
  const normal = flatNormal({ surface, outlines, ...face })
  return outlines.reduce((sum, outline) => sum + areaVector(outline).dot(normal) / 2, 0)
}

export function volumeOf(body: Body): number {
  const flux = (face: Face) =>
    face.span
      ? measureSpan(face.surface, face.span).flux * (face.reversed ? -1 : 1)
      : areaOf(face) * face.surface.frame.loc.dot(flatNormal(face))
  return body.reduce((sum, face) => sum + flux(face), 0) / 3
}
