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

/** So many times its own size away from the origin a model loses its form: what draws it knows seven digits. */
const FAR = 1000

/** The point that comes to the origin. The first file that is read decides, and one that is read after it goes along. */
export interface FilePlace {
  origin?: Vector3
}

/** How far the content of a file has to move; nothing where it can stay. */
function wayOf(group: Group, place: FilePlace): Vector3 | undefined {
  if (!place.origin) {
    group.updateMatrixWorld(true)
    const box = new Box3().setFromObject(group)
    const center = box.getCenter(new Vector3()).round()
    const isFar = center.length() > FAR * box.getSize(new Vector3()).length()
    place.origin = isFar ? center : new Vector3()
  }
  return place.origin.lengthSq() ? place.origin.clone().negate() : undefined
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
  const way = wayOf(group, place)
  if (way) group.position.copy(way)
  return group
}

const VERTEX = /^([ \t]*v[ \t]+)(\S+)[ \t]+(\S+)[ \t]+(\S+)/gm

export async function parseObj(file: Blob, place: FilePlace = {}): Promise<Group> {
  const { OBJLoader } = await import('three/addons/loaders/OBJLoader.js')
  const text = await file.text()
  const group = await read(() => new OBJLoader().parse(text))
  const way = wayOf(group, place)
  if (!way) return withoutMetal(group)
  // The file has more digits than what was read.
  const moved = text.replace(VERTEX, (_, start: string, x: string, y: string, z: string) =>
    [start, Number(x) + way.x, Number(y) + way.y, Number(z) + way.z].join(' '),
  )
  return withoutMetal(await read(() => new OBJLoader().parse(moved)))
}

export async function parseStl(file: Blob, place: FilePlace = {}): Promise<Group> {
  const { STLLoader } = await import('three/addons/loaders/STLLoader.js')
  const group = await read(async () => {
    const bytes = await file.arrayBuffer()
    const bodies = stlBodies(bytes) ?? [{ start: 0, end: bytes.byteLength }]
    const meshes = bodies.map(({ start, end }) => {
      const geometry = new STLLoader().parse(bytes.slice(start, end))
      return new Mesh(geometry, new MeshLambertMaterial({ color: 0xbcbcbc }))
    })
    return new Group().add(...meshes)
  })
  const way = wayOf(group, place)
  if (way) group.traverse((object) => object instanceof Mesh && object.geometry.translate(way.x, way.y, way.z))
  return withoutMetal(group)
}

function withoutMetal(group: Group): Group {
  group.traverse((object) => {
    for (const material of materialsOf(object)) Object.assign(material, { metalness: 0, side: DoubleSide })
  })
  return group
}
