/*
 * Cuts down draw calls by merging meshes that share geometry, material and handedness, working
 * directly on the given scene. Instanced meshes are first spread into ordinary ones, then world
 * matrices are brought up to date, and each eligible mesh is filed under a key made from content
 * hashes. Groups of two or more turn into a batch, while a lone mesh stays where it is. Merged
 * meshes leave the tree but live on in `members`, in the order in which they entered their batch.
 */
import {
  type BufferAttribute,
  type BufferGeometry,
  Color,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  type Object3D,
} from 'three'
import type { FaceMesh } from '../../model/meshData.ts'
import { BatchedMesh } from '../batches/batchedMesh.ts'

export interface OptimizerStats {
  /**
   * Counted after instances have been spread, so an instanced mesh with 50 places counts as 50.
   */
  originalMeshes: number
  batches: number
  singleMeshes: number
}

type Bytes = ArrayBuffer | ArrayBufferView

/** Meshes of equal geometry and material become one object of the scene. */
export class SceneOptimizer {
  /** What each batch shows, by the number of its instance. */
  readonly members = new Map<BatchedMesh, FaceMesh[]>()

  constructor(
    private readonly scene: Object3D,
    private readonly options: { debug?: boolean } = {},
  ) {}

  toBatchedMesh(): Object3D {
    spreadInstances(this.scene)
    // The meshes just spread have only local matrices so far; both the mirror check and the
    // batches read world ones.
    this.scene.updateMatrixWorld(true)
    const groups = new Map<string, FaceMesh[]>()
    let singleMeshes = 0
    this.scene.traverse((object) => {
      // Skinned and morphed meshes have a form of their own, and several materials don't fit into one batch.
      if (!(object instanceof Mesh)) return
      if (object.type !== 'Mesh' || Array.isArray(object.material) || object.morphTargetInfluences?.length) {
        singleMeshes++
        return
      }
      // A negative determinant turns the winding of triangles round, so mirrored meshes can't
      // share a batch with the others.
      const isMirrored = object.matrixWorld.determinant() < 0
      const key = `${this.getGeometryHash(object.geometry)}_${object.material.uuid}_${isMirrored}`
      const group = groups.get(key)
      if (group) group.push(object)
      else groups.set(key, [object])
    })
    let originalMeshes = singleMeshes
    // Batching removes meshes from their parents, so it waits until the traversal is over.
    for (const meshes of groups.values()) {
      originalMeshes += meshes.length
      if (meshes.length === 1) singleMeshes++
      else this.batch(meshes)
    }
    removeEmptyNodes(this.scene)
    if (this.options.debug) this.logDebugInfo({ originalMeshes, batches: this.members.size, singleMeshes })
    return this.scene
  }

  private batch(meshes: FaceMesh[]): void {
    const [{ geometry, material, matrixWorld }] = meshes
    const isMirrored = matrixWorld.determinant() < 0
    const maxVertexCount = geometry.getAttribute('position').count
    const maxIndexCount = geometry.index?.count ?? 0
    // The batch owns a clone, because `disposeMeshes` disposes the original material below.
    const batch = new BatchedMesh(
      { maxGeometryCount: meshes.length, maxVertexCount, maxIndexCount, isMirrored },
      (material as Material).clone(),
    )
    for (const mesh of meshes) {
      batch.setMatrixAt(batch.applyGeometry(geometry), mesh.matrixWorld)
      // Equal triangles need to be kept only once.
      mesh.geometry = geometry
    }
    this.disposeMeshes(meshes)
    this.scene.add(batch)
    batch.standInWorld(this.scene.matrixWorld)
    this.members.set(batch, meshes)
  }

  /** Takes meshes out of the scene and off the graphics card. */
  disposeMeshes(meshes: readonly FaceMesh[]): void {
    for (const mesh of meshes) {
      mesh.removeFromParent()
      mesh.geometry.dispose()
      for (const material of [mesh.material].flat()) material.dispose()
    }
  }

  getGeometryHash(geometry: BufferGeometry): string {
    const hashOf = ({ array }: Pick<BufferAttribute, 'array'>) => this.bufferToHash(array as unknown as Bytes)
    // Sorted, so that the order in which attributes were added doesn't matter.
    const names = Object.keys(geometry.attributes).sort()
    const signature = names.map((name) => {
      const attribute = geometry.attributes[name]
      // Points alone don't tell a sharp edge from a round one, or where a picture lies.
      return `${name}:${attribute.itemSize}:${name === 'position' ? '' : hashOf(attribute as BufferAttribute)}`
    })
    const index = geometry.index ? hashOf(geometry.index) : 'noIndex'
    return `${index}_${hashOf(geometry.attributes.position as BufferAttribute)}_${signature.join()}`
  }

  bufferToHash(bytes: Bytes): number {
    const all = ArrayBuffer.isView(bytes)
      ? new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength)
      : new Uint8Array(bytes)
    let hash = 0
    // Stays within 32 bits, and order counts: bytes 1, 2 give 33, but 2, 1 give 63.
    for (const byte of all) hash = (Math.imul(hash, 31) + byte) | 0
    return hash
  }

  logDebugInfo({ originalMeshes, batches, singleMeshes }: OptimizerStats): void {
    const draws = batches + singleMeshes
    // One skinned mesh, a group of five and a lone mesh make 7 originals and 3 draws: 57.1% fewer.
    const saved = originalMeshes ? (1 - draws / originalMeshes) * 100 : 0
    console.group('Scene Optimization Results')
    console.log(`Original meshes: ${originalMeshes}`)
    console.log(`Batched into: ${batches} BatchedMesh`)
    console.log(`Single meshes: ${singleMeshes} Mesh`)
    console.log(`Total draw calls: ${draws}`)
    console.log(`Reduction Ratio: ${saved.toFixed(1)}% fewer draw calls`)
    console.groupEnd()
  }
}

/** A mesh that a file shows at many places becomes as many meshes: each is a part. */
function spreadInstances(scene: Object3D): void {
  // Collected first, since replacing nodes during the traversal would change the lists it walks.
  const repeated: InstancedMesh[] = []
  scene.traverse((object) => {
    if (object instanceof InstancedMesh) repeated.push(object)
  })
  for (const source of repeated) {
    const group = new Group()
    group.name = source.name
    source.updateMatrix()
    // The group takes over the place of the source, to which the matrices of the instances are
    // relative.
    source.matrix.decompose(group.position, group.quaternion, group.scale)
    const materials = new Map<string, Material | Material[]>()
    for (let i = 0; i < source.count; i++) {
      const mesh = new Mesh(source.geometry, colored(source, i, materials))
      mesh.name = source.name
      // Otherwise three would rebuild the matrix from the untouched position, rotation and scale,
      // and the place would be lost.
      mesh.matrixAutoUpdate = false
      source.getMatrixAt(i, mesh.matrix)
      group.add(mesh)
    }
    if (source.children.length) group.add(...source.children)
    source.parent?.add(group)
    source.removeFromParent()
  }
}

/** The material of an instance, which may have a colour of its own. */
function colored(source: InstancedMesh, i: number, known: Map<string, Material | Material[]>): Material | Material[] {
  if (!source.instanceColor || Array.isArray(source.material)) return source.material
  const tint = new Color()
  source.getColorAt(i, tint)
  // Instances of equal tint share one clone, and with it the uuid that lets them be batched
  // together.
  const key = tint.getHexString()
  const material = known.get(key) ?? source.material.clone()
  // Only a fresh clone is tinted. A second pass would darken it again: 0.8 times 0.5 is 0.4, then
  // 0.2.
  if (!known.has(key)) (material as Material & { color?: Color }).color?.multiply(tint)
  known.set(key, material)
  return material
}

function removeEmptyNodes(node: Object3D): void {
  // Walks a copy, as children remove themselves. Going depth first lets a chain of empty groups
  // vanish in one call, though the starting node itself stays.
  for (const child of [...node.children]) {
    removeEmptyNodes(child)
    if (!child.children.length && (child.type === 'Object3D' || child.type === 'Group')) child.removeFromParent()
  }
}
