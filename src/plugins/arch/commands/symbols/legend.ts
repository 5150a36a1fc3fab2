import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { ArchType } from '../../shared/names.ts'
import type { Placed } from '../shared/archCmd.ts'

export interface LegendEntry {
  id: string
  description: string
}
export interface LegendLook {
  /** From row to row, in the drawing. */
  rowHeight: number
  textHeight: number
  drawingRatio: number
  textStyleId: string
  /** Radians. */
  angle: number
}

/** Of the row, that a symbol takes at most. */
const FILLED = 0.8
/** Symbols may be twice as wide as they are high. */
const WIDTH = 2

/** A column of symbols, each in its size for a row, with what they mean beside them. `at` is its upper left corner. */
export function legendRows(
  entries: readonly LegendEntry[],
  boxOf: (id: string) => Bbox | undefined,
  at: Point,
  { rowHeight, textHeight, angle, drawingRatio, textStyleId }: LegendLook,
): Placed[] {
  const place = (x: number, y: number) => add(at, rotateVector({ x, y }, angle))
  const rotate = toDegree(angle)
  return entries.flatMap(({ id, description }, i): Placed[] => {
    const box = boxOf(id)
    const middle = -(i + 0.5) * rowHeight
    const text: Placed = {
      ...{ typeName: ArchType.ARCH_TEXT, position: place(rowHeight * (WIDTH + 0.5), middle), rotate },
      customedProps: {
        ...{ content: description, fontSize: textHeight, drawingRatio, textStyleId },
        ...{ alignment: 'start', verticalMode: 2 },
      },
    }
    if (!box) return [text]
    const size = { x: Math.max(box.maxX - box.minX, 1e-6), y: Math.max(box.maxY - box.minY, 1e-6) }
    const scale = FILLED * Math.min(rowHeight / size.y, (WIDTH * rowHeight) / size.x)
    const [cx, cy] = [(box.minX + box.maxX) / 2, (box.minY + box.maxY) / 2]
    const position = place((WIDTH * rowHeight) / 2 - cx * scale, middle - cy * scale)
    const symbol = { typeName: ObjectNameEnum.BlockReference, symbolId: id, position, rotate }
    return [{ ...symbol, sx: scale, sy: scale, sz: 1 }, text]
  })
}
