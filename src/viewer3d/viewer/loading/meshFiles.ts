import {
  Box3,
  DoubleSide,
  Group,
  Line,
  type Material,
  Mesh,
  MeshLambertMaterial,
  type Object3D,
  Points,
  Vector3,
} from 'three'
import { UserError } from '#common/program/notify.ts'
import { stlBodies } from '#common/protocol/stl.ts'
import { materialsOf } from '../materials.ts'

/** Metres and y upwards, as the format says, become millimetres and z upwards. */
const GLB_SCALE = 1000

/** Without surroundings to mirror, a metal is black. */
const METALNESS = 0.15

/**
 * Where the content of a file has its origin, in the file's own millimetres. What draws it knows seven digits, so a model
 * stands near its first point, and whoever shows a place or takes a typed one adds this. Files that are read together
 * share it: the first one decides.
 */
export interface FilePlace {
  origin?: Vector3
  /** One that begins too far from the others takes an origin of its own. */
  mayDiffer?: boolean
}

/** Nearer than this, seven digits tell hundredths of a millimetre. */
const NEAR = 10_000

/** How far the content has to move; nothing where it can stay. */
function wayOf(place: FilePlace, first: Vector3): Vector3 | undefined {
  const isElsewhere = place.mayDiffer && place.origin && first.distanceTo(place.origin) > NEAR
  if (!place.origin || isElsewhere) place.origin = first.length() > NEAR ? first.clone().round() : new Vector3()
  return place.origin.lengthSq() ? place.origin.clone().negate() : undefined
}

function middleOf(group: Group): Vector3 {
  group.updateMatrixWorld(true)
  return new Box3().setFromObject(group).getCenter(new Vector3())
}

const OBJ_POINT = /^([ \t]*v[ \t]+)(\S+)[ \t]+(\S+)[ \t]+(\S+)/gm
const STL_POINT = /(\bvertex\s+)(\S+)\s+(\S+)\s+(\S+)/g

/** Texts have more digits than what is read of them, so they are moved before. */
function movedText(text: string, points: RegExp, place: FilePlace): string {
  const [first] = text.matchAll(points)
  const way = first && wayOf(place, new Vector3(...first.slice(2).map(Number)))
  if (!way) return text
  return text.replace(points, (_, start: string, x: string, y: string, z: string) =>
    [start, Number(x) + way.x, Number(y) + way.y, Number(z) + way.z].join(' '),
  )
}

/** Reads a file, or says that it can't be read. */
async function read(parse: () => Promise<Object3D> | Object3D): Promise<Group> {
  let content: Object3D
  try {
    content = await parse()
  } catch (error) {
    throw new UserError('viewer3d.damaged', {}, { cause: error })
  }
  let isThere = false
  content.traverse((object) => {
    if (!(object instanceof Mesh || object instanceof Line || object instanceof Points)) return
    const points = object.geometry.getAttribute('position')
    if (!points?.count) return
    object.geometry.computeBoundingBox()
    const { min, max } = object.geometry.boundingBox
    if (![min, max].every(({ x, y, z }) => Number.isFinite(x + y + z))) throw new UserError('viewer3d.damaged')
    // Outlines need them; what has flat faces keeps these.
    if (object instanceof Mesh && !object.geometry.hasAttribute('normal')) object.geometry.computeVertexNormals()
    isThere = true
  })
  if (!isThere) throw new UserError('viewer3d.empty')
  return new Group().add(content)
}

export async function parseGlb(bytes: ArrayBuffer, place: FilePlace = {}): Promise<Group> {
  const { glbLoader } = await import('./glbLoader.ts')
  const group = await read(async () => (await glbLoader().parseAsync(bytes, '')).scene)
  group.scale.setScalar(GLB_SCALE)
  group.rotation.x = Math.PI / 2
  group.traverse((object) => {
    for (const material of materialsOf(object) as (Material & { metalness?: number })[])
      if (material.metalness) material.metalness = Math.min(material.metalness, METALNESS)
  })
  const way = wayOf(place, middleOf(group))
  if (way) group.position.copy(way)
  return group
}

export async function parseObj(file: Blob, place: FilePlace = {}): Promise<Group> {
  const { OBJLoader } = await import('three/addons/loaders/OBJLoader.js')
  const text = movedText(await file.text(), OBJ_POINT, place)
  return withoutMetal(await read(() => new OBJLoader().parse(text)))
}

export async function parseStl(file: Blob, place: FilePlace = {}): Promise<Group> {
  const { STLLoader } = await import('three/addons/loaders/STLLoader.js')
  const bytes = await file.arrayBuffer()
  const bodies = stlBodies(bytes)
  const text = bodies ? '' : movedText(new TextDecoder().decode(bytes), STL_POINT, place)
  const group = await read(() => {
    // What is neither, such as a file that was cut off, is left to the loader.
    const parts = bodies?.map(({ start, end }) => bytes.slice(start, end)) ?? [
      text.search(STL_POINT) < 0 ? bytes : text,
    ]
    const material = () => new MeshLambertMaterial({ color: 0xbcbcbc })
    return new Group().add(...parts.map((part) => new Mesh(new STLLoader().parse(part), material())))
  })
  const way = bodies && wayOf(place, middleOf(group))
  if (way) group.traverse((object) => object instanceof Mesh && object.geometry.translate(way.x, way.y, way.z))
  return withoutMetal(group)
}

function withoutMetal(group: Group): Group {
  group.traverse((object) => {
    for (const material of materialsOf(object)) Object.assign(material, { metalness: 0, side: DoubleSide })
  })
  return group
}
