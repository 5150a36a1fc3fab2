/*
 * Draws a note with rows of text at the end of a leader and keeps it readable through changes. The
 * stored props hold the leader's start, turn and end, optional dots and the rows; the rows module
 * computes placements and new props, and this class measures, draws and stores. Motions are first
 * applied by the base class, then the baseline is levelled again and the rows are put back in
 * reading order. Grips are addressed by index, so their order in getRelativeGripPoints has to
 * match the cases in moveGripPointsAt. Palette values for text are applied to the rows together.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { arrowRecords } from '#database/entities/dimension/arrowModels.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { normalizeDegrees, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, distance, pointTowards } from '#geometry/base/vec.ts'
import {
  leaderAngle,
  levelEnd,
  type Side,
  sideAfterMirror,
  sideAfterTurn,
  sideAfterTurningBy,
  tailSide,
} from '#plugins/shared/leaders/levelTail.ts'
import { DbSymbolWithTexts } from '../../../shared/annotation/symbolWithTexts.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import type { DbArchText } from '../../../shared/texts/archText.ts'
import { writtenText } from '../../../shared/texts/layout.ts'
import * as rows from './rows.ts'

const ORIGIN: Point = { x: 0, y: 0 }
const BLANK = ' '

/** Palette keys that belong to all rows. */
const rowKeys: Readonly<Record<string, keyof rows.MethodRow>> = {
  textHeight: 'fontSize',
  textStyleId: 'textStyleId',
  textColor: 'color',
  pageWidth: 'width',
}
/**
 * These are plain factors, written by setProperty without conversion to a length and allowed to be
 * 0.
 */
const ratios = ['sectionDistanceRatio', 'rowDistanceRatio', 'startDistanceRatio', 'dotSize']

/** What a construction is made of, row by row, at the end of a leader. */
export class DbMethodDimension extends DbSymbolWithTexts<rows.MethodProps> {
  static override readonly typeName: string = ArchType.METHOD_DIMENSION
  static override readonly points = ['points[]', 'dotPts[]']
  /**
   * Three points are given even though they coincide, because the methods below take start, turn
   * and end from the list without asking whether they exist.
   */
  static override readonly defaultProps = {
    ...{ points: [ORIGIN, ORIGIN, ORIGIN], texts: [], dotSize: 0.8 },
    ...{ textLocate: rows.TextLocateEnum.textOnEnd, drawingRatio: 100 },
    sectionDistanceRatio: rows.sectionDistanceRatio,
    rowDistanceRatio: rows.rowDistanceRatio,
    startDistanceRatio: rows.startDistanceRatio,
  }
  static override readonly looks = ['textLocate', 'drawingRatio', ...ratios]
  /**
   * The base class's references are repeated because an override replaces the list. The added path
   * covers the text style of each row.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolWithTexts.refs,
    { path: 'customedProps.texts[].textStyleId', type: RefIdType.TextStyle },
  ]

  /** Drawings from elsewhere hold notes without all their places. */
  override beforeSetAttrs(record: CustomAttrs<rows.MethodProps>): CustomAttrs<rows.MethodProps> {
    // Runs after the base class has prepared the record and before it is stored, so a note with
    // no, one or two points still has a start, a turn and an end afterwards.
    const filled = super.beforeSetAttrs(record)
    filled.customedProps.points = rows.wholeLeader(filled.customedProps.points)
    return filled
  }

  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.ARROW_DIMENSION, this._drawing)
  }

  // ----- content -----

  private readonly measure: rows.Measure = ({ typeName, ...record }) =>
    this._drawing.createTempEntity<DbArchText>(typeName, record).getTextModel()

  override buildTemplateEntitiesAttributes(props: rows.MethodProps): TemplateRecord[] {
    // Older or simple notes may have no dotPts, which counts as none.
    const { points, dotPts = [], dotSize, drawingRatio } = props
    const [start, turn, end] = points
    const line = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point) => ({
      ...{ typeName: ObjectNameEnum.Line, x1, y1, x2, y2 },
    })
    // The start gets a dot like the others. The size grows with the output scale: 0.8 at a ratio
    // of 100 is drawn as 80.
    const dots = [start, ...dotPts].flatMap((tip) =>
      arrowRecords('dot', { tip, angle: 0, size: dotSize * drawingRatio }),
    )
    // The leader comes first and begins at the outermost dot, which may lie beyond the start;
    // otherwise that dot would hang free. The rows are placed with measured text, so their
    // positions follow the fonts.
    return [
      line(rows.outerEnd(props), turn),
      line(turn, end),
      ...dots.map(({ typeName, attrs }) => ({ ...attrs, typeName })),
      ...rows.placedRows(props, this.measure).map(({ record }) => record),
    ]
  }

  // ----- moving: the baseline stays level and the rows read as before -----

  private write(customedProps: rows.MethodProps, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, customedProps }, skipChangedKeys)
  }

  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Taken before the base class writes, because the side of the baseline and the order of the
    // rows have to be compared with the former state.
    const { customedProps: before } = this
    super.writePlacement(place, tf, skipChangedKeys)
    const matrix = tf()
    // A shift or a plain enlargement leaves the baseline level and the rows in order, so the base
    // class's result stands.
    if (matrix.b === 0 && matrix.a > 0 && !mirrors(matrix)) return
    // Read again, as these are the points after the motion.
    const { points } = this.customedProps
    const [start, turn, end] = points
    // A note may be laid out for a turned drawing. Angles are taken relative to that rotation, so
    // level means level on the sheet.
    const layout = before.drawingRotate ?? 0
    const leader = normalizeDegrees(leaderAngle(turn, start) - layout)
    const side = sideAfter(matrix, tailSide(before.points[1], before.points[2], layout), leader)
    // The turn and the length of the baseline are kept and just its direction is set anew. After a
    // quarter round the base class has the end at (-2000, 1000), and from the turn at (-2000, 0)
    // it becomes (-3000, 0).
    const level = [start, turn, levelEnd(turn, distance(turn, end), side, layout)]
    // The former props are passed along so that rows whose side of the baseline has changed can
    // still be read in the same order from above.
    this.write(rows.resorted(before, { ...this.customedProps, points: level }), skipChangedKeys)
  }

  /** The dots, what is explained, the turn, the end of the baseline, then both sides of the rows. */
  override getRelativeGripPoints(): GripPoint[] {
    const { customedProps: props } = this
    const { points, dotPts = [] } = props
    const placed = rows.placedRows(props, this.measure)
    // Placed rows run away from the baseline. When they stand above it, the last is the top one;
    // when they hang below, it is the first.
    const top = placed.at(rows.standsAbove(props) ? -1 : 0)
    const own = [...dotPts, ...points].map(copyPoint)
    // Without rows there is nothing to grip beyond the dots and the three points.
    if (!top) return own
    // Rows that aren't broken are as wide as the widest.
    const width = Math.max(...placed.map(({ left, right }) => right - left))
    // A row that ends here is fixed on its right, so the widest width is counted from there to the
    // left; otherwise it is counted from the left.
    const sides = top.endsHere ? [top.right - width, top.right] : [top.left, top.left + width]
    // The grip with index dots + 3 should be the side that moves the rows, and the one after it
    // the side that sets their width. For rows behind a baseline running left, the two sides are
    // therefore swapped.
    const isRead = rows.runsRight(props) || props.textLocate === rows.TextLocateEnum.textOnline
    return [...own, ...(isRead ? sides : sides.toReversed()).map((x) => rows.slanted(props, { x, y: top.top }))]
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // As the drag goes on, props and grips are read from the origin entity, so each step is
    // computed from the same state.
    const origin = originEntity as DbMethodDimension
    const { customedProps: props } = origin
    const to = copyPoint(origin.toOwnFrame(newPos))
    // The index follows the grip order. With two dots, 0 and 1 are dots, 2 the start, 3 the turn,
    // 4 the end, 5 the rows and 6 their width.
    const dots = props.dotPts?.length ?? 0
    if (index < dots) this.write(rows.withDot(props, index, to))
    else if (index === dots) this.write(rows.withStart(props, to))
    else if (index === dots + 1) this.write(rows.withTurn(props, to))
    else if (index === dots + 2) this.write(rows.withEnd(props, to))
    else if (index === dots + 3) this.write(rows.withRowsAt(props, to))
    else {
      // The width runs from the opposite side of the rows to the pointer, measured along the level
      // direction. It is stored before output scale: 3000 units at a ratio of 100 give 30.
      const near = origin.getRelativeGripPoints()[dots + 3]
      const width = near ? Math.abs(rows.levelled(props, to).x - rows.levelled(props, near).x) / props.drawingRatio : 0
      // A width of 0 is ignored, which also covers a note without rows, where there is no near
      // grip. The new width applies to each row.
      if (width > 0) this.write({ ...props, texts: props.texts.map((row) => ({ ...row, width })) })
    }
  }

  // ----- writing in place -----

  getTextContents(): string {
    return rows.getTextContents(this.customedProps)
  }
  override getAttrsAfterChangingText({ delta }: ObjectAttrs, index: number): this['attrs'] {
    const { texts } = this.customedProps
    // An index without a row leaves the attributes as they are.
    if (!texts[index]) return this.attrs
    // An emptied row stays, so that it can be written again.
    const content = (delta ? writtenText(delta).trim() : '') || BLANK
    // A new list is made and the stored one is left alone. The row keeps its size, style and color
    // and gets new content.
    const changed = texts.with(index, { ...texts[index], delta: deltaOf(content) })
    return { ...this.attrs, customedProps: { ...this.customedProps, texts: changed } }
  }
  override getIncrementTextEntity(index: number, content: string): this {
    // The change is made on a clone, so this note keeps its own text.
    const copy = this.clone()
    copy.replaceAttrs(copy.getAttrsAfterChangingText({ delta: deltaOf(content) }, index))
    return copy
  }

  // ----- palette -----

  override getProperty(): PropertyGroup[] {
    const locations = [
      { value: rows.TextLocateEnum.textOnEnd, labelIntlId: 'arch.methodDimension.onEnd' },
      { value: rows.TextLocateEnum.textOnline, labelIntlId: 'arch.methodDimension.online' },
    ]
    const styles = styleOptions(this._drawing.textStyles)
    // The names are matched in getPropertyByKey and setProperty. Four of them belong to the rows
    // and lineLength to the leader, so these five aren't found under their names in customedProps.
    const items: PropertyGroup['items'] = [
      sizeItem('drawingRatio', 'arch.noun.outputScale'),
      sizeItem('textHeight', 'wsd.common.textHeight'),
      { name: 'textStyleId', intlId: 'word.textStyle', kind: 'select', options: styles },
      { name: 'textColor', intlId: 'arch.methodDimension.textColor', kind: 'color' },
      { name: 'textLocate', intlId: 'arch.methodDimension.textLocate', kind: 'select', options: locations },
      lengthItem('pageWidth', 'arch.methodDimension.pageWidth', { min: 0 }),
      { name: 'sectionDistanceRatio', intlId: 'arch.methodDimension.rowGap', kind: 'number', min: 0 },
      { name: 'rowDistanceRatio', intlId: 'arch.methodDimension.lineGap', kind: 'number', min: 0 },
      sizeItem('lineLength', 'arch.methodDimension.lineLength'),
      { name: 'startDistanceRatio', intlId: 'arch.methodDimension.startGap', kind: 'number', min: 0 },
      { name: 'dotSize', intlId: 'arch.methodDimension.dotSize', kind: 'number', min: 0 },
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    // The first row speaks for all of them, as the palette sets these values on the rows together.
    // With no rows, the keys for text have no value, except for a width of 0.
    const { texts, points } = this.customedProps
    if (key === 'textStyleId') return this._drawing.getTextStyleById(texts[0]?.textStyleId ?? '')?.selId
    if (key === 'pageWidth') return texts[0]?.width ?? 0
    if (rowKeys[key]) return texts[0]?.[rowKeys[key]]
    // The length isn't stored; it follows from the turn and the end.
    return key === 'lineLength' ? distance(points[1], points[2]) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { customedProps: props } = this
    const [, turn, end] = props.points
    const part = rowKeys[key]
    const number = Number(value)
    if (part) {
      const isLength = part === 'fontSize' || part === 'width'
      // A text height has to be above 0, while a width of 0 is accepted. A value that isn't a
      // number fails both comparisons and is ignored.
      if (isLength && !(part === 'width' ? number >= 0 : number > 0)) return
      // Size and width are stored as numbers; style and color are passed on as they came.
      this.write({ ...props, texts: props.texts.map((row) => ({ ...row, [part]: isLength ? number : value })) })
    } else if (key === 'lineLength') {
      // The new end lies on the present direction of the baseline. From (0, 2000) towards (1000,
      // 2000), a length of 400 gives (400, 2000).
      if (number > 0) this.write(rows.withEnd(props, pointTowards(turn, end, number)))
    } else if (ratios.includes(key)) {
      // Negative values and those that aren't numbers leave the note as it is.
      if (number >= 0) this.write({ ...props, [key]: number })
    } else super.setProperty(key, value)
  }
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!(baseModel instanceof DbMethodDimension)) return
    const [look] = baseModel.customedProps.texts
    // A model without rows has no text look to give, so just what the base class took over
    // applies.
    if (!look) return
    const { fontSize, textStyleId, color } = look
    const { customedProps: props } = this
    // Size, style and color of the model's first row go to each row here. Contents and widths
    // stay, since they belong to this note.
    this.write({ ...props, texts: props.texts.map((row) => ({ ...row, fontSize, textStyleId, color })) })
  }
}

/** Away from what is explained. When that lies straight above or below, the baseline turns as the whole does. */
function sideAfter(tf: MatrixRecord, before: Side, leader: number): Side {
  // Angles near 90 and 270 mean a leader going straight up or down, which gives no hint of a side.
  // For any other angle the leader alone decides.
  if (Math.abs((leader % 180) - 90) > 1e-6) return sideAfterTurn.method(leader)
  const angle = Math.atan2(tf.b, tf.a)
  // A mirror matrix holds twice the angle of its axis, hence the half. Mirroring at the vertical
  // axis has a = -1 and b = 0, so the angle is 180 degrees, the axis stands at 90, and a baseline
  // on the right goes to the left.
  return mirrors(tf) ? sideAfterMirror(before, [ORIGIN, unitAt(angle / 2)]) : sideAfterTurningBy(before, angle)
}

export const isDbMethodDimension = (object: unknown): object is DbMethodDimension => object instanceof DbMethodDimension
