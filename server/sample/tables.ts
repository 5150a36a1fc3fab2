/*
 * Turns a title, columns and rows of text into the record of a table. Cells are laid out row by
 * row, first the title, then the headings, then the content, and the size of the whole is added up
 * from them.
 */
import type { Pt } from './regions.ts'
import { point, runs, type Shape } from './records.ts'

interface Column {
  title: string
  /** On paper. */
  width: number
  align?: 'left' | 'center' | 'right'
}

const alignments = { left: 4, center: 5, right: 6 } as const
/**
 * Stands for a cell that is not merged with others.
 */
const whole = { topRow: -1, bottomRow: -1, leftCol: -1, rightCol: -1 }

/** A table with a title over all columns. Lengths are millimetres on paper, which the ratio makes drawing units. */
export function table(
  at: Pt,
  {
    title,
    columns,
    rows,
    ratio,
  }: { title: string; columns: readonly Column[]; rows: readonly string[][]; ratio: number },
): Shape {
  // `more` is spread last so that it can replace the fields of `whole`.
  const cell = (content: string, { width, align = 'left' }: Column, height: number, textHeight: number, more = {}) => ({
    ...whole,
    cellWidth: width,
    cellHeight: height,
    cellType: 1,
    alignment: alignments[align],
    contentCellMargins: [0.5, 1.5, 0.5, 1.5],
    contents: [{ textHeight, textRotate: 0, textColor: 'ByBlock', content: runs(content) }],
    ...more,
  })
  const merged = { topRow: 0, bottomRow: 0, leftCol: 0, rightCol: columns.length - 1 }
  // Each cell of the title row carries the same merged range, but only the first has the text.
  const cells = [
    columns.map((column, i) => cell(i ? '' : title, { ...column, align: 'center' }, 9, 3.5, merged)),
    columns.map((column) => cell(column.title, column, 7, 2.5)),
    ...rows.map((row) => row.map((content, i) => cell(content, columns[i], 6, 2.5))),
  ]
  // A row is as high as its first cell, so there must be at least one column. Two rows of content
  // make 9 + 7 + 2 · 6 = 28.
  const sum = (sizes: number[]) => sizes.reduce((total, size) => total + size, 0)
  return {
    type: 'table',
    position: point(at),
    rotate: 0,
    rows: cells.length,
    cols: columns.length,
    width: sum(columns.map(({ width }) => width)),
    height: sum(cells.map(([{ cellHeight }]) => cellHeight)),
    cells,
    direction: 0,
    customedProps: { enableDrawingRatio: true, drawingRatio: ratio },
  }
}
