/** Readers of colour texts such as "hsl(120, 50%, 25%)". A text of another form gives nothing. */
const decimal = String.raw`[+-]?(?=\.?\d)\d*(?:\.\d*)?(?:e[+-]?\d+)?`
/**
 * Also takes "." and "1.2.3": `parseFloat` reads the second as 1.2 and the first as NaN, which
 * `read` refuses.
 */
const percent = String.raw`([+-]?[\d.]+)%`
const gap = String.raw`\s*,?\s*`
const comma = String.raw`\s*,\s*`
const commaOrBlank = String.raw`(?:\s*,\s*|\s+)`
/**
 * The group is optional. Without an alpha its capture is undefined, and `read` puts in 1.
 */
const alphaAfter = (signs: string) => String.raw`(?:\s*${signs}\s*(${decimal})\s*)?\)$`
const afterHue = `(?:deg)?${gap}${percent}${gap}${percent}${alphaAfter('[,|/]')}`

const hslForm = new RegExp(String.raw`^hsla?\(\s*([+-]?(?:\d{0,3}\.)?\d+)${afterHue}`)
const hsvForm = new RegExp(String.raw`^hs[bv]\(\s*([+-]?(?:\d{0,3}\.)?\d+)${afterHue}`)
const hwbForm = new RegExp(
  String.raw`^hwb\(\s*([+-]?\d{0,3}(?:\.\d+)?)(?:deg)?${comma}${percent}${comma}${percent}${alphaAfter(',')}`,
)
const rgbForm = new RegExp(
  String.raw`^rgba?\(\s*${Array(3).fill(`(${decimal})`).join(commaOrBlank)}${alphaAfter('[,/]')}`,
)
const cmykForm = new RegExp(String.raw`^cmyk\(\s*${Array(4).fill(`(${decimal})%?`).join(comma)}${alphaAfter(',')}`)

const upTo = (max: number) => (value: number) => Math.min(max, Math.max(0, value))
/**
 * The remainder keeps the sign of its dividend, hence the second step: -30 becomes 330, and 360
 * becomes 0.
 */
const turn = (degrees: number) => ((degrees % 360) + 360) % 360
const inPercent = upTo(100)
const inByte = upTo(255)
const alphaRange = upTo(1)

/** One number for each range, then the alpha, 1 when the text has none. */
function read(form: RegExp, text: string, ranges: ((value: number) => number)[]): number[] | undefined {
  const match = form.exec(text)
  if (!match) return undefined
  // Capture i + 1 belongs to range i and the alpha comes last, so a form needs one channel group
  // for each entry of `ranges`.
  const channels = [...ranges, alphaRange].map((range, i) => range(Number.parseFloat(match[i + 1] ?? '1')))
  // NaN passes through `Math.min` and `Math.max`, so one check after the ranges is enough. It
  // catches the empty hue that `hwbForm` lets through in "hwb(, 10%, 20%)".
  return channels.some(Number.isNaN) ? undefined : channels
}

export const str2hsl = (text: string) => read(hslForm, text, [turn, inPercent, inPercent])
export const str2hsv = (text: string) => read(hsvForm, text, [turn, inPercent, inPercent])
/** The channels are separated by commas. */
export const str2hwb = (text: string) => read(hwbForm, text, [turn, inPercent, inPercent])
/**
 * Fractions stay: "rgb(300 12.5 -4 / 0.5)" gives [255, 12.5, 0, 0.5].
 */
export const str2rgb = (text: string) => read(rgbForm, text, [inByte, inByte, inByte])
export const str2cmyk = (text: string) => read(cmykForm, text, [inPercent, inPercent, inPercent, inPercent])
