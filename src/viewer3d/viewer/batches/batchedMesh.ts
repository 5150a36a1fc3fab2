import { type BufferGeometry, type Camera, type Color, type Material, BatchedMesh as PackedMesh, Vector4 } from 'three'

export interface BatchOptions {
  maxGeometryCount: number
  maxVertexCount: number
  maxIndexCount: number
}

interface DrawItem {
  index: number
  z: number
}

/**
 * Many parts drawn in one call, each with its matrix, colour and opacity. Whatever repeats a geometry shares its
 * triangles; the batch grows when it is full, so that tiles may come and go.
 */
export class BatchedMesh extends PackedMesh {
  private readonly geometries = new Map<BufferGeometry, { id: number; uses: number }>()
  private readonly translucent = new Set<number>()
  private vertexRoom: number
  private indexRoom: number

  constructor({ maxGeometryCount, maxVertexCount, maxIndexCount }: BatchOptions, material: Material) {
    super(Math.max(1, maxGeometryCount), Math.max(1, maxVertexCount), Math.max(1, maxIndexCount), material)
    this.vertexRoom = Math.max(1, maxVertexCount)
    this.indexRoom = Math.max(1, maxIndexCount)
    // Frames are rare, but each may show everything: what lies outside the picture is left out.
    this.perObjectFrustumCulled = true
    this.setCustomSort(sortOpaqueFirst as never)
  }

  /** Shows a geometry once more, and gives the number by which this instance is changed. */
  applyGeometry(geometry: BufferGeometry): number {
    let known = this.geometries.get(geometry)
    if (!known) {
      this.makeRoom(geometry.getAttribute('position').count, geometry.index?.count ?? 0)
      if (!geometry.boundingBox) geometry.computeBoundingBox()
      if (!geometry.boundingSphere) geometry.computeBoundingSphere()
      known = { id: this.addGeometry(geometry), uses: 0 }
      this.geometries.set(geometry, known)
    }
    known.uses++
    if (this.instanceCount >= this.maxInstanceCount) this.setInstanceCount(Math.ceil(this.maxInstanceCount * 1.5) + 1)
    return this.addInstance(known.id)
  }

  /** Takes an instance out, and its geometry with the last one. */
  removeInstance(id: number): void {
    const geometryId = this.getGeometryIdAt(id)
    this.deleteInstance(id)
    this.translucent.delete(id)
    for (const [geometry, known] of this.geometries)
      if (known.id === geometryId && --known.uses === 0) {
        this.deleteGeometry(geometryId)
        this.geometries.delete(geometry)
      }
  }

  private makeRoom(vertices: number, indexes: number): void {
    if (this.unusedVertexCount >= vertices && this.unusedIndexCount >= indexes) return
    // What was deleted leaves gaps.
    this.optimize()
    if (this.unusedVertexCount >= vertices && this.unusedIndexCount >= indexes) return
    const more = (room: number, unused: number, wanted: number) =>
      unused >= wanted ? room : Math.ceil(Math.max(room * 1.5, room - unused + wanted))
    this.vertexRoom = more(this.vertexRoom, this.unusedVertexCount, vertices)
    this.indexRoom = more(this.indexRoom, this.unusedIndexCount, indexes)
    this.setGeometrySize(this.vertexRoom, this.indexRoom)
  }

  setAlphaAt(id: number, alpha: number): this {
    if (alpha === 1) this.translucent.delete(id)
    else this.translucent.add(id)
    this.setColorAt(id, this.getColorAt(id, rgba).setW(alpha))
    this.material.transparent = this.translucent.size > 0
    return this
  }

  getAlphaAt(id: number): number {
    return this.getColorAt(id, rgba).w
  }

  /** Red, green and blue; the opacity stays. */
  override setColorAt(id: number, color: Color | Vector4): this {
    if ('isVector4' in color) return super.setColorAt(id, color)
    const { w } = this.getColorAt(id, rgba)
    return super.setColorAt(id, rgba.set(color.r, color.g, color.b, w))
  }

  setVisibilityAt(id: number, visible: boolean): this {
    return this.setVisibleAt(id, visible)
  }
}

const rgba = new Vector4()

/** What shines through is drawn last, from back to front, over what it must not hide. */
function sortOpaqueFirst(this: BatchedMesh, list: DrawItem[], _camera: Camera): void {
  if (!this.material.transparent) {
    list.sort((a, b) => a.z - b.z)
    return
  }
  const clear = new Map(list.map((item) => [item, this.getAlphaAt(item.index) < 1]))
  list.sort((a, b) => Number(clear.get(a)) - Number(clear.get(b)) || (clear.get(a) ? b.z - a.z : a.z - b.z))
}

/** The edges of many parts. The renderer asks an object what it is, and draws this one as lines. */
export class BatchedLine extends BatchedMesh {
  readonly isLine = true
  readonly isLineSegments = true

  constructor(options: BatchOptions, material: Material) {
    super(options, material)
    Object.assign(this, { isMesh: false })
    this.renderOrder = 1
  }

  override raycast(): void {
    // Rays meet the lines of the parts, which know whose they are.
  }
}
