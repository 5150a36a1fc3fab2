/*
 * Defines the cabinet as a custom block that is drawn from its sizes, with its number and type as
 * child annotations. Where a label belongs is worked out anew from the values, the placement and
 * the scale, so a label counts as moved simply when it is found elsewhere. Edits from the panel
 * rewrite the labels and put back those that were not moved. Changes of placement turn an even
 * scale into new sizes and keep the letters upright. Rows are found by going from one touching
 * cabinet to the next.
 */
import { shownName } from '#common/storedNames.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { type DbAnnotation, isDbAnnotation } from '#database/entities/annotation/annotation.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { clipPolygon } from '#geometry/polygon/polygonMath.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { entitiesIn, spaceHere } from '#plugins/shared/lines/beside.ts'
import { paperIn } from '#plugins/shared/placing/scaleIn.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { ElecLayers, ElecObjectNameEnum } from '../../names.ts'
import { cabinetFields, type CabinetValues } from './fields.ts'
import { type CabinetProps, frontOf, LABELS, labelPlace, type LabelSpace, narrowed, TYPE_TEXT } from './labels.ts'

/** Cabinets that are so near to each other stand in one row. */
const TOUCH = 1

const spaceOf = (drawing: DbDrawing, parentId: string | undefined): LabelSpace => ({
  twistAngle: drawing.getCurrentViewPort().attrs.twistAngle,
  scale: paperIn(parentId, drawing),
})

/** What the labels say, and how large they are. */
const writingOf = (props: CabinetProps, index: number) => {
  // Index 0 is the number, the other label is the type. A type without an entry in TYPE_TEXT is
  // written as it is.
  const format = index ? shownName(TYPE_TEXT[props.type] ?? props.type) : props.number
  const isVisible = index ? props.showType : props.showNumberText
  // The width factor depends on the text itself, so it has to be worked out again whenever the
  // text changes.
  return { format, isVisible, fontSize: props.fontSize, widthFactor: narrowed(format, props) }
}

/** The labels of a new cabinet. */
export const labelRecords = (
  drawing: DbDrawing,
  props: CabinetProps,
  place: { position: Point; rotate: number },
  more: ObjectAttrs,
): ObjectAttrs[] =>
  LABELS.map((name, i) => ({
    ...{ typeName: ObjectNameEnum.Annotation, name, alignment: 'middle', ...more },
    ...writingOf(props, i),
    ...labelPlace(props, place, i, spaceOf(drawing, spaceHere(drawing))),
  }))

const numberField: ParamField<CabinetValues> = {
  ...{ field: 'number', message: 'word.number', kind: 'text', default: '' },
}

/** A cabinet in plan, with its number and its type beside it. */
export class DbCabinet extends withFields(DbCustomBlockEntity<CabinetProps>) {
  static override readonly typeName: string = ElecObjectNameEnum.ELECTRICAL_CABINET
  /**
   * The panel's textHeight is a size on paper and is left out; what is stored is fontSize in
   * drawing units. Its 250 is the panel's default of 2.5 at a scale of 100.
   */
  static override readonly defaultProps: object = {
    ...Object.fromEntries(
      cabinetFields.flatMap(({ field, default: value }) => (field === 'textHeight' ? [] : [[field, value]])),
    ),
    ...{ number: '', fontSize: 250 },
  }
  /**
   * The number is added here because the shared list of fields does not ask for it.
   */
  readonly fields = [numberField, ...cabinetFields]

  override getDefaultLayer(): LayerAttrs {
    return { ...ElecLayers.CABINET } as LayerAttrs
  }
  private get place(): { position: Point; rotate: number } {
    return this.attrs
  }
  private get space(): LabelSpace {
    return spaceOf(this._drawing, this.parentId)
  }

  // ----- what it shows -----

  /** A rectangle with a line along its front. */
  override buildTemplateEntitiesAttributes({ length, thickness, lineWidth }: CabinetProps): TemplateRecord[] {
    // The origin is the centre of the cabinet. At 800 by 600 the outline runs from (-400, -300) to
    // (400, 300), and the front lies on the side of positive y.
    const [x, y] = [length / 2, thickness / 2]
    const front = y - frontOf(thickness)
    const path = (closed: boolean, ...points: [number, number][]): TemplateRecord => ({
      ...{ typeName: ObjectNameEnum.PolylinePlus, closed },
      dataArray: GeoPolyline.fromPoints(
        points.map(([px, py]) => ({ x: px, y: py })),
        closed,
      ).dataArray.map((item) => ({ ...item, startWidth: lineWidth, endWidth: lineWidth })),
    })
    return [path(true, [-x, -y], [x, -y], [x, y], [-x, y]), path(false, [-x, front], [x, front])]
  }

  /** Wires end at the middles of its sides. */
  getTightPoints(): Point[] {
    const { length, thickness } = this.customedProps
    const [x, y] = [length / 2, thickness / 2]
    const sides: [number, number][] = [
      [0, -y],
      [x, 0],
      [0, y],
      [-x, 0],
    ]
    // Worked out in the cabinet's own frame and then brought into the drawing, so the points
    // follow its rotation.
    return sides.map(([px, py]) => transform({ x: px, y: py }, this.getTransformMatrix()))
  }

  // ----- labels -----

  get labels(): DbAnnotation[] {
    return this.childEntities().filter(isDbAnnotation)
  }
  private indexOf({ attrs: { name } }: DbAnnotation): number {
    return LABELS.indexOf(name as (typeof LABELS)[number])
  }
  /** Those that nobody has moved. */
  private get standing(): DbAnnotation[] {
    const { customedProps, place, space } = this
    // Compares with the place that the present values give, with a tolerance of 1 drawing unit at
    // a scale of 100. It must therefore be read before the values change.
    const isInPlace = (label: DbAnnotation) =>
      samePoint(
        label.attrs.position,
        labelPlace(customedProps, place, this.indexOf(label), space).position,
        space.scale / 100,
      )
    return this.labels.filter(isInPlace)
  }
  /** Writes what the parameters say, and leaves the labels where they are. */
  updateAnnos(): void {
    // Text, visibility, letter size and width factor are written over the label's own attributes,
    // which keeps the position.
    for (const label of this.labels)
      label.replaceAttrs({ ...label.attrs, ...writingOf(this.customedProps, this.indexOf(label)) })
    this.clearCaches()
  }
  /**
   * Without a list, labels that somebody has moved go back to their places too.
   */
  updateAnnosPos(labels: readonly DbAnnotation[] = this.labels): void {
    const { customedProps, place, space } = this
    for (const label of labels) {
      const own = labelPlace(customedProps, place, this.indexOf(label), space)
      label.replaceAttrs({ ...label.attrs, ...own })
    }
    this.clearCaches()
  }
  /** Letters stay upright wherever they were moved to. */
  private turnLabels(skipChangedKeys?: boolean): void {
    const { customedProps, place, space } = this
    for (const label of this.labels) {
      const { direction, verticalMode } = labelPlace(customedProps, place, this.indexOf(label), space)
      // Writes just the labels whose direction really differs, so the others are not recorded as
      // changed.
      if (direction !== label.attrs.direction || verticalMode !== label.attrs.verticalMode)
        label.replaceAttrs({ ...label.attrs, direction, verticalMode }, skipChangedKeys)
    }
  }
  override panelValues(): Record<string, unknown> {
    const { fontSize, ...values } = super.panelValues()
    // The reverse of what an edit does: 250 at a scale of 100 is shown as 2.5. Three decimals hide
    // the remainders of the division.
    return { ...values, textHeight: Math.round((Number(fontSize) / this.space.scale) * 1000) / 1000 }
  }
  override editEntityByUIParams({ textHeight, ...changes }: Record<string, unknown>): void {
    // Taken before the edit. A new length or letter size shifts the proper places, and afterwards
    // labels that nobody touched would look as if they had been moved.
    const { standing } = this
    // A height of 3 at a scale of 100 is stored as 300. An empty height or 0 leaves the letters as
    // they are.
    super.editEntityByUIParams({
      ...changes,
      ...(textHeight ? { fontSize: Number(textHeight) * this.space.scale } : {}),
    })
    this.updateAnnos()
    // Labels that were moved have the new text by now but stay where they are.
    this.updateAnnosPos(standing)
  }

  // ----- moving -----

  /** It looks the same from left and right, so a mirror only turns it. Its sizes say how large it is. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    const { sx = this.attrs.sx, sy = this.attrs.sy, rotate = this.attrs.rotate } = place
    // The signs do not matter here, so a mirrored cabinet is even too. The tolerance grows with
    // the scale.
    const isEven = Math.abs(Math.abs(sx) - Math.abs(sy)) < 1e-9 * Math.abs(sx)
    // With sx 2, sy -2 and rotate 30 the scales become 1 and the rotation 210. A flip from top to
    // bottom is a half turn plus a flip from left to right, and the latter does not show.
    const own = { sx: 1, sy: 1, rotate: (sy < 0 ? rotate + 180 : rotate) % 360 }
    // Uneven scales are stored as they come, and the sizes then stay as they were.
    super.writePlacement({ ...place, ...(isEven && own) }, tf, skipChangedKeys)
    const factor = Math.abs(sx)
    if (isEven && Math.abs(factor - 1) > 1e-9)
      this.updateCustomedProps((props: CabinetProps) => {
        // The letters grow with the body: at a factor of 2, a length of 800 becomes 1600 and a
        // fontSize of 250 becomes 500.
        for (const key of ['length', 'thickness', 'height', 'fontSize', 'lineWidth'] as const) props[key] *= factor
      }, skipChangedKeys)
    // Comes last because it reads the rotation and the sizes that were just written.
    this.turnLabels(skipChangedKeys)
  }

  // ----- grips: its place, then two for each label -----

  private get shownLabels(): DbAnnotation[] {
    return this.labels.filter(({ display }) => display)
  }
  override getGripPoints(): GripPoint[] {
    // The order matters: moveGripPointsAt works out the label from the index, so each shown label
    // must give exactly two grips.
    const ofLabels = this.shownLabels.flatMap((label) => [
      label.attrs.position,
      label.getTextAreaAroundPoints().leftBottom,
    ])
    return [this.attrs.position, ...ofLabels].map(({ x, y }) => ({ x, y }))
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const grip = this.getGripPoints()[index]
    if (!grip) return
    const offset = sub(newPos, grip)
    if (!index) {
      this.translate(offset)
      return
    }
    // Grips 1 and 2 belong to the first shown label, 3 and 4 to the second: (4 - 1) >> 1 is 1.
    // Either of the two moves the whole label.
    this.shownLabels[(index - 1) >> 1].translate(offset)
    this.clearCaches()
  }

  // ----- rows -----

  /** Counter-clockwise, in its own frame. */
  private corners(margin = 0): Point[] {
    const { length, thickness } = this.customedProps
    const [x, y] = [length / 2 + margin, thickness / 2 + margin]
    return [
      { x: -x, y: -y },
      { x, y: -y },
      { x, y },
      { x: -x, y },
    ]
  }
  private touches(other: DbCabinet): boolean {
    // In the frame of this cabinet its own outline is an upright rectangle, however the two are
    // turned in the drawing.
    const its = other.corners().map((corner) => this.toOwnFrame(other.toDrawing(corner)))
    // Two cabinets of length 800 whose centres are 800.5 apart leave a gap of 0.5. With the margin
    // this one reaches to 401 and the other begins at 400.5, so they touch.
    return clipPolygon(its, this.corners(TOUCH)).length > 0
  }
  /** Adds all that stand in one row with it to the list. */
  getIntersectCabinets(found: DbCabinet[] = []): DbCabinet[] {
    // The boxes give a rough choice first. Those of turned cabinets can overlap without the
    // cabinets touching, so touches has the last word.
    for (const other of entitiesIn(this._drawing, this.parentId, expandBbox(this.bbox(), TOUCH)))
      if (isDbCabinet(other) && !found.includes(other) && this.touches(other)) {
        // Added before going on from it. Both cabinets find each other, and without the entry in
        // the shared list the calls would never end.
        found.push(other)
        other.getIntersectCabinets(found)
      }
    return found
  }
}

export const isDbCabinet = (object: unknown): object is DbCabinet => object instanceof DbCabinet

/** The nearest first. */
export const orderCabines = (cabinets: DbCabinet[], from: Point): DbCabinet[] =>
  cabinets.sort((a, b) => distance(a.attrs.position, from) - distance(b.attrs.position, from))
