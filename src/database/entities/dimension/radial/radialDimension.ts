/*
 * Stores a measured line by its two ends and keeps the text in step with it when a grip is
 * dragged, the measured curve changes or the style turns the text. The geometry object works out
 * positions from the attributes, and this class writes the results back through redraw. Turning
 * the line and following a changed radius both end in one method, which sets the ends first and
 * then carries the text along. Values of the old geometry have to be read before that redraw.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, distance, pointTowards, polar, samePoint, sub } from '#geometry/base/vec.ts'
import { DbDimension, type GripInfo } from '../dimension.ts'
import type { Tie } from '../following.ts'
import type { RadialAttrs } from '../record.ts'
import { type RoundChange, roundChange } from '../roundChange.ts'
import { type StyleOverrides, useOf } from '../style.ts'
import { extArcOf, turnedArc } from './extArc.ts'
import { GeoRadialDimension } from './geoRadial.ts'

/**
 * The numbers are positions in the list that getGripPoints returns, so both must keep the same
 * order.
 */
const Grip = { farEnd: 0, chord: 1, text: 2 } as const

/** Measures a circle or an arc, from its centre to a point of it. */
export class DbRadialDimension extends DbDimension<RadialAttrs> {
  static override readonly typeName: string = ObjectNameEnum.RadialDimension
  static override readonly drawingAttributeName: string = 'radialDimensions'
  static override readonly pointKeys: readonly string[] = ['chordPoint', 'center', 'farChordPoint']

  /**
   * The attribute that holds the far end of the line. A subclass may answer 'farChordPoint', and
   * the far end is then the point opposite the chord point instead of the centre.
   */
  protected get farKey(): 'center' | 'farChordPoint' {
    return 'center'
  }
  override beforeSetAttrs(record: RadialAttrs): RadialAttrs {
    const filled = super.beforeSetAttrs(record)
    // The chord point is filled first because a missing far end takes its place from it. With
    // neither given, both ends are at the origin.
    filled.chordPoint ??= { x: 0, y: 0 }
    filled[this.farKey] ??= copyPoint(filled.chordPoint)
    return filled
  }

  override toGeoDimension(): GeoRadialDimension {
    return new GeoRadialDimension(this.attrs, this.context)
  }
  protected get radial(): GeoRadialDimension {
    return this.geo as GeoRadialDimension
  }
  protected override turnedAttrs(tf: MatrixRecord): Partial<RadialAttrs> {
    return turnedArc(this.attrs, tf)
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    return { count: 3, textIndex: Grip.text }
  }
  override getGripPoints(): GripPoint[] {
    return [this.radial.farEnd, this.attrs.chordPoint, this.radial.getTextGripPoint()].map(copyPoint)
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    const { attrs } = this
    const point = copyPoint(newPos)
    // A dragged far end changes that one attribute alone; the chord point and the text stay where
    // they are.
    if (index === Grip.farEnd) this.redraw({ ...attrs, [this.farKey]: point })
    else if (index === Grip.chord) this.turnTo(point)
    else if (index === Grip.text)
      this.redraw({ ...attrs, ...this.endsBelow(point), textPt: point, defaultTextPt: false })
  }

  /** The line turns to a text that is dragged, unless the style lets it go alone. */
  private endsBelow(textPt: Point): Partial<RadialAttrs> {
    const { radial, context } = this
    if (radial.fitStyle().dimtmove === 2) return {}
    // A trial geometry with the line turned straight to the text tells how the text would stand
    // there. If it counts as out, the line is aimed at its end for that text: a level text at
    // (-110, 120) has this end at (-90, 120). Otherwise a level text leaves the line as it was.
    const ends = this.endsTowards(textPt)
    const turned = new GeoRadialDimension({ ...this.attrs, ...ends, textPt, defaultTextPt: false }, context)
    if (turned.isPointOnOut(textPt)) return this.endsTowards(turned.getLineEndFor(textPt))
    return turned.isLevel() ? {} : ends
  }

  /** The ends of the measured line, turned about the centre of the circle. */
  private endsTowards(point: Point): Partial<RadialAttrs> {
    const { circleCenter: center } = this.radial
    const { chordPoint } = this.attrs
    // The centre itself gives no direction, so no ends are returned and the line stays as it is.
    if (samePoint(center, point)) return {}
    // The distance to the centre is kept. A chord point at (60, 80) around the origin, turned
    // towards (0, -150), becomes (0, -100).
    const chord = pointTowards(center, point, distance(center, chordPoint))
    const far = this.farKey === 'center' ? center : { x: 2 * center.x - chord.x, y: 2 * center.y - chord.y }
    return { chordPoint: chord, [this.farKey]: far }
  }
  /** Everything goes round with the arrowhead. */
  private turnTo(point: Point): void {
    const { attrs, radial } = this
    const { circleCenter: center } = radial
    const ends = this.endsTowards(point)
    // The point was on the centre, so there is no angle to turn by.
    if (!ends.chordPoint) return
    const turn = directionAngle(center, ends.chordPoint) - directionAngle(center, attrs.chordPoint)
    this.placeEnds(ends, (p) => polar(center, distance(center, p), directionAngle(center, p) + turn))
  }

  /** Takes new ends. The text goes with its end of the line, and a level one stays level beside it. */
  private placeEnds(ends: Partial<RadialAttrs>, carry: (point: Point) => Point): void {
    const { attrs, radial } = this
    const { textPt } = attrs
    // The knee belongs to the old line, so it is read before the redraw below.
    const { knee } = radial
    this.redraw({ ...attrs, ...ends })
    if (!textPt) return
    const end = carry(knee ?? textPt)
    // The side is asked of the geometry after the new ends are set. With a text at (-110, 120) and
    // its knee at (-90, 120), a knee carried to (90, 120) gives 20 to the right, and the text
    // lands at (110, 120).
    const beside = knee ? Math.abs(textPt.x - knee.x) * this.radial.getDirection(end) : 0
    this.redraw({ ...this.attrs, textPt: { x: end.x + beside, y: end.y } })
  }

  // ----- the measured curve -----

  override followEntities(ties: readonly Tie[]): DbObject[] {
    const { circleCenter } = this.radial
    for (const tie of ties) {
      // The first tie that yields a change decides, and the ones after it are not looked at.
      const change = roundChange(tie, circleCenter, this.attrs.chordPoint)
      if (change) this.followCurve(change)
      if (change) break
    }
    return []
  }

  private followCurve({ from, to, carry }: RoundChange): void {
    const { attrs } = this
    // The carried point gives only the direction; the new radius gives the distance, so the result
    // is on the new circle.
    const place = (point: Point) => pointTowards(to.center, carry(point), to.radius)
    const chordPoint = place(attrs.chordPoint)
    const offset = sub(to.center, from.center)
    // With an equal radius and a chord point that moved just as the centre did, the whole
    // dimension is shifted and nothing has to be placed anew.
    if (numberEqual(from.radius, to.radius) && samePoint(sub(chordPoint, attrs.chordPoint), offset)) {
      if (offset.x || offset.y) this.translate(offset)
      // The angles of the arc can change even when the offset is zero. They are added to
      // this.attrs, as the local attrs were read before the shift.
      if (to.arc) this.replaceAttrs({ ...this.attrs, ...extArcOf(to) })
      return
    }
    const far = attrs.farChordPoint && this.farKey === 'farChordPoint' ? place(attrs.farChordPoint) : to.center
    // A text outside stays as far from the circle, one inside keeps its place between centre and circle.
    const carryText = (point: Point) => {
      const away = distance(from.center, point)
      const isOutside = away > from.radius
      // If the radius grows from 100 to 200, a text at 150 goes to 250, still 50 outside, and one
      // at 50 goes to 100, still halfway.
      const reach = isOutside ? to.radius + away - from.radius : (away * to.radius) / from.radius
      return pointTowards(to.center, carry(point), reach)
    }
    this.placeEnds({ chordPoint, [this.farKey]: far, ...(to.arc && extArcOf(to)) }, carryText)
  }

  // ----- style -----

  override needUpdateDimensionByStyle(newStyle: Parameters<DbDimension['needUpdateDimensionByStyle']>[0]): boolean {
    const { textAlign } = this.getDimensionStyleInfo().getText()
    const attrs = newStyle.attrs as Readonly<Record<string, StyleOverrides | null | undefined>>
    const use = useOf(this.typeName)
    // An override for this kind of dimension comes before the one for all dimensions, and without
    // either the present alignment stands. A different alignment needs an update because the
    // stored text point depends on it.
    const next = (use && attrs[use]?.text?.textAlign) ?? attrs.allDim?.text?.textAlign
    return (next ?? textAlign) !== textAlign || super.needUpdateDimensionByStyle(newStyle)
  }
  override updateDimensionByStyle(): void {
    super.updateDimensionByStyle()
    // This runs after the inherited update, so the text point is worked out from the new style. A
    // dimension without a stored point has nothing to move.
    if (this.attrs.textPt) this.redraw({ ...this.attrs, textPt: this.radial.getTextPointInStyle() })
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = 1e-6): boolean {
    const angles = ['extArcStartAngle', 'extArcEndAngle'] as const
    const isAlike = (key: (typeof angles)[number]) =>
      numberEqual(this.attrs[key] ?? 0, (target.attrs as unknown as RadialAttrs)[key] ?? 0, tol)
    return super.checkSimilar(target, tf, tol) && angles.every(isAlike)
  }
}
