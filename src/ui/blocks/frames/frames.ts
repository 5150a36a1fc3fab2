import { convertUnits, UnitsEnum } from '#common/numbers/linearUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { papers } from '#commands/print/papers.ts'
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'

/** Title blocks of the library, and plain rectangles of the size of a paper. */

export interface FrameOptions {
  mode: 'library' | 'rectangle'
  /** Of the library. */
  symbolId?: string
  /** The key of a paper. */
  paper: string
  /** Millimetres on the paper, the long side first unless the frame stands upright. */
  length: number
  width: number
  isLevel: boolean
  /** How many times larger the drawing is than the paper. */
  ratio: number
}

/** Whole sheets: what a printer leaves free makes no other frame. */
export const frameSizes = [...papers].filter(([key]) => !key.includes('full'))

export function sidesOf(paper: string): Pick<FrameOptions, 'length' | 'width'> {
  const [width, length] = papers.get(paper)?.size ?? [297, 420]
  return { length, width }
}

const number = (value: unknown) => Number.parseFloat(String(value)) || 0

/** What the record of a title block says of its size on the paper. */
export function sizeOfSymbol({ size, frameRatio }: ObjectAttrs): { width: number; height: number } {
  const { width, height } = (size ?? {}) as { width?: unknown; height?: unknown }
  const ratio = number(frameRatio) || 1
  return {
    width: Math.floor(Math.trunc(number(width)) / ratio),
    height: Math.floor(Math.trunc(number(height)) / ratio),
  }
}

/** The frame with its lower left corner at the origin; nothing while no size or no title block is chosen. */
export function frameRecord(options: FrameOptions, drawing: DbDrawing): PreviewRecord | undefined {
  const { mode, symbolId, length, width, isLevel, ratio } = options
  if (!(ratio > 0)) return undefined
  if (mode === 'rectangle') {
    const unit = drawing.systemVariable.insertUnits ?? UnitsEnum.Millimeters
    const factor = ratio * (unit ? convertUnits(1, UnitsEnum.Millimeters, unit) : 1)
    const sides = isLevel ? { width: length, height: width } : { width, height: length }
    if (!(length > 0 && width > 0)) return undefined
    const height = sides.height * factor
    return { typeName: ObjectNameEnum.Rect, x: 0, y: height, width: sides.width * factor, height, angle: 0 }
  }
  const symbol = drawing.getSymbol(symbolId)
  if (!symbol) return undefined
  const sample = drawing.createTempEntity(ObjectNameEnum.BlockReference, { symbolId })
  const own = number(symbol.attrs.frameRatio) || 1
  const factor = (ratio / own) * (Number(sample.getPropertyByKey('unitsFactor')) || 1)
  const position = { x: 0, y: 0 }
  return { typeName: ObjectNameEnum.Frame, symbolId, position, sx: factor, sy: factor, sz: factor, rotate: 0 }
}

/** The frame with its lower left corner at the point, level along axes that are turned by the angle. */
export function placedAt(record: PreviewRecord, { x, y }: Point, angle = 0): PreviewRecord {
  if (record.typeName !== ObjectNameEnum.Rect) return { ...record, position: { x, y }, rotate: toDegree(angle) }
  return { ...record, ...polar({ x, y }, record.height, angle + Math.PI / 2), angle }
}
