import type { Point, PolylineItem } from '#geometry/types.ts'
import { addBands, bandAxis } from '../bands.ts'
import { patternPeriod } from '../dashes.ts'
import type { Shape } from '../mesh.ts'
import { checkHasLineType } from '../splitPoints.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { addLines } from './normalLineGeometry.ts'
import { clipped, movePoints } from './placing.ts'
import { StrokeGeometry } from './strokeGeometry.ts'
import type { LineLook, PieceTarget, Placement } from './target.ts'

/** The band of a polyline with widths. Far out it is thinner than a pixel; its axis shows then. */
export class PolylineGeometry extends StrokeGeometry {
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

  /** Whether its dashes can be cut one by one. */
  checkHasLineType(): boolean {
    return checkHasLineType(this.lineType, this.items, this.lineTypeScale)
  }

  build(target: PieceTarget, at: Placement): void {
    const band = this.band(target, at)
    movePoints(band, at.matrix)
    target.add(clipped(band, at, target), this)
    const isDashed = patternPeriod(this.lineType, this.lineTypeScale) > 0
    this.axis ??= bandAxis(this.items, this.scale, isDashed)
    addLines(target, at, { ...this.look, lineWeight: 1 }, this.axis)
  }

  protected band(target: PieceTarget, _: Placement): Shape {
    const shape = target.shape.begin('area')
    addBands(shape, this)
    return shape
  }
}
