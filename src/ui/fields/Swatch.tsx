import { DEFAULT_COLOR, rgb2hex } from '#common/colors/color.ts'
import { colorRgb } from '#render/color.ts'

const special: ReadonlySet<string> = new Set([DEFAULT_COLOR.byLayer, DEFAULT_COLOR.byBlock, DEFAULT_COLOR.none])

/** A small square in a stored colour. What is no colour of its own is an empty one. */
export function Swatch({ color = '' }: { color?: string }) {
  const isOwn = color !== '' && !special.has(color)
  return <i className="swatch" style={isOwn ? { background: rgb2hex(colorRgb(color)) } : undefined} />
}
