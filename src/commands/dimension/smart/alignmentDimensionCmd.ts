/*
 * Lets the user select one linear dimension and then others parallel to it, and moves the lines of
 * the others into line with the first. The jig runs the same stage methods twice, and whether a
 * base is already known tells them which of the two selections is under way. Its result goes to
 * the command, which makes the changes in one commit.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, midPoint } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'

export interface Alignment {
  baseDimension?: DbLinearDimension
  alignmentDimensions: DbLinearDimension[]
}

/** Sine of the angle by which parallel dimension lines may differ. */
const PARALLEL = 1e-4

/**
 * The two ends of the dimension line, which give both its direction and its middle.
 */
const endsOf = (dimension: DbLinearDimension): [Point, Point] => [
  dimension.getOtherDimLinePoint(),
  dimension.attrs.dimLinePoint,
]
/**
 * The absolute value makes lines that run in opposite directions count as parallel. The limit
 * allows about 0.006 degrees.
 */
const isParallel = (a: DbLinearDimension, b: DbLinearDimension): boolean =>
  Math.abs(cross(direction(...endsOf(a)), direction(...endsOf(b)))) < PARALLEL

/** Asks for a linear dimension, and then for those that are to stand in a line with it. */
export class AlignmentDimensionJig extends BaseJig<Alignment> {
  /**
   * Undefined during the first selection, and set when that one stops.
   */
  private base?: DbLinearDimension

  private canTake(entity: DbEntity): boolean {
    const { base } = this
    if (!(entity instanceof DbLinearDimension)) return false
    // Before there is a base any linear dimension will do. Afterwards the base itself is refused,
    // so it cannot be aligned with itself.
    return !base || (entity !== base && isParallel(entity, base))
  }

  override get ableToEditLocked(): boolean {
    return false
  }
  override onStartStage(): void {
    const { base } = this
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('cmd.select.A', { A: base ? 'cmd.dimension.toAlign' : 'cmd.dimension.base' }))
    // Not awaited: the stage moves on through the methods below. The base is limited to one
    // dimension chosen by a click, while the second selection has no such limits.
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      filterFunction: (entity) => this.canTake(entity),
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      ...(!base && { maxSelectionCount: 1, onlySelectByClick: true }),
    })
  }

  /**
   * Choosing the base moves on as soon as something is selected. The second selection waits for
   * enter, since otherwise the first dimension taken would end it.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return this.drawing.selectSet.getSelectNum() > 0 && (!this.base || source === 'enter')
  }

  /**
   * The first time it keeps the base, the second time it ends the jig with both results. The check
   * on the class also gives the list its type.
   */
  override onStopStage(): void {
    const selected = this.drawing.selectSet.data.filter((one) => one instanceof DbLinearDimension)
    if (this.base) this.end({ baseDimension: this.base, alignmentDimensions: selected })
    else this.base = selected[0]
  }

  /**
   * Empties the selection, so that the dimensions don't stay selected after the command.
   */
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Moves dimension lines into one line with that of another dimension. */
export default class AlignmentDimensionCmd extends BaseCmd<Alignment> {
  override initJig(attrs: this['attrs']): AlignmentDimensionJig {
    return new AlignmentDimensionJig({ ...attrs, ableToEditLocked: false })
  }

  /**
   * Without a base or others to move, as when the jig ends with no result, nothing is committed.
   */
  override onEnd({ baseDimension, alignmentDimensions: others }: Partial<Alignment> = {}): void {
    if (!baseDimension || !others?.length) return
    // The lines are parallel, so moving each through one common point puts them on one line. That
    // point is the middle of the base's line: from (0, 50) to (100, 50) it is (50, 50). The base
    // is handed to the transaction too, although its line stays.
    void commitChanges(this, 'AlignmentDimensionCmd', [...others, baseDimension], (transaction) => {
      const place = midPoint(...endsOf(baseDimension))
      for (const dimension of others) dimension.moveDimLine(place)
      for (const dimension of [...others, baseDimension]) transaction.updateEntity(dimension)
    })
  }
}
