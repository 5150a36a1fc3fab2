import { rgb2hex } from '#common/colors/palette.ts'
import { colorRgb } from '../color.ts'

/** Palette colours that stand for the opposite of the background, which is paper here. */
const contrast = new Set(['0', '7', 'white', 'black', ''])
export const PAPER = '#ffffff'
const BLACK = '#000000'

/** A stored colour as an area has it on paper. Only a true white stays white there. */
export const areaColor = (color: string): string =>
  contrast.has(color.toLowerCase()) ? BLACK : rgb2hex(colorRgb(color))

/** A line or a letter that can't be seen on paper is black. */
export function lineColor(color: string): string {
  const shown = areaColor(color)
  return shown.toLowerCase() === PAPER ? BLACK : shown
}

/** From a transparency in percent. */
export const coverOf = (opacity = 0): number => 1 - Math.max(0, Math.min(opacity, 100)) / 100

/** Thinner lines break up on paper. */
export const HAIRLINE = 0.09
/** Of what has no weight of its own. */
const USUAL = 0.25
/** Lines of hatches don't stand out from what they fill. */
export const HATCH_LINE = 0.13

/** In millimetres, from hundredths. */
export const widthOf = (lineWeight: number | undefined, usual = USUAL): number =>
  lineWeight === undefined || lineWeight < 0 ? usual : Math.max(HAIRLINE, lineWeight / 100)
