import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { bboxOfPoints, type Clip, transformClip } from '../clip.ts'
import { getBufferColorArr } from '../color.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { type ColorBytes, countMergeGeoColorRange, type MergedColors, mergerIndex } from './merging.ts'
import { placed } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'
import { type VertexList, vertexListOf } from './vertexList.ts'

const NO_PARTS: readonly GpuGeometry[] = []

/**
 * Something drawn, or a group of such things. Block content is shared by all insertions: a further use is a copy with a
 * transform of its own, the content itself is never changed.
 */
export class GpuGeometry implements RenderGeometry {
  private static last = 0
  readonly id = ++GpuGeometry.last
  /** An entity of a block definition: its parts stay together in the draw order. */
  isEntity = false
  /** The group that it was merged into. */
  declare parentId?: number
  declare fade?: number
  /** Above everything else in its container. */
  displayInTopLevel = false

  constructor(
    private readonly parts = NO_PARTS,
    /** From its own coordinates to those of its parent. */
    public transform?: MatrixRecord,
    /** Cuts it to a region, in the coordinates of its parent. */
    public mask?: Clip,
  ) {}

  get geometries(): readonly GpuGeometry[] {
    return this.parts
  }

  /** A group is of the kind of its first part. */
  get geometryType(): GEOMETRY_TYPE {
    return this.geometries[0]?.geometryType ?? GEOMETRY_TYPE.line
  }

  /** It has a place or a border of its own, so that it can't be joined with its neighbours. */
  get needNewContainer(): boolean {
    return Boolean(this.transform || this.mask)
  }

  setParentId(id: number): void {
    this.parentId = id
  }

  setMask(mask: Clip | undefined): void {
    this.mask = mask
  }

  clone(): this {
    return this.cloneSelfImp(Object.create(Object.getPrototypeOf(this)))
  }

  /** Makes another one the same, but for its number. */
  cloneSelfImp<T extends GpuGeometry>(target: T): T {
    return Object.assign(target, this, { id: target.id ?? ++GpuGeometry.last, parentId: undefined })
  }

  transformBy(position: MatrixRecord): this {
    this.transform = this.transform ? Matrix.create(position).append(this.transform) : position
    if (this.mask) this.mask = transformClip(this.mask, position)
    return this
  }

  /** A further use of the same thing elsewhere. */
  useGeometry(position: MatrixRecord): this {
    return this.clone().transformBy(position)
  }

  /** Itself, or a group of it and what belongs to it. */
  returnInitGeometryRes(others: readonly GpuGeometry[]): GpuGeometry {
    return others.length ? GpuGeometry.merge([this, ...others]) : this
  }

  /** Hands over the pieces of everything in it. */
  buildAll(target: PieceTarget, at: Placement): void {
    const inner = placed(this, at)
    for (const part of this.geometries) part.buildAll(target, inner)
  }

  // ----- in numbers: made anew with every call -----

  /** x and y of every vertex. */
  getPositionBuffer(): number[] {
    return vertexListOf(this).positions
  }

  getVertexPositionLength(): number {
    return this.getPositionBuffer().length
  }

  getFirstPoint(): Point {
    const [x = 0, y = 0] = this.getPositionBuffer()
    return { x, y }
  }

  get bbox(): Bbox {
    const xy = this.getPositionBuffer()
    return bboxOfPoints(Array.from({ length: xy.length / 2 }, (_, i) => ({ x: xy[2 * i], y: xy[2 * i + 1] })))
  }

  getIndexBuffer(): number[] {
    return vertexListOf(this).indices
  }

  indexBufferLength(): number {
    return this.getIndexBuffer().length
  }

  /** Nothing for a group, whose parts have theirs. */
  getSingleColorArr(): ColorBytes {
    return []
  }

  /** For that many vertices. */
  getColorArr(vertexCount: number): number[] {
    const bytes = this.getSingleColorArr()
    return Array.from({ length: bytes.length * vertexCount }, (_, i) => bytes[i % bytes.length])
  }

  getColorBufferSize(): number {
    return 2 * this.getVertexPositionLength()
  }

  /** A group shows its parts from common meshes and answers for all their vertices. */
  static merge(geometries: readonly GpuGeometry[]): GpuGeometry {
    const merged = new GpuGeometry(geometries)
    for (const geometry of geometries) geometry.setParentId(merged.id)
    return merged
  }
  /** All of their vertices, each in its own colour. */
  static mergeGeometriesColorAndPosition(
    geometries: readonly GpuGeometry[],
  ): MergedColors & Pick<VertexList, 'positions'> {
    const { positions, parts } = vertexListOf(GpuGeometry.merge(geometries))
    return { positions, ...countMergeGeoColorRange(parts, positions.length) }
  }
  static readonly countMergeGeoColorRange = countMergeGeoColorRange
  static readonly mergerIndex = mergerIndex
}

/** Within one entity areas lie below lines, and lines below texts. */
export const Rank = { area: 0, line: 1, text: 2 } as const
export type Rank = (typeof Rank)[keyof typeof Rank]

/** What a shader has to know of a geometry beside its vertices. */
export interface Uniforms {
  color: ColorBytes
  /** Items of a dash pattern: 1 for a line without gaps. */
  lineTypeArrSize?: number
  /** Their lengths: dashes above 0, gaps below it, 0 for dots. */
  shapeArr?: readonly number[]
}

/** One thing in one look. */
export abstract class LeafGeometry extends GpuGeometry implements Look {
  abstract readonly rank: Rank
  abstract override get geometryType(): GEOMETRY_TYPE
  color: string
  originColor: string
  opacity?: number
  fixColor?: boolean

  constructor({ color, originColor = color, opacity, fixColor }: Look) {
    super()
    this.color = color
    this.originColor = originColor
    this.opacity = opacity
    this.fixColor = fixColor
  }

  /** How many pieces `build` hands over. */
  get pieces(): number {
    return 1
  }

  /** As plain data. */
  get look(): Look {
    const { color, originColor, opacity, fixColor } = this
    return { color, originColor: originColor === color ? undefined : originColor, opacity, fixColor }
  }

  /** Without `originColor` the colour is a stored one, which is fitted to the background. */
  setColor(color: string, originColor = color): void {
    this.color = color
    this.originColor = originColor
  }

  setOpacity(opacity: number | undefined): void {
    this.opacity = opacity
  }

  currentColor(): string {
    return this.color
  }

  getUniforms(color = this.color, opacity = this.opacity): Uniforms {
    return { color: getBufferColorArr(color, opacity) }
  }

  override getSingleColorArr(): ColorBytes {
    return getBufferColorArr(this.color, this.opacity)
  }

  override buildAll(target: PieceTarget, at: Placement): void {
    this.build(target, placed(this, at))
  }

  abstract build(target: PieceTarget, at: Placement): void
}
