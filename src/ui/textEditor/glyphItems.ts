import type { FontGlyph, TextFont } from '#database/entities/text/font.ts'

export const PAGE_SIZE = 160

export interface GlyphItem {
  str: string
  name: string
  glyph: FontGlyph
}

type GlyphTable = { readonly glyphs: { readonly length: number; get(index: number): unknown } }

/** The letters on a page of a font's table. Glyphs that nobody can type or see leave no room. */
export function glyphItems({ glyphs }: GlyphTable | TextFont, page: number): GlyphItem[] {
  const items: GlyphItem[] = []
  for (let i = (page - 1) * PAGE_SIZE; i < Math.min(page * PAGE_SIZE, glyphs.length); i++) {
    const glyph = glyphs.get(i) as FontGlyph | undefined
    if (glyph?.unicode && glyph.path.commands.length)
      items.push({ str: String.fromCodePoint(glyph.unicode), name: glyph.name ?? '', glyph })
  }
  return items
}
