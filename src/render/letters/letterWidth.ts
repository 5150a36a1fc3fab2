/** A letter that no font file draws. */
interface MeasuredLetter {
  character: string
  fontFamilyList: readonly string[]
  fontSize: number
  bold?: boolean
  italic?: boolean
}

const MEASURED_SIZE = 16
/** Letters of drawings stand a little closer than those of pages. */
const CLOSER = 0.9

/** Measures letters as the browser writes them, in drawing units. */
export function letterMeter(page: Document): (letter: MeasuredLetter) => number {
  let context: CanvasRenderingContext2D | null | undefined
  return function measureLetterWidth({ character, fontFamilyList: [family = 'sans-serif'], fontSize, bold, italic }) {
    context ??= page.createElement('canvas').getContext('2d')
    if (!context) return 0
    const style = `${italic ? 'italic' : 'normal'} ${bold ? 'bold' : 'normal'}`
    context.font = `${style} ${MEASURED_SIZE}px ${JSON.stringify(family)}, sans-serif`
    return context.measureText(character).width * (fontSize / MEASURED_SIZE) * CLOSER
  }
}
