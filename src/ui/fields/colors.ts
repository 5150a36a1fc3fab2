import { Color, isValidColorIndex } from '#common/colors/color.ts'

/** Palette indexes that have a name, each with the message of it. */
export const namedColors = ['1', '2', '3', '4', '5', '6', '7', '8', '9'] as const

const FIRST = 10
const SHADES = 10
const HUES = 24

/** The coloured part of the palette: in rows from light to dark, each through all hues. */
export const colorRows: readonly (readonly string[])[] = Array.from({ length: SHADES }, (_, shade) =>
  Array.from({ length: HUES }, (_, hue) => String(FIRST + hue * SHADES + shade)),
)
export const grays: readonly string[] = ['250', '251', '252', '253', '254', '255']

/** The stored form of a typed colour: an index, "#" with six digits, a word, or red, green and blue. */
export function readColor(typed: string): string | undefined {
  const text = typed.trim()
  if (/^\d{1,3}$/.test(text)) return isValidColorIndex(text) && Number(text) > 0 ? String(Number(text)) : undefined
  if (/^#[0-9a-f]{6}$/i.test(text)) return text.toLowerCase()
  return Color.formatColorInput(text) ?? undefined
}
