/*
 * Needs nothing beyond a selection: as soon as it is made, the join is worked out and the jig ends
 * with the result. The curves left over are dropped here, since they stay unchanged.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseSelectThenActJig } from '../../framework/stages/selectThenActJig.ts'
import { mergeEntities, type NewRecord } from './mergeEntities.ts'

export interface MergeData {
  deletedEntities: DbEntity[]
  newEntities: NewRecord[]
}

export class MergeJig extends BaseSelectThenActJig<MergeData> {
  readonly operation = 'join'

  override onPrepare(): void {
    this.maxStage = 1
  }
  override onSelected(entities: DbEntity[]): void {
    const [, deletedEntities, newEntities] = mergeEntities(entities)
    this.drawing.selectSet.reset()
    this.end({ deletedEntities, newEntities })
  }
}
