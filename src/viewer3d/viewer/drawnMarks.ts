import {
  BufferGeometry,
  type ColorRepresentation,
  DoubleSide,
  type InterleavedBufferAttribute,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PlaneGeometry,
  SphereGeometry,
  type Vector3,
} from 'three'
import { Line2 } from 'three/addons/lines/Line2.js'
import { LineGeometry } from 'three/addons/lines/LineGeometry.js'
import { LineMaterial } from 'three/addons/lines/LineMaterial.js'
import type { EdgeLine, FaceMesh } from '../model/meshData.ts'
import type { BasicSceneView } from './basicSceneView.ts'
import { keepScreenSize } from './camera/fitBox.ts'
import { materialsOf } from './materials.ts'

/**
 * What tools draw of what they have found. The maker of a mark adds it with `addMark`, or with `addToScene` when the
 * model may hide it, and takes it away with `removeMark`.
 */

export const markColor = { helper: '#008000', label: '#EEEEEE', link: '#555555' } as const

/** Pixels. */
const POINT_RADIUS = 4
const LINE_WIDTH = 2

/** A small ball that keeps its size on the screen. */
export function createPoint(position: Vector3, color: ColorRepresentation = markColor.helper): Mesh {
  const ball = new Mesh(new SphereGeometry(1, 16, 12), new MeshBasicMaterial({ color, depthTest: false }))
  ball.position.copy(position)
  ball.renderOrder = 3
  // Its box would be that of another zoom.
  ball.frustumCulled = false
  ball.onBeforeRender = (_renderer, _scene, camera) => {
    keepScreenSize(ball, (camera as BasicSceneView['camera']).zoom, POINT_RADIUS)
    ball.updateMatrixWorld()
  }
  return ball
}

/** A line through points that lies over everything. */
export type MarkLine = Line2

export function createLine(
  points: readonly Vector3[],
  color: ColorRepresentation = 0,
  linewidth = LINE_WIDTH,
): MarkLine {
  const line = new Line2(new LineGeometry(), new LineMaterial({ color, linewidth, depthTest: false }))
  line.renderOrder = 2
  line.frustumCulled = false
  setLinePoints(line, points)
  return line
}

/** Moves a line; it keeps its memory on the graphics card unless it gets more points or fewer. */
export function setLinePoints(line: MarkLine, points: readonly Vector3[]): void {
  const known = line.geometry.getAttribute('instanceStart') as InterleavedBufferAttribute | undefined
  if (known?.count !== points.length - 1) {
    line.geometry.setPositions(points.flatMap((point) => point.toArray()))
    return
  }
  for (let i = 0; i < known.count; i++) {
    points[i].toArray(known.data.array, 6 * i)
    points[i + 1].toArray(known.data.array, 6 * i + 3)
  }
  known.data.needsUpdate = true
}

/** A thin straight line that can be picked like an edge. */
export function createLineSegments(start: Vector3, end: Vector3, color: ColorRepresentation = 0): EdgeLine {
  const geometry = new BufferGeometry().setFromPoints([start, end])
  geometry.computeBoundingBox()
  geometry.computeBoundingSphere()
  const line = new LineSegments(geometry, new LineBasicMaterial({ color }))
  line.computeLineDistances()
  return line as EdgeLine
}

export interface FaceOptions {
  color?: ColorRepresentation
  opacity?: number
  box?: { x: number; y: number }
}

/** A rectangle about the origin of the xy plane, seen from both sides. */
export function createFace({ color = '#FFFF00', opacity = 1, box = { x: 300, y: 300 } }: FaceOptions = {}): FaceMesh {
  const material = new MeshStandardMaterial({
    ...{ color, emissive: color, emissiveIntensity: 0.2 },
    ...{ side: DoubleSide, transparent: true, opacity },
  })
  return new Mesh(new PlaneGeometry(box.x, box.y) as BufferGeometry, material) as FaceMesh
}

/** Takes a mark away for good. */
export function removeMark(view: BasicSceneView, mark: Object3D): void {
  view.removeFromScene(mark)
  if ('geometry' in mark) (mark as Mesh).geometry.dispose()
  for (const material of materialsOf(mark)) material.dispose()
}

/** Where a window that tells a result stands on the canvas, in pixels such as "120px". */
export interface WindowPlace {
  x: string
  y: string
  /** Pixels. */
  width: number
}

/** The line leaves a window level for this many pixels. */
const LEVEL = 20
const HEADER_MIDDLE = 12

/** From a measured point to the nearer side of the window that tells about it; nothing before there is a picture. */
export function linkPoints(view: BasicSceneView, start: Vector3, { x, y, width }: WindowPlace): Vector3[] | undefined {
  const [left, top] = [Number.parseFloat(x), Number.parseFloat(y) + HEADER_MIDDLE]
  const across = ((start.clone().project(view.camera).x + 1) / 2) * view.width
  const isRight = across > left + width / 2
  const side = isRight ? left + width : left
  const at = (pixels: number) => view.unProjectionFromScreen({ x: `${pixels}px`, y: `${top}px` })
  const [bend, end] = [at(side + (isRight ? LEVEL : -LEVEL)), at(side)]
  return bend && end && [start, bend, end]
}

export function createLinkLine(view: BasicSceneView, start: Vector3, place: WindowPlace): MarkLine | undefined {
  const points = linkPoints(view, start, place)
  return points && createLine(points, markColor.link, 1)
}

/** Lets a line lead to its window from wherever the camera stands now. */
export function updateLinkLine(view: BasicSceneView, line: MarkLine, start: Vector3, place: WindowPlace): void {
  const points = linkPoints(view, start, place)
  if (points) setLinePoints(line, points)
}
