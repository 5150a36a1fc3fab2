import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  EdgesGeometry,
  Group,
  LineBasicMaterial,
  LineDashedMaterial,
  LineSegments,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Vector3,
} from 'three'
import { formatMessage } from '#common/program/messages.ts'
import { CUtil } from '../../viewer/axisMarks.ts'
import type { ProjectedView } from '../../viewer/host.ts'

const PLATE = 0xb4c1e0
const BORDER = 0x4e5969
const VISIBLE = 0x1d2733
const HIDDEN = 0x6b7683

/** Shares of the side of a plate. */
const LETTERS = 0.045
const DASH = 0.012

/** A drawing on a square plate with a border and a name. Its middle lies at the origin, and it faces along z. */
export function drawnView(name: string, side: number, { visible, hidden }: ProjectedView): Group {
  const group = new Group()
  const plate = new PlaneGeometry(side, side)
  const border = new EdgesGeometry(plate)
  const material = new MeshBasicMaterial({
    ...{ color: PLATE, transparent: true, opacity: 0.33, side: DoubleSide, depthWrite: false },
    // The drawing lies in the plate.
    ...{ polygonOffset: true, polygonOffsetFactor: 1, polygonOffsetUnits: 1 },
  })
  const dashes = new LineDashedMaterial({ color: HIDDEN, dashSize: DASH * side, gapSize: 0.6 * DASH * side })
  const lines = new Group()
  lines.add(linesOf(visible, new LineBasicMaterial({ color: VISIBLE })), linesOf(hidden, dashes))
  const middle = middleOf([...visible, ...hidden])
  lines.position.set(-middle.x, -middle.y, 0)
  const label = labelOf(name, LETTERS * side)
  label.position.y = (0.5 - LETTERS) * side
  group.add(new Mesh(plate, material), new LineSegments(border, new LineBasicMaterial({ color: BORDER })), lines, label)
  return group
}

function middleOf(lines: readonly (readonly number[])[]): { x: number; y: number } {
  const [min, max] = [
    [Infinity, Infinity],
    [-Infinity, -Infinity],
  ]
  for (const line of lines)
    for (const [i, value] of line.entries()) {
      min[i % 2] = Math.min(min[i % 2], value)
      max[i % 2] = Math.max(max[i % 2], value)
    }
  return lines.length ? { x: (min[0] + max[0]) / 2, y: (min[1] + max[1]) / 2 } : { x: 0, y: 0 }
}

/** All lines in one object. Dashes run on from one piece of a line to the next. */
function linesOf(lines: readonly (readonly number[])[], material: LineBasicMaterial): LineSegments {
  const [points, distances, index]: number[][] = [[], [], []]
  for (const line of lines) {
    const start = points.length / 3
    let way = 0
    for (let i = 0; i < line.length; i += 2) {
      if (i) way += Math.hypot(line[i] - line[i - 2], line[i + 1] - line[i - 1])
      points.push(line[i], line[i + 1], 0)
      distances.push(way)
      if (i) index.push(start + i / 2 - 1, start + i / 2)
    }
  }
  const geometry = new BufferGeometry()
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(points), 3))
  geometry.setAttribute('lineDistance', new BufferAttribute(new Float32Array(distances), 1))
  geometry.setIndex(index)
  return new LineSegments(geometry, material)
}

/** A text as high as `height`. It is painted when it is first seen. */
function labelOf(message: string, height: number): Mesh {
  const material = new MeshBasicMaterial({ transparent: true, opacity: 0, depthWrite: false, side: DoubleSide })
  const label = new Mesh(new PlaneGeometry(1, 1), material)
  label.renderOrder = 1
  label.onBeforeRender = () => {
    label.onBeforeRender = () => {}
    const text = formatMessage(message)
    const { width, texture } = CUtil.createCanvasText(text, BORDER)
    label.scale.setScalar((height * width) / CUtil.letterHeight)
    label.updateMatrixWorld()
    Object.assign(material, { map: texture, opacity: 1, needsUpdate: true })
  }
  return label
}

/** Turns a drawing so that it is read from where it was seen. */
export const facing = (sight: Vector3, right: Vector3): Matrix4 =>
  new Matrix4().makeBasis(right, new Vector3().crossVectors(right, sight), sight.clone().negate())
