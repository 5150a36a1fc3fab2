/*
 * Keeps a jogged radius as four points and leaves measuring and drawing to the geometry built from
 * them. Grips that shape the line go through a trial geometry first, so a rejected shape never
 * reaches the record. A change of the measured curve takes the other way in: it carries the whole
 * figure along with the arrowhead. Both ways end in a redraw with the complete attributes, not
 * just the changed ones.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, midPoint, pointTowards, samePoint, sub } from '#geometry/base/vec.ts'
import { DbDimension, type GripInfo } from '../dimension.ts'
import type { Tie } from '../following.ts'
import { extArcOf, turnedArc } from '../radial/extArc.ts'
import type { JoggedAttrs } from '../record.ts'
import { type RoundChange, roundChange, roundOn } from '../roundChange.ts'
import { GeoJoggedDimension } from './geoJogged.ts'

/**
 * These numbers are positions in the list that getGripPoints returns, so both must keep one order.
 * The center grip moves overrideCenter, not the true centre.
 */
const Grip = { chord: 0, center: 1, jog: 2, text: 3 } as const

/** Measures the radius of a circle or an arc whose centre is off the sheet. */
export class DbJoggedDimension extends DbDimension<JoggedAttrs> {
  static override readonly typeName: string = ObjectNameEnum.JoggedDimension
  static override readonly drawingAttributeName: string = 'joggedDimensions'
  static override readonly pointKeys: readonly string[] = ['center', 'chordPoint', 'overrideCenter', 'joggedPoint']

  /**
   * The order counts, because each default builds on points filled before it. A record with only a
   * centre at (5, 5) gets all four points there, as separate copies.
   */
  override beforeSetAttrs(record: JoggedAttrs): JoggedAttrs {
    const filled = super.beforeSetAttrs(record)
    filled.center ??= { x: 0, y: 0 }
    filled.chordPoint ??= copyPoint(filled.center)
    filled.overrideCenter ??= copyPoint(filled.center)
    filled.joggedPoint ??= midPoint(filled.chordPoint, filled.overrideCenter)
    return filled
  }

  override toGeoDimension(): GeoJoggedDimension {
    return new GeoJoggedDimension({ ...this.measuredArc, ...this.attrs }, this.context)
  }
  /** Records of other programs only name the arc. */
  private get measuredArc(): Partial<JoggedAttrs> {
    const { center, chordPoint, extArcStartAngle } = this.attrs
    // A start angle in the record wins, even 0, since only undefined counts as absent. Without a
    // tie there is no curve to ask.
    if (extArcStartAngle !== undefined || !this.isTied) return {}
    const [curve] = this.getAssociatedEntities()
    const round = curve && roundOn(curve, { center, radius: distance(center, chordPoint) })
    return round ? extArcOf(round) : {}
  }
  protected get jogged(): GeoJoggedDimension {
    return this.geo as GeoJoggedDimension
  }
  protected override turnedAttrs(tf: MatrixRecord): Partial<JoggedAttrs> {
    return turnedArc(this.attrs, tf)
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    return { count: 4, textIndex: Grip.text }
  }
  override getGripPoints(): GripPoint[] {
    const { chordPoint, overrideCenter, joggedPoint } = this.attrs
    return [chordPoint, overrideCenter, joggedPoint, this.jogged.getTextGripPoint()].map(copyPoint)
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    const { attrs } = this
    const point = copyPoint(newPos)
    // The text may go anywhere, so it skips the check for a legal jog.
    if (index === Grip.text) this.redraw({ ...attrs, textPt: point, defaultTextPt: false })
    else if (index === Grip.center) this.reshape({ overrideCenter: point })
    else if (index === Grip.jog) this.reshape({ joggedPoint: point })
    else if (index === Grip.chord && !samePoint(attrs.center, point))
      this.reshape({ chordPoint: pointTowards(attrs.center, point, distance(attrs.center, attrs.chordPoint)) })
  }

  /** A line that cannot be drawn stays as it was. A text that stood on it goes back to its place. */
  private reshape(changes: Partial<JoggedAttrs>): void {
    const { attrs, jogged, context } = this
    const next = { ...attrs, ...changes }
    const geo = new GeoJoggedDimension(next, context)
    if (!geo.isLegal()) return
    const { textPt, ...rest } = next
    // Both geometries are asked, so a text that already stood beside the line keeps its place.
    const hasLeft = textPt && jogged.isOnChordLine(textPt) && !geo.isOnChordLine(textPt)
    this.redraw(hasLeft ? (rest as JoggedAttrs) : next)
  }

  // ----- the measured curve -----

  override followEntities(ties: readonly Tie[]): DbObject[] {
    // The first tie that yields a change decides, and later ones are not looked at.
    for (const tie of ties) {
      const change = roundChange(tie, this.attrs.center, this.attrs.chordPoint)
      if (change) this.followCurve(change)
      if (change) break
    }
    return []
  }

  /** All of it stays at the arrowhead, in its shape. */
  private followCurve({ to, carry }: RoundChange): void {
    const { attrs } = this
    // The arrowhead is carried first and then put on the new circle; place gives the other points
    // the same correction. If carry leaves it at (10, 0) and the radius about (0, 0) is now 15,
    // everything shifts by a further (5, 0).
    const turned = carry(attrs.chordPoint)
    const chordPoint = pointTowards(to.center, turned, to.radius)
    const place = (point: Point) => add(carry(point), sub(chordPoint, turned))
    const { overrideCenter, joggedPoint, textPt } = attrs
    this.redraw({
      ...attrs,
      center: to.center,
      chordPoint,
      overrideCenter: place(overrideCenter),
      joggedPoint: place(joggedPoint),
      ...(textPt && { textPt: place(textPt) }),
      ...(to.arc && extArcOf(to)),
    })
  }
}
