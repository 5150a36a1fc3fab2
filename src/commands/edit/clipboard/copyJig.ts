/*
 * Gathers the entities to copy, and for copying by base point also that point, and hands them to
 * the command's onEnd as Copied.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { SelectionOptions } from '../../framework/input/selectionAcquirer.ts'
import { BaseSelectThenActJig, SelectionJig } from '../../framework/stages/selectThenActJig.ts'

export interface Copied {
  entities: DbEntity[]
  basePoint?: Point
}

/** Without a selection the command says what it needs. */
const selectionOptions: SelectionOptions = { cancelWithoutSelection: false }

export class CopyJig extends SelectionJig {
  readonly operation = 'clone'
  override selectionOptions = selectionOptions
}

/** After the selection. */
const BASE = 1

/** Asks for the point by which the copies will be held. */
export class CopyByBasePointJig extends BaseSelectThenActJig<Copied> {
  readonly operation = 'clone'
  override selectionOptions = selectionOptions

  override onPrepare(): void {
    this.maxStage = BASE + 1
  }
  /**
   * An empty selection ends the jig before any point is asked for, and CopyCmd.copy then tells the
   * user to select something first.
   */
  override onSelected(entities: DbEntity[]): void {
    if (!entities.length) this.end({ entities })
  }
  override onStartAct(): void {
    this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.base' }))
  }
  /**
   * Only the stage right after the selection reads a point. Without one, data stays as it was.
   */
  override onUpdate(stage: number): void {
    const basePoint = stage === BASE ? this.acquirePoint()?.point : undefined
    if (basePoint) this.data = { entities: this.selected, basePoint }
  }
}
