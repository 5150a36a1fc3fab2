import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { mirroring } from '#database/entities/base/motions.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import type { AxisDimensionProps } from './axisProps.ts'
import * as rows from './bubbles.ts'
import { axisContent } from './content.ts'
import { fitted, measuring } from './numbers.ts'

type Props = AxisDimensionProps
type Attrs = { customedProps: Props }
type Indexes = { _lIndexs: number[]; _rIndexs: number[] }

/** How rows of axis numbers are built and changed, for commands. The given parameters are changed in place. */
export class GeoAxisDimension {
  constructor(
    readonly attrs: Attrs,
    readonly drawing: DbDrawing,
  ) {}

  private get props(): Props {
    return this.attrs.customedProps
  }
  private refit(props: Props): void {
    const measure = measuring(this.drawing)
    Object.assign(
      props,
      rows.withAll(props, (bubble) => fitted(bubble, measure)),
    )
  }

  get entItems(): TemplateRecord[] {
    return axisContent(this.props, measuring(this.drawing))
  }

  getGripPoints(index?: number): { gripPts: Point[]; indexs: number[] } {
    const grips = rows.gripsOf(this.props)
    const grip = index === undefined ? undefined : grips[index]
    return { gripPts: grips.map(({ point }) => point), indexs: grip ? [grip.side, grip.index, grip.kind] : [] }
  }
  moveGeoGripPointAt(props: Props, index: number, newPos: Point): void {
    Object.assign(props, rows.moveGrip(props, index, newPos))
  }
  moveIndexAxis(newPos: Point, index: number, props: Props, direction: rows.Side): void {
    Object.assign(props, rows.moveAxis(props, direction, index, newPos))
  }

  /** On paper. */
  getLeaderLineLength(index: rows.Side): number | undefined {
    const [first] = rows.bubblesOf(this.props, index)
    return first && rows.leaderLength(first, rows.drawnRadius(this.props)) / this.props.drawingRatio
  }
  changeLeaderLineLengthUpdateAttrs(props: Props, value: number, index: rows.Side): void {
    Object.assign(props, rows.withLeaderLength(props, value, index))
  }
  changeRadiusUpdateAttrs(props: Props, value: number): void {
    Object.assign(props, rows.withRadius(props, value))
    this.refit(props)
  }
  updateAttrsAfterChangeDrawingRatio(ratio: number, props: Props): void {
    Object.assign(props, rows.withRatio(props, ratio))
  }

  static scaleDimensionText({ customedProps }: Attrs, scale: number): void {
    Object.assign(customedProps, rows.scaledSizes(customedProps, scale))
  }
  static transformBy({ customedProps }: Attrs, tf: MatrixRecord): void {
    Object.assign(
      customedProps,
      rows.withAll(customedProps, (bubble) => rows.transformedBy(bubble, tf)),
    )
  }
  static mirror(attrs: Attrs, p1: Point, p2: Point): void {
    GeoAxisDimension.transformBy(attrs, mirroring(p1, p2))
  }

  static isFromLeftToRight(props: Props): boolean {
    return rows.isFromLeftToRight(props)
  }
  /** Bubbles that would overlap the next one. */
  static getNeedOffsetIndexs(props: Props): Indexes {
    const [_lIndexs, _rIndexs] = rows.crowded(props)
    return { _lIndexs, _rIndexs }
  }
  /** The same in runs of neighbours. */
  static addOffsetIndexs(props: Props): { lIndexs: number[][]; rIndexs: number[][] } {
    const [lIndexs, rIndexs] = rows.crowdedRuns(props)
    return { lIndexs, rIndexs }
  }
}
