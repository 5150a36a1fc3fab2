/*
 * Replaces one spline by a polyline of the same style, parent and closedness. The jig accepts
 * splines only and ends as soon as one is selected; the command then creates the polyline and
 * destroys the spline in a single transaction.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbSpline, isDbSpline } from '#database/entities/spline/spline.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { BaseSelectThenActJig } from '../../framework/stages/selectThenActJig.ts'

/** The first selected spline, or one that is clicked. */
export class splineToPolylineJig extends BaseSelectThenActJig<DbSpline> {
  readonly operation = 'edit'

  override onPrepare(): void {
    this.maxStage = 1
    this.selectionOptions = { maxSelectionCount: 1, onlySelectByClick: true }
  }
  override canOperate(entity: DbEntity): boolean {
    return isDbSpline(entity) && super.canOperate(entity)
  }
  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    this.setMessage(this.text('cmd.toPolyline.selectASpline'))
  }
  override canMoveToNextStage(): boolean {
    // No point is needed to go on, as the answer is the selection itself.
    return true
  }
  override onSelected([spline]: DbEntity[]): void {
    // The selection is emptied before the jig ends, so it doesn't go on holding a spline that is
    // about to be destroyed.
    this.drawing.selectSet.reset()
    this.end(spline as DbSpline)
  }
}

export class splineToPolylineCmd extends BaseCmd<DbSpline> {
  override initJig(attrs: this['attrs']) {
    return new splineToPolylineJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(spline?: DbSpline): void {
    if (!spline) return
    void commitChanges(this, 'splineToPolylineCmd', [spline], (transaction) => {
      const polyline = transaction.newEntity(ObjectNameEnum.PolylinePlus, {
        ...spline.attributeStyle,
        parent_id: spline.attrs.parent_id,
        dataArray: spline.toPolylineItem(),
        closed: spline.closed(),
      })
      // Records the polyline as the replacement of the spline, next to destroying the old one.
      transaction.oldNewEntityMap.set(spline, { entity: polyline, isReplace: true })
      transaction.destroyEntity(spline)
    })
  }
}
