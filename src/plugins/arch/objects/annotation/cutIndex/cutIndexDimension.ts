/*
 * Draws and edits the mark that shows where a section is cut: a leader with turns, a level tail, a
 * circle with two numbers, and bars at the cut. Private getters turn the stored points and paper
 * sizes into a tail and a circle, and both the drawn lines and the places of the texts come from
 * these. Edits made here are merged into the current record and replace it as a whole. A move,
 * turn or mirror lets the base class carry the points first, then lays the tail level again and
 * puts the moved bars back in.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { EditEntityAttrs } from '#database/core/objects/parametric.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors, moving, similarityOf, turning } from '#database/entities/base/motions.ts'
import { sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { directionAngle, normalizeDegrees, unitAt } from '#geometry/base/angle.ts'
import type { LineRecord, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, sub, transform } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import {
  draggedEnd,
  leaderAngle,
  levelEnd,
  sideAfterMirror,
  sideAfterTurn,
  tailSide,
} from '#plugins/shared/leaders/levelTail.ts'
import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import {
  indexCircle,
  type IndexCircle,
  NUMBER_HEIGHT,
  type Tail,
  tailEnd,
  tailTexts,
} from '../indexCircle/indexCircle.ts'

/**
 * Points are in drawing units. The radius and the heights are multiplied by drawingRatio before
 * they are used, so a radius of 5 at a ratio of 100 gives a circle of 500.
 */
export interface CutIndexAttrs extends SymbolDimensionAttrs {
  /** Of the leader, at the cut. */
  startPoint: Point
  /** One or two; the tail begins at the last. */
  turnPoint: Point[]
  /** As if the layout angle were 0: level with the last turn. */
  endPoint: Point
  /** The bars that show where the section is taken. */
  cutPositionLines: LineRecord[]
  /** On paper, like all heights. */
  radius: number
  cutFontHeight: number
  /**
   * Has no default of its own: beforeSetAttrs derives it from the radius when it is missing.
   */
  indexFontHeight: number
  cutTextStyleId?: string
  indexTextStyleId?: string
  topCutText: string
  bottomCutText: string
  indexSerialNum: string
  /** Of the sheet that holds the section. */
  indexGraphNum: string
  alignment: 'start' | 'middle' | 'end'
  textOnExtendedLine: boolean
  /** From the tail to the texts, relative to their height. */
  baseLineRatio: number
}

/**
 * One object serves as default for several points and as a point of the mirror axis, so nothing
 * may write to it.
 */
const ORIGIN: Point = { x: 0, y: 0 }
/** On paper. */
const BAR_WIDTH = 0.5
/**
 * A share of the diameter. The radius is the one on paper, and so is the result.
 */
const numberHeight = (radius: number) => 2 * radius * NUMBER_HEIGHT

/**
 * What is exchanged with the dialog, in both directions. A key that is missing here is neither
 * shown there nor taken back from it.
 */
const panelKeys = [
  ...['topCutText', 'bottomCutText', 'indexGraphNum', 'indexSerialNum', 'cutTextStyleId', 'indexTextStyleId'],
  ...['cutFontHeight', 'alignment', 'textOnExtendedLine'],
]

/**
 * Gives new records and leaves the old ones alone, which matters when a drag starts again from the
 * original bars. Other fields of a bar are kept.
 */
const movedBars = (bars: readonly LineRecord[], tf: MatrixRecord): LineRecord[] =>
  bars.map((bar) => {
    const [from, to] = [transform({ x: bar.x1, y: bar.y1 }, tf), transform({ x: bar.x2, y: bar.y2 }, tf)]
    return { ...bar, x1: from.x, y1: from.y, x2: to.x, y2: to.y }
  })

/**
 * Gets the tail, circle and extension ready laid out, so that the lines agree with the places of
 * the texts, which come from the same getters.
 */
class GeoCutIndexDimension extends GeoSymbolDimension<CutIndexAttrs> {
  constructor(
    dimension: DbCutIndexDimension,
    readonly tail: Tail,
    readonly circle: IndexCircle,
    readonly extension?: readonly [Point, Point],
  ) {
    super(dimension.attrs, dimension.drawing)
  }
  createCutPositionLines(): DbEntity[] {
    // The width is on paper too: at a ratio of 100 a bar is 50 wide.
    const width = BAR_WIDTH * this.attrs.drawingRatio
    return this.attrs.cutPositionLines.map(({ x1, y1, x2, y2 }) => {
      const { dataArray } = GeoPolyline.fromPoints(
        [
          { x: x1, y: y1 },
          { x: x2, y: y2 },
        ],
        false,
      )
      // The same width at both ends gives a bar that does not taper.
      for (const piece of dataArray) Object.assign(piece, { startWidth: width, endWidth: width })
      return this.make(ObjectNameEnum.PolylinePlus, { dataArray, closed: false })
    })
  }
  override get entities(): DbEntity[] {
    const { startPoint, turnPoint } = this.attrs
    const { center, radius, diameter } = this.circle
    // With the start in front, leader[i] is the point before turnPoint[i], so each turn can be
    // joined to the one it follows.
    const leader = [startPoint, ...turnPoint]
    // A diameter or extension that is missing adds no line.
    return [
      this.createLineModel(this.tail.turn, tailEnd(this.tail)),
      this.make(ObjectNameEnum.Circle, { cx: center.x, cy: center.y, radius }),
      ...[diameter, this.extension].flatMap((line) => (line ? this.createLineModel(...line) : [])),
      ...this.createCutPositionLines(),
      ...turnPoint.map((point, i) => this.createLineModel(leader[i], point)),
    ]
  }
}

/** Where a section is taken, and on which sheet it is drawn. */
export class DbCutIndexDimension extends DbDimensionWithArchText<CutIndexAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.CutIndexDimension
  /**
   * The bars are line records and not points, so they are not listed here and transformBy has to
   * carry them itself.
   */
  static override readonly points = ['startPoint', 'turnPoint[]', 'endPoint']
  static override readonly layerKey = LayerTranslateKeyEnum.INDEX_SYMBOL
  /**
   * There is no indexFontHeight here, because a fixed one would hide the value that follows from
   * the radius.
   */
  static override readonly defaultAttrs = {
    ...{ startPoint: ORIGIN, turnPoint: [ORIGIN], endPoint: ORIGIN, cutPositionLines: [] },
    ...{ radius: 5, cutFontHeight: 3.5, topCutText: '', bottomCutText: '', indexSerialNum: '', indexGraphNum: '' },
    ...{ alignment: 'start', textOnExtendedLine: false, baseLineRatio: 0.3 },
  }
  static override readonly sizes = ['radius', 'cutFontHeight', 'indexFontHeight']
  static override readonly looks = ['alignment', 'radius', 'textOnExtendedLine', 'baseLineRatio', 'drawingRotate']
  /**
   * The order counts: layTexts measures the first two as the texts on the tail, and textPlaces
   * gives its places in the same order.
   */
  static override readonly writings = [
    { content: 'topCutText', fontSize: 'cutFontHeight', textStyleId: 'cutTextStyleId' },
    { content: 'bottomCutText', fontSize: 'cutFontHeight', textStyleId: 'cutTextStyleId' },
    { content: 'indexSerialNum', fontSize: 'indexFontHeight', textStyleId: 'indexTextStyleId' },
    { content: 'indexGraphNum', fontSize: 'indexFontHeight', textStyleId: 'indexTextStyleId' },
  ]
  static override readonly refs: readonly RefPath[] = [
    ...DbDimensionWithArchText.refs,
    { path: 'cutTextStyleId', type: RefIdType.TextStyle },
    { path: 'indexTextStyleId', type: RefIdType.TextStyle },
  ]

  /** Panels hand heights over as they were typed. */
  override beforeSetAttrs(record: CutIndexAttrs): CutIndexAttrs {
    const filled = super.beforeSetAttrs(record)
    // Typed '5' becomes 5. An empty, zero or unreadable height falls back to 3.5.
    filled.cutFontHeight = Number(filled.cutFontHeight) || 3.5
    // A height that was given stays, even if it does not fit the radius.
    filled.indexFontHeight ??= numberHeight(filled.radius)
    return filled
  }

  // ----- content -----

  private get tail(): Tail {
    const { turnPoint, endPoint, drawingRotate: layout } = this.attrs
    const turn = turnPoint[turnPoint.length - 1]
    // The end is stored level with the last turn, so the difference in x is the whole length: from
    // 100 to 40 it is 60, and the side is kept apart from it. The layout angle is handed on
    // separately.
    return { turn, length: Math.abs(endPoint.x - turn.x), side: tailSide(turn, endPoint), layout }
  }
  private get circle(): IndexCircle {
    const { radius, drawingRatio, indexGraphNum } = this.attrs
    // Whether there is a sheet number is part of the layout of the circle, so a change of that
    // text can change the lines as well.
    return indexCircle(this.tail, radius * drawingRatio, Boolean(indexGraphNum))
  }
  private layTexts() {
    const { alignment, baseLineRatio, cutFontHeight, drawingRatio, textOnExtendedLine, radius } = this.attrs
    // With 3.5 on paper and a ratio of 100 the height is 350, and a baseLineRatio of 0.3 makes the
    // gap 105.
    const height = cutFontHeight * drawingRatio
    // A function, so that the texts are not measured before tailTexts asks for their width. The
    // wider text counts, and an empty one counts as 0.
    const widths = () => this.getMultiTexts().slice(0, 2)
    return tailTexts(this.tail, {
      ...{ at: alignment, gap: baseLineRatio * height, height, isBehind: textOnExtendedLine },
      radius: radius * drawingRatio,
      width: () => Math.max(0, ...widths().map((text) => (text.getNormalString() ? text.width : 0))),
    })
  }
  override toGeoSymbolDimension(): GeoCutIndexDimension {
    return new GeoCutIndexDimension(this, this.tail, this.circle, this.layTexts().extension)
  }
  protected override textPlaces(): TextPlace[] {
    const { serial, sheet } = this.circle
    return [...this.layTexts().places, serial, sheet]
  }

  // ----- moving: the tail stays level -----

  private write(changes: Partial<CutIndexAttrs>, skipChangedKeys?: boolean): void {
    // Merges into the attrs as they are now, so a caller has to read whatever it needs of the old
    // state beforehand.
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // The tail and the bars are taken before the base class changes the attrs from which they are
    // read.
    const { tail: before } = this
    const cutPositionLines = movedBars(this.attrs.cutPositionLines, tf)
    // This carries the end point along as well, but a turned end would no longer be level, so it
    // is computed anew below.
    super.transformBy(tf, skipChangedKeys)
    const { startPoint, turnPoint, drawingRotate } = this.attrs
    let { side } = before
    // The matrix of a mirror holds twice the angle of its axis, hence the half: for an upright
    // axis atan2 gives 180 degrees and the axis lies at 90. After a turn the side follows from the
    // direction of the leader, less the layout angle. A plain move or a positive scale keeps the
    // side.
    if (mirrors(tf)) side = sideAfterMirror(side, [ORIGIN, unitAt(Math.atan2(tf.b, tf.a) / 2)])
    else if (tf.b !== 0 || tf.a < 0)
      side = sideAfterTurn.cutIndex(normalizeDegrees(leaderAngle(turnPoint[0], startPoint) - drawingRotate))
    // A matrix that is no similarity has no single factor, and the length then stays as it was.
    const length = before.length * (similarityOf(tf)?.factor ?? 1)
    const endPoint = levelEnd(turnPoint[turnPoint.length - 1], length, side)
    this.write({ endPoint, cutPositionLines }, skipChangedKeys)
  }

  /** Only the way along the tail counts. */
  updateEndPoint(newPos: Point): void {
    const { turn, layout } = this.tail
    // The dragged end is found along the tail as it is laid out, but stored as if that angle were
    // 0. The length and side carry over, the angle does not.
    const end = draggedEnd(turn, newPos, layout)
    this.write({ endPoint: levelEnd(turn, distance(turn, end), tailSide(turn, end, layout)) })
  }

  /** The cut, the end of the tail, the turns. */
  override getGripPoints(): GripPoint[] {
    const { startPoint, turnPoint } = this.attrs
    // The end comes from tailEnd and not from the stored endPoint, which ignores the layout angle.
    // moveGripPointsAt relies on this order.
    return [startPoint, tailEnd(this.tail), ...turnPoint].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // The turns and bars are read from the original entity, so that repeated calls during one drag
    // do not add up their turns.
    const { startPoint, turnPoint, endPoint, cutPositionLines } = (originEntity as DbCutIndexDimension).attrs
    const to = copyPoint(newPos)
    // The offset is counted from the present start, so the start lands on the new point however
    // often this is called.
    if (index === 0) this.transformBy(moving(sub(to, this.attrs.startPoint)))
    else if (index === 1) this.updateEndPoint(to)
    else {
      // Turns begin at grip 2. An index past the end means the last turn.
      const at = Math.min(index - 2, turnPoint.length - 1)
      const isLast = at === turnPoint.length - 1
      const turned = directionAngle(startPoint, to) - directionAngle(startPoint, turnPoint[0])
      // The end moves by the same offset as the last turn, which keeps the tail's length and side.
      // With a single turn both conditions hold, so the end and the bars change together.
      this.write({
        turnPoint: turnPoint.with(at, to),
        ...(isLast && { endPoint: add(endPoint, sub(to, turnPoint[at])) }),
        // The bars stay across the leader.
        ...(at === 0 && { cutPositionLines: movedBars(cutPositionLines, turning(turned, startPoint)) }),
      })
    }
  }

  override drawingRatioChange(ratio: number): void {
    // A ratio of zero, below zero or not finite is ignored, as every size is multiplied by it.
    if (ratio > 0 && Number.isFinite(ratio)) this.write({ drawingRatio: ratio })
  }

  // ----- panel, palette, painter -----

  getEditEntityAttrs(): EditEntityAttrs {
    const shown = Object.fromEntries(panelKeys.map((key) => [key, this.attrs[key]]))
    return { ...shown, dlgKey: this.typeName } as EditEntityAttrs
  }
  override editEntityByUIParams(params: ObjectAttrs): void {
    // Keys that were not handed over are left out, since an undefined value would overwrite the
    // present one in the merge.
    const given = Object.fromEntries(
      panelKeys.flatMap((key) => (params[key] === undefined ? [] : [[key, params[key]] as const])),
    )
    // A missing height becomes NaN here and an empty one 0. Neither is above 0, so the present
    // height stays.
    const height = Number(given.cutFontHeight)
    this.write({ ...given, cutFontHeight: height > 0 ? height : this.attrs.cutFontHeight })
  }

  override getProperty(): PropertyGroup[] {
    // The label ids are built from the values, so each value needs a message of that name.
    const alignments = (['start', 'middle', 'end'] as const).map((value) => ({
      value,
      labelIntlId: `arch.index.${value}`,
    }))
    const options = styleOptions(this._drawing.textStyles)
    const items: PropertyGroup['items'] = [
      { name: 'indexSerialNum', intlId: 'arch.index.serialNumber', kind: 'string' },
      { name: 'indexGraphNum', intlId: 'arch.index.sheetNumber', kind: 'string' },
      { name: 'indexTextStyleId', intlId: 'arch.index.numberStyle', kind: 'select', options },
      sizeItem('diameter', 'arch.index.diameter'),
      { name: 'topCutText', intlId: 'arch.index.topText', kind: 'string' },
      { name: 'bottomCutText', intlId: 'arch.index.bottomText', kind: 'string' },
      { name: 'cutTextStyleId', intlId: 'word.textStyle', kind: 'select', options },
      sizeItem('cutFontHeight', 'wsd.common.textHeight'),
      { name: 'alignment', intlId: 'arch.index.alignment', kind: 'select', options: alignments },
      { name: 'textOnExtendedLine', intlId: 'arch.index.behind', kind: 'select', options: YES_OR_NO_OPTIONS },
      { name: 'baseLineRatio', intlId: 'arch.index.gap', kind: 'number', min: 0 },
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    // The diameter is not stored. It is derived here and turned back into a radius in setProperty.
    if (key === 'diameter') return 2 * this.attrs.radius
    if (key !== 'cutTextStyleId' && key !== 'indexTextStyleId') return super.getPropertyByKey(key)
    // A style that is not set or not found shows as the standard one.
    return this._drawing.getTextStyleById(this.attrs[key] ?? '')?.selId ?? this._drawing.getStandardTextStyleId()
  }
  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    if (key === 'diameter') {
      // The height of the numbers is written along with the radius, because beforeSetAttrs would
      // leave the old one in place. A diameter of 12 gives a radius of 6.
      if (number > 0 && Number.isFinite(number))
        this.write({ radius: number / 2, indexFontHeight: numberHeight(number / 2) })
    } else if (key === 'cutFontHeight' || key === 'baseLineRatio') {
      // The gap may be 0, so that texts stand right on the line, but a height may not. Other
      // values are dropped without a message.
      if (Number.isFinite(number) && (key === 'baseLineRatio' ? number >= 0 : number > 0)) this.write({ [key]: number })
    } else super.setProperty(key, value)
  }
}
