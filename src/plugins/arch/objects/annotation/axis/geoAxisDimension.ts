import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { mirroring } from '#database/entities/base/motions.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, along, copyPoint, distance, mul, sub, unit } from '#geometry/base/vec.ts'
import type { AxisBubble, AxisDimensionProps, AxisNumber, AxisStart } from './axisProps.ts'
import * as rows from './bubbles.ts'
import { axisContent } from './content.ts'
import { fitted, measuring, partSize, sizesOf } from './numbers.ts'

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

  /** A plus sign about the origin, clockwise. */
  getCrossPoint(): Point[] {
    const [near, far] = [0.25, 1.25]
    const arm = [
      [-near, far],
      [near, far],
      [near, near],
    ]
    // Each arm is the one before it, a quarter turn on.
    return [0, 1, 2, 3].flatMap((turns) =>
      arm.map(
        ([x, y]) =>
          [
            { x, y },
            { x: y, y: -x },
            { x: -x, y: -y },
            { x: -y, y: x },
          ][turns],
      ),
    )
  }

  // ----- single bubbles -----

  /** Where the leader meets the circle of a bubble that sits on its end. */
  getEndPoint(lefts: readonly AxisStart[], indexNames: readonly AxisBubble[], index: number): Point {
    return rows.chordPoint({ from: lefts[index], disc: indexNames[index] }, rows.drawnRadius(this.props))
  }
  /** On the line, at a distance from its end: before the end, or behind it. */
  getNearerOrFartherToStartPt(
    start: Point,
    end: Point,
    distanceToEnd = rows.drawnRadius(this.props),
    isFarther = false,
  ): Point {
    const way = distance(start, end) ? unit(sub(end, start)) : { x: 1, y: 0 }
    return along(end, way, isFarther ? distanceToEnd : -distanceToEnd)
  }
  /** From the leader to a circle beside it; hidden in rows without such lines. */
  getOffsetLine(pos: Point, chord: Point, radius: number, opacity?: number) {
    const line = rows.connectorBetween(chord, pos, radius)
    return line && { type: 'line', start: line[0], end: line[1], opacity: this.props.hasLine ? opacity : 100 }
  }
  getTextFontSize(text: AxisNumber, indexName: AxisBubble, str: string): number {
    return partSize(text, indexName, str, measuring(this.drawing))
  }
  getSplitTextFontSize(text: AxisNumber, indexName: AxisBubble): [number, number] {
    const from = { indexName: 0, start: indexName.end }
    return sizesOf({ from, disc: indexName, number: text }, this.props, measuring(this.drawing))
  }
  /** Beside the end of its leader on the side of the pointer, or back onto it. */
  moveCenterPoints(indexName: AxisBubble, multiText: AxisNumber, start: Point, end: Point, newPos: Point): void {
    const bubble = { from: { indexName: 0, start }, disc: { ...indexName, end }, number: multiText }
    const { position } = rows.steppedAside(bubble, newPos, rows.drawnRadius(this.props)).disc
    indexName.position = copyPoint(position)
    multiText.position = this.getMultiplePosition(indexName, multiText, position)
  }
  /** Numbers stand in the centre. */
  getMultiplePosition(_indexName: AxisBubble, _multiText: AxisNumber, pos: Point): Point {
    return copyPoint(pos)
  }

  // ----- along the leaders -----

  /** How far the pointer has gone along a leader: from its start, or from where the pointer was. */
  getStartOffset(
    lefts: readonly AxisStart[],
    indexNames: readonly AxisBubble[],
    newPos: Point,
    index: number,
    pos?: Point,
  ): Point {
    const { start } = lefts[index]
    return rows.partAlong(
      sub(newPos, pos ?? start),
      rows.leaderDirection({ from: lefts[index], disc: indexNames[index] }),
    )
  }
  /** All bubbles of the lists but one. */
  moveStartPoints(
    offset: Point,
    lefts: AxisStart[],
    indexNames: AxisBubble[],
    multiTexts: AxisNumber[],
    index: number,
  ): void {
    for (const [i, from] of lefts.entries()) {
      if (i === index) continue
      const [disc, number] = [indexNames[i], multiTexts[i]]
      from.start = add(from.start, offset)
      disc.position = add(disc.position, offset)
      disc.end = add(disc.end, offset)
      number.position = add(number.position, offset)
    }
  }
  /** Of an offset, the part along the first leader. */
  getStretchOffset(offset: Point): Point {
    const [first] = rows.bubblesOf(this.props, 0)
    return first ? rows.partAlong(offset, rows.leaderDirection(first)) : { x: 0, y: 0 }
  }

  // ----- sizes -----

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

  /** Only one end of the axes: its bubbles keep the lengths of their leaders on paper. */
  updatePositionAfterChangeDrawingRatio(ratio: number, props: Props, index: rows.Side): void {
    const [first] = rows.bubblesOf(props, index)
    if (!first || !(ratio > 0)) return
    const offset = mul(sub(first.disc.end, first.from.start), ratio / props.drawingRatio - 1)
    Object.assign(
      props,
      rows.withBubbles(props, index, (bubble) => ({ ...rows.movedBy(bubble, offset), from: bubble.from })),
    )
  }
  changeCircleWritingUpdateAttrs(props: Props): void {
    Object.assign(props, rows.withWriting(props, props.circleWriting))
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

  /** Whether the first bubble of an axis sits on its leader. */
  static isCommonPos(index: number, props: Props): boolean {
    return rows.isOnAxis(rows.bubblesOf(props, 0)[index])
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
