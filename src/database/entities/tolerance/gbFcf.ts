/*
 * Builds a block from customedProps: a tolerance frame, texts above and below it, and a leader
 * with an arrow. Its points and the frame's location are kept in the block's own coordinates;
 * toDrawing and toOwnFrame lead from these to the drawing and back. Sizes are measured on a
 * temporary DbFcf made from the same props, so template, edges and leader agree with what is
 * drawn. When the target curve changes, followCurve shifts the leader's first point, and
 * leaveCurve ends that tie. All edits end in replaceAttrs with a new customedProps.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, rotateVector, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { attachedModels, attachedRefs, followCurves, type Sitting } from '../base/attached.ts'
import { carriedAlong, nearestPlace, piecesOf } from '../base/standing.ts'
import { turnOf } from '../base/motions.ts'
import { pointItems, shapeGroup } from '../base/propertyRows.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '../block/customBlockEntity.ts'
import { atOrigin, combined, type Placement } from '../block/placement.ts'
import { pointsToLines } from '../datum/graphics.ts'
import { arrowRecords } from '../dimension/arrowModels.ts'
import { deltaOf } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import type { DbFcf } from './fcf.ts'

export const GB_FCF = 'GB fcf'

export interface GBFcfProps {
  /** Points are offsets from the position. The first one is the leader's end on its target. */
  guideLine: { points: Point[]; ref?: { id?: string } }
  /**
   * The location is in the block's own coordinates too. There is no direction: rows run to the
   * right, and only the rotation of the block turns them.
   */
  fcf: { location: Point; text: string; styleId?: string; textStyleId?: string; dimScale?: number }
  topText: string
  bottomText: string
  /** Datum letters that sit on the frame. */
  datumIds?: string[]
}

/**
 * One shared object, which also serves as the default location and the first grip, so it must not
 * be written to.
 */
const ORIGIN: Point = { x: 0, y: 0 }

/**
 * Lays the attributes and the type name side by side, as template records want them; typeName
 * comes last so that it wins.
 */
const arrowHead = (tip: Point, next: Point, size: number): TemplateRecord[] =>
  arrowRecords('closedFilled', { tip, angle: directionAngle(next, tip), size }).map(({ typeName, attrs }) => ({
    ...attrs,
    typeName,
  }))

/** A tolerance frame with texts above and below it, and a leader that points at what it speaks of. */
export class DbGBFcf extends DbCustomBlockEntity<GBFcfProps> implements Sitting {
  static override readonly typeName: string = GB_FCF
  static override readonly defaultProps: GBFcfProps = {
    guideLine: { points: [] },
    fcf: { location: ORIGIN, text: '' },
    topText: '',
    bottomText: '',
  }
  /**
   * Of the shared paths only those of datumIds fit, because the target of the leader is kept
   * inside guideLine and needs a path of its own.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    ...attachedRefs.filter(({ path }) => path.includes('datumIds')),
    { path: 'customedProps.guideLine.ref.id', lone: 'drop' },
    { path: 'customedProps.fcf.styleId', type: RefIdType.DimensionStyle },
    { path: 'customedProps.fcf.textStyleId', type: RefIdType.TextStyle },
  ]

  override beforeSetAttrs(record: CustomAttrs<GBFcfProps>): CustomAttrs<GBFcfProps> {
    // Done whenever a record is set, so the drawing has the follower as soon as it has such a
    // frame.
    this._drawing.followers.add(followCurves, 'hosted')
    return super.beforeSetAttrs(record)
  }

  // ----- content -----

  private frameOf({ fcf }: GBFcfProps): DbFcf {
    // Setting a record fills in defaults, so a copy is handed over and the props stay as they are.
    return this._drawing.createTempEntity<DbFcf>(ObjectNameEnum.FeatureControlFrame, { ...fcf })
  }

  override buildTemplateEntitiesAttributes(props: GBFcfProps): TemplateRecord[] {
    const { guideLine, fcf, topText, bottomText } = props
    // Measured from the props passed in, which need not be the stored ones.
    const geo = this.frameOf(props).toGeoFcf()
    // Without a font size of its own the frame counts as 3.5 high here: at a scale of 2 the texts
    // and the arrow get 7.
    const size = (geo.attrs.fontSize || 3.5) * geo.scale
    // The lower text has to clear all rows. With y at 0, two rows of 8 and a size of 3, the texts
    // are placed at 1 and at -17.
    const height = geo.rects.reduce((sum, rect) => sum + rect.height, 0)
    const { x, y } = fcf.location
    // Empty content gives no record, so no empty text gets into the block.
    const text = (content: string, position: Point, verticalMode: VerticalMode): TemplateRecord[] =>
      content
        ? [
            {
              typeName: ObjectNameEnum.MultiText,
              delta: deltaOf(content),
              position,
              verticalMode,
              alignment: 'start',
              fontSize: size,
              ...(fcf.textStyleId && { textStyleId: fcf.textStyleId }),
            },
          ]
        : []
    const { points } = guideLine
    // The end at the frame is worked out each time and not stored, so it keeps to the frame when
    // the width changes. Without points there is no leader at all.
    const lead = points.length ? [...points, this.leaderEnd(props, geo.rects, points[points.length - 1])] : []
    // Two equal points give no direction for an arrow.
    const isArrow = lead.length > 1 && !samePoint(lead[0], lead[1])
    return [
      { typeName: ObjectNameEnum.FeatureControlFrame, ...fcf },
      ...pointsToLines(lead),
      ...(isArrow ? arrowHead(lead[0], lead[1], size) : []),
      ...text(topText, { x, y: y + size / 3 }, VerticalMode.bottom),
      ...text(bottomText, { x, y: y - height - size / 3 }, VerticalMode.top),
    ]
  }

  /** The frame with another text: it grows away from its leader. */
  withText(text: string): GBFcfProps['fcf'] {
    // Only returns the new frame; storing it is left to the caller.
    const { customedProps } = this
    const { fcf, guideLine } = customedProps
    // The first row counts, since the leader ends there; a frame without rows has a width of 0.
    const widthOf = (frame: GBFcfProps['fcf']) =>
      this.frameOf({ ...customedProps, fcf: frame }).toGeoFcf().rects[0]?.width ?? 0
    const next = { ...fcf, text }
    const [before, after] = [widthOf(fcf), widthOf(next)]
    const { location } = fcf
    // True when the leader comes from the right, and then the right edge must hold. With x at 0, a
    // width going from 20 to 30 and the last point at 40, x becomes -10 and the right edge stays
    // at 20. Without points the left edge holds.
    const isLeft = (guideLine.points.at(-1)?.x ?? location.x) > location.x + before / 2
    return isLeft ? { ...next, location: { x: location.x + before - after, y: location.y } } : next
  }

  /** In the middle of the side of the first row that the leader comes from. */
  private leaderEnd(
    { fcf: { location } }: GBFcfProps,
    rects: readonly { width: number; height: number }[],
    from: Point,
  ): Point {
    const [first] = rects
    if (!first) return location
    const y = location.y - first.height / 2
    // With x at 0 and a width of 20, a leader from 12 ends at 20; one from exactly 10 ends on the
    // left, at 0.
    return { x: from.x > location.x + first.width / 2 ? location.x + first.width : location.x, y }
  }

  // ----- edges -----

  /** Of the rows and between the cells, in the drawing. */
  getEdges(): [Point, Point][] {
    return this.frameOf(this.customedProps)
      .entities()
      .flatMap((piece) => {
        // Leaves out the texts, so that only borders and the lines between cells count.
        if (piece.typeName !== ObjectNameEnum.Line && piece.typeName !== ObjectNameEnum.Rect) return []
        // The answer may be one item, a list or nothing; all become a flat list.
        const items = [piece.toPolylineItem() ?? []].flat() as { startPoint: Point; endPoint: Point }[]
        return items.map(({ startPoint, endPoint }): [Point, Point] => [
          this.toDrawing(startPoint),
          this.toDrawing(endPoint),
        ])
      })
  }
  getGeoLines(): [Point, Point][] {
    return this.getEdges()
  }
  getNearestLinePoint(point: Point): { snapPos: Point; minIndex: number; minDist: number } {
    // Without edges minDist stays Infinity, which tells the caller that nothing was found.
    // Otherwise minIndex is a place in the list of getEdges.
    let best = { snapPos: { x: 0, y: 0 }, minIndex: 0, minDist: Infinity }
    for (const [minIndex, [a, b]] of this.getEdges().entries()) {
      const snapPos = nearestOnSegment(a, b, point)
      const minDist = distance(snapPos, point)
      // At equal distance, as in a corner, the earlier edge is kept.
      if (minDist < best.minDist) best = { snapPos, minIndex, minDist }
    }
    return best
  }

  // ----- what it sits on, and what sits on it -----

  override getPassiveModels(source?: string): DbEntity[] {
    return attachedModels(this, source)
  }

  /** The frame stays, and the first piece of its leader square to the target. */
  followCurve(curve: DbEntity, former: DbEntity): void {
    const { customedProps } = this
    const [end, corner] = customedProps.guideLine.points
    if (!end) return
    // Where the leader has no corner, it leads straight to the frame.
    const next = corner ?? this.leaderEnd(customedProps, this.frameOf(customedProps).toGeoFcf().rects, end)
    // Curves are in drawing coordinates, so the leader's end is taken there as well. On a false
    // answer it stays where it is.
    if (!carriedAlong(curve, former, this.toDrawing(end))) return
    // The nearest place makes the first piece square: over a curve along the x axis, a corner at
    // (5, 8) gives (5, 0). If there is none, the leader is left alone.
    const foot = nearestPlace(piecesOf(curve), this.toDrawing(next))?.point
    if (foot) this.writePoint(0, this.toOwnFrame(foot))
  }
  leaveCurve(): void {
    const { guideLine } = this.customedProps
    // Writes the points alone, which drops ref and with it the tie to the target.
    this.writeProps({ guideLine: { points: guideLine.points } })
  }

  /**
   * Merges only the top level: whoever changes guideLine must pass the whole of it, or ref gets
   * lost.
   */
  private writeProps(changes: Partial<GBFcfProps>): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  private writePoint(index: number, offset: Point): void {
    const { guideLine } = this.customedProps
    const points = guideLine.points.map((point, i) => (i === index ? offset : point))
    this.writeProps({ guideLine: { ...guideLine, points } })
  }

  // ----- grips -----

  override getRelativeGripPoints(): GripPoint[] {
    // The first grip is the position, so grip 1 is point 0 of the leader, and so on.
    return [ORIGIN, ...(this.customedProps.guideLine.points ?? [])]
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    const { guideLine } = this.customedProps
    if (index > 0) {
      // Pulling the end on the target by hand unties it. writePoint reads the props again after
      // this, so it doesn't bring ref back.
      if (index === 1) this.leaveCurve()
      this.writePoint(index - 1, this.toOwnFrame(newPos))
      return
    }
    // The leader stays where it is.
    const points = guideLine.points.map((point) => this.offsetFrom(newPos, this.toDrawing(point)))
    const customedProps = { ...this.customedProps, guideLine: { ...guideLine, points } }
    // Position and offsets go in together, since either alone would shift the leader. At rotation
    // 0, moving the position from 0 to 3 turns an offset of 10 into 7, still at 10 in the drawing.
    this.replaceAttrs({ ...this.attrs, position: { x: newPos.x, y: newPos.y }, customedProps })
  }

  /** A place as seen from another one by a frame at this angle. */
  private offsetFrom(position: Point, place: Point): Point {
    // Turns back by the rotation of the block: at 90 degrees, a place 5 above the position becomes
    // the offset (5, 0).
    return rotateVector(sub(place, position), -toRadian(this.attrs.rotate))
  }

  // ----- moving: the points go along, and the frame lies as it did -----

  protected override writePlacement(
    _place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Leads from the block's own coordinates straight to the final places, with the present
    // placement included.
    const whole = combined(tf(), this.getTransformMatrix())
    const position = transform(ORIGIN, whole)
    const { customedProps } = this
    const { guideLine, fcf } = customedProps
    const factor = Matrix.calcScaleValue(whole)
    // The points really turn while the rotation stays. At rotation 0, a quarter turn about the
    // position makes the offset (10, 0) into (0, 10).
    const points = guideLine.points.map((point) => this.offsetFrom(position, transform(point, whole)))
    const isScaled = Math.abs(factor - 1) > 1e-9
    // At a factor of 2 the location (5, 3) becomes (10, 6) and a scale of 1.5 becomes 3. When
    // nothing is scaled this is false and adds nothing, so a scale from the style stays in force.
    const grown = isScaled && {
      location: { x: fcf.location.x * factor, y: fcf.location.y * factor },
      dimScale: this.frameOf(customedProps).toGeoFcf().scale * factor,
    }
    const props = { ...customedProps, guideLine: { ...guideLine, points }, fcf: { ...fcf, ...grown } }
    const { rotate } = this.attrs
    // Position and rotation come after atOrigin so that they win over its values.
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), position, rotate, customedProps: props }, skipChangedKeys)
  }

  /** In a turned block the frame turns with the rest. */
  override placeBy(tf: MatrixRecord): void {
    this.transformBy(tf)
    const { guideLine } = this.customedProps
    // The order matters: transformBy has moved the points but kept the rotation, so their places
    // are taken now, before the rotation changes. Then offsetFrom works with the new one: after a
    // quarter turn an offset of (10, 0), made (0, 10) by transformBy, is (10, 0) again.
    const lead = guideLine.points.map((point) => this.toDrawing(point))
    this.replaceAttrs({ ...this.attrs, rotate: this.attrs.rotate + turnOf(tf) })
    this.writeProps({ guideLine: { ...guideLine, points: lead.map((at) => this.offsetFrom(this.attrs.position, at)) } })
  }

  override setProperty(key: string, value: unknown): void {
    // A change that dragsPosition has dealt with must not reach the base class as well.
    if (!this.dragsPosition(key, value)) super.setProperty(key, value)
  }
  override getProperty(): PropertyGroup[] {
    const place = pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true })
    // The base class is asked to leave out its shapes, and the group with the position and both
    // texts is given here.
    return [
      ...super.getProperty({ withShapes: false }),
      shapeGroup([
        ...place,
        { name: 'customedProps.topText', intlId: 'noun.tolerance.topText', kind: 'string' },
        { name: 'customedProps.bottomText', intlId: 'noun.tolerance.bottomText', kind: 'string' },
      ]),
    ]
  }
}

export const isDbGBFcf = (object: unknown): object is DbGBFcf => object instanceof DbGBFcf
