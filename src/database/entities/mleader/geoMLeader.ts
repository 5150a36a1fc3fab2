/*
 * Turns a multileader record and its resolved style into drawable entities, and works out the
 * changed record when a grip is dragged or the whole is mirrored. The text is measured first; its
 * box and the base point give the places where landings and leaders end, and these in turn give
 * paths, arrows, underlines and grips. Box, places and pieces are computed once per builder, so a
 * changed record needs a new builder. The changing methods read the old state from `this.attrs`
 * and write to the separate record that they are given.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { arrowAlong, arrowEntities, behindArrow } from '../dimension/arrowModels.ts'
import { mirroring } from '../base/motions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import type { DbSpline } from '../spline/spline.ts'
import type { DbBaseText } from '../text/baseText.ts'
import { deltaOf, deltaText, getDelta } from '../text/delta.ts'
import type { VerticalMode } from '../text/layoutTypes.ts'
import { placeText } from '../text/placement.ts'
import { type Attachments, type BasePoints, basePoints, type TextBox, textPosition, verticalModeOf } from './layout.ts'
import type { MLeaderAttrs } from './record.ts'
import { HorizontalAttachType, type LeaderInfo, LeaderType } from './style.ts'

/**
 * What the record alone doesn't hold. The drawing makes the temporary entities, including the text
 * that is measured, and `info` supplies the style values that the getters below read.
 */
export interface MLeaderContext {
  drawing: DbDrawing
  info: LeaderInfo
  /** Texts that stand for the content. */
  texts?: readonly DbBaseText[]
}

/** What the grips behind the vertices of the leaders stand for. */
export const GripCode = {
  LEFT_EXTEND: -1,
  RIGHT_EXTEND: -2,
  LEFT_BASE: -3,
  RIGHT_BASE: -4,
  TOP_BASE: -5,
  DOWN_BASE: -6,
  TEXT_GRIP: -7,
} as const
/**
 * The union of the numbers -1 to -7, taken from the object so that the two can't drift apart.
 */
export type GripCode = (typeof GripCode)[keyof typeof GripCode]

export interface LeaderGrip {
  point: Point
  /** A grip code, or the numbers of a line and of its point. */
  indexs: [GripCode] | [line: number, point: number]
}

/** The pieces by what they are, so that nobody has to count them. */
export interface LeaderParts {
  /** One curve for each leader that has a length, the first group first. */
  lines: DbEntity[]
  /** The place of each of them among all leaders. */
  leaders: number[]
  /**
   * One flat list. A leader adds as many entities as its arrow shape needs, and none when the
   * arrow size is 0, so an index here doesn't match one in `lines`.
   */
  arrows: DbEntity[]
  leftLanding?: DbEntity
  rightLanding?: DbEntity
  /**
   * Holds one curve at most; which one depends on the attachment types and on the sides that have
   * leaders.
   */
  underlines: DbEntity[]
  text?: DbMultiText
}

/**
 * Stands in for a text gap of 0 when `ptInTextLeft` decides on a side, so that points on the base,
 * or a hair past it, still count as left.
 */
const LEAST_GAP = 0.09
/**
 * The box around the pointer keeps this size at any zoom, whereas the distance below is multiplied
 * by the scale that the caller passes.
 */
const PICK_SIZE = 5
const PICK_DISTANCE = 100
const { UNDERLINE_ALL_TEXT, UNDERLINE_THE_FIRST_LINE, UNDERLINE_THE_LAST_LINE } = HorizontalAttachType

/** Makes the picture of a multileader from its record, and the record after a change. One builder serves one record. */
export class GeoMLeader {
  /**
   * Never cleared. Whatever was computed from `attrs` or the style stays, even if they change
   * afterwards.
   */
  private readonly known = new Map<string, unknown>()

  constructor(
    readonly attrs: MLeaderAttrs,
    readonly context: MLeaderContext,
  ) {}

  /**
   * Asks `has` and not the value, so a result of undefined would be kept too. The cast trusts that
   * a key is used for one type only.
   */
  private once<T>(key: string, make: () => T): T {
    if (!this.known.has(key)) this.known.set(key, make())
    return this.known.get(key) as T
  }

  get leaderFormat() {
    return this.context.info.leaderFormat
  }
  get leaderStruct() {
    return this.context.info.leaderStructure
  }
  get leaderContent() {
    return this.context.info.leaderContent
  }
  /**
   * In radians. Texts take degrees, so it is converted where one is made.
   */
  private get rotation(): number {
    return this.attrs.rotate ?? 0
  }
  private get base(): Point {
    return this.attrs.conectBasePoint ?? { x: 0, y: 0 }
  }
  /** The leaders that commands make and change. */
  private get lines(): Point[][] {
    // Just the first group. Drawing and picking go through all groups, while sides and vertex
    // grips look at this one.
    return this.attrs.leaders[0] ?? []
  }
  private get isVertical(): boolean {
    return this.leaderContent.textAttachmentDirection === 1
  }
  /**
   * With any other leader type no leader is drawn and no side counts as having one, so landings
   * disappear as well.
   */
  private get hasLeaders(): boolean {
    return this.leaderFormat.leaderType === LeaderType.line || this.leaderFormat.leaderType === LeaderType.spline
  }

  // ----- sizes -----

  /** By which all sizes of the style are multiplied. */
  getMLeaderStyleScale(): number {
    // A scale of 0 counts as missing and gives 1, which also keeps the division in
    // `updateLandingGap` possible.
    return this.leaderStruct.scale || 1
  }
  getTextLandingGap(): number {
    return (this.leaderContent.landingGap ?? 0) * this.getMLeaderStyleScale()
  }
  /** Of the landing on the left (0) or on the right (1). */
  getStructLandingGap(index: 0 | 1): number {
    const { landingGap } = this.leaderStruct
    const own = this.attrs.leaderInfo?.leaderStructure?.landingGaps
    // With leaders on one side only, a length in the style goes before the record's own pair, but
    // just for the left. Take a style length of 2, own lengths [3, 5] and a scale of 2: the right
    // gives 10, and the left gives 4, or 6 once both sides have leaders.
    const isStyled = !this.hasTwoSideLines() && landingGap && index === 0
    const length = isStyled || !own ? landingGap : own[index] || own[0]
    return (length ?? 0) * this.getMLeaderStyleScale()
  }

  // ----- text -----

  get attachments(): Attachments {
    // The right side follows the left when it has no type of its own, and the left falls back to
    // the middle of the first row.
    const { leftConnectAttachment, rightConnectAttachment } = this.leaderContent
    const usual = HorizontalAttachType.MIDDLE_OF_THE_FIRST_ROW
    return {
      left: leftConnectAttachment ?? usual,
      right: rightConnectAttachment ?? leftConnectAttachment ?? usual,
      isVertical: this.isVertical,
    }
  }
  getVerticalMode(): VerticalMode {
    return verticalModeOf(this.attachments)
  }

  /** The content; a text that is underlined as a whole says so itself. */
  updateTextDelta(): string {
    const { textContent = '' } = this.attrs
    const { left, right } = this.attachments
    const [first, ...rest] = getDelta(textContent)
    if (!first || (left !== UNDERLINE_ALL_TEXT && right !== UNDERLINE_ALL_TEXT)) return textContent
    // The new first piece below carries nothing but the underline, so a stacked piece would lose
    // its stacking there.
    if (first.attributes?.stack) return textContent
    return JSON.stringify([{ insert: first.insert, attributes: { underline: true } }, ...rest])
  }

  /**
   * Used both for the visible text and for measuring. Size and rotation are converted here from
   * style units and radians. A text style is passed along unless there is a font family without
   * one.
   */
  newText(delta: string, position: Point): DbMultiText {
    const { fontFamily, textStyleId, textColor, textHeight = 0 } = this.leaderContent
    const { layerId, opacity } = this.attrs
    return this.context.drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...(layerId && { layerId }),
      ...(opacity !== undefined && { opacity }),
      ...(fontFamily && { fontFamily }),
      ...((textStyleId || !fontFamily) && { textStyleId: textStyleId ?? '' }),
      color: textColor || DEFAULT_COLOR.byBlock,
      delta,
      position,
      alignment: 'start',
      verticalMode: this.getVerticalMode(),
      rotate: toDegree(this.rotation),
      fontSize: textHeight * this.getMLeaderStyleScale(),
      width: 0,
    })
  }

  /**
   * Blanks alone don't count as a text: nothing is written or underlined then.
   */
  get hasText(): boolean {
    return deltaText(this.attrs.textContent).trim() !== ''
  }

  /** Without a text there is still the height of a row. */
  private get textBox(): TextBox {
    return this.once('box', () => {
      // The record's own text goes first, then the first text of the context. If there is neither,
      // a single "1" is measured for its height and the width is 0.
      const [child] = this.context.texts ?? []
      // Measured at the origin, because the real position depends on this very box and can't be
      // known yet.
      const text = this.hasText ? this.newText(this.updateTextDelta(), { x: 0, y: 0 }) : child
      const measured = text ?? this.newText(deltaOf('1'), { x: 0, y: 0 })
      const rows = measured.getTextLayout()
      const { width, height } = measured
      // The first and last row may differ in height, and attachments to either need its own.
      // Without rows the full height serves for both.
      const [firstRow, lastRow] = [rows[0]?.height ?? height, rows.at(-1)?.height ?? height]
      return { width: text ? width : 0, height, firstRow, lastRow }
    })
  }
  getSingleLineTextHalfBboxHeight(): number {
    return this.textBox.firstRow / 2
  }

  // ----- places -----

  /** The landings that leaders may end at, whether they are drawn or not. */
  get basePoints(): BasePoints {
    return this.once('places', () => this.placesAt(this.base, this.rotation))
  }
  /**
   * Takes base and rotation as arguments so that places can also be computed for a position that
   * the record doesn't have yet. Only the result for the record itself is kept.
   */
  private placesAt(base: Point, rotation: number): BasePoints {
    const { enableDogleg } = this.leaderStruct
    // The test for vertical has to come before the length. `getStructLandingGap` asks for the
    // sides, and for vertical attachment these are found from `basePoints`, which is what is being
    // computed here; the calls would never end.
    const landing = (index: 0 | 1) => (enableDogleg && !this.isVertical ? this.getStructLandingGap(index) : 0)
    const sizes = { gap: this.getTextLandingGap(), landings: [landing(0), landing(1)] as const }
    return basePoints(base, rotation, this.textBox, sizes, this.attachments)
  }

  multiTextPt(): Point {
    return textPosition(this.basePoints, this.rotation, this.textBox, this.getVerticalMode())
  }
  getTextRightBasePt(): Point {
    return this.basePoints.right
  }
  textLeftExtendPt(): Point {
    return this.basePoints.leftEnd
  }
  textRightExtendPt(): Point {
    return this.basePoints.rightEnd
  }
  /** In the order of the grip codes: -1 is the first, -7 the last. */
  get temBasePts(): readonly Point[] {
    // Grip codes index this list by `-1 - code`, so LEFT_BASE (-3) finds `left` at 2. Reordering
    // it would move the grips.
    const { leftEnd, rightEnd, left, right, top, bottom, corner } = this.basePoints
    return [leftEnd, rightEnd, left, right, top, bottom, corner]
  }
  getTextTopOrBottomBasePt(index: number): Point {
    return index ? this.basePoints.bottom : this.basePoints.top
  }
  getBasePtByPos(pos: Point): Point {
    const { left, right, top, bottom } = this.basePoints
    // The second place has to be strictly nearer to win; at equal distance the top or the left one
    // is taken.
    const [first, second] = this.isVertical ? [top, bottom] : [left, right]
    return distance(second, pos) < distance(first, pos) ? second : first
  }

  /** Where the text begins when the landing on the right ends at a point. */
  getBasePtByRightExtendPt(end: Point, angle = 0): Point {
    // With the base at the origin, the right end is also the way from base to end. If it is (12,
    // 0), an end at (20, 5) puts the base at (8, 5).
    return sub(end, this.placesAt({ x: 0, y: 0 }, angle).rightEnd)
  }

  /** Where the text begins for a leader that is being drawn. It stands on the side to which the leader runs. */
  getBaseconnectPt(points: readonly Point[], isArrowFirst = true): Point {
    // The list is copied before it is reversed, since `reverse` would turn round the caller's own
    // points.
    const ordered = isArrowFirst ? points : [...points].reverse()
    // Without points the record's base serves as the last one. A single point has no direction, so
    // its product is 0 and the text goes to the right.
    const last = ordered[ordered.length - 1] ?? this.base
    const before = ordered[ordered.length - 2] ?? last
    const way = this.textWay
    // The last stretch runs against the direction of the text, so the text stands on the left of
    // the point and its right landing ends there.
    if (dot(sub(last, before), way) < 0) return this.getBasePtByRightExtendPt(last, this.rotation)
    return sub(last, this.placesAt({ x: 0, y: 0 }, this.rotation).leftEnd)
  }
  private get textWay(): Point {
    return { x: Math.cos(this.rotation), y: Math.sin(this.rotation) }
  }

  /** Keeps the end of the landing where it is when its length in the style changes. */
  updateBasePtByChangeLangdingGaps(landingGap: number): Point | null {
    const { enableDogleg, landingGap: before } = this.leaderStruct
    const isOnLeft = this.hasTextLeftLine(true)
    // The two sides are equal when both have leaders or neither has. No single end could be held
    // in place then, and null tells that the base stays.
    if (this.isVertical || !enableDogleg || !before || isOnLeft === this.hasTextLeftLine(false)) return null
    // With a scale of 2, a change from 2 to 3 makes the landing 2 longer. The text moves forward
    // by 2 if the leaders are on the left, and back by 2 if they are on the right.
    const change = landingGap * this.getMLeaderStyleScale() - this.getStructLandingGap(isOnLeft ? 0 : 1)
    return along(this.base, this.textWay, isOnLeft ? change : -change)
  }

  // ----- sides -----

  ptInTextLeft(pt: Point): boolean {
    // Measures along the text, so it works at any rotation. With the base at x 10, no rotation and
    // a gap of 2, a point at 11.9 is on the left and one at 12 on the right.
    return dot(sub(pt, this.base), this.textWay) < (this.getTextLandingGap() || LEAST_GAP)
  }
  ptInTextTop(pt: Point): boolean {
    const { top, bottom } = this.basePoints
    // A point equally far from both counts as below.
    return distance(pt, top) < distance(pt, bottom)
  }
  private hasLineWith(test: (last: Point) => boolean): boolean {
    // The last point of a leader's own line decides its side. Lines without points are passed
    // over.
    return this.hasLeaders && this.lines.some((line) => line.length > 0 && test(line[line.length - 1]))
  }
  hasTextLeftLine(isLeft: boolean): boolean {
    return this.hasLineWith((last) => this.ptInTextLeft(last) === isLeft)
  }
  hasTextTopLine(isTop: boolean): boolean {
    return this.hasLineWith((last) => this.ptInTextTop(last) === isTop)
  }
  /** On the left, on the right, above and below. */
  get hasLeftOrRightLine(): readonly [boolean, boolean, boolean, boolean] {
    // All four are worked out whatever the attachment direction; `horizontalGrips` takes the first
    // two and `verticalGrips` the last two.
    const [above, below] = [this.hasTextTopLine(true), this.hasTextTopLine(false)]
    return [this.hasTextLeftLine(true), this.hasTextLeftLine(false), above, below]
  }
  hasTwoSideLines(): boolean {
    // Only the pair that fits the attachment direction is asked.
    return this.isVertical
      ? this.hasTextTopLine(true) && this.hasTextTopLine(false)
      : this.hasTextLeftLine(true) && this.hasTextLeftLine(false)
  }
  /** Whether a landing is drawn on that side. */
  hasTextLeftExtendLine(isLeft: boolean): boolean {
    // A landing needs three things: the switch in the style, horizontal attachment and a positive
    // length. The leader that it belongs to comes on top.
    const isDrawn = this.leaderStruct.enableDogleg && !this.isVertical && this.getStructLandingGap(isLeft ? 0 : 1) > 0
    return Boolean(isDrawn) && this.hasTextLeftLine(isLeft)
  }

  /**
   * The numbers are places in the first group. For vertical attachment `lIndexs` holds the leaders
   * above and `rIndexs` those below.
   */
  private split(isFirst: (last: Point) => boolean): { lIndexs: number[]; rIndexs: number[] } {
    const found = { lIndexs: [] as number[], rIndexs: [] as number[] }
    if (!this.hasLeaders) return found
    for (const [i, line] of this.lines.entries()) {
      if (!line.length) break
      ;(isFirst(line[line.length - 1]) ? found.lIndexs : found.rIndexs).push(i)
    }
    return found
  }
  getTextLeftAndRightIndexs() {
    return this.split((last) => this.ptInTextLeft(last))
  }
  getTextTopAndDownIndexs() {
    return this.split((last) => this.ptInTextTop(last))
  }

  /** Where a leader ends whose own last point is given. */
  leaderEnd(last: Point): Point {
    const { leftEnd, rightEnd, top, bottom } = this.basePoints
    if (!this.isVertical) return this.ptInTextLeft(last) ? leftEnd : rightEnd
    // A record that has an id but no text has no top or bottom to run to, so its leaders end at
    // the base itself.
    if (!this.hasText && this.attrs.id) return this.base
    return this.ptInTextTop(last) ? top : bottom
  }
  getVerticalLineLastPt(pt: Point): Point {
    return this.leaderEnd(pt)
  }

  // ----- pieces -----

  private lineStyle(): EntityAttrs {
    const { leaderLineColor, leaderLineType, leaderLineWeight } = this.leaderFormat
    const { layerId } = this.attrs
    return {
      ...(layerId && { layerId }),
      color: leaderLineColor || DEFAULT_COLOR.byBlock,
      lineType: leaderLineType || LINE_TYPE.byBlock,
      lineWeight: leaderLineWeight || -2,
    }
  }

  getPolylines(points: readonly Point[]): DbEntity {
    const { dataArray } = GeoPolyline.fromPoints(points)
    return this.context.drawing.createTempEntity(ObjectNameEnum.PolylinePlus, {
      ...this.lineStyle(),
      closed: false,
      dataArray,
    })
  }

  /** Two points alone give a slight bow. */
  getSpline(points: readonly Point[]): DbSpline {
    const [first, second] = points
    const isBow = points.length === 2
    // From (0, 0) to (100, 50) the middle control point is (72, 54), where the straight line would
    // be at y 36. On a horizontal leader it lies on the line, so there is no bow.
    const middle = isBow && {
      x: second.x + (first.x - second.x) * 0.28,
      y: second.y - (first.y - second.y) * 0.08,
    }
    // The two-point bow uses its middle as a control point, which the curve needn't touch. Longer
    // leaders pass through their own points.
    const shape = middle
      ? { type: 'controlPoint', controlPoints: [first, middle, second], knotParameterization: 'Chord' }
      : { type: 'fitPoint', fitPoints: [...points], knotParameterization: 'Uniform' }
    return this.context.drawing.createTempEntity<DbSpline>(ObjectNameEnum.Spline, {
      ...this.lineStyle(),
      ...shape,
      degree: 2,
      closed: false,
    })
  }

  private get arrowSize(): number {
    return (this.leaderFormat.arrowSize ?? 0) * this.getMLeaderStyleScale()
  }
  getArrow(points: readonly Point[]): DbEntity[] {
    const { arrowType } = this.leaderFormat
    const size = this.arrowSize
    if (!size || points.length < 2) return []
    // The first point is the tip, so leaders have to be stored from the arrow towards the text.
    // The second one only gives the direction.
    const [tip, next] = points
    const style = this.lineStyle()
    return arrowEntities(this.context.drawing, arrowType, { tip, angle: directionAngle(next, tip), size }, style)
  }

  /** The points through which a leader is drawn, the end of its landing included. */
  leaderPath(line: readonly Point[]): Point[] {
    if (!line.length) return []
    // The end of the landing isn't part of the stored line; it is added each time from the current
    // places, which lets leaders follow the text when it moves.
    const path = [...line, this.leaderEnd(line[line.length - 1])]
    // Drops a point that repeats the one before it, as when the line already ends on the landing.
    // A path may shrink to one point this way, and `parts` then draws no leader for it.
    return path.filter((point, i) => !i || !samePoint(point, path[i - 1]))
  }

  private underlines({ corner, left, right }: BasePoints): DbEntity[] {
    if (!this.hasText || this.isVertical) return []
    const { left: onLeft, right: onRight } = this.attachments
    const isLine = (type: HorizontalAttachType) => type === UNDERLINE_THE_FIRST_LINE || type === UNDERLINE_THE_LAST_LINE
    const { width } = this.textBox
    const way = this.textWay
    const end = along(corner, way, width)
    // Draws from the attachment to the far edge of the text, at the depth of `depthFrom` below or
    // above the corner. Without rotation, with the corner at (0, 0), a width of 30 and an
    // attachment at (-2, -5), the depth is -5 and the line ends at (30, -5).
    const across = (from: Point, depthFrom: Point) => {
      const depth = dot(sub(depthFrom, corner), { x: -way.y, y: way.x })
      const shift = { x: -way.y * depth, y: way.x * depth }
      return this.getPolylines([from, add(end, shift)])
    }
    // The letters bring their line with them; it only has to be reached.
    if (onLeft === UNDERLINE_ALL_TEXT && this.hasTextLeftLine(true))
      return [this.getPolylines([left, along(left, way, this.getTextLandingGap())])]
    // The left line is also drawn when no side has a leader. The one on the right is used only if
    // leaders are there, and it runs back over the text and its gap.
    if (isLine(onLeft) && (this.hasTextLeftLine(true) || !this.hasTextLeftLine(false))) return [across(left, left)]
    return isLine(onRight) && this.hasTextLeftLine(false)
      ? [this.getPolylines([right, along(right, way, -width - this.getTextLandingGap())])]
      : []
  }

  createMultiText(): DbMultiText | undefined {
    // Placed by the measured box, unlike the text in `textBox`, which was made at the origin.
    return this.hasText ? this.newText(this.updateTextDelta(), this.multiTextPt()) : undefined
  }

  get parts(): LeaderParts {
    return this.once('parts', () => {
      const places = this.basePoints
      // Groups are flattened in order, so a number in `leaders` counts across all groups and not
      // within one.
      const paths = this.hasLeaders ? this.attrs.leaders.flat().map((line) => this.leaderPath(line)) : []
      // Paths of a single point are left out. `leaders` keeps the original places, because those
      // in `lines` shift once something is skipped.
      const leaders = paths.flatMap((path, i) => (path.length > 1 ? [i] : []))
      const drawn = leaders.map((i) => paths[i])
      const isSpline = this.leaderFormat.leaderType === LeaderType.spline
      const landing = (isLeft: boolean, from: Point, to: Point) =>
        this.hasTextLeftExtendLine(isLeft) ? this.getPolylines([from, to]) : undefined
      return {
        lines: drawn.map((path) => {
          // The curve is cut back to make room for the arrow, while the arrow below is placed from
          // the full path. Using the cut path there would move the tip.
          const shown = behindArrow(path, this.leaderFormat.arrowType, this.arrowSize)
          return isSpline ? this.getSpline(shown) : this.getPolylines(shown)
        }),
        leaders,
        arrows: drawn.flatMap((path) =>
          this.getArrow(isSpline ? arrowAlong(this.getSpline(path).getTessellationPoints(), this.arrowSize) : path),
        ),
        leftLanding: landing(true, places.leftEnd, places.left),
        rightLanding: landing(false, places.rightEnd, places.right),
        underlines: this.underlines(places),
        text: this.createMultiText(),
      }
    })
  }

  get entities(): DbEntity[] {
    // Without a base point there is nowhere to put the picture. The fallback to the origin in
    // `base` serves calculations only.
    if (!this.attrs.conectBasePoint) return []
    const { lines, arrows, leftLanding, rightLanding, underlines, text } = this.parts
    return [...lines, ...arrows, leftLanding, rightLanding, ...underlines, text].filter((e): e is DbEntity =>
      Boolean(e),
    )
  }

  /** Where a leader meets the entities that it points at. */
  getIntersectPoint(points: readonly Point[], entities: readonly DbEntity[], isSpline = false): Point | undefined {
    if (!entities.length || points.length < 2) return undefined
    const hits = (isSpline ? this.getSpline(points) : this.getPolylines(points)).intersectWith([...entities])
    // The second point lies on the side of the text, so of several hits the one nearest to it is
    // taken. No hit at all gives undefined.
    const hit = hits.length > 1 ? GeoPoint.getMinDistancePos(points[1], hits) : hits[0]
    return hit && { x: hit.x, y: hit.y }
  }

  // ----- picking and grips -----

  getLeadersItem(pos: Point, scale: number): [number, number] | [null, null] {
    const rect = { x: pos.x, y: pos.y, width: PICK_SIZE, height: PICK_SIZE }
    // The first leader that fits is returned, not the nearest one, so earlier groups and lines win
    // where leaders overlap.
    for (const [group, lines] of this.attrs.leaders.entries())
      for (const [index, line] of lines.entries()) {
        // Only the first segment can be picked. A line with one point borrows the end of its
        // landing as the second.
        const [first, second] = line.length > 1 ? line : this.leaderPath(line)
        if (!first || !second) continue
        if (
          new GeoLine(first, second).isIntersectedWith(rect) ||
          distanceToLine(first, second, pos) < PICK_DISTANCE * scale
        )
          return [group, index]
      }
    return [null, null]
  }

  /** The grips behind the vertices: the ends of the text that have leaders, then the text itself. */
  private textGrips(first: GripCode, second: GripCode, [hasFirst, hasSecond]: readonly boolean[]): LeaderGrip[] {
    const codes = [...(hasFirst ? [first] : []), ...(hasSecond ? [second] : []), GripCode.TEXT_GRIP]
    // Takes codes from -1 down to -7 to places 0 to 6 of `temBasePts`.
    return codes.map((code) => ({ point: this.temBasePts[-1 - code], indexs: [code] }))
  }
  private get horizontalGrips(): LeaderGrip[] {
    return this.textGrips(GripCode.LEFT_BASE, GripCode.RIGHT_BASE, this.hasLeftOrRightLine.slice(0, 2))
  }
  private get verticalGrips(): LeaderGrip[] {
    return this.textGrips(GripCode.TOP_BASE, GripCode.DOWN_BASE, this.hasLeftOrRightLine.slice(2))
  }
  get grips(): LeaderGrip[] {
    // The vertices come first, so the number of a grip depends on how many points the leaders
    // have. With lines of 2 and 1 points, number 2 is the point of the second line and number 3
    // the first grip of the text.
    const vertices = this.lines.flatMap((line, i) => line.map((point, k): LeaderGrip => ({ point, indexs: [i, k] })))
    return [...vertices, ...(this.isVertical ? this.verticalGrips : this.horizontalGrips)]
  }
  searchIndexs(index: number): LeaderGrip | undefined {
    return this.grips[index]
  }
  /** A grip behind `len` vertices. */
  searchIndexsOfHorizontal(index: number, len: number): LeaderGrip | undefined {
    // `len` has to be the number of all vertices in the first group, or the wrong grip is found.
    return this.horizontalGrips[index - len]
  }
  getIndexsOfVertical(index: number, len: number): LeaderGrip | undefined {
    return this.verticalGrips[index - len]
  }

  /** Changes a record that was copied for it. */
  movePolylineGripPointsAt(attrs: MLeaderAttrs, index: number, newPos: Point): void {
    const grip = this.searchIndexs(index)
    if (!grip) return
    const { point, indexs } = grip
    if (indexs.length === 2) {
      const [line, vertex] = indexs
      const moved = (points: Point[]) => points.map((p, k) => (k === vertex ? { x: newPos.x, y: newPos.y } : p))
      // Builds new arrays and a new point, so the points that the old record may share are not
      // altered. Vertex grips come from the first group, which is why the others pass through.
      attrs.leaders = attrs.leaders.map((group, g) => (g ? group : group.map((l, i) => (i === line ? moved(l) : l))))
      return
    }
    const [code] = indexs
    // Measured from the grip and not from the base, so the text doesn't jump when it is dragged by
    // another corner.
    const offset = sub(newPos, point)
    // Points that stand on the ends of landings go with them.
    attrs.leaders = this.withoutEnds(attrs.leaders)
    // The left and right grips change the length of landings. The top, bottom and text grips carry
    // the base along instead.
    if (code === GripCode.LEFT_BASE || code === GripCode.RIGHT_BASE) this.updateLandingGap(attrs, offset, code)
    else attrs.conectBasePoint = add(this.base, offset)
  }
  private withoutEnds(leaders: Point[][][]): Point[][][] {
    return leaders.map((group) =>
      group.map((line) => {
        const last = line[line.length - 1]
        // `leaderPath` adds the end again at its new place; a copy left in the line would stay
        // behind as a kink. A line's only point is kept, since it also marks the arrow.
        return line.length > 1 && samePoint(last, this.leaderEnd(last)) ? line.slice(0, -1) : line
      }),
    )
  }

  /** The text slides along its landings, whose outer ends stay. */
  private updateLandingGap(attrs: MLeaderAttrs, offset: Point, code: GripCode): void {
    const isLeft = code === GripCode.LEFT_BASE
    const [left, right] = [this.getStructLandingGap(0), this.getStructLandingGap(1)]
    const wanted = dot(offset, this.textWay)
    const isTwoSided = this.hasTwoSideLines()
    // The limits keep a landing from becoming shorter than 0. With leaders on both sides both
    // limits hold, because one landing grows by what the other loses.
    const [least, most] = [isLeft || isTwoSided ? -left : -Infinity, !isLeft || isTwoSided ? right : Infinity]
    const shift = Math.max(least, Math.min(most, wanted))
    const scale = this.getMLeaderStyleScale()
    // Landings of 4 and 4, a scale of 2 and a drag of 2 give [3, 1]. Dividing returns to style
    // units, as `getStructLandingGap` multiplies again.
    const gaps: [number, number] = [(left + shift) / scale, (right - shift) / scale]
    const structure = attrs.leaderInfo?.leaderStructure
    // With leaders on one side a single length is stored and the pair is cleared, so that an older
    // pair doesn't override it.
    const change = isTwoSided ? { landingGaps: gaps } : { landingGap: gaps[isLeft ? 0 : 1], landingGaps: undefined }
    attrs.leaderInfo = { ...attrs.leaderInfo, leaderStructure: { ...structure, ...change } }
    attrs.conectBasePoint = along(this.base, this.textWay, shift)
  }

  /** The text stays readable, so what was its left end may become its right one. */
  mirror(attrs: MLeaderAttrs, p1: Point, p2: Point): void {
    // Everything is read from `this`, which still holds the old state, while `attrs` receives the
    // result.
    const tf = mirroring(p1, p2)
    const flip = (point: Point) => transform(point, tf)
    attrs.leaders = attrs.leaders.map((group) => group.map((line) => line.map(flip)))
    const rotate = toRadian(placeText({ x: 0, y: 0 }, toDegree(this.rotation), tf).rotate)
    attrs.rotate = rotate
    const base = flip(this.base)
    // Base and a point one unit along the text are both mirrored; their difference is the mirrored
    // direction without the shift.
    const mirrored = sub(flip(add(this.base, this.textWay)), base)
    // Compares that direction with the one in which the text will be read. Mirrored on a vertical
    // axis, (1, 0) becomes (-1, 0); if the text still reads along (1, 0), the product is -1 and
    // the ends have swapped.
    const keepsEnds = dot(mirrored, { x: Math.cos(rotate), y: Math.sin(rotate) }) > 0
    if (keepsEnds) {
      attrs.conectBasePoint = base
      return
    }
    // The mirrored base is now the right end of the text, so the new base is found by going back
    // from there over the whole text.
    attrs.conectBasePoint = sub(base, this.placesAt({ x: 0, y: 0 }, rotate).right)
    const structure = attrs.leaderInfo?.leaderStructure
    const gaps = structure?.landingGaps
    // The own landing lengths are tied to left and right, so they change places along with the
    // ends.
    if (gaps)
      attrs.leaderInfo = { ...attrs.leaderInfo, leaderStructure: { ...structure, landingGaps: [gaps[1], gaps[0]] } }
  }
}
