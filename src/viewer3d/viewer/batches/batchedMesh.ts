import {
  type BufferGeometry,
  type Color,
  DataTexture,
  FloatType,
  type Material,
  Matrix4,
  BatchedMesh as PackedMesh,
  RedFormat,
  Vector4,
} from 'three'

/** Room at the start; a batch grows when it is full. */
export interface BatchOptions {
  maxGeometryCount: number
  maxVertexCount: number
  maxIndexCount: number
  /** For parts that are mirrored: their triangles run the other way round. */
  isMirrored?: boolean
}

interface DrawItem {
  index: number
  z: number
}

interface KnownGeometry {
  source: BufferGeometry
  id: number
  uses: number
}

const SOLID = 0
const CLEAR = 1

/**
 * Many parts drawn in one call, each with its matrix, colour and opacity. Whatever repeats a geometry shares its
 * triangles, and parts may come and go. Operations on an instance that isn't there do nothing.
 */
export class BatchedMesh extends PackedMesh {
  /** For what is solid, and for what shines through. Whoever changes the look changes both. */
  readonly materials: readonly [solid: Material, clear: Material]
  private readonly bySource = new Map<BufferGeometry, KnownGeometry>()
  private readonly byId = new Map<number, KnownGeometry>()
  /** Instances with an opacity of their own. */
  private readonly translucent = new Set<number>()
  private numbers?: DataTexture
  private vertexRoom: number
  private indexRoom: number
  private isClearPass = false
  private readonly isMirrored: boolean

  constructor(
    { maxGeometryCount, maxVertexCount, maxIndexCount, isMirrored = false }: BatchOptions,
    material: Material,
  ) {
    super(Math.max(1, maxGeometryCount), Math.max(1, maxVertexCount), Math.max(1, maxIndexCount), material)
    this.isMirrored = isMirrored
    this.vertexRoom = Math.max(1, maxVertexCount)
    this.indexRoom = Math.max(1, maxIndexCount)
    const clear = material.clone()
    // What lies behind something translucent is seen, also when it is drawn later.
    Object.assign(clear, { transparent: true, depthWrite: false })
    this.materials = [material, clear]
    this.setCustomSort(this.sort as never)
  }

  isAlive(id: number): boolean {
    const { _instanceInfo } = this as unknown as { _instanceInfo: { active: boolean }[] }
    return Boolean(_instanceInfo[id]?.active)
  }

  /** Shows a geometry once more, and gives the number by which this instance is changed. */
  applyGeometry(geometry: BufferGeometry): number {
    let known = this.bySource.get(geometry)
    if (!known) {
      this.makeRoom(geometry.getAttribute('position').count, geometry.index?.count ?? 0)
      if (!geometry.boundingBox) geometry.computeBoundingBox()
      if (!geometry.boundingSphere) geometry.computeBoundingSphere()
      known = { source: geometry, id: this.addGeometry(geometry), uses: 0 }
      this.bySource.set(geometry, known)
      this.byId.set(known.id, known)
    }
    known.uses++
    if (this.instanceCount >= this.maxInstanceCount) this.setInstanceCount(Math.ceil(this.maxInstanceCount * 1.5) + 1)
    return this.addInstance(known.id)
  }

  /** Takes an instance out, and its geometry with the last one. */
  removeInstance(id: number): void {
    if (!this.isAlive(id)) return
    const known = this.byId.get(this.getGeometryIdAt(id)) as KnownGeometry
    this.deleteInstance(id)
    this.translucent.delete(id)
    this.chooseMaterial()
    if (--known.uses > 0) return
    this.deleteGeometry(known.id)
    this.bySource.delete(known.source)
    this.byId.delete(known.id)
  }

  private makeRoom(vertices: number, indexes: number): void {
    const fits = () => this.unusedVertexCount >= vertices && this.unusedIndexCount >= indexes
    if (fits()) return
    // What was taken out leaves gaps.
    this.optimize()
    if (fits()) return
    const more = (room: number, unused: number, wanted: number) =>
      unused >= wanted ? room : Math.ceil(Math.max(room * 1.5, room - unused + wanted))
    this.vertexRoom = more(this.vertexRoom, this.unusedVertexCount, vertices)
    this.indexRoom = more(this.indexRoom, this.unusedIndexCount, indexes)
    this.setGeometrySize(this.vertexRoom, this.indexRoom)
    this.chooseMaterial()
  }

  /** One call is enough while nothing shines through. */
  private chooseMaterial(): void {
    const hasClear = this.translucent.size > 0
    this.material = (hasClear ? this.materials : this.materials[SOLID]) as Material
    this.geometry.clearGroups()
    if (hasClear) for (const group of [SOLID, CLEAR]) this.geometry.addGroup(0, Infinity, group)
  }

  override setMatrixAt(...[id, matrix]: Parameters<PackedMesh['setMatrixAt']>): this {
    if (!this.isAlive(id)) return this
    return super.setMatrixAt(id, this.isMirrored ? placed.multiplyMatrices(mirror, matrix) : matrix)
  }

  /**
   * Lets the matrices of the instances be those of the world, though the batch stands in something that is placed there.
   * Which side of a triangle is its front is told by the object and not by the instance, so mirrored ones stand in a
   * mirror.
   */
  standInWorld(parent = new Matrix4()): void {
    this.matrixAutoUpdate = false
    this.matrix.copy(parent).invert()
    if (this.isMirrored) this.matrix.multiply(mirror)
  }

  /** Red, green and blue; the opacity stays. */
  override setColorAt(id: number, color: Color | Vector4): this {
    if (!this.isAlive(id)) return this
    if ('isVector4' in color) return super.setColorAt(id, color)
    return super.setColorAt(id, rgba.set(color.r, color.g, color.b, this.getAlphaAt(id)))
  }

  setAlphaAt(id: number, alpha: number): this {
    // A new instance may have the number, and the opacity, of one that was taken out.
    if (!this.isAlive(id) || (alpha === this.getAlphaAt(id) && this.translucent.has(id) === (alpha !== 1))) return this
    if (alpha === 1) this.translucent.delete(id)
    else this.translucent.add(id)
    this.chooseMaterial()
    return super.setColorAt(id, this.getColorAt(id, rgba).setW(alpha))
  }

  getAlphaAt(id: number): number {
    return this.isAlive(id) ? this.getColorAt(id, rgba).w : 1
  }

  setVisibilityAt(id: number, visible: boolean): this {
    return this.isAlive(id) ? this.setVisibleAt(id, visible) : this
  }

  /** The first of the numbers by which the faces of an instance are found in a picture. */
  setPickNumberAt(id: number, number: number): void {
    if (!this.isAlive(id)) return
    const { data } = this.pickNumbers.image as { data: Float32Array }
    data[id] = number
    this.pickNumbers.needsUpdate = true
  }

  /** One number for each instance, row by row. A shader adds the `faceNumber` of the vertex. */
  get pickNumbers(): DataTexture {
    const side = Math.ceil(Math.sqrt(this.maxInstanceCount))
    if (this.numbers?.image.width !== side) {
      const data = new Float32Array(side * side)
      if (this.numbers) data.set((this.numbers.image.data as Float32Array).subarray(0, data.length))
      this.numbers?.dispose()
      this.numbers = new DataTexture(data, side, side, RedFormat, FloatType)
      this.numbers.needsUpdate = true
    }
    return this.numbers
  }

  override onBeforeRender(...frame: Parameters<PackedMesh['onBeforeRender']>): void {
    const group = frame[5] as { materialIndex?: number } | null
    this.isClearPass = group?.materialIndex === CLEAR
    super.onBeforeRender(...frame)
  }

  /** Near parts first, since they hide others; translucent ones on their own and last, from back to front. */
  private sort(list: DrawItem[]): void {
    if (this.translucent.size) {
      let kept = 0
      for (const item of list) if (this.translucent.has(item.index) === this.isClearPass) list[kept++] = item
      list.length = kept
    }
    list.sort(this.isClearPass ? (a, b) => b.z - a.z : (a, b) => a.z - b.z)
  }

  override dispose(): void {
    for (const material of this.materials) material.dispose()
    this.numbers?.dispose()
    super.dispose()
  }
}

const rgba = new Vector4()
const placed = new Matrix4()
const mirror = new Matrix4().makeScale(-1, 1, 1)

/** The edges of many parts. The renderer asks an object what it is, and draws this one as lines. */
export class BatchedLine extends BatchedMesh {
  constructor(options: BatchOptions, material: Material) {
    super(options, material)
    Object.assign(this, { isMesh: false, isLine: true, isLineSegments: true })
    this.renderOrder = 1
  }

  override raycast(): void {
    // Rays meet the lines of the parts, which know whose they are.
  }
}
