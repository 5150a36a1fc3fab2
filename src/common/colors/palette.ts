import { namedColors } from './colorNames.ts'

/** Red, green and blue, 0 to 255. Palette entries are shared: copy one before changing it. */
export type Rgb = readonly [red: number, green: number, blue: number]

const WHITE: Rgb = [255, 255, 255]
const BLACK: Rgb = [0, 0, 0]

const basic: readonly Rgb[] = [
  WHITE,
  [255, 0, 0],
  [255, 255, 0],
  [0, 255, 0],
  [0, 255, 255],
  [0, 0, 255],
  [255, 0, 255],
  WHITE,
  [128, 128, 128],
  [192, 192, 192],
]
const brightness = [1, 0.8, 0.6, 0.45, 0.3]

/**
 * Ten entries for every 15 degrees of the colour circle: five steps from bright to dark, each followed by its paler
 * neighbour. The last six run from black to white.
 */
function paletteEntry(index: number): Rgb {
  if (index < 10) return basic[index]
  if (index >= 250) {
    const grey = (index - 250) * 51
    return [grey, grey, grey]
  }
  const hue = (Math.floor(index / 10) - 1) / 4
  const value = 255 * brightness[Math.floor((index % 10) / 2)]
  const saturation = index % 2 ? 0.5 : 1
  const channel = (shift: number) => {
    const k = (shift + hue) % 6
    return Math.round(value * (1 - saturation * Math.max(0, Math.min(k, 4 - k, 1))))
  }
  return [channel(5), channel(3), channel(1)]
}

export const palette: readonly Rgb[] = Array.from({ length: 256 }, (_, index) => paletteEntry(index))

/** A palette index written in decimal digits. */
export const numberReg = /^\d{1,3}$/

export function isValidColorIndex(value: unknown): boolean {
  const index = typeof value === 'string' && numberReg.test(value) ? Number(value) : value
  return Number.isInteger(index) && (index as number) >= 0 && (index as number) <= 256
}

/** The palette colour of an index, or nothing for an index without an entry. */
export function aci2rgb(index: number | string): Rgb | undefined {
  return index === '' ? undefined : palette[Number(index)]
}

const hexDigits = (rgb: readonly number[]): string =>
  rgb
    .slice(0, 3)
    .map((channel) =>
      Math.max(0, Math.min(255, Math.round(channel)))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')

export const rgb2hex = (rgb: readonly number[]): string => `#${hexDigits(rgb)}`

export const getHexFromRGB = ({ r, g, b }: { r: number; g: number; b: number; a?: number }): string =>
  hexDigits([r, g, b])

/** Six digits without "#". */
export const getHEXFromACIIndex = (index: number | string): string => hexDigits(aci2rgb(index) ?? WHITE)

/** Reads three or six digits wherever they begin; a text without any is black. */
export function hex2rgb(text: string): Rgb {
  const [digits = '0'] = /[0-9a-f]{6}|[0-9a-f]{3}/i.exec(text) ?? []
  const bits = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16)
  return [bits >> 16, (bits >> 8) & 255, bits & 255]
}

/** The inverse of a colour text that begins with "#". */
export const invertColor = (text: string): string => rgb2hex(hex2rgb(text).map((channel) => 255 - channel))

const distance = (a: readonly number[], b: readonly number[]) =>
  (a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2 + (a[2] - b[2]) ** 2

function nearestIn(colors: readonly Rgb[], rgb: readonly number[], first = 0): number {
  let best = first
  for (let i = first + 1; i < colors.length; i++) {
    if (distance(colors[i], rgb) < distance(colors[best], rgb)) best = i
  }
  return best
}

/** The index of the palette entry that is closest to a colour; of equal entries the first, so white is 7. */
export const rgb2aci = (rgb: readonly number[]): number => nearestIn(palette, rgb, 1)

/** The index text of a colour given with "#"; every other text comes back unchanged. */
export const hex2aci = (text: string): string => (text.includes('#') ? String(rgb2aci(hex2rgb(text))) : text)

/** Perceived brightness, 0 to 255. */
export const luminance = ([red, green, blue]: readonly number[]): number => 0.299 * red + 0.587 * green + 0.114 * blue

/** The grey of a palette entry in grey-scale printing. */
export function aci2gray(index: number | string): Rgb {
  const grey = Math.round(luminance(aci2rgb(index) ?? BLACK))
  return [grey, grey, grey]
}

export const isValidColorName = (name: string): boolean => Object.hasOwn(namedColors, name.toLowerCase())

/** The colour of a name, in any mix of letter case. */
export const name2rgb = (name: string): Rgb | undefined =>
  isValidColorName(name) ? hex2rgb(namedColors[name.toLowerCase()]) : undefined

const names = Object.keys(namedColors)
const nameColors = Object.values(namedColors).map(hex2rgb)

/** The name that comes closest to a colour. */
export const rgb2name = (rgb: readonly number[]): string => names[nearestIn(nameColors, rgb)]
