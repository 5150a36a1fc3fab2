import { $intl } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import {
  type Cells,
  TableCellAlignment,
  type TableCellRecord,
  TableCellType,
} from '#database/entities/table/records.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { DbColumnSetting, DbWallPillarSetting } from '../../settings/settings.ts'
import { letterScale } from '../../shared/detailRatio.ts'
import { type Drawn, queueDrawn, textRecord } from '../../shared/drawn.ts'

const rowNames = {
  number: { cn: '编号', en: 'Number' },
  section: { cn: '截面', en: 'Section' },
  elevation: { cn: '标高', en: 'Elevation' },
  bars: { cn: '纵筋', en: 'Rebar' },
  hoop: { cn: '箍筋', en: 'Hoop' },
} as const
export type TableRow = keyof typeof rowNames

/** Other languages have the words of the drawing. */
const labelOf = (row: TableRow): string => rowNames[row][$intl.locale === 'en' ? 'en' : 'cn']

export interface TableSizes {
  /** Of a column. */
  tableWidth: number
  tableHeight: number
  /** Of each row but that of the section. */
  fontHeight: number
  isTableNumberAtBeginning: boolean
}

const look = { color: '7', lineType: 'Continuous', lineWeight: -3 }
export const TABLE_LINES = { ...look, name: 'TAB', desc: '表格' }
export const TABLE_TEXTS = { ...look, name: 'TAB_TEXT', desc: '表格文字' }

/** Cells count in hundredths; at this ratio a table is as large as its sizes say. */
export const RATIO = 100

export interface PillarTable {
  typeName: string
  rows: number
  cols: number
  width: number
  height: number
  position: Point
  /** Degrees. */
  rotate: number
  customedProps: { drawingRatio: number }
  cells: Cells
}

function sizesOf(setting: DbWallPillarSetting | DbColumnSetting): TableSizes {
  if (setting instanceof DbWallPillarSetting) return setting.HTSZ
  if (!(setting instanceof DbColumnSetting)) throw new Error('A column table needs a setting of columns')
  const { coluTableWidth, coluTableHeight, textHeight, numberAtTableFirstRow } = setting.HTSZ
  return {
    tableWidth: coluTableWidth,
    tableHeight: coluTableHeight,
    fontHeight: textHeight,
    isTableNumberAtBeginning: numberAtTableFirstRow,
  }
}

/** Tables of one column each, side by side: the first one names the rows. */
export class GeoDrawPillarTableByEmptyData {
  readonly leftTableWidth = 1750
  readonly props: TableSizes
  readonly scale: number

  constructor(
    readonly drawing: DbDrawing,
    setting: DbWallPillarSetting | DbColumnSetting,
  ) {
    const { tableHeight, fontHeight, ...sizes } = sizesOf(setting)
    // Sections are as large as they are built, and rows of text as large as the drawing's scale makes letters.
    this.scale = letterScale(drawing)
    const height = fontHeight * this.scale
    this.props = { ...sizes, fontHeight: height, tableHeight: tableHeight + 4 * (height - fontHeight) }
  }

  /** From the top. */
  get rows(): readonly TableRow[] {
    const first = this.props.isTableNumberAtBeginning
      ? (['number', 'section'] as const)
      : (['section', 'number'] as const)
    return [...first, 'elevation', 'bars', 'hoop']
  }

  buildCells({ tableHeight, fontHeight, tableWidth }: TableSizes, side: 'left' | 'right'): TableCellRecord[][] {
    return this.rows.map((row, i) => [
      {
        topRow: i,
        bottomRow: i,
        leftCol: 0,
        rightCol: 0,
        cellWidth: (side === 'left' ? this.leftTableWidth : tableWidth) / RATIO,
        cellHeight: (row === 'section' ? tableHeight - 4 * fontHeight : fontHeight) / RATIO,
        cellType: TableCellType.Text,
        alignment: TableCellAlignment.Center,
        contents: [
          {
            ...{ textHeight: 3 * this.scale, textRotate: 0, textColor: 'ByBlock' },
            content: deltaOf(side === 'left' ? labelOf(row) : ''),
          },
        ],
      },
    ])
  }

  /** `position` is the upper left corner of the first table. */
  initTable(drawingRatio: number, rotate: number, position: Point, num: number) {
    const { props, leftTableWidth } = this
    const table = (side: 'left' | 'right', along: number): PillarTable => ({
      typeName: ObjectNameEnum.Table,
      rows: this.rows.length,
      cols: 1,
      width: side === 'left' ? leftTableWidth : props.tableWidth,
      height: props.tableHeight,
      position: add(position, rotateVector({ x: along, y: 0 }, toRadian(rotate))),
      rotate,
      customedProps: { drawingRatio },
      cells: this.buildCells(props, side),
    })
    const rightTables = Array.from({ length: num }, (_, i) => table('right', leftTableWidth + props.tableWidth * i))
    return { leftTable: table('left', 0), rightTables }
  }

  /** Lines and texts of tables on their layers; anything else stays on its own. */
  static updatePillarTableLayer(
    entities: readonly Drawn[],
    _drawing: DbDrawing,
    transaction: BatchRequestTransaction,
  ): DbEntity[] {
    for (const layer of [TABLE_LINES, TABLE_TEXTS]) upsertLayerByAttrs(transaction, layer)
    const layerOf = ({ typeName, layer }: Drawn) =>
      typeName === ObjectNameEnum.PolylinePlus
        ? TABLE_LINES
        : typeName === ObjectNameEnum.MultiText
          ? TABLE_TEXTS
          : layer
    return queueDrawn(
      transaction,
      entities.map((entity) => ({ ...entity, layer: layerOf(entity) })),
    )
  }
}

/** Distances of the lines between rows from the upper edge, the edges included. */
export function rowEdges({ cells, customedProps: { drawingRatio } }: PillarTable): number[] {
  const edges = [0]
  for (const [{ cellHeight }] of cells) edges.push((edges.at(-1) as number) + cellHeight * drawingRatio)
  return edges
}

/** A point of the table, counted from its upper left corner to the right and downwards. */
export const pointOf = ({ position, rotate }: PillarTable, x: number, y: number): Point =>
  add(position, rotateVector({ x, y: -y }, toRadian(rotate)))

/** Of a row: signs such as "/" are higher than letters, and stay clear of the lines. */
export const LETTER_HEIGHT = 0.6
/** Of its height, with what is free beside it. */
export const LETTER_WIDTH = 0.6

/** The table as one line that runs along all its lines, and its texts. */
export function tableParts(table: PillarTable, drawing: DbDrawing): Drawn[] {
  const edges = rowEdges(table)
  const { drawingRatio } = table.customedProps
  const right = table.cells[0][0].cellWidth * drawingRatio
  const bottom = edges[edges.length - 1]
  const between = edges.slice(1, -1).flatMap((y, i) => (i % 2 ? [right, 0] : [0, right]).map((x) => [x, y]))
  const corners = [[0, bottom], [right, bottom], [right, 0], [0, 0], [0, bottom], [0, 0], ...between]
  const line: Drawn = {
    typeName: ObjectNameEnum.PolylinePlus,
    closed: false,
    dataArray: itemsThrough(corners.map(([x, y]) => pointOf(table, x, y))),
  }
  const texts = table.cells.flatMap(([{ contents }], i) => {
    const [{ content, textHeight = 3 }] = contents
    const text = deltaText(content)
    if (!text) return []
    return textRecord(drawing, text, {
      position: pointOf(table, right / 2, (edges[i] + edges[i + 1]) / 2),
      // A long list of floors is written smaller.
      fontSize: Math.min(
        textHeight * drawingRatio,
        (edges[i + 1] - edges[i]) * LETTER_HEIGHT,
        right / (text.length * LETTER_WIDTH),
      ),
      alignment: 'middle',
      verticalMode: VerticalMode.middle,
      rotate: table.rotate,
    })
  })
  return [line, ...texts]
}
