/*
 * Measures an angle and shows it as an arc with a text while the user is still picking. Each stage
 * picks either a curve or a point: onUpdate works out the arc, onStopStage keeps the pick, and
 * onStartStage asks for the next one or finishes once isDone is set. An arc is enough by itself, a
 * line needs a second line, and a circle gives the vertex and the first point at once. The result
 * is read from the arc that was shown last, so previewArc has to last until finish.
 */
import { getDegreeToParser, AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { arcBetween, arcCenter, arcMiddle, arcSweep } from '#geometry/arc/arcMath.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { cross, distance, pointTowards, samePoint, side, sub } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import type { CurveRecord, PickedCurve } from '../dimension/pickCurve.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import { MeasureCurveJig } from './curveJigs.ts'
import { Measurement } from './measurement.ts'

const { Arc, Circle, Line } = ObjectNameEnum

/** Pixels between the vertex and the arc that shows the angle, when the picks are further away. */
const LARGEST_ARC = 60
/** Pixels, so that the text stands outside the arc. */
const LABEL_DISTANCE = 34

/** The size of an angle. It has no base direction, unlike the direction of a line. */
export function angleSizeText({ systemVariable }: Pick<DbDrawing, 'systemVariable'>, degrees: number): string {
  // Without a precision the angle is rounded to whole units.
  const { angleUnits, anglePrecision = 0 } = systemVariable
  const text = getDegreeToParser(angleUnits)(degrees, anglePrecision)
  return (angleUnits ?? AngleUnitEnum.Degree) === AngleUnitEnum.Degree ? `${text}°` : text
}

/** The smaller way about the vertex from one side of the angle to the other. */
function arcAt(vertex: Point, from: Point, to: Point, radius: number): ArcRecord | undefined {
  // A side without length has no direction, so there is no angle to show.
  if (samePoint(vertex, from) || samePoint(vertex, to)) return undefined
  // Both ends are brought to the same distance from the vertex, since the picks may lie at
  // different ones.
  const [start, end] = [from, to].map((point) => pointTowards(vertex, point, radius))
  return arcBetween(vertex, start, end, side(vertex, start, end) < 0)
}

/** Where two lines meet, seen from where they were picked; nothing for parallels. */
export function angleBetween(first: PickedCurve, second: PickedCurve, radius: number): ArcRecord | undefined {
  // A curve that is no line adds no ends, so the fourth point is missing unless both are lines.
  const ends = [first, second].flatMap(({ curve }) => endsOf(curve))
  const [a, b, c, d] = ends
  if (!d) return undefined
  // The cross product is both lengths times the sine of the angle. Measured against the lengths,
  // the limit holds for the sine alone, whatever the scale: sides of 10 and 20 at a right angle
  // give 200 against 0.0000002. A line without length gives 0 against 0 and is refused too.
  const size = distance(a, b) * distance(c, d)
  if (Math.abs(cross(sub(b, a), sub(d, c))) <= 1e-9 * size) return undefined
  const vertex = linesCrossing(a, b, c, d)
  if (!vertex) return undefined
  /** Picked at the vertex itself, a line goes the way of its longer part. */
  const towards = ({ point, curve }: PickedCurve) => {
    // The pick tells which of the angles at the crossing is meant. On a line from (0, 0) to (10,
    // 0) picked at its crossing (3, 0), the parts are 3 and 7 long, so it goes towards (10, 0).
    if (!samePoint(point, vertex)) return point
    const [from, to] = endsOf(curve)
    return distance(from, vertex) > distance(to, vertex) ? from : to
  }
  return arcAt(vertex, towards(first), towards(second), radius)
}

const endsOf = (curve: CurveRecord): Point[] =>
  curve.typeName === Line
    ? [
        { x: curve.x1, y: curve.y1 },
        { x: curve.x2, y: curve.y2 },
      ]
    : []

/** Between two lines, of an arc, between two points of a circle, or at a vertex between two points. */
export class AngleMeasurementJig extends MeasureCurveJig {
  protected readonly measurement = new Measurement(this, 'angle')
  private first?: PickedCurve
  /** The vertex and the first point, where points are picked instead of curves. */
  private points?: Point[]
  private pointed?: Point
  /**
   * Shown during the picks and measured at the end; both come from this one record.
   */
  private previewArc?: ArcRecord
  /**
   * Set when the last pick is kept; the next start of a stage then shows the result instead of
   * asking.
   */
  private isDone = false

  /**
   * An empty list counts as well: the keyword sets one before any point is there. A picked circle
   * needs just one more point, as its centre is the vertex.
   */
  private get isPointing(): boolean {
    return this.points !== undefined || this.first?.curve.typeName === Circle
  }
  private get vertex(): Point | undefined {
    if (this.points) return this.points[0]
    const curve = this.first?.curve
    return curve?.typeName === Circle ? { x: curve.cx, y: curve.cy } : undefined
  }
  /**
   * For a circle this is the place where it was picked.
   */
  private get from(): Point | undefined {
    return this.points ? this.points[1] : this.first?.point
  }
  /**
   * In drawing units. With the first point 20 pixels from the vertex the arc gets a radius of 20
   * pixels, with 200 it gets 60. Between two lines no vertex is known here, so the largest is
   * taken.
   */
  private get radius(): number {
    const largest = pixelsInDrawing(this.view, LARGEST_ARC)
    return this.from && this.vertex ? Math.min(largest, distance(this.vertex, this.from)) : largest
  }

  override onStartStage(): void {
    const { first, points } = this
    if (this.isDone) {
      this.finish()
      return
    }
    if (this.isPointing) {
      this.view.snapUtil.resetSnapOptions?.()
      this.setIsUseSnapControls(true)
      this.setCursor('cross')
      // Undefined while the vertex itself is asked for.
      this.startPos = this.vertex
      // The number of points kept so far chooses the question. For a circle there is no list, and
      // the text for its second point is used instead.
      const asked = ['noun.measure.vertex', 'noun.point.first', 'noun.point.second'][points?.length ?? 0]
      this.setMessage(this.text('cmd.specify.A', { A: points ? asked : 'cmd.arc.secondPointOf' }))
      return
    }
    // Whoever gets here with a first pick has a line: a circle went the way of points and an arc
    // has finished.
    this.askForCurve(first ? 'noun.line.second' : 'help.selectForAngle')
    if (first) return
    // Without a curve, mark takes the highlight away; the stage then starts again and asks for the
    // vertex.
    const handle = () => {
      this.points = []
      this.mark('picked')
      this.resetStage()
    }
    // Replaces the message that askForCurve has just set, to offer the points as well.
    this.setMessage(this.text('cmd.select.Aor', { A: 'help.selectForAngle' }), [
      { intlId: 'cmd.measure.byPoints', abbreviation: 'P', handle },
    ])
  }

  override onUpdate(): void {
    const { first, measurement, vertex, from } = this
    // The result is open and the picks stand still, but sizes in pixels have to follow the zoom.
    if (measurement.isExternalUIActive) {
      this.showLabels()
      return
    }
    if (this.isPointing) {
      this.pointed = this.acquirePoint(this.startPos)?.point
      // Stays undefined until both the vertex and the first point are known, so nothing is drawn
      // before the last pick.
      this.previewArc = this.pointed && vertex && from && arcAt(vertex, from, this.pointed, this.radius)
    } else {
      // An arc or a circle is of use as the first pick only; a second one has to be a line.
      this.pick(first ? [Line] : [Line, Arc, Circle])
      this.previewArc = first && this.picked && angleBetween(first, this.picked, this.radius)
    }
    this.showLabels()
  }

  private showLabels(): void {
    const { previewArc: arc, measurement } = this
    const look = { typeName: Arc, color: DEFAULT_COLOR.previewColor, lineType: 'Continuous' }
    this.setPreviewEntity('previewArc', arc && { ...look, ...arc })
    // Nothing to measure: the text of an earlier arc must go along with it.
    if (!arc) {
      this.setPreviewEntity('previewText')
      return
    }
    const center = arcCenter(arc)
    // With the largest arc the text stands 60 + 34 = 94 pixels from the vertex, on the line that
    // halves the angle.
    const outside = distance(center, arc.start) + pixelsInDrawing(this.view, LABEL_DISTANCE)
    const beside = pointTowards(center, arcMiddle(arc), outside)
    this.setPreviewEntity('previewText', measurement.label(this.textOf(arc), beside))
  }
  private textOf(arc: ArcRecord): string {
    return angleSizeText(this.drawing, toDegree(arcSweep(arc)))
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { isPointing, pointed, picked, vertex, measurement } = this
    if (measurement.isExternalUIActive) return false
    // A point on the vertex would give a side without direction. The vertex itself has nothing to
    // be compared with yet.
    if (isPointing) return pointed !== undefined && !(vertex && samePoint(vertex, pointed))
    // Parallel lines pass here; finish tells the user about them. Nothing under the pointer is
    // reported for a click, and other sources are turned down silently.
    return picked ? picked.entity !== undefined : source === 'click' && this.reject('help.selectedObjectNoAngle')
  }

  override onStopStage(): void {
    const { first, points, picked, pointed } = this
    // The first two stops fill the list with the vertex and the first point, the third one ends
    // the measuring. The cast relies on canMoveToNextStage, which lets no missing point through.
    if (points && points.length < 2) points.push(pointed as Point)
    else if (this.isPointing || first) this.isDone = true
    else if (picked) {
      this.first = picked
      this.mark('first', picked.curve)
      if (picked.curve.typeName !== Arc) return
      const { typeName: _type, ...arc } = picked.curve
      this.previewArc = arc
      this.isDone = true
    }
  }

  private finish(): void {
    const { previewArc: arc, measurement } = this
    // No arc at this stage means two parallel lines, as points on the vertex were turned down
    // before.
    if (arc) measurement.showResult([measurement.row('angle', 'word.angle', this.textOf(arc))])
    else measurement.showResult([], [this.text('help.lineIsParallel')])
    this.showLabels()
  }
}
