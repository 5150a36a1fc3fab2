import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import { nearestOf } from '#database/entities/base/snapResults.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { InputMode, type StepSource } from '../../framework/input/vocabulary.ts'

export interface BreakData {
  model: DbEntity
  pts: [Point, Point]
}

const PICK = 0
const FIRST = 1
const SECOND = 2

/** Takes the part of a curve between two points away. The place of the pick is the first one, unless another is asked for. */
export class BreakJig extends BaseJig<BreakData> {
  private model?: DbEntity
  private first?: Point

  override onPrepare(): void {
    const { selectSet } = this.drawing
    const [selected] = selectSet.data.filter((entity) => this.canBreak(entity))
    // Nobody has pointed at a selected one yet.
    if (selectSet.getSelectNum() === 1 && selected) this.model = selected
    this.initialStage = this.model ? FIRST : PICK
    this.maxStage = SECOND + 1
    selectSet.reset()
  }

  protected canBreak(entity: DbEntity): boolean {
    const isDivisible = entity.getBreakCurves !== DbEntity.prototype.getBreakCurves
    return isDivisible && entity.editable && !entity.locked
  }

  override onStartStage(stage: number): void {
    this.startPos = stage === SECOND ? this.first : undefined
    this.inputViewController.setInputMode(this.startPos ? InputMode.LENGTH : InputMode.INPUT)
    const controls = { ReserveMessageOnly: stage === PICK, PlaceOnCurve: stage !== PICK }
    this.setUserInputControls({ DrawAcquireInputLine: false, ...controls })
    this.setIsUseSnapControls(stage !== PICK)
    this.setCursor(stage === PICK ? 'rect' : 'cross')
    if (stage === PICK) this.setMessage(this.text('help.selectObjects.one'))
    else if (stage === FIRST) this.setMessage(this.text('cmd.specify.A', { A: 'cmd.break.first' }))
    else {
      const first = { intlId: 'cmd.break.firstPoint', abbreviation: 'F', handle: () => this.resetStage(FIRST) }
      this.setMessage(this.text('cmd.specify.AorB', { A: 'cmd.break.second', B: '[]' }), [first])
    }
  }

  private pickEntity(pos: Point): DbEntity | undefined {
    const select = this.view.getSelectUtil().setFilterFunction((entity) => this.canBreak(entity))
    return select.getEntityByPos(pos)
  }

  /** The place of the curve that is meant by a point beside it. Of the centre of a circle no place is the nearest. */
  private onCurve(pos: Point): Point {
    const { model, originMousePos = pos } = this
    if (!isDbCurve(model)) return (model?.toGeo() as GeoCurve | undefined)?.getNearest(pos).snapPos ?? pos
    const nearest = (p: Point) => model.getNearest(p, Number.POSITIVE_INFINITY)?.snapPos ?? p
    const at = nearest(pos)
    return samePoint(at, pos) && !model.isPtOnCurve(at) ? nearest(originMousePos) : at
  }

  /** A length that was typed reaches the curve in a straight line from the first point. */
  private secondPlace(point: Point, first: Point): Point {
    const { model, values, inputViewController: input } = this
    const at = this.onCurve(point)
    const isLength = values.typed
      ? values.typed.distance !== undefined
      : !input.inputFromProgram && input.getInputObject(input.acquireString()).type === 'number'
    const length = distance(first, point)
    if (!isLength || Math.abs(distance(first, at) - length) <= DEFAULT_TOL) return at
    const places = model?.toGeo()?.intersectWith(new GeoCircle(first.x, first.y, length)) ?? []
    return nearestOf(places, at) ?? at
  }

  /** Beside the curve the pointer means the curve, so that a typed length goes along it. */
  override getPos(...args: Parameters<BaseJig['getPos']>): Point {
    const pos = super.getPos(...args)
    if (this.currentStage !== SECOND) return pos
    this.mousePos = this.onCurve(pos)
    return this.mousePos
  }

  override onUpdate(stage: number): void {
    const point = this.acquirePoint()?.point
    if (!point) return
    if (stage === PICK) {
      const entity = this.pickEntity(point)
      this.setPreviewEntity('hover', entity && shown(entity))
    } else if (stage === SECOND && this.first && this.model) {
      this.data = { model: this.model, pts: [this.first, this.secondPlace(point, this.first)] }
      const pieces = piecesOf(this.data).map(shown)
      this.setPreviewEntities('pieces', pieces.length ? [{ ...shown(this.model), color: GOING }, ...pieces] : [])
    }
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    if (!point) return false
    if (stage === PICK) this.model = this.pickEntity(point)
    if (stage === SECOND) {
      const isPossible = this.data !== undefined && piecesOf(this.data).length > 0
      if (!isPossible) this.setHint(this.text('cmd.break.impossible'))
      return isPossible
    }
    if (this.model) this.first = this.onCurve(point)
    return this.model !== undefined
  }

  override onStopStage(stage: number): void {
    if (stage !== PICK) return
    this.setPreviewEntity('hover')
    this.resetStage(SECOND)
  }
}

/** The part that goes fades. */
const GOING = '#808080'

const shown = ({ typeName, attrs }: DbEntity) => ({
  ...attrs,
  typeName,
  color: DEFAULT_COLOR.previewColor,
  lineType: 'Continuous',
})

/** None when the points don't divide the curve: it answers itself then, or nothing at all. */
export function piecesOf({ model, pts }: BreakData): DbEntity[] {
  const pieces = model.getBreakCurves(...pts)
  return pieces.includes(model) ? [] : pieces
}
