import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import { type FontGlyph, isSHX, type TextFont } from '#database/entities/text/font.ts'
import { useEventCount } from '../kit/context.ts'
import { useEffect } from 'react'

const SIZE = 20

/** A letter as the drawing shows it: fonts of strokes are nothing that a page could write with. */
export function GlyphOutline({ font, glyph }: { font: TextFont; glyph: FontGlyph }) {
  const { x1, y1, x2, y2 } = glyph.getBoundingBox()
  const by = SIZE / font.unitsPerEm
  const middle = { x: ((x1 + x2) / 2) * by, y: ((y1 + y2) / 2) * by }
  const side = Math.max(SIZE, (x2 - x1) * by, (y2 - y1) * by) + 4
  const path = glyph.getPath(0, 0, SIZE).toPathData(2)
  return (
    <svg
      className={isSHX(font) ? 'glyph of-lines' : 'glyph'}
      viewBox={`${middle.x - side / 2} ${-middle.y - side / 2} ${side} ${side}`}
      aria-hidden="true"
    >
      <path d={path} />
    </svg>
  )
}

interface Props {
  fonts: DbFontStore
  family: string
  letter: string
}

/** A letter in a font, which is loaded for it, or in the one that helps out. */
export function GlyphPicture({ fonts, family, letter }: Props) {
  useEventCount(fonts.onFontsLoaded)
  useEffect(() => void fonts.addFontFamily(family), [fonts, family])
  const { font, glyph } = fonts.getRealFont(letter, [family])
  return font && glyph ? <GlyphOutline font={font} glyph={glyph} /> : letter
}
