import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { type Channels, hsl2rgb, rgb2hsl } from '#common/colors/colorConversions.ts'
import { aci2rgb, hex2rgb, name2rgb, numberReg, type Rgb, rgb2hex } from '#common/colors/palette.ts'

const WHITE: Rgb = [255, 255, 255]
/** Shown white on a dark background. */
const BLACK_COLORS = new Set(['250', 'black'])
/** Shown black on a light one. */
const WHITE_COLORS = new Set(['0', '7', 'white'])
/** Lightness up to which a background counts as dark. */
const DARK = 25

/** Red, green and blue of a stored colour; what cannot be read is white. */
export function colorRgb(color: string): Rgb {
  if (color.startsWith('#')) return hex2rgb(color)
  return (numberReg.test(color) ? aci2rgb(color) : name2rgb(color)) ?? WHITE
}

/** From 0, black, to 100, white. */
export const colorLightness = (color: string): number => rgb2hsl(colorRgb(color))[2]

/** Hue, saturation and lightness from 0 to 1. */
export function rgbArrToHsl(rgb: Channels): [number, number, number] {
  const [h, s, l] = rgb2hsl(rgb)
  return [h / 360, s / 100, l / 100]
}

export const hslToRgb = (h: number, s: number, l: number): Rgb =>
  hsl2rgb([h * 360, s * 100, l * 100]).map(Math.round) as unknown as Rgb

export const rgbArrToString = rgb2hex
export const hslToRgbString = (h: number, s: number, l: number): string => rgb2hex(hslToRgb(h, s, l))

/**
 * A stored colour as it is shown on a background: palette colours and names stay visible on any, "#" colours are meant
 * exactly as they are.
 */
export function transformColorByBackGround(color: string, backgroundColor: string, backgroundLight?: number): string {
  if (color.startsWith('#')) return color
  const light = backgroundLight ?? colorLightness(backgroundColor)
  if (light === 0 && color === '250') return '#333333'
  if (light <= DARK) return BLACK_COLORS.has(color) ? DEFAULT_COLOR.white : color
  if (WHITE_COLORS.has(color.toLowerCase())) return DEFAULT_COLOR.black
  const [h, s, l] = rgbArrToHsl(colorRgb(color))
  const darker = backgroundLight === 100 ? 0.05 : 0.1
  return hslToRgbString(h, s, l > 0.2 ? l - darker : l + 0.1)
}

/** Alpha from 255, opaque, to 0 for a transparency in percent. */
export const alphaOf = (opacity = 0): number => Math.round(255 * (1 - Math.max(0, Math.min(opacity, 100)) / 100))

/** Red, green, blue and alpha. */
export const getBufferColorArr = (color: string, opacity?: number): number[] => [...colorRgb(color), alphaOf(opacity)]

/** Four bytes in one number, red in the lowest, as the graphics memory holds them. */
export const packColor = ([red, green, blue]: Rgb, alpha: number): number =>
  (red | (green << 8) | (blue << 16) | (alpha << 24)) >>> 0

/** The colour in such a number, and its transparency in percent. */
export const unpackColor = (bytes: number): { color: string; opacity: number } => ({
  color: rgb2hex([bytes & 255, (bytes >> 8) & 255, (bytes >> 16) & 255]),
  opacity: Math.round(100 * (1 - (bytes >>> 24) / 255)),
})
