/*
 * Builds a small sample of numbered axes from the current values, as preview entities. It lays out
 * made-up axes at fixed coordinates, has them numbered by the params, and passes both to rowOf or,
 * for a single axis, to singleOf. The axis lines and the placed records then go through one maker
 * that turns them into preview entities of the drawing.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { axisRecord } from '../axisRecord.ts'
import { numbersFrom } from '../numbers/counting.ts'
import type { AxisDimensionParams } from './axisDimensionParams.ts'
import { lookIn, rowOf, singleOf } from './axisRow.ts'
import type { Ends } from './family.ts'

/**
 * Must agree with the axes below: their near ends lie at y 0 and their far ends at y 2500, so out
 * points down.
 */
const DOWN: Point = { x: 0, y: -1 }
const LENGTH = 2500

/** Four short axes, or one, with the numbers that the values give them. Nothing of it is in the drawing. */
export function exampleOf(drawing: DbDrawing, params: AxisDimensionParams): DbEntity[] {
  const look = lookIn(drawing, 100, 0)
  const isMultiple = params.type === 'multiple'
  const axes = (isMultiple ? [0, 3000, 6000, 9000] : [0]).map(
    (x): Ends => [
      { x, y: 0 },
      { x, y: LENGTH },
    ],
  )
  // A blank start number counts as '1', so the sample has numbers while the field is empty.
  const numbers = numbersFrom(params.multipleStartNum.trim() || '1', axes.length, params.multipleRule)
  const placed = isMultiple
    ? rowOf(drawing, { out: DOWN, axes, isLevel: false }, numbers, axes[0], params, look)
    : singleOf(drawing, axes[0][0], DOWN, params, look)
  // The colour and parent come after the spread and so override those of the record.
  const make = (color: string) => (record: { typeName: string }) =>
    drawing.createPreviewEntity(record.typeName, { ...record, color, parent_id: drawing.id })
  return [
    ...axes.map(([start, end]) => make(DEFAULT_COLOR.red)(axisRecord(new GeoLine(start, end)))),
    ...placed.map(make(DEFAULT_COLOR.axisDimensionColor)),
  ]
}
