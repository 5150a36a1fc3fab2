/*
 * Draws a branch joint from five segments that are computed from an apex and two lengths and kept
 * in the entity's properties. Editing a length stores it first and then lays the segments out
 * again from the stored apex. Drawing turns the stored segments into strokes and, if wanted, fills
 * the triangle of the body. Both steps find their points by position in the list, so the order set
 * by getBaseAllLinePts must stay.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { filled } from '#plugins/shared/pipes/corners.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { HvacType, PipelineLayerCategories, PiplelineSmallCategories } from '../../names.ts'
import { getPipelineLayerSetting, isShowHvacPipeWidth } from '../../settings/pipelineSetting.ts'
import { height } from './properties.ts'

export type Segment = readonly [from: Point, to: Point]

export interface DividePipeSize {
  /** Of its body. */
  dividePipeLength: number
  /** Of its two stubs. */
  branchPipeLength: number
}
export interface DividePipeProps extends DividePipeSize {
  /** Five segments: two sides and the base of the body, the stub on the axis, the one beside it. */
  points: Segment[]
  hasHatch: boolean
  modelNumber: string
  /** Metres. */
  elevation: number
  /**
   * On paper; times drawingRatio it gives the width in the drawing, 0.35 at 100 being 35.
   */
  lineWeight: number
  drawingRatio: number
}

const { REFRIGERATION_PIPE } = PiplelineSmallCategories

/** How far the base of the body is from its apex, in lengths of the body. */
export const BASE = 0.85

/** A joint whose main pipe meets the apex from the right. */
export function getBaseAllLinePts({ x, y }: Point, size: DividePipeSize): Segment[] {
  const { dividePipeLength: body, branchPipeLength: stub } = size
  // The body extends to the left of the apex: with a body of 400 and the apex at (0, 0), the base
  // is at x = -340 and its corners at y = 200 and -200.
  const base = x - BASE * body
  const [above, below] = [
    { x: base, y: y + body / 2 },
    { x: base, y: y - body / 2 },
  ]
  // Stubs start on the base and go further left, away from the main pipe.
  const stubAt = (height: number): Segment => [
    { x: base, y: height },
    { x: base - stub, y: height },
  ]
  const apex = { x, y }
  // The first segment must start at the apex and the first two must end at the corners; editing
  // and filling rely on it. The second stub is a quarter of the body below the axis, at y = -100
  // for 400.
  return [[apex, above], [apex, below], [above, below], stubAt(y), stubAt(y - body / 4)]
}

/**
 * Shared by both lengths. The minimum of 1 keeps the body from collapsing or turning over.
 */
const length = { kind: 'number', min: 1, max: 100_000, unit: 'mm' } as const

export const dividePipeFields: readonly ParamField<DividePipeProps>[] = [
  { field: 'dividePipeLength', message: 'hvac.dividePipe.length', default: 400, ...length },
  { field: 'branchPipeLength', message: 'hvac.dividePipe.branch', default: 200, ...length },
  { field: 'modelNumber', message: 'hvac.dividePipe.model', kind: 'text', default: 'mhasd' },
  { field: 'elevation', message: 'wsd.waterPipe.height', kind: 'number', default: 1, ...height },
  { field: 'hasHatch', message: 'hvac.dividePipe.filled', kind: 'switch', default: false },
]

/** The piece in which a refrigerant pipe parts into two. */
export class DbDividePipe extends withFields(DbCustomBlockEntity<DividePipeProps>) {
  static override readonly typeName: string = HvacType.DIVIDE_PIPE
  /**
   * No segments by default: until points are given, nothing is drawn and there is no apex to lay
   * out from.
   */
  static override readonly defaultProps: object = {
    ...{ points: [], dividePipeLength: 400, branchPipeLength: 200, hasHatch: false },
    ...{ modelNumber: 'mhasd', elevation: 1, lineWeight: 0.35, drawingRatio: 100 },
  }
  readonly fields = dividePipeFields
  /** Scaled it has another size; its segments tell by themselves. */
  protected override get sizeFields(): readonly string[] {
    return []
  }

  override getDefaultLayer(): LayerAttrs {
    const { layerName: name = 'PIPE-冷媒管-配件', ...look } =
      getPipelineLayerSetting(REFRIGERATION_PIPE, PipelineLayerCategories.FITTINGS, this._drawing) ?? {}
    // The setting's layerName becomes name, and the line weight stands last so that it replaces
    // one from the setting. Without a setting only the default name and this weight remain.
    return { ...look, name, lineWeight: -3 } as LayerAttrs
  }
  override editEntityByUIParams(changes: Record<string, unknown>): void {
    super.editEntityByUIParams(changes)
    // Read after the base class has stored the changes, so the layout below uses the new lengths.
    const { points, ...props } = this.customedProps
    const apex = points[0]?.[0]
    // A change of model, height or filling leaves the segments alone, as does a joint that has no
    // apex yet.
    if (!apex || !('dividePipeLength' in changes || 'branchPipeLength' in changes)) return
    // The apex is kept, so the joint stays attached to its main pipe while base and stubs move.
    // The void keeps the callback from returning the assigned array.
    this.updateCustomedProps((draft) => void (draft.points = getBaseAllLinePts(apex, props)))
  }
  /** Its segments as they lie in the drawing. */
  get realPts(): Segment[] {
    // The stored segments are relative to the joint; its position and rotation are applied here.
    const { points } = this.customedProps as DividePipeProps
    return points.map(([from, to]) => [this.toDrawing(from), this.toDrawing(to)])
  }
  override getRelativeGripPoints(): Point[] {
    // The single grip is the origin of the joint's own coordinates.
    return [{ x: 0, y: 0 }]
  }

  override buildTemplateEntitiesAttributes(props: DividePipeProps): TemplateRecord[] {
    const { points, hasHatch, lineWeight, drawingRatio } = props
    const width = isShowHvacPipeWidth(this._drawing) ? lineWeight * drawingRatio : 0
    const strokes = points.map(([from, to]) => stroke(new GeoLine(from, to), width))
    // The empty defaults let a joint without segments through; the check below then skips the
    // filling.
    const [[apex, above] = [], [, below] = []] = points
    return hasHatch && apex && above && below ? [...strokes, filled([[apex, above, below]])] : strokes
  }
}

export const isDbDividePipe = (object: unknown): object is DbDividePipe => object instanceof DbDividePipe
