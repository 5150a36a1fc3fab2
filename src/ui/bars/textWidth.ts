const FONT = 'Avenir, Helvetica, Arial, sans-serif'

/** Pixels that texts take in the bars. */
export function textMeter(weight = 400): (text: string) => number {
  const surface = document.createElement('canvas').getContext('2d')
  if (!surface) return (text) => text.length * 7
  surface.font = `${weight} 12px ${FONT}`
  return (text) => surface.measureText(text).width
}
