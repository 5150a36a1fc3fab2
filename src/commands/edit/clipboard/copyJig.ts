import type { DbEntity } from '#database/core/entity.ts'
import type { Point } from '#geometry/types.ts'
import { BaseSelectThenActJig, SelectionJig } from '../../framework/selectThenActJig.ts'

export interface Copied {
  entities: DbEntity[]
  basePoint?: Point
}

export class CopyJig extends SelectionJig {
  readonly operation = 'clone'
}

/** Asks for the point by which the copies will be held. */
export class CopyByBasePointJig extends BaseSelectThenActJig<Copied> {
  readonly operation = 'clone'

  override onPrepare(): void {
    this.maxStage = 2
  }
  override onStartAct(): void {
    this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.base' }))
  }
  override onUpdate(stage: number): void {
    const basePoint = stage > 0 ? this.acquirePoint()?.point : undefined
    if (basePoint) this.data = { entities: this.selected, basePoint }
  }
}
