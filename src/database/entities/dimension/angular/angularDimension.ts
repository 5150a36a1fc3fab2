/*
 * Gives angle dimensions their grips and lets them follow the entities they measure, with one base
 * class for two lines and for a vertex with two legs. When measured points move, the subclass
 * describes the new angle as an opening: its center, its legs and the direction of its sweep. The
 * base class then places arc and text in that opening at the same share as before. This needs the
 * old attributes and geometry, so an opening is worked out before `redraw` replaces them. Grip
 * numbers also identify the ties to measured entities, so the order of the key lists must fit
 * both.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { arcMiddle, arcSweep } from '#geometry/arc/arcMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, copyPoint, cross, dot, pointTowards, samePoint, side, sub } from '#geometry/base/vec.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import { DbDimension, type GripInfo } from '../dimension.ts'
import { type AssociationOption, isHeld as isHeldBy, placesOn } from '../holds.ts'
import type { Tie } from '../following.ts'
import { GeoArcDimension } from '../geoArc.ts'
import type { AngularAttrs, ArcDimensionAttrs, PointAngularAttrs } from '../record.ts'
import { type RoundChange, roundChange } from '../roundChange.ts'
import { GeoAngularDimension, GeoPointAngularDimension } from './geoAngular.ts'
import { type Opening, placedBetween } from './opening.ts'

/**
 * Grips from 2 on are the measured points. The tables of measured points and the tie checks below
 * write these numbers out, so they must change together.
 */
const Grip = { text: 0, arc: 1, first: 2 } as const

/** What both kinds of angles do alike. */
abstract class DbAngle<A extends ArcDimensionAttrs> extends DbDimension<A> {
  abstract override toGeoDimension(): GeoArcDimension<A>
  /** The measured points in the order of their grips, which come after those of text and arc. */
  protected abstract get measured(): readonly string[]

  /** Those that can be dragged. */
  protected get draggedKeys(): readonly string[] {
    return this.measured
  }

  protected get angle(): GeoArcDimension<A> {
    return this.geo as GeoArcDimension<A>
  }
  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    const { pointKeys } = this.constructor as typeof DbDimension
    // Each missing point gets an object of its own at the origin, so later geometry finds a point
    // under each key the subclass lists.
    for (const key of pointKeys) (filled as Record<string, unknown>)[key] ??= { x: 0, y: 0 }
    return filled
  }
  protected override get measuresLength(): boolean {
    return false
  }
  override getMidPoints(): Point[] {
    return [arcMiddle(this.angle.dimArc)]
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    // Four line ends make 6 grips, a vertex with two legs makes 5.
    return { count: 2 + this.draggedKeys.length, textIndex: Grip.text }
  }
  override getGripPoints(): GripPoint[] {
    const points = this.draggedKeys.map((key) => this.attrs[key] as Point)
    return [this.angle.getTextGripPoint(), this.attrs.arcPoint, ...points].map(copyPoint)
  }

  moveTextPt(newPos: Point): void {
    // `translateTextPt` writes its result into this copy; the present attributes stay untouched
    // until the redraw.
    const next: A = { ...this.attrs }
    GeoArcDimension.translateTextPt(next, this.angle, copyPoint(newPos))
    this.redraw(next)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const point = copyPoint(newPos)
    // For a drag of the arc: leaving out the text point lets the text go back to its default
    // place.
    const { textPt: _text, ...rest } = this.attrs
    // Undefined for the text and arc grips and for an index past the end; the last branch then
    // does nothing.
    const key = this.draggedKeys[index - Grip.first]
    if (index === Grip.text) {
      // With a leader or a set `dimtmove` only the text moves, otherwise the arc comes along. The
      // flag is written after either redraw, since it is spread over the attributes that the
      // redraw left.
      if (this.attrs.leader || this.angle.fitStyle().dimtmove) this.redraw({ ...this.attrs, textPt: point })
      else this.moveTextPt(point)
      // A text stands where it was dragged to, also beside the arc.
      this.replaceAttrs({ ...this.attrs, defaultTextPt: false })
    } else if (index === Grip.arc) this.redraw({ ...rest, arcPoint: point } as A)
    else if (key) this.redraw({ ...this.attrs, [key]: point })
  }

  // ----- measured entities -----

  protected placedIn(opening: Opening): Partial<ArcDimensionAttrs> {
    return placedBetween(this.angle, opening)
  }

  /** Takes the measured points to their new places, and arc and text with them. */
  protected followPoints(points: Readonly<Record<string, Point>>, openingOf: (next: A) => Opening | undefined): void {
    // A point that no tie reports counts as unmoved, with an offset of zero.
    const offsets = this.measured.map((key) => sub(points[key] ?? (this.attrs[key] as Point), this.attrs[key] as Point))
    // Equal offsets mean the whole angle was shifted, so it is translated and arc and text keep
    // their places exactly. If all four ends move by (5, 0), that is a translation; if just one
    // does, the angle is laid out anew.
    if (offsets.every((offset) => samePoint(offset, offsets[0]))) {
      if (offsets[0].x || offsets[0].y) this.translate(offsets[0])
      return
    }
    // Without an opening the points are still taken over, while arc and text stay where they were.
    const next = { ...this.attrs, ...points }
    const opening = openingOf(next)
    this.redraw({ ...next, ...(opening && this.placedIn(opening)) })
  }
}

/**
 * Turns grip numbers into attribute names: with the line keys, grip 3 is index 1, `lineEnd1`.
 * Grips of text and arc give a negative index, find no key and are dropped. If two ties place the
 * same point, the later one wins.
 */
const namedPlaces = (ties: readonly Tie[], keys: readonly string[]): Record<string, Point> =>
  Object.fromEntries(
    ties
      .flatMap(placesOn)
      .flatMap(([grip, point]) => (keys[grip - Grip.first] ? [[keys[grip - Grip.first], point]] : [])),
  )

const lineKeys = ['lineStart1', 'lineEnd1', 'lineStart2', 'lineEnd2'] as const
const legKeys = ['centerPoint', 'linePoint1', 'linePoint2'] as const

/** Measures the angle between two lines. */
export class DbAngularDimension extends DbAngle<AngularAttrs> {
  static override readonly typeName: string = ObjectNameEnum.AngularDimension
  static override readonly drawingAttributeName: string = 'angularDimensions'
  static override readonly pointKeys: readonly string[] = [...lineKeys, 'arcPoint']
  /**
   * Both ends of a line form one entry, in contrast to the vertex kind, where each point has its
   * own.
   */
  static override readonly measuredPoints: readonly Readonly<Record<number, string>>[] = [
    { 2: 'lineStart1', 3: 'lineEnd1' },
    { 4: 'lineStart2', 5: 'lineEnd2' },
  ]
  protected get measured(): readonly string[] {
    return lineKeys
  }

  override toGeoDimension(): GeoAngularDimension {
    return new GeoAngularDimension(this.attrs, this.context)
  }

  override followEntities(ties: readonly Tie[]): DbObject[] {
    this.followPoints(namedPlaces(ties, lineKeys), (next) => this.openingAfter(next))
    return []
  }

  /** The same of the four angles, whichever end of a line is the farther one now. */
  private openingAfter(next: AngularAttrs): Opening | undefined {
    const { attrs, angle } = this
    // A passing geometry object built from the new attributes, just to find where the moved lines
    // cross.
    const center = new GeoAngularDimension(next, this.context).getCenterPoint()
    // Tells for each line whether the old arc end lay along its direction from start to end, and
    // keeps that side. For a line from (0, 0) to (100, 0) with the arc end at (-50, 0) the product
    // is negative, so the new leg points backwards from the new center.
    const [first, second] = angle.dimLinePoints.map((end, i) => {
      const [from, to] = i ? (['lineStart2', 'lineEnd2'] as const) : (['lineStart1', 'lineEnd1'] as const)
      const isAhead = dot(sub(end, angle.centerPoint), sub(attrs[to], attrs[from])) > 0
      return along(center, sub(next[to], next[from]), isAhead ? 1 : -1)
    })
    // Legs without a turn between them, as with parallel lines, span no opening.
    const turn = side(center, first, second)
    return turn ? { center, legs: [first, second], isSweep: turn < 0 } : undefined
  }
}

/** Measures the angle at a vertex, or that of an arc. */
export class DbPointAngularDimension extends DbAngle<PointAngularAttrs> {
  static override readonly typeName: string = ObjectNameEnum.PointAngularDimension
  static override readonly drawingAttributeName: string = 'pointAngularDimensions'
  static override readonly pointKeys: readonly string[] = [...legKeys, 'arcPoint']
  static override readonly measuredPoints: readonly Readonly<Record<number, string>>[] = [
    { 2: 'centerPoint' },
    { 3: 'linePoint1' },
    { 4: 'linePoint2' },
  ]
  protected get measured(): readonly string[] {
    return legKeys
  }

  override toGeoDimension(): GeoArcDimension<PointAngularAttrs> {
    return new GeoPointAngularDimension(this.attrs, this.context)
  }

  override followEntities(ties: readonly Tie[]): DbObject[] {
    const { centerPoint, linePoint1, linePoint2 } = this.attrs
    // Looks for one tie whose change of a round entity accounts for both legs. The first such tie
    // settles everything; if there is none, the points follow one by one.
    for (const tie of ties) {
      const change = isWholeIn(tie, ties) && roundChange(tie, centerPoint, linePoint1)
      if (!change || !roundChange(tie, centerPoint, linePoint2)) continue
      this.followCurve(change)
      return []
    }
    this.followPoints(namedPlaces(ties, legKeys), (next) => this.openingAfter(next))
    return []
  }

  /** On an arc the legs go to its ends, on a circle they keep their directions. */
  private followCurve({ from, to, isReversed, carry }: RoundChange): void {
    // Former arc ends go exactly onto the new ends. Another leg is carried along and then set at
    // the new radius: if the radius grows from 10 to 20, a leg 10 from the center ends up 20 from
    // it.
    const { linePoint1, linePoint2 } = this.attrs
    const place = (leg: Point): Point => {
      if (from.arc && to.arc && samePoint(leg, from.arc.start)) return copyPoint(to.arc.start)
      if (from.arc && to.arc && samePoint(leg, from.arc.end)) return copyPoint(to.arc.end)
      return pointTowards(to.center, carry(leg), to.radius)
    }
    const [first, second] = [place(linePoint1), place(linePoint2)]
    // A reversed change flips the direction of the arc, another keeps it.
    const isSweep = this.angle.dimArc.isSweep !== isReversed
    this.followPoints({ centerPoint: to.center, linePoint1: first, linePoint2: second }, () => ({
      center: to.center,
      legs: [first, second],
      isSweep,
    }))
  }

  /** A dragged leg may open the angle beyond half a turn. What is only turned or mirrored stays as it was. */
  private openingAfter({ centerPoint: center, linePoint1, linePoint2 }: PointAngularAttrs): Opening {
    const { attrs, angle } = this
    const turn = turnBetween(center, linePoint1, linePoint2)
    // Compares only sizes, so a mirrored angle, whose turn has the opposite sign, still counts as
    // rigid.
    const isRigid = numberEqual(
      Math.abs(turn),
      Math.abs(turnBetween(attrs.centerPoint, attrs.linePoint1, attrs.linePoint2)),
    )
    // Tells whether the arc covers the smaller side, which a rigid change must preserve.
    const isSmall = arcSweep(angle.dimArc) <= Math.PI
    // With legs at 0° and 90° the turn is positive: an arc of 90° gives false, counterclockwise,
    // and one of 270° gives true, clockwise. After mirroring, the turn is negative and both
    // answers flip. If the angle itself changed, the old direction stays, so 170° can grow to 190°
    // instead of jumping back to 170°.
    const isSweep = isRigid ? turn < 0 === isSmall : angle.dimArc.isSweep
    return { center, legs: [linePoint1, linePoint2], isSweep }
  }
}

/** Whether a block has the vertex too. What isn't a block has one only when it is round, which is looked up there. */
function isWholeIn({ former, options }: Tie, ties: readonly Tie[]): boolean {
  const isHeld = (grip: number) => (link: AssociationOption) => link.associationType === grip && isHeldBy(link)
  if (!former?.existBlock()) return true
  // In a block, both legs must be held by this tie and no tie may hold the vertex; otherwise the
  // vertex has a place of its own to follow.
  const hasLegs = options.some(isHeld(3)) && options.some(isHeld(4))
  return hasLegs && !ties.some((tie) => tie.options.some(isHeld(2)))
}

/** The shorter way from one direction to another, clockwise below 0. */
const turnBetween = (center: Point, a: Point, b: Point): number => {
  // Ranges from -π to π; from (1, 0) to (0, 1) around the origin it is π / 2.
  const [u, v] = [sub(a, center), sub(b, center)]
  return Math.atan2(cross(u, v), dot(u, v))
}
