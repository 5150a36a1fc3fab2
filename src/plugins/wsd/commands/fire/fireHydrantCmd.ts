/*
 * Places fire hydrants, freely or beside a line, and writes each one into the drawing. The jig
 * reads its settings from a panel and gets a place with position, angle and mirroring, which
 * `placed` turns into the record of an entity and `around` into a dashed circle. `onEnd` receives
 * that record and commits it in a transaction; the circle is not part of it. The symbol is fetched
 * on its own, at the start and when another one is chosen, and the jig updates once it has come.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { WaterType } from '../../names.ts'
import { isDbFireHydrant } from '../../objects/devices/hydrant.ts'
import { HydrantArrangement, type HydrantLayout, hydrantFields } from '../../panels/outside/hydrantFields.ts'
import { type BackToLine, footAtDistance } from './besideLine.ts'
import { BesideLineJig } from './besideLineJig.ts'
import { fireLayerId } from './fireLayer.ts'

const METRE = 1000

class FireHydrantJig extends BesideLineJig<HydrantLayout> {
  readonly fields = hydrantFields
  protected override readonly panelKey = 'layoutFireHydrant'

  /**
   * A fixed distance counts as along a line too; `anywhere` is the one arrangement that does not.
   */
  protected get isAlongLine(): boolean {
    return this.params.arrangeType !== HydrantArrangement.anywhere
  }
  protected override get symbolId(): string {
    return this.params.symbol?.id ?? ''
  }
  protected get gap(): number {
    return this.params.distanceToWall || 0
  }
  protected override footOn(axis: Axis, pointer: Point): Point {
    const { arrangeType, distanceToPipe, distanceToWall, height } = this.params
    if (arrangeType !== HydrantArrangement.fixedDistance) return super.footOn(axis, pointer)
    // A hydrant counts as standing at this line if its position is no farther off than the gap
    // plus the height, for instance 50 + 200 = 250. The box around a slanted line also takes in
    // places far from it, so the distance is measured again after the search.
    const reach = distanceToWall + height
    const others = entitiesHere(this.drawing, expandBbox(axis.getBbox(), reach))
      .filter(isDbFireHydrant)
      .map(({ position }) => position)
      .filter((position) => axis.getNearest(position).minDist <= reach)
    // The panel holds this distance in metres: 30 becomes 30000 in the drawing.
    return footAtDistance(axis, pointer, others, distanceToPipe * METRE)
  }

  override onPrepare(): void {
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<HydrantLayout>): void {
    if (!this.isRunning) return
    // Another arrangement can change `isAlongLine`, so the jig begins anew before the base class
    // handles the change.
    if (changes.arrangeType) this.begin()
    super.onParamsChanged(changes)
    if (changes.symbol) this.fetch()
  }
  private fetch(): void {
    // The symbol can arrive after the command has ended, hence the check before the update.
    fetchSymbol(this.drawing, this.symbolId, () => this.isRunning && this.update())
  }

  protected placed({ position, rotate, isMirrored }: BackToLine): Placed {
    const { width, height, type } = this.params
    const customedProps = { type, upsideDown: isMirrored }
    // A negative height flips the symbol to the other side of the line: 200 becomes -200.
    // `upsideDown` records the same in the properties, so the two have to agree.
    const size = { sx: width, sy: isMirrored ? -height : height, sz: 1 }
    return { typeName: WaterType.FIRE_HYDRANT, symbolId: this.symbolId, position, rotate, ...size, customedProps }
  }
  protected override around({ position: { x: cx, y: cy } }: BackToLine): TemplateRecord[] {
    // An empty or zero radius counts as 1 metre, so 0 gives a circle of 1000 and 25 one of 25000.
    const radius = (this.params.protectionRadius || 1) * METRE
    return [{ typeName: ObjectNameEnum.Circle, cx, cy, radius, color: DEFAULT_COLOR.grey, lineType: 'DASHED' }]
  }
}

/** Cabinets with fire hydrants, each as one step. */
export default class FireHydrantCmd extends BaseCmd<Placed> {
  override initJig(attrs: this['attrs']) {
    return new FireHydrantJig(attrs)
  }
  override onEnd(placed?: Placed): Promise<unknown> | undefined {
    if (!placed) return undefined
    const { typeName, ...attrs } = placed
    return commitChanges(this, 'FireHydrantCmd', [], (transaction) => {
      const layerId = fireLayerId(transaction)
      // Later spreads win: the placed record overrides the defaults, and the layer overrides both.
      // If no layer was found, no `layerId` is added, and what the earlier spreads hold stays.
      transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...attrs, ...(layerId && { layerId }) })
    })
  }
}
