import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { MOST_PLACES, turnedRectangle } from '../../../shared/placing/arranging.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { intersectNozzleFields } from '../../panels/nozzles/nozzleFields.ts'
import type { IntersectNozzleParams } from '../../panels/nozzles/nozzleRecord.ts'
import { CornersJig, outlineOf } from './cornersJig.ts'
import { crossingsIn } from './crossings.ts'
import { nozzleOf, queueNozzles } from './nozzles.ts'

const guides: ReadonlySet<string> = new Set([ObjectNameEnum.Line, ObjectNameEnum.Arc, ObjectNameEnum.Circle])
const LINES = 1

class IntersectNozzleJig extends CornersJig<IntersectNozzleParams, Placed[]> {
  readonly fields = intersectNozzleFields
  protected override readonly panelKey = 'INTERSECT_NOZZLE_PANEL'
  private opposite?: Point

  private isAllowSelect(entity: DbEntity): boolean {
    return guides.has(entity.typeName) || (this.params.pipeLineAsAuxiliaryLine && isDbWaterPipe(entity))
  }
  protected records(corner: Point, opposite: Point): TemplateRecord[] {
    return outlineOf(turnedRectangle(corner, opposite, 0))
  }
  protected refusal(): string | undefined {
    return undefined
  }
  protected span(corner: Point, opposite: Point): void {
    if (this.params.auxiliaryLineAsLayer) {
      this.opposite = opposite
      this.resetStage(LINES)
      return
    }
    const here = entitiesHere(this.drawing, getBboxFromPoints([corner, opposite]))
    this.fill(
      corner,
      opposite,
      here.filter((entity) => entity.display && this.isAllowSelect(entity)),
    )
  }

  /** Whatever was chosen in the panel meanwhile, one begins with the first corner again. */
  protected override onParamsChanged(changes: Partial<IntersectNozzleParams>): void {
    super.onParamsChanged(changes)
    if (this.isRunning && this.opposite) this.nextRectangle()
  }
  protected override nextRectangle(): void {
    this.opposite = undefined
    this.drawing.selectSet.reset()
    this.setCursor('cross')
    super.nextRectangle()
  }

  // ----- picked guide lines -----

  override onStartStage(stage: number): void {
    if (stage !== LINES) {
      super.onStartStage(stage)
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('wsd.jdpt.selectAuxiliaryLineAsLayer'))
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      filterFunction: (entity: DbEntity) => this.isAllowSelect(entity),
    })
  }
  override onUpdate(stage: number): void {
    if (stage !== LINES) super.onUpdate(stage)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage !== LINES) return super.canMoveToNextStage(stage, source)
    return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(stage: number): void {
    const { corner, opposite } = this
    if (stage !== LINES) super.onStopStage(stage)
    else if (corner && opposite) this.fill(corner, opposite, [...this.drawing.selectSet.data])
  }

  private fill(corner: Point, opposite: Point, lines: readonly DbEntity[]): void {
    const points = crossingsIn(lines, getBboxFromPoints([corner, opposite]))
    const nozzle = nozzleOf(this.params, this.drawing, symbolRatio(this))
    const rotate = this.view.coordinate.currentRotate
    const isTooMuch = points.length > MOST_PLACES
    if (!points.length || isTooMuch) tell(isTooMuch ? 'wsd.nozzle.tooMany' : 'wsd.nozzle.noCrossing', {}, 'warning')
    else if (nozzle) void this.submit(points.map((position) => ({ ...nozzle, position, rotate })))
    this.nextRectangle()
  }
}

/** A sprinkler wherever lines cross, all as one step. */
export default class IntersectNozzleCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new IntersectNozzleJig(attrs)
  }
  override onEnd(nozzles?: Placed[]): Promise<unknown> | undefined {
    const system = (this.jig as IntersectNozzleJig | undefined)?.params.pipeLineType
    if (!nozzles?.length || !system) return undefined
    return commitChanges(this, 'IntersectNozzleCmd', [], (transaction) => {
      queueNozzles(nozzles, system, transaction)
    })
  }
}
