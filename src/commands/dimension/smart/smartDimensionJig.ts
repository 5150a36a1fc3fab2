import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, leftNormal, mul, pointTowards } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { angular } from '../angular/angular.ts'
import { DimensionJig } from '../dimensionJig.ts'
import type { Answer, DimensionRecord, DimensionStep } from '../kind.ts'
import { aligned } from '../linear.ts'
import type { CurveRecord, CurveType } from '../pickCurve.ts'
import { roundOf } from '../radial/radial.ts'
import { dimensionMap, edgeMap, type KindName } from './edges.ts'
import { areApart, parallel } from './parallel.ts'

const { Arc, Circle, Line } = ObjectNameEnum

const REMEMBERED = 'smartDimension'
/** Milliseconds on a curve before something is offered for it. What the pointer only passes would flicker. */
const REST = 50
/** Between two moves of the pointer; longer ones are pauses. */
const SLOWEST = 300
/** From a curve under the pointer to the dimension that is offered for it, in sizes of the pick box. */
const BESIDE = 4

const lines: readonly CurveType[] = [Line]
const firstPoint: DimensionStep = { ask: 'cmd.dimension.specifyFirstPoint', called: 'cmd.dimension.firstPoint' }
const top: DimensionStep = { ask: 'cmd.dimension.dimTips', picks: [Line, Arc, Circle], otherwise: firstPoint }

/** Offers the dimension that fits the curve under the pointer, and takes a click beside all curves for a first point. */
export class SmartDimensionJig extends DimensionJig {
  /** The curve under the pointer. */
  private hovered?: CurveRecord
  /** The one that something is offered for. */
  private offered?: CurveRecord
  private isUpToDate = true
  private hoveredSince = 0
  private lastMove = 0
  /** Milliseconds between two moves: on a busy machine the pointer stays longer on what it passes. */
  private pace = 0
  private timer?: ReturnType<typeof setTimeout>
  /** Once the user has asked for an angle, curves don't say what is measured. */
  private isAngle = false

  constructor(attrs: ConstructorParameters<typeof DimensionJig>[0]) {
    super(attrs, aligned)
  }

  private get isTop(): boolean {
    return !this.points.length && !this.isAngle
  }
  protected override get step(): DimensionStep | undefined {
    return this.isTop ? (this.instead ?? top) : super.step
  }

  // ----- what is offered -----

  private remembered: Partial<Record<CurveType, KindName>> = lastUsed.get<object>(REMEMBERED, {})

  private getEdgeDimensionKind(edge: CurveType): KindName {
    const chosen = this.remembered[edge]
    return chosen && edgeMap[edge].includes(chosen) ? chosen : edgeMap[edge][0]
  }
  private setEdgeDimensionKind(edge: CurveType, name: KindName): void {
    this.remembered = { ...this.remembered, [edge]: name }
    lastUsed.set(REMEMBERED, this.remembered)
  }

  protected override pickAt(pos: Point, picks: DimensionStep['picks']): Answer | undefined {
    if (!this.isTop) return super.pickAt(pos, picks)
    const now = performance.now()
    if (now - this.lastMove < SLOWEST) this.pace = now - this.lastMove
    this.lastMove = now
    // Who types a point means the point.
    const picked = this.values.typed ? undefined : super.pickAt(pos, picks)
    this.hover(picked?.curve)
    return picked ?? { point: { x: pos.x, y: pos.y } }
  }

  private hover(curve?: CurveRecord): void {
    if (curve === this.hovered) return
    this.hovered = curve
    this.kind = curve ? dimensionMap[this.getEdgeDimensionKind(curve.typeName)].kind : aligned
    if (this.made) this.showMade()
    this.isUpToDate = false
    this.hoveredSince = this.lastMove
    this.timer ??= setTimeout(() => this.lookWhetherResting(), REST)
  }

  protected override mark(curve?: CurveRecord): void {
    super.mark(this.isTop && !this.isUpToDate ? undefined : curve)
  }

  private lookWhetherResting(): void {
    this.timer = undefined
    if (!this.isRunning || !this.isTop || this.instead || this.isUpToDate) return
    const rest = Math.max(REST, 2 * this.pace) - (performance.now() - this.hoveredSince)
    // Not while somebody is typing.
    if (rest <= 0 && !this.stopMove) this.offer(this.hovered)
    else this.timer = setTimeout(() => this.lookWhetherResting(), Math.max(rest, REST / 2))
  }
  private offer(curve?: CurveRecord): void {
    this.isUpToDate = true
    this.mark(curve)
    if (!curve && !this.offered) return
    this.offered = curve
    this.setCursor(curve ? 'rect' : 'cross')
    this.showPrompt(top)
    if (curve) this.showMade(this.build([{ curve, point: this.beside(curve) }], { point: this.beside(curve) }))
  }
  private showMade(made?: DimensionRecord): void {
    this.made = made
    this.showDimension()
  }

  /** Where it can be read. */
  private beside(curve: CurveRecord): Point {
    const pos = this.lastPos ?? { x: 0, y: 0 }
    const away = BESIDE * this.view.getSelectRect(pos).width
    const round = roundOf(curve)
    if (round) return pointTowards(round.center, pos, round.radius + away)
    const { x1, y1, x2, y2 } = curve as CurveRecord & { typeName: typeof Line }
    const [a, b] = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
    const up = leftNormal(direction(a, b))
    return along(mul(add(a, b), 0.5), up, up.y < 0 ? -away : away)
  }

  /** Where the dimension line is placed, a click on a parallel line measures the distance to that one instead. */
  protected override place(step: DimensionStep, source?: StepSource): Answer | undefined {
    const [{ curve: first } = {}, second] = this.points
    if (first?.typeName !== Line || second || this.isAngle) return super.place(step, source)
    this.kind = dimensionMap[this.getEdgeDimensionKind(Line)].kind
    const placed = super.place(step, source)
    const other = placed && !this.values.typed ? this.pickAt(placed.point, lines) : undefined
    const isParallel = other?.curve && areApart(first, other.curve)
    this.mark(isParallel ? other.curve : undefined)
    if (!isParallel) return placed
    this.kind = parallel
    return other
  }

  protected override show(): void {
    // What is offered stays as it is while the pointer moves along the curve.
    if (!this.isTop) super.show()
  }

  // ----- words -----

  protected override showPrompt(step: DimensionStep): void {
    const { offered } = this
    if (step !== top || !offered) {
      super.showPrompt(step)
      return
    }
    const { i18n } = dimensionMap[this.getEdgeDimensionKind(offered.typeName)]
    this.setMessage(this.text('cmd.dimension.offered', { A: i18n }), this.keywordsOf(step))
  }

  protected override keywordsOf(step: DimensionStep): Keyword[] {
    const edge = this.isTop ? this.offered : this.points.length === 1 ? this.points[0].curve : undefined
    const others = edge && !this.isAngle ? this.otherKinds(edge.typeName) : []
    const { otherwise } = step
    if (this.isAngle && otherwise) {
      const handle = () => {
        this.instead = otherwise
        this.resetStage()
      }
      return [...super.keywordsOf(step), { intlId: 'cmd.dimension.vertex', abbreviation: 'V', handle }]
    }
    if (step !== top) return [...super.keywordsOf(step), ...others]
    const angle = { intlId: 'word.angle', abbreviation: 'A', handle: () => this.measureAngle() }
    const alignment = { intlId: 'noun.alignment', abbreviation: 'G', handle: () => this.alignOthers() }
    return [...others, angle, alignment]
  }

  private otherKinds(edge: CurveType): Keyword[] {
    const present = this.getEdgeDimensionKind(edge)
    return edgeMap[edge]
      .filter((name) => name !== present)
      .map((name) => {
        const { kind, i18n, abbreviation } = dimensionMap[name]
        const handle = () => {
          this.setEdgeDimensionKind(edge, name)
          this.kind = kind
          this.hovered = undefined
          this.resetStage()
        }
        return { intlId: i18n, abbreviation, handle }
      })
  }

  private measureAngle(): void {
    this.isAngle = true
    this.kind = angular
    this.showMade()
    this.resetStage()
  }
  private alignOthers(): void {
    void this.editor.triggerCmd('alignmentDimension')
  }

  override cleanup(): void {
    clearTimeout(this.timer)
    super.cleanup()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (this.isTop) this.hover()
    super.onEnterEmpty(source)
  }
}
