import type { Font, Glyph } from 'opentype.js'
import { formatFontFamilyName } from './families.ts'

/** Measures of a parsed font, each worked out once. */

export type FontGlyph = Glyph & { unitAdvanceWidth?: number; xMin?: number; yMin?: number; yMax?: number }

export interface TextFont extends Omit<Font, 'defaultRenderOptions'> {
  defaultRenderOptions?: { letterSpacing?: number; tracking?: number }
  /** Height of the capital letters, for letters one high. */
  fontScale?: number
  isStrokeFont?: boolean
  getAdvanceWidthWithGlyphs?(glyph: FontGlyph): number | undefined
}

/** Families of strokes whose names don't tell. */
const strokeFamilies: ReadonlySet<string> = new Set(['simplex', 'romans', 'txt'])
/** Text heights are those of this letter. */
const REFERENCE_LETTER = 'A'

type Names = Record<string, { en?: string } | undefined>

/** Older parsers list the names at once, newer ones by platform. */
function englishFamily(font: TextFont): string {
  const names = font.names as unknown as Names & Record<string, Names | undefined>
  const listed = [names, names.windows, names.macintosh, names.unicode]
  return listed.map((one) => (one as Names | undefined)?.fontFamily?.en).find(Boolean) ?? ''
}

/** Whether the letters are strokes, which are drawn as lines. */
export function isSHX(font: TextFont | undefined): boolean {
  if (!font) return false
  if (font.isStrokeFont === undefined) {
    const family = englishFamily(font).toLowerCase()
    font.isStrokeFont = family.endsWith('shx') || strokeFamilies.has(family)
  }
  return font.isStrokeFont
}

const boxOf = (glyph: FontGlyph): { yMin: number; yMax: number } => {
  const { y1, y2 } = glyph.getBoundingBox()
  return { yMin: y1, yMax: y2 }
}

function measureScale(font: TextFont): number {
  const family = formatFontFamilyName(englishFamily(font)).replace(/ ?shx$/, '')
  if (isSHX(font) && family !== 'gdt') return 1
  const count = font.numGlyphs ?? font.glyphs.length
  const index = font.charToGlyphIndex(REFERENCE_LETTER)
  // Number 0 is the sign for letters that the font lacks.
  if (index > 0 && index < count) return boxOf(font.glyphs.get(index)).yMax / font.unitsPerEm || 1
  if (!count) return 1
  const { yMin, yMax } = boxOf(font.glyphs.get(count - 1))
  return (yMax - yMin) / font.unitsPerEm || 1
}

export function getFontScale(font: TextFont | undefined): number {
  if (!font) return 1
  font.fontScale ??= measureScale(font)
  return font.fontScale
}

/** The way from one letter to the next, for letters one high. Nothing for a glyph without a width. */
function unitAdvance(font: TextFont, glyph: FontGlyph): number | undefined {
  if (glyph.unitAdvanceWidth !== undefined) return glyph.unitAdvanceWidth
  if (!glyph.advanceWidth) return undefined
  const { letterSpacing, tracking = 0 } = font.defaultRenderOptions ?? {}
  glyph.unitAdvanceWidth = glyph.advanceWidth / font.unitsPerEm + (letterSpacing || tracking / 1000)
  return glyph.unitAdvanceWidth
}

export function prepareFont(font: TextFont): TextFont {
  font.getAdvanceWidthWithGlyphs = (glyph) => unitAdvance(font, glyph)
  return font
}

/** How far a glyph reaches below (negative) and above the base line, for letters one high. */
export function reachOf(font: TextFont, glyph: FontGlyph): { bottom: number; top: number } {
  const { yMin, yMax } = boxOf(glyph)
  return { bottom: yMin / font.unitsPerEm, top: yMax / font.unitsPerEm }
}
