/*
 * Turns kinds of marks, such as grips and snap signs, into geometry at a place. Templates describe
 * marks as lines and filled polygons; `getIconGeometry` picks one, has the renderer draw it
 * through `getGeometryByJson` and flattens the result to triangles. These go into the caller's map
 * under their template, before scale and rotation, so that later marks can start from them.
 * Borders take another path: their geometry is placed by a matrix and is not kept in the map.
 */
import { IconEnum, type IconKind } from '#database/core/objects/enums.ts'
import type { DbIcon } from '#database/core/objects/icon.ts'
import type { EntityRenderer, RenderGeometry } from '#database/core/objects/renderer.ts'
import { figureCurves, figureIcon, figureTypes, hasDot, runOf } from '#database/entities/point/figures.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { GEOMETRY_TYPE } from './geometry/geometryType.ts'
import type { GpuGeometry } from './geometry/gpuGeometry.ts'
import { IconGeometry } from './geometry/iconGeometry.ts'
import { MeshGeometry } from './geometry/meshGeometry.ts'
import { NormalLineGeometry } from './geometry/normalLineGeometry.ts'

/** A line or a filled polygon in pixels about the place of the mark, y up; or a list of such parts. */
export interface IconTemplate {
  type?: typeof GEOMETRY_TYPE.line | typeof GEOMETRY_TYPE.mesh
  position?: Point[]
  color?: string
  /**
   * Parts win over `position`: where they are set, the template's own points and type are not
   * read.
   */
  circleLines?: IconTemplate[]
}

const STROKE = 1.5
const GRIP = '#3b9eff'
const SNAP = '#00ff00'

// ----- what marks look like -----

const at = (x: number, y: number): Point => ({ x, y })
const line = (...position: Point[]): IconTemplate => ({ type: GEOMETRY_TYPE.line, position, color: SNAP })
const mesh = (...position: Point[]): IconTemplate => ({ type: GEOMETRY_TYPE.mesh, position, color: SNAP })
const parts = (...circleLines: IconTemplate[]): IconTemplate => ({ circleLines })

/**
 * Copies the template and its parts at every depth, so the one passed in keeps its colour. Grips
 * need this because `line` and `mesh` give each part the snap colour.
 */
function inColor(template: IconTemplate, color: string): IconTemplate {
  return { ...template, color, circleLines: template.circleLines?.map((part) => inColor(part, color)) }
}
const grip = (template: IconTemplate) => inColor(template, GRIP)

/** The sides of a closed ring. */
export function getCircleLines(points: readonly Point[]): IconTemplate[] {
  return points.flatMap((p, i) => {
    // The modulo leads from the last point back to the first. Equal neighbours are skipped, since
    // `stroke` divides by the length of a side.
    const next = points[(i + 1) % points.length]
    return p.x === next.x && p.y === next.y ? [] : [line(p, next)]
  })
}

const arc = (radius: number, steps: number, to = 2 * Math.PI): Point[] =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const angle = (to * i) / steps
    return at(radius * Math.cos(angle), radius * Math.sin(angle))
  })
/**
 * A full turn ends where it began except for rounding, which the test for equal points in
 * `getCircleLines` would miss. Dropping the first point leaves 24 different ones.
 */
const round = (radius: number, y = 0): Point[] =>
  arc(radius, 24)
    .slice(1)
    .map((p) => at(p.x, p.y + y))
/**
 * The corners go around the square without repeating the first, so a plain line through them has
 * to add it again, as `border` does.
 */
const box = (half: number, x = 0, y = 0) => [
  at(x - half, y - half),
  at(x + half, y - half),
  at(x + half, y + half),
  at(x - half, y + half),
]
const saltire = (half: number) => [line(at(-half, -half), at(half, half)), line(at(-half, half), at(half, -half))]
const plus = (half: number) => [line(at(-half, 0), at(half, 0)), line(at(0, -half), at(0, half))]

/**
 * Built once, because these objects are the keys of `IconTriangles`: a template made anew for each
 * call would never be found there.
 */
const templates: Partial<Record<IconKind, IconTemplate>> = {
  vertex: grip(mesh(...box(4))),
  vertexCenter: grip(mesh(at(-6, -2.5), at(6, -2.5), at(6, 2.5), at(-6, 2.5))),
  // Upwards; turned by the direction in which the grip may be drawn out, less a quarter.
  vertexArrow: grip(mesh(at(-4, -4), at(4, -4), at(0, 6))),
  vertexRotate: grip(parts(line(...arc(5, 20, 1.5 * Math.PI)), mesh(at(0, -8.5), at(4.5, -5), at(0, -1.5)))),
  vertexTriangle: grip(mesh(at(-5, -4), at(5, -4), at(0, 5))),
  // One unit wide and high.
  border: line(...box(0.5), at(-0.5, -0.5)),
  endPointSnap: parts(...getCircleLines(box(6))),
  midPointSnap: parts(...getCircleLines([at(-7, -5), at(7, -5), at(0, 7)])),
  centerPointSnap: parts(...getCircleLines(round(6.5))),
  quadrantSnap: parts(...getCircleLines([at(-7, 0), at(0, -7), at(7, 0), at(0, 7)])),
  intersectionSnap: parts(...saltire(6)),
  guidesIntersectionSnap: parts(...getCircleLines(box(6.5)), ...saltire(6)),
  insert: parts(line(at(-1, 2), at(-7, 2), at(-7, -7), at(2, -7), at(2, -2)), ...getCircleLines(box(4, 3, 3))),
  dropFeetPointSnap: parts(line(at(-6, 7), at(-6, -6), at(7, -6)), line(at(-6, 0), at(0, 0), at(0, -6))),
  tangentPointSnap: parts(...getCircleLines(round(5, -1.5)), line(at(-7, 5), at(7, 5))),
  parallePointSnap: parts(line(at(-7, -4), at(1, 7)), line(at(-1, -7), at(7, 4))),
  nearestSnap: parts(...getCircleLines([at(-6, -6), at(6, -6), at(-6, 6), at(6, 6)])),
  extensionSnap: parts(...[-6, 0, 6].map((x) => mesh(...box(1.25, x)))),
  pointSnap: parts(...getCircleLines(round(6.5)), ...saltire(4)),
  tempTracking: parts(...plus(4)),
  centerTrackPoint: parts(...getCircleLines(round(3)), ...plus(6)),
  geoCenterTrackPoint: parts(...plus(6), ...saltire(4)),
  ucs: inColor(
    parts(
      line(at(0, 44), at(0, 0), at(44, 0)),
      ...getCircleLines(box(4)),
      mesh(at(44, -4), at(54, 0), at(44, 4)),
      mesh(at(4, 44), at(0, 54), at(-4, 44)),
      // X and Y at the ends of their axes.
      line(at(47, 8), at(54, 18)),
      line(at(54, 8), at(47, 18)),
      line(at(8, 56), at(12, 51), at(12, 46)),
      line(at(16, 56), at(12, 51)),
    ),
    '7',
  ),
  gapCircle: parts(...getCircleLines(round(9))),
  point: mesh(...box(1.5)),
}
for (const type of figureTypes) {
  const lines = figureCurves(type, 12, at(0, 0)).map((curve) => line(...runOf(curve, 24)))
  // The dot is a filled square 3 pixels wide, added after the curves.
  templates[figureIcon(type) as IconKind] = parts(...lines, ...(hasDot(type) ? [mesh(...box(1.5))] : []))
}

// ----- making them -----

export function getGeometryByJson(renderer: EntityRenderer, template: IconTemplate): RenderGeometry | undefined {
  const { type, position, color, circleLines } = template
  if (circleLines) {
    // Parts that yield no geometry drop out without failing the whole mark.
    const geometries = circleLines.flatMap((part) => getGeometryByJson(renderer, part) ?? [])
    return renderer.drawSubGeometries(geometries)
  }
  if (!position?.length) return undefined
  if (type === GEOMETRY_TYPE.mesh && color) return renderer.drawMeshPoints(position, color)
  return type === GEOMETRY_TYPE.line ? renderer.drawPoints(position, { color }) : undefined
}

/** Two triangles that draw a line with square ends. */
function stroke(a: Point, b: Point): Point[] {
  const length = Math.hypot(b.x - a.x, b.y - a.y)
  // `x` and `y` are half the stroke width along the line. From (0, 0) to (10, 0) they are 0.75 and
  // 0, so `p` is (-0.75, 0.75) and `q` is (10.75, -0.75): the line also grows by half its width at
  // both ends. `a` and `b` must differ, as the length divides.
  const x = ((b.x - a.x) / length) * (STROKE / 2)
  const y = ((b.y - a.y) / length) * (STROKE / 2)
  const [p, q] = [at(a.x - x - y, a.y - y + x), at(b.x + x + y, b.y + y - x)]
  return [p, at(a.x - x + y, a.y - y - x), q, p, q, at(b.x + x - y, b.y + y + x)]
}

/**
 * Each three points in a row form a triangle, with shared corners repeated. Groups are taken apart
 * recursively, so whatever is neither mesh nor line must hold `geometries`.
 */
function trianglesOf(geometry: GpuGeometry): Point[] {
  if (geometry instanceof MeshGeometry) return geometry.initGeometry().map((i) => geometry.area.points[i])
  if (geometry instanceof NormalLineGeometry)
    return geometry.runs.flatMap((run) => run.slice(1).flatMap((p, i) => stroke(run[i], p)))
  return geometry.geometries.flatMap(trianglesOf)
}

/** Triangles of marks that were shown before: marks at the pointer come and go all the time. */
export type IconTriangles = Map<IconTemplate, readonly Point[]>

/** Kinds without a template look like the ordinary grip. */
export function getIconGeometry(
  renderer: EntityRenderer,
  icon: Pick<DbIcon, 'type'> & Partial<DbIcon>,
  known: IconTriangles = new Map(),
): RenderGeometry | undefined {
  const { type, position = at(0, 0), scaleX = 1, scaleY = 1, rotate = 0 } = icon
  const template = templates[type] ?? templates.vertex
  if (!template) return undefined
  const isPlain = scaleX === 1 && scaleY === 1 && !rotate
  const shape = () => new Matrix().scale(scaleX, scaleY).rotate(toRadian(rotate))
  if (type === IconEnum.border) {
    const geometry = getGeometryByJson(renderer, icon.color ? inColor(template, icon.color) : template)
    // Borders belong to what they surround and grow with it.
    return geometry && renderer.useGeometry(geometry, shape().translate(position))
  }
  // The triangles carry no colour, scale or direction, so marks of one template can share them
  // whatever those are.
  let triangles = known.get(template)
  if (!triangles) {
    const geometry = getGeometryByJson(renderer, template)
    if (!geometry) return undefined
    triangles = trianglesOf(geometry as GpuGeometry)
    known.set(template, triangles)
  }
  // A mark made of parts has no colour of its own unless `inColor` gave it one, so its first part
  // speaks for it, as with `endPointSnap`.
  const color = icon.color ?? template.color ?? template.circleLines?.[0].color ?? SNAP
  // Passes on the kept array itself, so its points must not be changed in place. Turned marks get
  // new points below.
  if (isPlain) return new IconGeometry({ color }, position, triangles)
  const turned = shape()
  return new IconGeometry(
    { color },
    position,
    triangles.map((p) => turned.apply(p)),
  )
}
