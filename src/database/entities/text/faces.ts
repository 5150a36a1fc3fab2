import { type CharacterKind, isWide, kindOf } from './characters.ts'
import { type FontGlyph, getFontScale, isSHX, reachOf, type TextFont } from './font.ts'
import type { DbFontStore } from './fontStore.ts'

/** What a letter needs to be placed and drawn; measures are for letters one high. */
export interface LetterFace {
  character: string
  kind: CharacterKind
  /** Under which the store keeps the font. */
  family: string
  font?: TextFont
  glyph?: FontGlyph
  /** Strokes in place of areas. */
  isLine: boolean
  isWide: boolean
  /** Drawn with another font than it is to have: that one is on its way. */
  isMakeshift?: boolean
  /** Size of the font for letters one high. */
  em: number
  advance: number
  /** How far it reaches below the base line, never above it. */
  bottom: number
  /** How far it reaches above the base line: Chinese letters are higher than capitals. */
  top: number
}

export interface MeasuredLetter {
  character: string
  fontFamilyList: string[]
  fontSize: number
  bold?: boolean
  italic?: boolean
}

/** Widths of letters of which nothing is known. */
const GUESSED_WIDTH = 0.8
const GUESSED_WIDE_WIDTH = 1.2

export const guessAdvance = (character: string): number =>
  isWide(character) ? GUESSED_WIDE_WIDTH : character === '\n' ? 0 : GUESSED_WIDTH

/** Letters of one pair of fonts. */
export type Faces = (character: string) => LetterFace

/** Looks a letter up once, however many texts hold it. */
export class FaceBook {
  private readonly books = new Map<string, Faces>()

  constructor(private readonly fonts: DbFontStore) {}

  /** A font has arrived: letters may be drawn otherwise now. */
  forget(): void {
    this.books.clear()
  }

  of(fontFamily: string, bigFontFamily = ''): Faces {
    const key = `${fontFamily},${bigFontFamily}`
    let book = this.books.get(key)
    if (!book) {
      // A new text may name fonts that nothing else in the drawing has.
      this.fonts.loadMissing([fontFamily, bigFontFamily].filter(Boolean))
      const faces = new Map<string, LetterFace>()
      book = (character) => {
        let face = faces.get(character)
        if (!face) {
          face = this.make(character, fontFamily, bigFontFamily)
          faces.set(character, face)
        }
        return face
      }
      this.books.set(key, book)
    }
    return book
  }

  private make(character: string, fontFamily: string, bigFontFamily: string): LetterFace {
    const { fonts } = this
    const wide = isWide(character)
    const list = (wide ? [bigFontFamily, fontFamily] : [fontFamily, bigFontFamily]).filter(Boolean)
    const big = wide && (bigFontFamily !== '' || isSHX(fonts.get(fontFamily)))
    const common = { character, kind: kindOf(character), isWide: wide }
    if (common.kind === 'break') return { ...common, family: '', isLine: false, em: 1, advance: 0, bottom: 0, top: 1 }
    const { font, glyph, family = '' } = fonts.getRealFont(character, list, big)
    const isLine = isSHX(font)
    const em = 1 / getFontScale(font)
    if (!font || !glyph) {
      if (common.kind !== 'blank') fonts.loadSpareFonts(character)
      const measured = fonts.getGpuTextWidth({ character, fontFamilyList: list, fontSize: 1 })
      return { ...common, family, isLine, em, advance: measured || guessAdvance(character), bottom: 0, top: 1 }
    }
    const advance = (font.getAdvanceWidthWithGlyphs?.(glyph) ?? 0) * em
    const { bottom, top } = reachOf(font, glyph)
    const own = list.map((one) => fonts.get(one)).find(Boolean)
    const isStrokeAmongAreas = isLine && own !== undefined && !isSHX(own)
    if (isStrokeAmongAreas) fonts.loadSpareFonts(character)
    const found = list.findIndex((one) => fonts.fileFamily(one) === family)
    const isMakeshift =
      isStrokeAmongAreas || list.slice(0, found < 0 ? undefined : found).some((one) => fonts.isAwaited(one))
    return {
      ...common,
      family,
      font,
      glyph,
      isLine,
      isMakeshift,
      em,
      advance,
      bottom: Math.min(bottom * em, 0),
      top: top * em,
    }
  }
}
