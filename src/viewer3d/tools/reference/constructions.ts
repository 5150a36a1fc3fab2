import { Box2, Vector2, type Vector3 } from 'three'
import { getAxisByCCenter, getAxisByLineAndPoint, getPointByCircleAngle } from '../../brep/space/circles.ts'
import {
  type Ax2Info,
  getAx2ByPoints,
  getAx2ByPtAndNormal,
  getAx2ByTwoEdge,
  projectPointToPlane,
} from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { type PickKind, POINT_TYPE } from '../../model/kinds.ts'
import type { FaceMesh } from '../../model/meshData.ts'
import type { SceneView } from '../../viewer/sceneView.ts'
import { getIntersectionBetweenLineAndLine } from '../measuring/closestPair.ts'
import { type MeasurePick, placedWith, pointsOf, shapeOf } from '../measuring/picks.ts'
import { getMidPlaneLoc } from '../measuring/placing.ts'
import { REFERENCE, type ReferenceType } from './forms.ts'

export interface Step {
  /** What may be picked. */
  kinds: readonly PickKind[]
  /** A message identifier. */
  tip: string
}

/** A way to build a point, axis or plane from picks. */
export interface Construction {
  steps: readonly Step[]
  /** The `originPoints` of what comes of it; nothing when the picks lead nowhere. */
  build(view: SceneView, picks: readonly MeasurePick[]): Vector3[] | undefined
  /** Points of a picked object among which the pointer chooses. The first is taken when it is near none of them. */
  choices?(view: SceneView, pick: MeasurePick): Vector3[]
}

const { POINT, ARBITRARYPOINT } = POINT_TYPE

/** How much larger a plane is than what it lies in, in millimetres. */
const MARGIN = 10
/** Length of what is left of a normal that has no direction. */
const NO_DIRECTION = 1e-4

/** Both ends of a straight edge. */
function endsOf(view: SceneView, pick: MeasurePick): [Vector3, Vector3] | undefined {
  const shape = shapeOf(view, pick)
  return shape.kind === 'segment' ? (shape.points as [Vector3, Vector3]) : undefined
}

function planeOf(view: SceneView, pick: MeasurePick) {
  const shape = shapeOf(view, pick)
  if (shape.kind !== 'plane') return undefined
  const points = pointsOf(pick.object as FaceMesh)
  const axes = getAx2ByPtAndNormal(shape.at, shape.normal)
  return { points, normal: shape.normal, center: rectangle(points, axes)[0] }
}

/** The middle of a circle, round face or the like, with the direction of its axis. */
function axisOf(view: SceneView, { object }: MeasurePick) {
  const { loc, center = loc, vDir } = object.measureData ?? {}
  const placed = placedWith(view, object)
  return center && vDir && { center: placed.point(center), direction: placed.direction(vDir) }
}

/** The rectangle of a plane that holds these points: its middle, and from there its width and its height. */
function rectangle(points: readonly Vector3[], plane: Ax2Info): Vector3[] {
  const box = new Box2().setFromPoints(
    points.map((point) => {
      const { x, y } = projectPointToPlane(point, plane)
      return new Vector2(x, y)
    }),
  )
  const { x, y } = box.getCenter(new Vector2())
  const size = box.getSize(new Vector2()).addScalar(MARGIN)
  const { loc, vxDir, vyDir } = plane
  const middle = loc.clone().addScaledVector(vxDir, x).addScaledVector(vyDir, y)
  return [middle, middle.clone().addScaledVector(vxDir, size.x), middle.clone().addScaledVector(vyDir, size.y)]
}

const alongAxis: Construction['build'] = (view, [pick]) => {
  const axis = axisOf(view, pick)
  if (!axis) return undefined
  const { pt1, pt2 } = getAxisByCCenter(axis.center, axis.direction)
  return [pt1, pt2]
}

/** The middle of a circle and its four quarters. */
function circlePoints(view: SceneView, pick: MeasurePick): Vector3[] {
  const axis = axisOf(view, pick)
  const { radius } = pick.object.measureData ?? {}
  if (!axis || !radius) return []
  const { vxDir, vyDir } = getAx2ByPtAndNormal(axis.center, axis.direction)
  const quarters = [0, 1, 2, 3].map((i) => getPointByCircleAngle(axis.center, radius, vxDir, vyDir, (i * Math.PI) / 2))
  return [axis.center, ...quarters]
}

const atPick: Construction['build'] = (_view, [{ point }]) => [point]

const points: Construction[] = [
  { steps: [{ kinds: [POINT, ARBITRARYPOINT], tip: 'message.reference_point_tip0' }], build: atPick },
  {
    steps: [{ kinds: ['circle'], tip: 'message.reference_point_tip1' }],
    choices: circlePoints,
    build: (view, [pick]) => (circlePoints(view, pick).length ? [pick.point] : undefined),
  },
  {
    steps: [
      { kinds: ['cylindricalSurface', 'toroidalSurface', 'sphericalSurface'], tip: 'message.reference_point_tip3' },
    ],
    build: atPick,
  },
  {
    steps: [
      { kinds: ['line'], tip: 'message.reference_point_tip4_1' },
      { kinds: ['line'], tip: 'message.reference_point_tip4_2' },
    ],
    /** Where two straight edges meet, or would meet if they were longer. */
    build(view, picks) {
      const [a, b] = picks.map((pick) => endsOf(view, pick))
      if (!a || !b) return undefined
      const [onFirst, onSecond] = [
        getIntersectionBetweenLineAndLine([...a, ...b]),
        getIntersectionBetweenLineAndLine([...b, ...a]),
      ]
      return onFirst && onSecond && onFirst.distanceTo(onSecond) <= TOLERANCE ? [onFirst] : undefined
    },
  },
  { steps: [{ kinds: ['plane', 'offsetSurface'], tip: 'message.reference_point_tip5_1' }], build: atPick },
]

const axes: Construction[] = [
  { steps: [{ kinds: ['line'], tip: 'message.reference_Axis_tip0' }], build: (view, [pick]) => endsOf(view, pick) },
  {
    steps: [
      { kinds: [POINT], tip: 'message.reference_Axis_tip1_1' },
      { kinds: [POINT], tip: 'message.reference_Axis_tip1_2' },
    ],
    build: (_view, [{ point: start }, { point: end }]) =>
      start.distanceTo(end) > TOLERANCE ? [start, end] : undefined,
  },
  {
    steps: [
      { kinds: ['plane'], tip: 'message.reference_Axis_tip2_1' },
      { kinds: ['plane'], tip: 'message.reference_Axis_tip2_2' },
    ],
    /** The common line of two flat faces, as long as the first one. */
    build(view, picks) {
      const [a, b] = picks.map((pick) => planeOf(view, pick))
      if (!a || !b) return undefined
      const direction = a.normal.clone().cross(b.normal)
      if (direction.length() < NO_DIRECTION) return undefined
      direction.normalize()
      const point = getMidPlaneLoc(a, b)
      const along = a.points.map((corner) => corner.clone().sub(point).dot(direction))
      return [Math.min(...along), Math.max(...along)].map((way) => point.clone().addScaledVector(direction, way))
    },
  },
  {
    steps: [
      { kinds: ['line'], tip: 'message.reference_Axis_tip3_1' },
      { kinds: [POINT], tip: 'message.reference_Axis_tip3_2' },
    ],
    build(view, [edge, { point }]) {
      const ends = endsOf(view, edge)
      if (!ends) return undefined
      const { pt1, pt2 } = getAxisByLineAndPoint(...ends, point)
      return [pt1, pt2]
    },
  },
  {
    steps: [{ kinds: ['circle', 'ellipse', 'cylindricalSurface'], tip: 'message.reference_Axis_tip4' }],
    build: alongAxis,
  },
  { steps: [{ kinds: ['toroidalSurface'], tip: 'message.reference_Axis_tip5' }], build: alongAxis },
]

const planes: Construction[] = [
  {
    steps: [{ kinds: ['plane'], tip: 'message.reference_plane_tip0' }],
    build(view, [pick]) {
      const face = planeOf(view, pick)
      return face && rectangle(face.points, getAx2ByPtAndNormal(face.center, face.normal))
    },
  },
  {
    steps: [
      { kinds: ['plane'], tip: 'message.reference_plane_tip0' },
      { kinds: [POINT], tip: 'message.reference_point_tip0' },
    ],
    build(view, [pick, { point }]) {
      const face = planeOf(view, pick)
      return face && rectangle(face.points, getAx2ByPtAndNormal(point, face.normal))
    },
  },
  {
    steps: [
      { kinds: ['plane'], tip: 'message.reference_plane_tip2_1' },
      { kinds: ['plane'], tip: 'message.reference_plane_tip2_2' },
    ],
    build(view, picks) {
      const [a, b] = picks.map((pick) => planeOf(view, pick))
      if (!a || !b) return undefined
      const normal = b.normal.clone().sub(a.normal)
      // Faces that look the same way.
      if (normal.length() < NO_DIRECTION) normal.copy(a.normal)
      return rectangle(a.points, getAx2ByPtAndNormal(getMidPlaneLoc(a, b), normal))
    },
  },
  {
    steps: [
      { kinds: [POINT], tip: 'message.reference_plane_tip3_1' },
      { kinds: [POINT], tip: 'message.reference_plane_tip3_2' },
      { kinds: [POINT], tip: 'message.reference_plane_tip3_3' },
    ],
    build(_view, picks) {
      const corners = picks.map(({ point }) => point)
      const plane = getAx2ByPoints(corners[0], corners[1], corners[2])
      return plane.vDir.lengthSq() ? rectangle(corners, plane) : undefined
    },
  },
  {
    steps: [
      { kinds: ['line'], tip: 'message.reference_plane_tip4_1' },
      { kinds: ['line'], tip: 'message.reference_plane_tip4_2' },
    ],
    build(view, picks) {
      const [a, b] = picks.map((pick) => endsOf(view, pick))
      const plane = a && b && getAx2ByTwoEdge(...a, ...b)
      return plane ? rectangle([...a, ...b], plane) : undefined
    },
  },
]

/** By the number that stored records have in `passType`. */
export const constructions: Record<ReferenceType, readonly Construction[]> = {
  [REFERENCE.POINT]: points,
  [REFERENCE.AXIS]: axes,
  [REFERENCE.PLANE]: planes,
}
