import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { addBands, bandAxis } from '../lines/bands.ts'
import { patternPeriod } from '../lines/dashes.ts'
import type { Shape } from '../meshes/mesh.ts'
import { checkHasLineType } from '../lines/splitPoints.ts'
import { BaseDashGeometry } from './baseDashGeometry.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { clipped, transformBuffer } from './placing.ts'
import type { LineLook, PieceTarget, Placement } from './target.ts'

/** The band of a polyline with widths. Far out it is thinner than a pixel; its axis shows then. */
export class PolylineGeometry extends BaseDashGeometry {
  private axis?: Point[][]

  constructor(
    look: LineLook,
    public items: readonly PolylineItem[],
    readonly closed: boolean,
    /** Its arcs look round up to this many pixels a drawing unit. */
    readonly scale: number,
  ) {
    super(look)
  }

  override get pieces(): number {
    return 2
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.mesh
  }

  setDataArray(items: readonly PolylineItem[]): void {
    this.items = items
    this.axis = undefined
  }

  removeAttr(): void {
    this.setDataArray([])
  }

  /** The thin line along it does. */
  override checkRenderLineTypeText(_: LineTypeRecord | undefined): boolean {
    return false
  }

  /** Whether its dashes can be cut one by one. */
  checkHasLineType(): boolean {
    return checkHasLineType(this.lineType, this.items, this.lineTypeScale)
  }

  build(target: PieceTarget, at: Placement): void {
    const band = this.band(target, at)
    transformBuffer(band, at.matrix)
    target.add(clipped(band, at, target), this)
    const isDashed = patternPeriod(this.lineType, this.lineTypeScale) > 0
    this.axis ??= bandAxis(this.items, this.scale, isDashed)
    this.initLineGeometry(target, at, this.axis)
  }

  protected band(target: PieceTarget, _: Placement): Shape {
    const shape = target.shape.begin('area')
    addBands(shape, this)
    return shape
  }
}
