import {
  BufferGeometry,
  CanvasTexture,
  CircleGeometry,
  Float32BufferAttribute,
  LineBasicMaterial,
  LineSegments,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Shape,
  ShapeGeometry,
  SRGBColorSpace,
  Vector3,
} from 'three'
import { formatMessage } from '#common/program/messages.ts'
import { cubeColor } from '../../model/colors.ts'
import { CORNERS, FACES, type Sight, sightOf, type TurnName } from './views.ts'

/** Half an edge of the cube. */
export const CUBELen = 60

const CORNER_STEPS = 6
const TEXT_SIZE = 30
/** How sharp letters are: pixels of their picture for each unit. */
const TEXT_PIXELS = 3

/** A square with round corners, as a fan round its middle. */
export function createFace(size: number): BufferGeometry {
  const radius = 0.45 * size
  const offset = 0.55 * size
  const outline = [0, 1, 2, 3].flatMap((quarter) =>
    Array.from({ length: CORNER_STEPS + 1 }, (_, i) => {
      const angle = (Math.PI / 2) * (quarter + i / CORNER_STEPS)
      const [x, y] = [
        [1, 1],
        [-1, 1],
        [-1, -1],
        [1, -1],
      ][quarter]
      return [x * offset + radius * Math.cos(angle), y * offset + radius * Math.sin(angle), 0]
    }),
  )
  const triangles = outline.flatMap((point, i) => [0, 0, 0, ...point, ...outline[(i + 1) % outline.length]])
  return new BufferGeometry().setAttribute('position', new Float32BufferAttribute(triangles, 3))
}

/** Stands where it is seen from, upright. `inwards` turns its back to the viewer. */
function place<T extends Mesh>(mesh: T, { direction, up }: Sight, distance: number, inwards = false): T {
  const front = direction.clone().multiplyScalar(inwards ? -1 : 1)
  mesh.applyMatrix4(new Matrix4().makeBasis(up.clone().cross(front), up, front))
  mesh.position.copy(direction).multiplyScalar(distance)
  return mesh
}

const named = (geometry: BufferGeometry, material: Material, name: string) =>
  Object.assign(new Mesh(geometry, material), { name })

/** The faces with the backs of those opposite, which one sees between them, and a disc at each corner. */
export function createCube(white: Material, gray: Material): Mesh[] {
  const face = createFace(0.75 * CUBELen)
  const back = createFace(CUBELen - 4)
  const disc = new CircleGeometry(0.22 * CUBELen, 20)
  return [
    ...FACES.map((name) => place(named(face, white, name), sightOf(name), CUBELen)),
    ...FACES.map((name) => place(named(back, gray, `B${name}`), sightOf(name), CUBELen, true)),
    ...CORNERS.map((name) => place(named(disc, white, name), sightOf(name), 0.8 * CUBELen * Math.sqrt(3))),
  ]
}

/** The names of the faces. */
export function initTexts(): Mesh[] {
  return FACES.map((name) => {
    const text = formatMessage(`viewer3d.cube.${name}`)
    const width = 1.45 * CUBELen
    const canvas = document.createElement('canvas')
    canvas.width = TEXT_PIXELS * width
    canvas.height = TEXT_PIXELS * 1.5 * TEXT_SIZE
    const context = canvas.getContext('2d') as CanvasRenderingContext2D
    Object.assign(context, { textAlign: 'center', textBaseline: 'middle', fillStyle: cubeColor.text })
    context.font = `${TEXT_PIXELS * TEXT_SIZE}px sans-serif`
    // Long words become narrower.
    context.fillText(text, canvas.width / 2, canvas.height / 2, canvas.width)
    const map = new CanvasTexture(canvas)
    map.colorSpace = SRGBColorSpace
    map.anisotropy = 8
    const material = new MeshBasicMaterial({ map, transparent: true })
    return place(new Mesh(new PlaneGeometry(width, 1.5 * TEXT_SIZE), material), sightOf(name), CUBELen + 1)
  })
}

/** Three lines from a corner, in the colours that drawings use for x, y and z. */
export function createAxes(): LineSegments {
  const start = [-CUBELen, -CUBELen, -CUBELen]
  const ends = [0, 1, 2].map((axis) => start.map((value, i) => (i === axis ? value + 2.2 * CUBELen : value)))
  const colors = [
    [0.85, 0.2, 0.15],
    [0.15, 0.6, 0.2],
    [0.15, 0.35, 0.9],
  ]
  const geometry = new BufferGeometry()
  geometry.setAttribute(
    'position',
    new Float32BufferAttribute(
      ends.flatMap((end) => [...start, ...end]),
      3,
    ),
  )
  geometry.setAttribute(
    'color',
    new Float32BufferAttribute(
      colors.flatMap((color) => [...color, ...color]),
      3,
    ),
  )
  return new LineSegments(geometry, new LineBasicMaterial({ vertexColors: true }))
}

const ARROW = 0.22 * CUBELen
const ARROW_DISTANCE = 2.1 * CUBELen

/** Lies in the plane of the picture, beside the cube. */
export function createArrow(name: TurnName, material: Material): Mesh {
  const towards = { Tup: 0, Tright: -1, Tdown: 2, Tleft: 1 } as Partial<Record<TurnName, number>>
  const quarters = towards[name]
  const shape = new Shape()
  if (quarters !== undefined) {
    shape.moveTo(-ARROW, 0).lineTo(ARROW, 0).lineTo(0, ARROW).closePath()
    const geometry = new ShapeGeometry(shape).translate(0, ARROW_DISTANCE - ARROW, 0)
    return named(geometry.rotateZ((quarters * Math.PI) / 2), material, name)
  }
  // A piece of a ring that ends in a point, drawn on the right and turned round for the left.
  const [from, to] = [0.36 * Math.PI, 0.24 * Math.PI]
  const [inner, outer] = [ARROW_DISTANCE - 0.55 * ARROW, ARROW_DISTANCE]
  const at = (radius: number, angle: number) => new Vector3(radius * Math.cos(angle), radius * Math.sin(angle), 0)
  shape.absarc(0, 0, outer, from, to, true)
  const middle = (inner + outer) / 2
  for (const point of [at(outer + ARROW / 2, to), at(middle, to - 0.06 * Math.PI), at(inner - ARROW / 2, to)])
    shape.lineTo(point.x, point.y)
  shape.absarc(0, 0, inner, to, from, false)
  const geometry = new ShapeGeometry(shape)
  return named(name === 'Tclockwise' ? geometry : geometry.rotateY(Math.PI), material, name)
}
