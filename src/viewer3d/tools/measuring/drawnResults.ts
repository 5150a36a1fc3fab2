import type { Object3D, Vector3 } from 'three'
import { createLine, createPoint, markColor } from '../../viewer/drawnMarks.ts'
import type { AngleRecord } from './angles.ts'
import type { ClosestPair } from './closestPair.ts'
import type { Shape } from './shapes.ts'

/** What a result shows in the model, and where its window is tied. */
export interface DrawnResult {
  pos: Vector3
  helpers: Object3D[]
}

/** A line between two points, and from where it leaves a face that was taken as endless a thin one back to it. */
export function drawDistance(
  { p1, p2 }: ClosestPair,
  color = markColor.helper as string,
  shapes: Shape[] = [],
): DrawnResult {
  const helpers: Object3D[] = [createPoint(p1, color), createPoint(p2, color), createLine([p1, p2], color)]
  shapes.forEach((shape, i) => {
    const foot = i ? p2 : p1
    const onFace = shape.kind === 'plane' ? shape.face?.nearest(foot) : undefined
    if (onFace && onFace.distanceTo(foot) > 1e-3) helpers.push(createLine([foot, onFace], color, 1))
  })
  return { pos: p1.clone().lerp(p2, 0.5), helpers }
}

const ARC_PIECES = 50

/** Two arms and an arc between them. */
export function drawAngle({ corner, arms: [first, second], angle }: AngleRecord): DrawnResult {
  const radius = Math.min(first.length(), second.length()) / 2
  const axis = first.clone().cross(second).normalize()
  const turn = (angle * Math.PI) / 180
  const onArc = (share: number) =>
    first
      .clone()
      .applyAxisAngle(axis, share * turn)
      .setLength(radius)
      .add(corner)
  const arc = Array.from({ length: ARC_PIECES + 1 }, (_, i) => onArc(i / ARC_PIECES))
  const ends = [corner.clone().add(first), corner, corner.clone().add(second)]
  const lines = [ends, arc].map((points) => createLine(points, markColor.helper))
  return { pos: onArc(0.5), helpers: [createPoint(corner), ...lines] }
}

/** A mark where something was picked. */
export const drawPoint = (point: Vector3): DrawnResult => ({ pos: point.clone(), helpers: [createPoint(point)] })
