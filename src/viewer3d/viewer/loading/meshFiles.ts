import { DoubleSide, Group, type Material, Mesh, MeshLambertMaterial, type Object3D } from 'three'
import { UserError } from '#common/program/notify.ts'
import { stlBodies } from '#common/protocol/stl.ts'
import { materialsOf } from '../materials.ts'

/** Metres and y upwards, as the format says, become millimetres and z upwards. */
const GLB_SCALE = 1000

/** Without surroundings to mirror, a metal is black. */
const METALNESS = 0.15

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
    if (!(object instanceof Mesh)) return
    const points = object.geometry.getAttribute('position')
    if (!points?.count) return
    object.geometry.computeBoundingBox()
    const { min, max } = object.geometry.boundingBox
    if (![min, max].every(({ x, y, z }) => Number.isFinite(x + y + z))) throw new UserError('viewer3d.damaged')
    // Outlines need them; what has flat faces keeps these.
    if (!object.geometry.hasAttribute('normal')) object.geometry.computeVertexNormals()
    isThere = true
  })
  if (!isThere) throw new UserError('viewer3d.empty')
  return new Group().add(content)
}

export async function parseGlb(bytes: ArrayBuffer): Promise<Group> {
  const { glbLoader } = await import('./glbLoader.ts')
  const group = await read(async () => (await glbLoader().parseAsync(bytes, '')).scene)
  group.scale.setScalar(GLB_SCALE)
  group.rotation.x = Math.PI / 2
  group.traverse((object) => {
    for (const material of materialsOf(object) as (Material & { metalness?: number })[])
      if (material.metalness) material.metalness = Math.min(material.metalness, METALNESS)
  })
  return group
}

export async function parseObj(file: Blob): Promise<Group> {
  const { OBJLoader } = await import('three/addons/loaders/OBJLoader.js')
  const group = await read(async () => new OBJLoader().parse(await file.text()))
  return withoutMetal(group)
}

export async function parseStl(file: Blob): Promise<Group> {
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
  return withoutMetal(group)
}

function withoutMetal(group: Group): Group {
  group.traverse((object) => {
    for (const material of materialsOf(object)) Object.assign(material, { metalness: 0, side: DoubleSide })
  })
  return group
}
