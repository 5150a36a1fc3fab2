import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDataStore } from '#database/core/drawing/dataStore.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** What owns a list of entities and their order from bottom to top: sheets and block definitions. */
export abstract class DbLayoutBase<A extends ObjectAttrs = ObjectAttrs> extends DbObject<A> {
  declare protected _entities?: DbEntity[]
  declare sortentsTable?: DbObject

  /** The list itself: the system adds to it and takes away. */
  entities(): DbEntity[] {
    this._entities ??= []
    return this._entities
  }

  setEntities(list: DbEntity[]): void {
    this._entities = list
  }

  sortEntitiesByOrder(): void {
    this.entities().sort((a, b) => a.order - b.order)
  }

  /** The table is an object of its own from then on; a copy in this record would outlive its changes. */
  loadSortentsTable(dataStore: DbDataStore, attrs: ObjectAttrs | null | undefined): void {
    if (!attrs) return
    this.sortentsTable = dataStore.createNormalObject(ObjectNameEnum.SortentsTable, attrs)
    this.rewriteRecords(({ sortEntTable: _table, ...rest }) => rest as A)
    for (const entity of this._entities ?? []) entity.clearStyleCaches()
  }
}
