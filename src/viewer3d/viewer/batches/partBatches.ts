/*
 * Draws any number of parts with two batches, one for faces and one for edges. Adding a part
 * creates its instances and remembers their numbers; the methods for place, paint and visibility
 * then look these up and copy the values of the record into the batches. They do nothing to a part
 * that was not added. A change to a record is therefore seen only after the matching call, and new
 * geometry only after the part is added again.
 */
import { type BufferGeometry, Color, DoubleSide, LineBasicMaterial, MeshStandardMaterial, type Object3D } from 'three'
import { DEFAULT_LINE_COLOR } from '../../model/colors.ts'
import type { EdgeLine, FaceMesh, MeshData } from '../../model/meshData.ts'
import { BatchedLine, BatchedMesh } from './batchedMesh.ts'
import type { PartDisplay } from './partDisplay.ts'

/**
 * Both lists keep the order of the part's merged meshes and edges, so a position in one is valid
 * in the other.
 */
interface Instances {
  faces: number[]
  edges: number[]
}

/**
 * Shared by all calls and overwritten each time; the batch takes the numbers out of it at once.
 */
const color = new Color()

/** All faces in one batch, all edges in another. Shows the parts as their records say, and keeps nothing itself. */
export class PartBatches implements PartDisplay {
  readonly faces: BatchedMesh
  readonly edges: BatchedLine
  private readonly instances = new Map<MeshData, Instances>()

  constructor(parts: Iterable<MeshData>) {
    // Walked several times below, which an iterator that runs only once wouldn't allow.
    const all = [...parts]
    // The room is only a first guess: the batch grows if the geometry shown later needs more.
    this.faces = new BatchedMesh(
      roomFor(all.flatMap((part) => part.mergedMeshes)),
      new MeshStandardMaterial({
        side: DoubleSide,
        roughness: 0.35,
        metalness: 0.15,
        // Edges lie in the faces, and are seen.
        polygonOffset: true,
        polygonOffsetFactor: 1,
        polygonOffsetUnits: 1,
      }),
    )
    this.edges = new BatchedLine(roomFor(all.flatMap((part) => part.mergedEdges)), new LineBasicMaterial())
    for (const part of all) this.add(part)
  }

  get objects(): readonly Object3D[] {
    return [this.faces, this.edges]
  }

  add(part: MeshData): void {
    // Adding a part again replaces it. Otherwise its old instances would stay on the screen with
    // nobody knowing their numbers.
    this.remove(part)
    const add = (batch: BatchedMesh | BatchedLine, geometry: BufferGeometry) => {
      const id = batch.applyGeometry(geometry)
      batch.setPickNumberAt(id, part.pickNumber)
      return id
    }
    // The numbers must be in the map before the three calls below, which look them up there.
    this.instances.set(part, {
      faces: part.mergedMeshes.map((_, i) => add(this.faces, part.shownGeometry(i))),
      edges: part.mergedEdges.map(({ geometry }) => add(this.edges, geometry)),
    })
    this.place(part)
    this.paint(part)
    this.show(part)
  }

  remove(part: MeshData): void {
    const known = this.instances.get(part)
    if (!known) return
    // The batch drops a geometry by itself once no instance uses it.
    for (const id of known.faces) this.faces.removeInstance(id)
    for (const id of known.edges) this.edges.removeInstance(id)
    this.instances.delete(part)
  }

  place(part: MeshData): void {
    const known = this.instances.get(part)
    for (const id of known?.faces ?? []) this.faces.setMatrixAt(id, part.place)
    for (const id of known?.edges ?? []) this.edges.setMatrixAt(id, part.place)
    // Bounds are kept until they are null. Without this, a part moved out of the old ones could
    // vanish when those leave the view.
    for (const batch of [this.faces, this.edges]) batch.boundingSphere = batch.boundingBox = null
  }

  paint(part: MeshData): void {
    const known = this.instances.get(part)
    known?.faces.forEach((id, i) => {
      // The part's colour comes first, then that of the single mesh, then white. This leaves the
      // opacity alone, which is set next.
      this.faces.setColorAt(id, part.color ?? color.set(part.mergedMeshes[i].originColor ?? '#ffffff'))
      this.faces.setAlphaAt(id, part.alpha)
    })
    known?.edges.forEach((id) => {
      this.edges.setColorAt(id, color.set(DEFAULT_LINE_COLOR))
      this.edges.setAlphaAt(id, part.lineAlpha)
    })
  }

  show(part: MeshData): void {
    const known = this.instances.get(part)
    // What is fully transparent is not drawn at all, instead of being blended for nothing.
    for (const id of known?.faces ?? []) this.faces.setVisibilityAt(id, part.visible && part.alpha > 0)
    for (const id of known?.edges ?? []) this.edges.setVisibilityAt(id, part.visible && part.lineAlpha > 0)
  }

  dispose(): void {
    for (const batch of [this.faces, this.edges]) {
      batch.removeFromParent()
      batch.dispose()
    }
    this.instances.clear()
  }
}

function roomFor(objects: readonly (FaceMesh | EdgeLine)[]) {
  // Repeated geometry needs its vertices once but an instance for each use: 100 parts with one box
  // of 24 vertices and 36 indexes need room for 100, 24 and 36.
  const geometries = new Set(objects.map(({ geometry }) => geometry))
  let maxVertexCount = 0
  let maxIndexCount = 0
  for (const geometry of geometries) {
    maxVertexCount += geometry.getAttribute('position').count
    // Geometry without an index adds nothing here. The batch itself raises a sum of 0 to 1.
    maxIndexCount += geometry.index?.count ?? 0
  }
  return { maxGeometryCount: objects.length, maxVertexCount, maxIndexCount }
}
