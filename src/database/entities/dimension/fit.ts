import type { Point } from '#geometry/base/types.ts'
import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import type { FitGroup } from './style.ts'

/** What goes between the extension lines, and what outside. */

/** Measured along the dimension line. */
export interface Widths {
  line: number
  text: number
  /** Of both together. */
  arrows: number
}

type Rules = Pick<FitGroup, 'dimatfit' | 'dimtix'>

export const textFits = ({ line, text }: Widths): boolean => line > text
export const arrowsFit = ({ line, arrows }: Widths): boolean => line > arrows
export const bothFit = ({ line, text, arrows }: Widths): boolean => line > text + arrows

/** Whatever fits best: the text keeps the inside as long as it can. */
export function arrowsGoInsideByBestFit(widths: Widths, dimtix: boolean): boolean {
  const { line, text, arrows } = widths
  if (dimtix) return bothFit(widths)
  if (arrows > line) return false
  if (!textFits(widths) && line > arrows) return true
  return line >= text + arrows || line <= text
}

export function arrowsGoInside({ dimatfit, dimtix }: Rules, widths: Widths, isTextMoved: boolean): boolean {
  if (isTextMoved) return arrowsFit(widths)
  switch (dimatfit) {
    case 0:
    case 1:
      return bothFit(widths)
    case 2:
      return arrowsFit(widths)
    case 3:
      return arrowsGoInsideByBestFit(widths, dimtix)
    default:
      return true
  }
}

export function textGoesInside({ dimatfit, dimtix }: Rules, widths: Widths): boolean {
  if (dimtix) return true
  if (dimatfit === 0) return bothFit(widths)
  return dimatfit === 1 || dimatfit === 2 || dimatfit === 3 ? textFits(widths) : true
}

/** How much of the line from `p1` to `p2` a text covers that is turned by `textAngle` degrees. */
export function calculateTextWidth(
  p1: Point,
  p2: Point,
  textAngle: number,
  textWidth: number,
  textHeight: number,
): number {
  const a = directionAngle(p1, p2)
  const t = toRadian(textAngle)
  if (Math.abs(Math.sin(a - t)) < 0.001) return Math.abs(textWidth * Math.cos(a - t))
  const width = Math.abs(textWidth * Math.cos(t)) + Math.abs(textHeight * Math.sin(t))
  const height = Math.abs(textWidth * Math.sin(t)) + Math.abs(textHeight * Math.cos(t))
  return Math.abs(width * Math.cos(a)) + Math.abs(height * Math.sin(a))
}
