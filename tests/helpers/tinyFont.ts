import opentype from 'opentype.js'
import type { TextFont } from '#database/entities/text/font.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'

type Pen = (path: opentype.Path) => void

const box =
  (x1: number, y1: number, x2: number, y2: number, hole = false): Pen =>
  (path) => {
    path.moveTo(x1, y1)
    if (hole) path.lineTo(x2, y1)
    else path.lineTo(x1, y2)
    path.lineTo(x2, y2)
    if (hole) path.lineTo(x1, y2)
    else path.lineTo(x2, y1)
    path.close()
  }

interface Letter {
  advance: number
  pens: Pen[]
}

/** Capitals are as high as the em, so that measures are those of the text. */
function makeFont(familyName: string, letters: Record<string, Letter>): TextFont {
  const glyph = (name: string, unicode: number | undefined, { advance, pens }: Letter) => {
    const path = new opentype.Path()
    for (const pen of pens) pen(path)
    return new opentype.Glyph({ name, unicode, advanceWidth: advance, path })
  }
  const font = new opentype.Font({
    familyName,
    styleName: 'Regular',
    unitsPerEm: 1000,
    ascender: 1000,
    descender: -200,
    glyphs: [
      glyph('.notdef', undefined, { advance: 500, pens: [] }),
      ...Object.entries(letters).map(([character, letter], i) => glyph(`letter${i}`, character.codePointAt(0), letter)),
    ],
  })
  return opentype.parse(font.toArrayBuffer()) as unknown as TextFont
}

const solid = (advance: number, bottom = 0): Letter => ({ advance, pens: [box(100, bottom, advance - 100, 1000)] })

/**
 * A store with two small fonts. "tiny" has areas: A 1 wide, 1 and 0 half as wide, g reaching 0.2 below the line, 口 as a
 * box with a hole, 1.2 wide. "pen" has strokes: I, one line from bottom to top.
 */
export function tinyFonts(): DbFontStore {
  const fonts = new DbFontStore()
  fonts.add(
    'tiny',
    makeFont('Tiny', {
      A: solid(1000),
      '1': solid(500),
      '0': solid(500),
      '.': solid(500),
      '-': solid(500),
      g: solid(500, -200),
      ' ': { advance: 500, pens: [] },
      口: { advance: 1200, pens: [box(100, 0, 1100, 1000), box(300, 200, 900, 800, true)] },
      '，': solid(1200),
    }),
  )
  const stroke: Pen = (path) => {
    path.moveTo(250, 0)
    path.lineTo(250, 1000)
    path.close()
  }
  fonts.add('pen', makeFont('Pen shx', { I: { advance: 500, pens: [stroke] }, A: solid(1000) }))
  return fonts
}
