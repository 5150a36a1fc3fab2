/*
 * Adapts the shared position dimension to wells. The first point is moved to the middle of the
 * well under it, and the stage does not advance while there is none; later points stay as the base
 * jig finds them.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import PositionDimensionCmd from '../../../arch/commands/marks/position/positionDimensionCmd.ts'
import { PositionDimensionJig } from '../../../arch/commands/marks/position/positionJig.ts'
import { isDbWell } from './wells.ts'
import { wellUnder } from './wellUnder.ts'

/** The first point is the middle of a well. */
class WellPositionJig extends PositionDimensionJig {
  protected override canBeMarked(entity: DbEntity): boolean {
    return isDbWell(entity)
  }
  protected override pointsOf(entities: readonly DbEntity[]): Point[] {
    return entities.filter(isDbWell).map(({ position }) => position)
  }
  /**
   * True until the first point is taken, except when `north` is set, and then the point stays
   * free.
   */
  private get asksForWell(): boolean {
    return !this.north && !this.points.length
  }
  override acquirePoint(...args: Parameters<PositionDimensionJig['acquirePoint']>) {
    const found = super.acquirePoint(...args)
    // Without a well the found point is kept, so the preview still follows the cursor.
    const well = found && this.asksForWell ? wellUnder(found.point, this) : undefined
    return found && { ...found, point: well?.position ?? found.point }
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = super.acquirePoint()?.point
    // No point at all does not count as missing: the base class then decides. A batch asks for no
    // well here.
    const isMissing = !this.params.isBatch && this.asksForWell && point && !wellUnder(point, this)
    if (isMissing) this.setHint(this.text('wsd.well.none'))
    return !isMissing && super.canMoveToNextStage(stage, source)
  }
}

/** Coordinates of wells. */
export default class WellPositionCmd extends PositionDimensionCmd {
  override initJig(attrs: this['attrs']) {
    return new WellPositionJig(attrs)
  }
}
