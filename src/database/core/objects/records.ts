import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbObject } from './object.ts'
import type { ObjectAttrs } from './record.ts'

/** Stored objects that are little more than their records. */

export interface SortentsTableAttrs extends ObjectAttrs {
  /** Order index to new order number. */
  idSortMap: Record<string, number | string>
}

/** Changes what lies above what in a drawing, a layout or a block definition. */
export class DbSortentsTable extends DbObject<SortentsTableAttrs> {
  static override readonly typeName = ObjectNameEnum.SortentsTable
  static override readonly drawingAttributeName = 'sortentsTables'

  private apply(table: DbSortentsTable | undefined): void {
    const owner = (this.parent ?? this._drawing) as DbObject & {
      sortentsTable?: DbObject
      entities?(): (DbObject & { order: number; clearStyleCaches(): void })[]
    }
    owner.sortentsTable = table
    const entities = owner.entities?.() ?? []
    for (const entity of entities) entity.clearStyleCaches()
    entities.sort((a, b) => a.order - b.order)
  }

  override onCreate(attrs?: SortentsTableAttrs): void {
    this.reset(attrs)
    this.apply(this)
  }
  override onUpdate(attrs?: SortentsTableAttrs): void {
    this.onCreate(attrs)
  }
  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    this.apply(undefined)
  }
}

export interface DimAssocAttrs extends ObjectAttrs {
  /** The entities at whose points a dimension measures. */
  osnapPointRefs?: { assocIds?: string[] }[]
}

/** Ties a dimension to the geometry that it measures. */
export class DbDimAssoc extends DbObject<DimAssocAttrs> {
  static override readonly typeName = ObjectNameEnum.DimAssoc
  static override readonly drawingAttributeName = 'dimAssocs'
  static override readonly refs = [{ path: 'osnapPointRefs[].assocIds[]' }]

  override get isList(): boolean {
    return true
  }
}

export interface PlotSettingAttrs extends ObjectAttrs {
  name: string
}

/** A named page set-up. */
export class DbPlotSetting extends DbObject<PlotSettingAttrs> {
  static override readonly typeName = ObjectNameEnum.PlotSetting
  static override readonly drawingAttributeName = 'plotSettings'
}
