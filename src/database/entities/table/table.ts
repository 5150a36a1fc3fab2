/*
 * Keeps a grid of cells as one entity and turns it into lines, texts and blocks. The record's
 * `cells` are the source: sizes and cell objects are derived from them on demand and hold until
 * another array takes their place, so changes write new arrays instead of altering the old one.
 * Most edits pass their new cells through `writeCells`, which also renews the row and column
 * counts and the totals. Sizes inside the table are in table units, and one matrix made of
 * position, rotation and ratio leads to the drawing. Beside the record the table holds the focused
 * cells, which are found again by row and column whenever the cells change.
 */
import { isCid, isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import { applyRecipe, type ObjectAttrs, type Recipe } from '#database/core/objects/record.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { countPointsBbox, genRect } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, transform } from '#geometry/base/vec.ts'
import { DbBaseBlockEntity } from '../block/blockEntity.ts'
import { mirroring, scaling, similarityOf } from '../base/motions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import type { TextSearchResult } from '../text/baseText.ts'
import { placeText, stretchBetween } from '../text/placement.ts'
import { buildCellsTree, DbTableCell } from './cell.ts'
import {
  type AddedContent,
  adaptCellText,
  cellAt,
  findTexts,
  nestedRecordsOf,
  fittedCells,
  heightsFor,
  recordWithContent,
  refsOfCells,
  textsInPlace,
} from './cellContent.ts'
import { changeCells } from './cellMenu.ts'
import { DbTableFocusCell } from './focusCell.ts'
import {
  buildTableAttributes,
  buildTransform,
  calcCellsSize,
  calcGripPoints,
  calcIntersectedWithCells,
  calcIntersectedWithTable,
  incScaleValue,
  rectOfRange,
  sumOf,
} from './geoTable.ts'
import {
  evenRows,
  insertCol,
  insertRow,
  mergeCells,
  removeCols,
  removeRows,
  renamedCells,
  scaledCells,
  sizedCells,
  splitCells,
  withContents,
} from './grid.ts'
import {
  type CellContent,
  type CellRange,
  formatCellRange,
  getCellByIndex,
  getContentTextStyle,
  isContentBlock,
  isMergedCell,
  isValidRange,
  type TableCellRecord,
  TableIntersectionType,
} from './records.ts'
import {
  type AssistKeys,
  type CellOperation,
  clearTableUnusedAttribuytes,
  fillTable,
  IGNORE_RESET_ATTRS_KEYS,
  isOutside,
  MUST_RESET_ATTRS_KEYS,
  type TableAttrs,
} from './tableAttrs.ts'
import { type BlockOption, blockOptions, cellGroup, tableGroups } from './tablePalette.ts'
import type { DbTableStyle } from './tableStyle.ts'

export { type AssistKeys, type CellOperation, clearTableUnusedAttribuytes, type TableAttrs }

/** A click selects the cells that this much around it touches. */
const PICK_SIZE = 0.5

/**
 * `of` is the cells array that the rest was derived from, and it is compared by identity. The two
 * size arrays may run ahead of the record while an edge is dragged.
 */
type Shape = { widths: number[]; heights: number[]; cells: DbTableCell[]; of: unknown }

/**
 * The counts and totals that the record repeats from its cells. Three rows of 10 and three columns
 * of 20 give a width of 60 and a height of 30.
 */
function sizeOf(cells: TableCellRecord[][]): Pick<TableAttrs, 'rows' | 'cols' | 'width' | 'height'> {
  const [widths, heights] = calcCellsSize(cells)
  return { rows: heights.length, cols: widths.length, width: sumOf(widths), height: sumOf(heights) }
}

/** A grid of texts and blocks. */
export class DbTable extends DbBaseBlockEntity<TableAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Table
  static override readonly drawingAttributeName: string = 'tables'
  static readonly buildTableAttributes = buildTableAttributes

  /**
   * `declare` creates no field, so whatever the hooks overridden below store while the base
   * constructor runs is not reset to undefined afterwards.
   */
  declare private _shape?: Shape
  /**
   * Ends listening to the selection; set while cells of a table in normal status are focused.
   */
  declare private _endFocus?: () => void
  /**
   * Undefined when no cell is focused; it does not exist with an empty list of cells.
   */
  declare focusCell?: DbTableFocusCell
  /**
   * Set for a preview that has the focus, and so the grips, but must not draw the frame.
   */
  declare hideFocusCell?: boolean
  /** Whose text the in-place editor has. */
  declare editingTextCell?: DbTableCell
  declare propertyBlockOptions: BlockOption[] | undefined
  declare propertyBlockExtractId: string | undefined

  // ----- record -----

  override beforeSetAttrs(record: TableAttrs): TableAttrs {
    return fillTable(super.beforeSetAttrs(record))
  }

  protected override get contentKeys(): readonly string[] {
    return [...super.contentKeys, 'cells', 'direction', 'tableStyleId']
  }

  override toJSON(onlyChangedKeys = false, delAnonymousId = false): TableAttrs {
    const record = super.toJSON(onlyChangedKeys, delAnonymousId)
    // Works on the record just made for output; its return value is not used, so it has to alter
    // that record in place.
    clearTableUnusedAttribuytes(record)
    return record
  }

  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    // The focus is renewed before the early return below, so that return cannot leave it on old
    // cells.
    if (isOutside(MUST_RESET_ATTRS_KEYS, keys)) this.onChanged()
    if (!isOutside(IGNORE_RESET_ATTRS_KEYS, keys)) return
    // The options were gathered from the focused cells, whose contents may be others now.
    this.propertyBlockOptions = undefined
    this.propertyBlockExtractId = undefined
    this.onAttrsChangedGeometry()
  }

  /** The focused cells lie elsewhere now. At once: whoever asks between two turns would find them where they were. */
  private onChanged(): void {
    // Sets the field directly instead of calling `focus`, so neither the selection nor its
    // listener is touched while attributes are being set. Cells that no longer exist drop out, and
    // with the last of them the focus.
    if (this.focusCell) this.focusCell = this.focusOn(this.sameCells(this))
  }

  override clearCaches(): void {
    super.clearCaches()
    // Sizes that a drag has changed and not written yet fall, too.
    this._shape = undefined
  }

  get customedProps(): Record<string, any> {
    // The fallback is a new object at each call, so writing into the result may be lost; changes
    // belong into `updateCustomedProps`.
    return this.attrs.customedProps ?? {}
  }
  /** Like every object that builds what it shows, so that steps of several people build it anew. */
  updateCustomedProps(recipe: Recipe<Record<string, any>>, skipNotifyChanged?: boolean): void {
    this.replaceAttrs({ ...this.attrs, customedProps: applyRecipe(this.customedProps, recipe) }, skipNotifyChanged)
  }

  /** Two people may have changed different cells, and how many there are. */
  override carriedOver(...records: [present: TableAttrs, from: TableAttrs, to: TableAttrs]): TableAttrs {
    const carried = super.carriedOver(...records)
    // Cells that are identical to those of one of the three records came over whole, with counts
    // that fit them. A new mixture may have rows of different lengths and totals that belong to
    // neither side.
    if (!carried.cells || records.some(({ cells }) => cells === carried.cells)) return carried
    const cells = evenRows(carried.cells)
    return { ...carried, cells, ...sizeOf(cells) }
  }

  /** Puts other cells into the record, with all that follows from their sizes. */
  private writeCells(cells: TableCellRecord[][], more: Partial<TableAttrs> = {}, skipChangedKeys?: boolean): void {
    // The totals come after the old attributes to replace them, and `more` comes last, so it has
    // the final word.
    this.replaceAttrs({ ...this.attrs, cells, ...sizeOf(cells), ...more }, skipChangedKeys)
  }

  // ----- the grid -----

  private get shape(): Shape {
    const { cells } = this.attrs
    // Identity decides, not a notification, so even a quiet change of the cells is noticed at the
    // next reading. Cells altered in place would go unnoticed.
    if (this._shape?.of !== cells) this.initCells()
    return this._shape as Shape
  }

  /** Takes the sizes and the cells from the record. */
  initCells(force = true): void {
    const { cells } = this.attrs
    const [widths, heights] = calcCellsSize(cells)
    // Without force the cell objects stay the same and just read their places and sizes again,
    // which suits callers that hold on to them.
    const known = force ? undefined : this._shape?.cells
    // One object for each unmerged cell and one for each merged area, row by row. Merging two by
    // two cells of a grid of nine leaves six.
    const seen =
      known ?? cells.flatMap((row, r) => row.flatMap((_, c) => (this.isOwner(r, c) ? new DbTableCell(this, r, c) : [])))
    // Stored before the cells update themselves: one that asks the table for its sizes then finds
    // this shape and does not start the whole thing again.
    this._shape = { widths, heights, cells: seen, of: cells }
    for (const cell of seen) cell.updateInfo()
  }

  /**
   * An area belongs to its upper left cell; the other cells in it carry the same range but are not
   * shown on their own.
   */
  private isOwner(row: number, col: number): boolean {
    const cell = this.attrs.cells[row][col]
    return !isMergedCell(cell) || (cell.topRow === row && cell.leftCol === col)
  }

  get widths(): number[] {
    // The array itself, not a copy. `updateTableSize` relies on this when it writes sizes that
    // were changed here first.
    return this.shape.widths
  }
  get heights(): number[] {
    return this.shape.heights
  }
  get tableCells(): DbTableCell[] {
    return this.shape.cells
  }
  get width(): number {
    // In table units, without the ratio, and during a drag possibly ahead of `attrs.width`.
    return sumOf(this.widths)
  }
  get height(): number {
    return sumOf(this.heights)
  }

  /** By which table units are multiplied. */
  get drawingRatio(): number {
    // The switch set to false wins and gives 1. Otherwise the table's own ratio counts, then, when
    // the switch is on, that of the drawing, and last 1. A ratio of 0 is passed over like a
    // missing one.
    const { drawingRatio, enableDrawingRatio } = this.attrs.customedProps ?? {}
    if (enableDrawingRatio === false) return 1
    return drawingRatio || (enableDrawingRatio && this._drawing.systemVariable.drawingRatio) || 1
  }

  /** From table units to the drawing. */
  get cellTransform(): Matrix {
    // With a ratio of 10, no rotation and the position (5, 0), the cell point (10, -5) comes to
    // (105, -50).
    return buildTransform(this.attrs.position, toRadian(this.attrs.rotate), this.drawingRatio)[0]
  }
  get inverseTransform(): Matrix {
    return this.cellTransform.inverse()
  }

  /** The whole table in the frame of its cells. */
  private get frame(): Rect {
    // Depends on the direction: rows that run down lie below the insertion point, rows that run up
    // above it.
    const { widths, heights } = this
    const range = { topRow: 0, bottomRow: heights.length - 1, leftCol: 0, rightCol: widths.length - 1 }
    return rectOfRange(range, widths, heights, this.attrs.direction)
  }
  override getEndPoints(): Point[] {
    // Corners of the turned table, so they need not be parallel to the axes. The bounding box, the
    // border and the hit tests are all built on them.
    const matrix = this.cellTransform
    return rectCorners(this.frame).map((p) => transform(p, matrix))
  }
  override calculateBbox(): Bbox {
    return countPointsBbox(this.getEndPoints())
  }
  override polygonBorder(): Point[] {
    return this.getEndPoints()
  }

  // ----- styles -----

  getTableStyleById(id?: string): DbTableStyle | undefined {
    const { tableStyles } = this._drawing
    // A missing or unknown identifier falls back to the current style, and that to the standard
    // one.
    const found = tableStyles.find((style) => style.selId === id) ?? tableStyles.find((style) => style.attrs.current)
    return (found ?? this._drawing.getStandardTable()) as DbTableStyle | undefined
  }

  getContentTextStyle(cell: TableCellRecord, content: CellContent): string | undefined {
    const { textStyle } = content
    // An identifier in the content is final, so the table's style need not be looked up.
    if (isId(textStyle) || isCid(textStyle)) return textStyle
    const cellStyle = this.getTableStyleById(this.attrs.tableStyleId)?.cellStyle(cell.cellStyle)
    // This is the imported function, not the method around it. It prefers the cell style's text
    // style and takes the drawing's standard one when there is none.
    return getContentTextStyle(textStyle, {
      cellStyle: cellStyle?.attrs,
      currentTextStyle: this._drawing.getStandardTextStyle(),
    })
  }

  override checkUsingTextStyle(id: string): boolean {
    const standard = this._drawing.getStandardTextStyleId()
    return this.attrs.cells.some((row) =>
      row.some((cell) =>
        cell.contents.some((content) => {
          if (isContentBlock(content)) return false
          const own = this.getContentTextStyle(cell, content)
          // A content for which no style is found uses the standard one, so it answers to the
          // standard identifier and to an empty one.
          return own ? own === id : !id || id === standard
        }),
      ),
    )
  }

  // ----- content -----

  protected override getTemplateEntitiesAttributes(): TemplateRecord[] {
    const { borders, texts, blocks } = nestedRecordsOf(this)
    return [...borders, ...texts, ...blocks] as TemplateRecord[]
  }

  /** The texts of the cells where they are seen. */
  getEditTexts(): DbMultiText[] {
    // Fetching the texts begins a new edit, so the cell chosen before is forgotten. Calling this
    // between the click and the writing would lose the place for the text.
    this.editingTextCell = undefined
    return (
      this.getCache<DbMultiText[]>('editTexts') ?? (this.setCache('editTexts', textsInPlace(this)) as DbMultiText[])
    )
  }

  override getTextsBySearch(searchText: string): TextSearchResult[] {
    return findTexts(this, searchText)
  }

  /** Whether the in-place editor takes this text for a click at the point. */
  isIntersectedWithEditText(text: DbMultiText, point: Point): boolean {
    // The first question fixes the cell, and later ones for other texts are compared with it
    // whatever their point. The comparison is by identity, which holds as long as the cells are
    // not built anew.
    this.editingTextCell ??= cellAt(this, point)
    return this.editingTextCell !== undefined && cellAt(this, text.attrs.position) === this.editingTextCell
  }

  /** The table's record with an edited text in its cell, which grows when it has to. */
  getAttrsAfterChangingText(attrs: ObjectAttrs): Partial<TableAttrs> {
    // The chosen cell is used up here, so a second call returns an empty record. Nothing is
    // written: the caller has to put the result into the table.
    const cell = this.editingTextCell
    this.editingTextCell = undefined
    if (!cell) return {}
    const added = adaptCellText(this, attrs, cell.attrs.alignment, this.drawingRatio)
    return this.updateContent(cell.rowIndex, cell.colIndex, added, 'replace')
  }

  /** The record with a text put into a cell. `replace` takes the place of its texts, otherwise it comes behind them. */
  updateContent(row: number, col: number, added: AddedContent, mode: 'replace' | 'add' = 'add'): Partial<TableAttrs> {
    return recordWithContent(this, row, col, added, mode)
  }

  /** Moves one of a cell's contents before or behind its neighbour. */
  sortContent(row: number, col: number, index: number, mode: 'up' | 'down'): void {
    // Within a merged area this yields the owner, so any place of the area will do.
    const { cell } = getCellByIndex(this.attrs.cells, row, col)
    const other = mode === 'up' ? index - 1 : index + 1
    // At either end the neighbour is undefined, and the call does nothing.
    if (!cell?.contents[index] || !cell.contents[other]) return
    // The swap is done in a copy, since the record's own arrays must stay as they are.
    const contents = [...cell.contents]
    ;[contents[index], contents[other]] = [contents[other], contents[index]]
    this.writeCells(withContents(this.attrs.cells, cell, contents))
  }

  // ----- rows, columns, merging -----

  private change(change: (cells: TableCellRecord[][]) => TableCellRecord[][], range?: CellRange): void {
    if (range && !isValidRange(range)) return
    this.writeCells(change(this.attrs.cells))
    // Cleared after writing, because writing moves the focus to the same rows and columns, where
    // other cells may stand by now.
    this.clearFocus()
  }
  insertRow(at: number): void {
    this.change((cells) => insertRow(cells, at))
  }
  insertCol(at: number): void {
    this.change((cells) => insertCol(cells, at))
  }
  /** The last ones stay. */
  removeRows(first: number, last = first): void {
    // At least one row has to remain: with three rows, removing 0 to 2 asks whether 3 < 3 and does
    // nothing.
    if (last - first + 1 < this.attrs.cells.length) this.change((cells) => removeRows(cells, first, last))
  }
  removeCols(first: number, last = first): void {
    if (last - first + 1 < this.widths.length) this.change((cells) => removeCols(cells, first, last))
  }
  mergeCells(range: CellRange): void {
    const merged = (cells: TableCellRecord[][]) => {
      const next = mergeCells(cells, range)
      // The area may become larger than asked, so its owner is sought in the cells as they were.
      // Asking for row 1, columns 1 to 2, across an area of rows and columns 0 to 1 gives rows 0
      // to 1 and columns 0 to 2, owned by the cell at (0, 0).
      const { topRow, leftCol } = formatCellRange(cells, range)
      return fittedCells(this, next, topRow, leftCol)
    }
    this.change(merged, range)
  }
  splitCells(range: CellRange): void {
    this.change((cells) => splitCells(cells, range), range)
  }

  /** What the menu of the focused cells offers. */
  modifyFocusCells(operation: CellOperation): void {
    if (this.focusCell) changeCells(this, this.focusCell.range, operation)
  }

  // ----- focus -----

  get focusCells(): readonly DbTableCell[] {
    return this.focusCell?.cells ?? []
  }
  get hasFocusCells(): boolean {
    return this.focusCells.length > 0
  }

  /**
   * Goes through in a fixed order: new focus, options for the palette, then the old listener, the
   * new one and the redrawing. An empty list takes the focus away.
   */
  private focus(cells: readonly DbTableCell[]): void {
    const hadFocus = this.focusCell !== undefined
    this.focusCell = this.focusOn(cells)
    this.buildPropertyBlockOptions(cells)
    // The former listener goes first; otherwise each new focus would add another one.
    this._endFocus?.()
    this._endFocus = undefined
    // A table that is not in normal status, such as a preview, leaves the drawing's selection
    // alone, and so does a change from no focus to no focus.
    if (this.status !== 'normal' || (!hadFocus && !this.focusCell)) return
    const { selectSet } = this._drawing
    if (this.focusCell)
      this._endFocus = selectSet.onChange.addEventListener(() => {
        // The focus lasts as long as the table is selected. Clearing it also ends this listener.
        if (!selectSet.has(this)) this.clearFocus()
      })
    // Its frame and its grips are others now.
    this._drawing.updateEntity(this)
    selectSet.rerender(this)
  }
  clearFocus(): void {
    if (this.focusCell) this.focus([])
  }
  private focusOn(cells: readonly DbTableCell[]): DbTableFocusCell | undefined {
    return cells.length ? new DbTableFocusCell(this, cells) : undefined
  }

  /** This table's cells at the places of those that are selected in another, or in itself before it changed. */
  private sameCells(target: DbTable): DbTableCell[] {
    // Looks places up by row and then column. Only unmerged cells and owners are listed, so a
    // place that is now covered by a merged area yields nothing.
    const tree = buildCellsTree(this.tableCells)
    return target.focusCells.flatMap(({ rowIndex, colIndex }) => tree.get(rowIndex)?.get(colIndex) ?? [])
  }

  /** Gives a preview the focus of the table that it shows. */
  bindFocusCells(target: DbTable, hideFocusCell?: boolean): void {
    if (hideFocusCell !== undefined) this.hideFocusCell = hideFocusCell
    if (!target.focusCell) return
    target.highlight()
    const cells = this.sameCells(target)
    // The focus is taken over whole or not at all; with a part of the cells the grips would stand
    // at other edges.
    if (cells.length === target.focusCells.length) this.focus(cells)
  }
  private highlight(): void {
    if (this.status === 'normal') this._drawing.selectSet.addHighlightEntity(this)
  }

  private focusRegion(rect: Rect, extend: boolean): void {
    const touched = calcIntersectedWithCells(rect, this.inverseTransform, this.drawingRatio, this.tableCells)
    // A plain click or window replaces the focus, and if it touches no cell the focus is cleared.
    if (!extend || !this.focusCell) {
      this.focus(touched)
      return
    }
    // This object serves just to find the rectangle around old and new cells, and is then thrown
    // away. After (2, 0) and (2, 2) the filter below also takes (2, 1).
    const range = new DbTableFocusCell(this, [...this.focusCells, ...touched]).range
    this.focus(
      this.tableCells.filter(
        ({ rowIndex: r, colIndex: c }) =>
          r >= range.topRow && r <= range.bottomRow && c >= range.leftCol && c <= range.rightCol,
      ),
    )
  }

  /**
   * Whether a region takes the table. With a flag it is a user's window: one inside the table selects the cells that it
   * touches, besides those selected before when the flag is set.
   */
  override isIntersectedWith(rect: Rect, extend?: boolean): boolean {
    const kind = calcIntersectedWithTable(rect, this.getEndPoints())
    // A region beside the table leaves the focus as it is, whatever the flag says.
    if (kind === TableIntersectionType.Disjoint) return false
    if (extend !== undefined) {
      if (kind === TableIntersectionType.TableContainsRegion) this.focusRegion(rect, extend)
      else this.clearFocus()
    }
    return true
  }
  isIntersectedWithForHover(pos: Point): boolean {
    return pointInPolygon(pos, this.getEndPoints())
  }

  /**
   * Without shift, or with nothing selected, the table becomes the sole selection and the cell
   * under the click gets the focus. Shift on the only selected table extends its cells; with other
   * things selected it does nothing here.
   */
  onSelectClicked(clickPosition: Point, { shift = false, ctrl = false, alt = false }: AssistKeys = {}): void {
    const { selectSet } = this._drawing
    const rect = genRect(clickPosition, PICK_SIZE)
    const extend = shift && !ctrl && !alt
    if (!selectSet.getSelectNum() || !extend) {
      selectSet.reset()
      // The table has to be in the selection before its cell is focused, as the focus ends when
      // the selection changes without it.
      selectSet.addEntity(this)
      this.isIntersectedWith(rect, false)
    } else if (selectSet.getSelectNum() === 1 && selectSet.has(this)) this.isIntersectedWith(rect, true)
  }

  // ----- grips and sizes -----

  override getGripPoints(): GripPoint[] {
    const { position } = this.attrs
    // Without a focus there is one grip at the insertion point. With one, the grips belong to the
    // edges of the focused cells, so the same index means something else.
    return this.focusCell ? calcGripPoints(this.focusCell.points) : [{ ...position }]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity?: DbEntity): void {
    // A preview has no focus of its own and would take the grip for the one that moves the whole
    // table, so it first adopts the original's.
    if (isDbTable(originEntity) && originEntity !== this) this.bindFocusCells(originEntity)
    if (!this.focusCell) {
      if (index === 0) this.replaceAttrs({ ...this.attrs, position: { x: newPos.x, y: newPos.y } })
      return
    }
    const move = this.focusCell.moveGripPointsAt(index, newPos, this.drawingRatio)
    if (!move) return
    // Dragging the left or upper edge has to move the table as well, so that the opposite edge
    // stays. For a column 30 wider to the left the position moves 30 to the left; the right and
    // lower edges need no move.
    this.updateTableSize(move.grip === 0 || move.grip === 3 ? move.offset : undefined)
  }

  /** Writes the widths and heights into the record. */
  updateTableSize(offset?: Point, skipRefresh = false): void {
    const { widths, attrs } = this
    // The widths may have changed how texts wrap, so the rows are measured again before anything
    // is written.
    const heights = heightsFor(this, widths, this.heights)
    // The sizes were read above, because writing replaces the cells and with them the shape that
    // held the sizes. Without an offset the second argument is undefined and its default applies.
    this.writeCells(sizedCells(attrs.cells, widths, heights), offset && { position: add(attrs.position, offset) })
    if (!skipRefresh) this.refreshCells()
  }

  refreshCells(): void {
    // Focuses the same places again, which also renews the grips and the options.
    if (this.focusCell) this.focus(this.sameCells(this))
  }

  // ----- moving, turning, growing -----

  override scale(basePoint: Point, factor: number): void {
    const position = transform(this.attrs.position, scaling(basePoint, factor))
    // The factor goes into sizes, margins and letters, since the table's scales stay 1. Its sign
    // is dropped here, while the position follows the signed factor.
    this.writeCells(scaledCells(this.attrs.cells, this.widths, this.heights, Math.abs(factor)), { position })
    this.refreshCells()
  }

  /** Letters are never mirrored, so a mirrored table fills the mirrored place and reads as before. */
  private placeThrough(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // The corners are relative to the insertion point and not yet turned, but already in the size
    // of the drawing, as the placement works with drawing units.
    const corners = rectCorners(this.frame).map(({ x, y }) => ({ x: x * this.drawingRatio, y: y * this.drawingRatio }))
    const placement = placeText(this.attrs.position, this.attrs.rotate, tf, countPointsBbox(corners))
    const factor = Math.abs(Matrix.create(tf).extract().scaleX)
    // For a mere move or turn the cells array is kept, so the shape derived from it stays valid
    // and rounding cannot creep into the sizes.
    if (Math.abs(factor - 1) < 1e-9) this.replaceAttrs({ ...this.attrs, ...placement }, skipChangedKeys)
    else this.writeCells(scaledCells(this.attrs.cells, this.widths, this.heights, factor), placement, skipChangedKeys)
    this.refreshCells()
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.placeThrough(tf, skipChangedKeys)
  }
  /** In an unevenly scaled block columns and rows grow each by their own factor. */
  override placeBy(tf: MatrixRecord): void {
    // Read before `transformBy` writes the new rotation and evenly scaled cells; the second step
    // starts from the old ones again.
    const { rotate, cells } = this.attrs
    const { widths, heights } = this
    this.transformBy(tf)
    const { across, high } = stretchBetween(tf, rotate, this.attrs.rotate)
    // A similarity scales both ways alike, so the first step was enough. Without a height factor
    // there is nothing to work with either.
    if (!high || similarityOf(tf)) return
    // Letters and margins follow the height, then columns and rows get their own factors. With 2
    // across and 3 high a cell of 20 by 10 becomes 40 by 30, and letters of 4 become 12.
    const grown = scaledCells(cells, widths, heights, high)
    this.writeCells(sizedCells(grown, incScaleValue(widths, across), incScaleValue(heights, high)))
  }
  override mirror(p1: Point, p2: Point): void {
    this.placeThrough(mirroring(p1, p2))
  }
  /** The scale of a table is in its ratio. */
  override drawingRatioChange(ratio: number): void {
    // Written this way round, the test turns away NaN as well as 0 and negative ratios.
    if (!(ratio > 0)) return
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.attrs.customedProps, drawingRatio: ratio } })
  }

  // ----- drawing -----

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const table = super.draw(renderer, options, style)
    if (!this.focusCell || this.hideFocusCell) return table
    // The frame comes after the table in the list, so both form one geometry.
    return renderer.drawSubGeometries([table, this.focusCell.draw(renderer)])
  }

  // ----- properties -----

  buildPropertyBlockOptions(cells: readonly DbTableCell[] = this.focusCells): void {
    this.propertyBlockOptions = blockOptions(this._drawing, cells)
    // A choice made earlier is kept while it is still on offer; otherwise the first option takes
    // its place, or an empty string when there is none.
    const isOffered = this.propertyBlockOptions.some(({ value }) => value === this.propertyBlockExtractId)
    if (!isOffered) this.propertyBlockExtractId = this.propertyBlockOptions[0]?.value ?? ''
  }

  getPropertyByBase(): PropertyGroup[] {
    return tableGroups(super.getProperty()[0])
  }

  override getProperty(): PropertyGroup[] {
    const groups = this.getPropertyByBase()
    // The group for cells appears when the focused cells offer blocks to choose from.
    return this.propertyBlockOptions?.length ? [...groups, cellGroup(this.propertyBlockOptions)] : groups
  }
  override getPropertyByKey(key: string): unknown {
    return key === 'propertyBlockExtractId' ? this.propertyBlockExtractId : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // The choice is kept on the object and not in the record, so making it is no change of the
    // drawing.
    if (key === 'propertyBlockExtractId') this.propertyBlockExtractId = String(value)
    else super.setProperty(key, value)
  }

  // ----- references -----

  override getRefIds(): { type: RefIdType; value: string }[] {
    const { cells, tableStyleId } = this.attrs
    const found = [...super.getRefIds(), ...refsOfCells(cells)]
    if (tableStyleId) found.push({ type: RefIdType.TableStyle, value: tableStyleId })
    return found
  }

  private renameRefs(look: (id: string) => string | undefined, quiet: boolean): void {
    const { attrs } = this
    // An identifier that the lookup does not know stays as it is.
    const tableStyleId = (attrs.tableStyleId && look(attrs.tableStyleId)) || attrs.tableStyleId
    const cells = renamedCells(attrs.cells, look)
    // Compares by identity, so a pass that renames nothing writes nothing.
    if (cells !== attrs.cells || tableStyleId !== attrs.tableStyleId)
      this.replaceAttrs({ ...attrs, cells, tableStyleId }, quiet)
  }
  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    this.renameRefs(idLookup(idMap), false)
  }
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // Replaces temporary identifiers by those of the objects just created or, failing that, of
    // ones already in the drawing. Others yield undefined and stay, and the change is written
    // quietly.
    this.renameRefs((id) => (isCid(id) ? (createItems.get(id) ?? this._drawing.getObject(id))?.id : undefined), true)
  }
}

export const isDbTable = (entity: DbEntity | unknown): entity is DbTable => entity instanceof DbTable
