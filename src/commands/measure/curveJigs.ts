/*
 * Measures a single picked curve, and gives other jigs the means to pick and highlight one. The
 * first class holds the picking, the messages and the answer to Enter. The second adds the course
 * of a measurement with one pick: each update looks for a curve, and the step that would lead on
 * shows its rows and labels instead, so the jig stays in its stage. The radius and arc length jigs
 * supply the curve types, the texts, the rows and the labels.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { arcCircle, arcLength, arcMiddle } from '#geometry/arc/arcMath.ts'
import { lerp, pointTowards, samePoint } from '#geometry/base/vec.ts'
import { CurvePicker, type CurveRecord, type CurveType, type PickedCurve } from '../dimension/pickCurve.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import type { InfoRow } from './displayInfo.ts'
import { Measurement } from './measurement.ts'

const { Arc, Circle, Line } = ObjectNameEnum

/** Measures a curve that is picked. */
export abstract class MeasureCurveJig extends BaseJig {
  protected abstract readonly measurement: Measurement
  /**
   * Made right after the constructor of the base class, which must have set the view by then.
   */
  private readonly picker = new CurvePicker(this.view)
  protected picked?: PickedCurve

  protected pick(types: readonly CurveType[]): void {
    const pos = this.acquirePoint()?.point
    // Without a position or a fitting curve this becomes undefined, and mark then removes the old
    // highlight.
    this.picked = pos && this.picker.pick(pos, types)
    this.mark('picked', this.picked?.curve)
  }
  protected mark(name: string, curve?: CurveRecord): void {
    const look = { color: DEFAULT_COLOR.selectColor, lineType: 'Continuous' }
    // The look comes last, so that it wins over the colour and line type of the curve itself.
    this.setPreviewEntity(name, curve && ({ ...curve, ...look } as PreviewRecord))
  }
  protected askForCurve(message: string): void {
    // A snap would pull the position off the curve under the pointer, so it is switched off for
    // picking.
    this.view.snapUtil.onlyEnableSomeObjSnap?.([])
    this.setIsUseSnapControls(false)
    this.setCursor('rect')
    this.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
    this.setMessage(this.text('cmd.select.A', { A: message }))
  }
  /**
   * Returns false as its type says, so that a check can complain and refuse in one expression.
   */
  protected reject(message: string): false {
    this.addHistroy(this.text(message))
    this.repeatMessage()
    return false
  }

  override onEnterEmpty(): void {
    // Enter before anything was picked ends with an empty result.
    if (this.measurement.isExternalUIActive) this.measurement.again()
    else this.measurement.showResult([])
  }
}

/** Something about one curve. */
abstract class OneCurveJig extends MeasureCurveJig {
  protected abstract readonly types: readonly CurveType[]
  protected abstract readonly asked: string
  protected abstract readonly rejection: string
  protected abstract rowsOf(curve: CurveRecord): InfoRow[]
  /**
   * Apart from the rows because it runs more often: once with the result and again at each update
   * while that is open.
   */
  protected abstract showLabels(picked: PickedCurve): void

  override onStartStage(): void {
    this.askForCurve(this.asked)
  }
  override onUpdate(): void {
    const { isExternalUIActive } = this.measurement
    // While the result is open the pick is frozen; otherwise moving the pointer would change the
    // curve under the numbers.
    if (!isExternalUIActive) this.pick(this.types)
    else if (this.picked) this.showLabels(this.picked)
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { picked, measurement } = this
    if (measurement.isExternalUIActive) return false
    // An empty click gets the rejection; other sources are refused without a word.
    if (!picked) return source === 'click' && this.reject(this.rejection)
    measurement.showResult(this.rowsOf(picked.curve))
    this.showLabels(picked)
    return false
  }
}

type RoundRecord = Exclude<CurveRecord, { typeName: typeof Line }>
/**
 * An arc is measured by the whole circle it belongs to. Lines are left out of the type, so the
 * casts below rely on the picker being given arcs and circles alone.
 */
const circleOf = (curve: RoundRecord) => (curve.typeName === Arc ? arcCircle(curve) : curve)

/** Radius and diameter of an arc or a circle. */
export class RadiusJig extends OneCurveJig {
  protected readonly measurement = new Measurement(this, 'radius')
  protected readonly types = [Arc, Circle]
  protected readonly asked = 'help.selectArcOrCircle'
  protected readonly rejection = 'help.selectedObjectNotCircleOrArc'

  protected rowsOf(curve: CurveRecord): InfoRow[] {
    const { radius } = circleOf(curve as RoundRecord)
    return [
      this.measurement.length('radius', 'word.radius', radius),
      this.measurement.length('diameter', 'word.diameter', 2 * radius),
    ]
  }

  /** The radius through the picked point, with room for its length in the middle. */
  protected showLabels({ curve, point }: PickedCurve): void {
    const { cx, cy, radius } = circleOf(curve as RoundRecord)
    const center = { x: cx, y: cy }
    // At the centre itself there is no direction in which to draw the radius.
    if (samePoint(center, point)) return
    const onCircle = pointTowards(center, point, radius)
    // Takes fractions of the way from the centre to the circle. With a radius of 100 the lines run
    // from 0 to 40 and from 60 to 100, and the text stands at 50 in the gap.
    const part = (from: number, to: number): PreviewRecord => {
      const [a, b] = [lerp(center, onCircle, from), lerp(center, onCircle, to)]
      return { typeName: Line, x1: a.x, y1: a.y, x2: b.x, y2: b.y, lineType: 'HIDDEN2', color: '#cccccc' }
    }
    this.setPreviewEntity('previewLine1', part(0, 0.4))
    this.setPreviewEntity('previewLine2', part(0.6, 1))
    const text = this.drawing.getLinearUnitStr(radius)
    this.setPreviewEntity('previewText', this.measurement.label(text, lerp(center, onCircle, 0.5)))
  }
}

/** The length of an arc, also of one in a polyline. */
export class ArcLengthJig extends OneCurveJig {
  protected readonly measurement = new Measurement(this, 'arcLength')
  protected readonly types = [Arc]
  protected readonly asked = 'help.selectArcOrPolylineArcSegment'
  protected readonly rejection = 'help.selectedObjectNotArcOrPolylineArc'

  protected rowsOf(curve: CurveRecord): InfoRow[] {
    // Only arcs are asked for, so the empty list mainly narrows the type.
    return curve.typeName === Arc ? [this.measurement.length('length', 'noun.arcLength', arcLength(curve))] : []
  }
  protected showLabels({ curve }: PickedCurve): void {
    if (curve.typeName !== Arc) return
    const text = this.drawing.getLinearUnitStr(arcLength(curve))
    // The text stands on the arc, halfway along it.
    this.setPreviewEntity('previewText', this.measurement.label(text, arcMiddle(curve)))
  }
}
