/*
 * Holds the cell styles of a table style and hands out views that look up their record by key at
 * each read. Attributes are given a non-empty list of cell styles before they are set, and the
 * views are rebuilt on initialization and after every attribute change. An update also makes the
 * tables that use the style generate their content again.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { getContentTextStyle } from './records.ts'

export interface CellStyleRecord {
  /** The key that cells name. */
  cellStyle?: string
  name?: string
  textStyle?: string
  [setting: string]: unknown
}

export interface TableStyleAttrs extends ObjectAttrs {
  name: string
  standard?: boolean
  current?: boolean
  cellStyles: CellStyleRecord[]
}

const DATA_CELLS = '_DATA'

/** What a table style has when nobody has said anything. */
export const getDbTableStandardStyle = (): Pick<TableStyleAttrs, 'cellStyles'> => ({
  cellStyles: [
    { cellStyle: DATA_CELLS, name: 'Data' },
    { cellStyle: '_HEADER', name: 'Header' },
    { cellStyle: '_TITLE', name: 'Title' },
  ],
})

/** One cell style of a table style, read from its record whenever it is asked. */
export class DbTableCellStyle {
  constructor(
    readonly style: DbTableStyle,
    readonly cellStyle: string,
  ) {}

  get attrs(): CellStyleRecord {
    // The first record with the key wins. If the key has gone from the style, the empty record
    // makes a view that is still held answer undefined instead of throwing.
    return this.style.attrs.cellStyles.find((record) => record.cellStyle === this.cellStyle) ?? {}
  }
  get name(): string | undefined {
    return this.attrs.name
  }

  textStyle(id: string | undefined): string | undefined {
    return getContentTextStyle(id, {
      cellStyle: this.attrs,
      currentTextStyle: this.style.drawing.getStandardTextStyle(),
    })
  }
}

/** Names the looks that the cells of tables may have. */
export class DbTableStyle extends DbObject<TableStyleAttrs> {
  static override readonly typeName = ObjectNameEnum.TableStyle
  static override readonly drawingAttributeName = 'tableStyles'
  static override readonly refs: readonly RefPath[] = [{ path: 'cellStyles[].textStyle', type: RefIdType.TextStyle }]

  static readonly getDbTableStandardStyle = getDbTableStandardStyle

  declare cellStyleViews: DbTableCellStyle[]

  override beforeSetAttrs(attrs: TableStyleAttrs): TableStyleAttrs {
    super.beforeSetAttrs(attrs)
    // A missing list and an empty one are both replaced. The function builds new records at each
    // call, so styles never share the defaults.
    if (!attrs.cellStyles?.length) attrs.cellStyles = getDbTableStandardStyle().cellStyles
    return attrs
  }

  override onInitialized(): void {
    this.buildViews()
  }
  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    this.buildViews()
  }
  private buildViews(): void {
    // A record without a key yields an empty array, which flatMap drops: keys '_DATA', undefined
    // and '_TITLE' give two views.
    const keys = this.attrs.cellStyles.flatMap((record) => record.cellStyle || [])
    this.cellStyleViews = keys.map((key) => new DbTableCellStyle(this, key))
  }

  cellStyle(name?: string): DbTableCellStyle | undefined {
    // No name or an empty one means the data cells, while an unknown name gives undefined and
    // doesn't fall back to them.
    return this.cellStyleViews.find((view) => view.cellStyle === (name || DATA_CELLS))
  }

  getRefIds(): { type: RefIdType; value: string }[] {
    return this.attrs.cellStyles.flatMap(({ textStyle }) =>
      textStyle ? [{ type: RefIdType.TextStyle, value: textStyle }] : [],
    )
  }

  /** The tables that use it keep their generated content until it is asked for again. */
  private redrawTables(): void {
    const id = this.selId
    const drawing = this._drawing
    const users = drawing.entities().filter((entity) => {
      if (entity.typeName !== ObjectNameEnum.Table) return false
      const { tableStyleId } = entity.attrs
      // A table that names a style belongs to that one alone. A table without a name counts as a
      // user of this style if it is the standard or the current one.
      return tableStyleId ? tableStyleId === id : this.attrs.standard || this.attrs.current
    })
    for (const table of users as ((typeof users)[number] & { onAttrsChangedGeometry?(): void })[])
      table.onAttrsChangedGeometry?.()
    // Comes after the loop, so that the tables have been told of the change before the drawing
    // updates them.
    if (users.length) drawing.updateEntity(users)
  }

  override onCreate(attrs?: TableStyleAttrs): void {
    this.reset(attrs)
    const { tableStyles } = this._drawing
    // The check keeps the style from being listed twice when it is created again while still in
    // the list.
    if (!tableStyles.includes(this)) tableStyles.push(this)
  }
  override onUpdate(attrs?: TableStyleAttrs): void {
    // Must come first, because the search for users reads the flags in this style's attributes.
    this.reset(attrs)
    this.redrawTables()
  }
}
