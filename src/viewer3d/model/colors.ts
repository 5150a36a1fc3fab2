/** Colours of the model, as CSS texts. */
export const DEFAULT_FACE_COLOR = '#9FB1C3'
export const DEFAULT_LINE_COLOR = '#1D2733'

/** What lights up under the pointer, stays lit, or is left by it. */
export const highLightColor = { hover: '#2C75DE', click: '#2AFF06', leave: '#9FB1C3', apply: '#B35900' } as const

/** Of the cube that turns the view. */
export const cubeColor = {
  face: '#ffffff',
  back: '#C9D0D8',
  lit: '#7FB0F2',
  arrow: '#5B6775',
  text: '#1D2733',
} as const

export interface ParsedColor {
  color: string
  opacity: number
}

/** Six or eight hexadecimal digits with or without "#"; the last two are the opacity. */
export function parseColor(text?: string): ParsedColor | undefined {
  if (!text || text === '0') return undefined
  const color = text.startsWith('#') ? text : `#${text}`
  if (color.length !== 9) return { color, opacity: 1 }
  return { color: color.slice(0, 7), opacity: Number.parseInt(color.slice(7), 16) / 255 }
}
