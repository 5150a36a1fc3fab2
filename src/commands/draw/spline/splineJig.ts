/*
 * Collects the points of a spline one by one while a preview follows the pointer, and ends with
 * the finished data. onPrepare fills the data, onStartStage words the prompt, onUpdate redraws,
 * canMoveToNextStage filters the answer and onStopStage stores it. The same stages also serve to
 * type a degree: the flag isAskingDegree switches these methods to the number, so it has to be
 * cleared before points are taken again. Choosing a method, a knot form or a degree changes the
 * data and resets the stage, which builds the prompt anew from the new values.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CONTROL, FIT } from '#database/entities/spline/record.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { GeoSpline } from '#geometry/spline/spline.ts'
import type { KnotParameterization, SplineRecord } from '#geometry/spline/splineFit.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { drawnLook } from '../drawnLook.ts'

export interface SplineData {
  type: string
  degree: number
  points: Point[]
  closed: boolean
  knotParameterization: KnotParameterization
}

/**
 * Highest degree that may be typed; splineRecord may still lower it for the points at hand.
 */
const MAX_DEGREE = 10
/**
 * The keys are the abbreviations to type. The names are stored in the data and also complete the
 * message ids, as in cmd.spline.Chord, so both uses must change together.
 */
const parameterizations = { C: 'Chord', S: 'SqrtChord', U: 'Uniform' } as const

/** As it is stored. Few points allow no high degree. */
export function splineRecord({ type, degree, points, closed, knotParameterization }: SplineData): SplineRecord {
  const [fitPoints, controlPoints] = type === FIT ? [points, []] : [[], points]
  // Lowered in the record only: with degree 3 in the data and a limit of 2 for these points, the
  // record says 2, and later points can still bring back 3.
  const allowed = Math.min(degree, GeoSpline.degree(points))
  return { type, degree: allowed, closed, knotParameterization, fitPoints, controlPoints }
}

/** A spline through its points or along them, until Enter. */
export class DrawSplineJig extends BaseJig<SplineData> {
  /**
   * Narrows the type without making a field. A real field could be reset to undefined once the
   * base constructor has run.
   */
  declare data: SplineData
  /** The degree is being typed, not a point. */
  private isAskingDegree = false

  override onPrepare(): void {
    // A subtype other than 'bp', or none, starts with control points.
    const type = this.attrs.subType === 'bp' ? FIT : CONTROL
    this.data = { type, degree: 3, points: [], closed: false, knotParameterization: 'Chord' }
  }

  // ----- prompts -----

  override onStartStage(stage: number): void {
    if (this.isAskingDegree) {
      this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false })
      this.setMessage(this.text('cmd.input.A', { A: 'cmd.spline.degreeOf' }), [], this.data.degree)
      return
    }
    const undo = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.undo() }
    const close = { intlId: 'cmd.close', abbreviation: 'C', handle: () => this.close() }
    if (stage === 0)
      this.setMessage(this.text('cmd.specify.AorB', { A: 'noun.point.first', B: '[]' }), this.formKeywords)
    else
      this.setMessage(
        this.text('cmd.input.AorB', { A: 'noun.point.next', B: '[]' }),
        stage < 3 ? [undo] : [close, undo],
      )
  }

  private get formKeywords(): Keyword[] {
    const method = { intlId: 'cmd.spline.method', abbreviation: 'M', handle: () => this.askMethod() }
    const knots = { intlId: 'cmd.spline.knots', abbreviation: 'K', handle: () => this.askKnots() }
    const degree = { intlId: 'cmd.spline.degree', abbreviation: 'D', handle: () => this.askDegree(true) }
    // Knots matter to a fitted curve only and the degree is offered for control points only, so
    // the second keyword depends on the method.
    return [method, this.data.type === FIT ? knots : degree]
  }

  private askMethod(): void {
    const way = (type: string, intlId: string, abbreviation: string): Keyword => ({
      intlId,
      abbreviation,
      isDefault: type === this.data.type,
      handle: () => {
        this.data.type = type
        this.resetStage()
      },
    })
    const ways = [way(FIT, 'cmd.spline.fit', 'F'), way(CONTROL, 'cmd.spline.control', 'CV')]
    // The current method is named in the prompt by its message id, taken from the same list that
    // marks the default.
    const value = ways.find(({ isDefault }) => isDefault)?.intlId ?? ''
    this.setMessage(this.text('cmd.spline.enterMethods', { value }), ways)
    this.setDynamicInputMessage(this.text('cmd.spline.enterMethod'), ways)
  }

  private askKnots(): void {
    const value = `cmd.spline.${this.data.knotParameterization}`
    const ways = Object.entries(parameterizations).map(([abbreviation, name]) => ({
      intlId: `cmd.spline.${name}`,
      abbreviation,
      isDefault: name === this.data.knotParameterization,
      handle: () => {
        this.data.knotParameterization = name
        this.resetStage()
      },
    }))
    this.setMessage(this.text('cmd.spline.enterKnots', { value }), ways)
    this.setDynamicInputMessage(this.text('cmd.spline.enterKnot'), ways)
  }

  private askDegree(on: boolean): void {
    // Set before the reset, so that the prompt that follows already asks for the right thing.
    this.isAskingDegree = on
    this.resetStage()
  }

  // ----- points -----

  override onUpdate(): void {
    if (this.isAskingDegree) {
      this.acquireNumber({ clearInput: false })
      return
    }
    const point = this.acquirePoint()?.point
    const { points } = this.data
    // A pointer that still rests on the last point would add it twice. The list is copied in
    // either case, so the preview doesn't share the array that onStopStage extends.
    this.show(point && !this.isLast(point) ? [...points, point] : [...points])
  }

  private isLast(point: Point): boolean {
    const last = this.data.points.at(-1)
    return last !== undefined && samePoint(last, point)
  }

  private show(points: Point[]): void {
    const { data, drawing } = this
    const look = drawnLook(drawing)
    const isCurve = points.length > 1
    // With fewer than two points this is false, and the preview is given undefined instead of a
    // curve.
    const spline = isCurve && { ...look, ...splineRecord({ ...data, points }), typeName: ObjectNameEnum.Spline }
    this.setPreviewEntity('spline', spline || undefined)
    // The points of this form lie beside the curve.
    const hasFrame = isCurve && data.type === CONTROL
    this.setPreviewEntity(
      'frame',
      hasFrame ? { typeName: ObjectNameEnum.PolylinePlus, dataArray: itemsThrough(points) } : undefined,
    )
  }

  override canMoveToNextStage(): boolean {
    const { nextPos } = this
    const { typed } = this.values
    // Numbers and points are told apart here: a typed point can't answer the question for the
    // degree, and an invalid number keeps it open.
    if (this.isAskingDegree) return isDegree(typed?.number)
    const point = typed?.point ?? nextPos
    return point !== undefined && !this.isLast(point)
  }

  override onStopStage(): void {
    if (this.isAskingDegree) {
      // The flag goes down through askDegree only after the number is stored, because the reset
      // shows the prompt for points again.
      this.data.degree = this.values.typed?.number ?? this.data.degree
      this.askDegree(false)
      return
    }
    const point = this.acquirePoint(undefined, { isEnsurePoint: true })?.point
    if (!point) return
    const { points } = this.data
    // Only x and y are kept, in an object of its own.
    points.push({ x: point.x, y: point.y })
    this.startPos = points[points.length - 1]
    // To close it by hand.
    if (points.length === 2)
      this.view.snapUtil.addModelsToSnap?.(this.drawing.createPreviewEntity(ObjectNameEnum.Point, { ...points[0] }))
  }

  override onEnterEmpty(): void {
    // While the degree is asked, an empty Enter must not finish the spline.
    if (!this.isAskingDegree) this.end(this.data)
  }

  override confirmed(): SplineData | undefined {
    // One point makes no curve, so nothing is handed over below two.
    return this.data.points.length > 1 ? this.data : undefined
  }

  private close(): void {
    this.data.closed = true
    this.end(this.data)
  }

  override undo(): void {
    const { points } = this.data
    // Without points there is nothing to take back, and the stage stays as it is.
    if (!points.pop()) return
    this.startPos = points.at(-1)
    // The stage has to match the number of points, since the prompt goes by it: taking back the
    // third point leads to stage 2, where closing is no longer offered.
    this.resetStage(points.length)
  }
}

/**
 * Whole numbers from 1 to 10 pass; 0, 2.5, 11 and a missing number don't.
 */
const isDegree = (value: number | undefined): boolean =>
  value !== undefined && Number.isInteger(value) && value > 0 && value <= MAX_DEGREE
