/*
 * Writes runs of letters into a shape as triangles, hands out their strokes as points, or puts
 * bars in place of words. `GlyphBook` asks its source for an outline, triangulates the areas and
 * keeps the result by letter and font. `forLetters` walks along a run and gives each letter with
 * its distance from the start to the method that writes it. Outlines are multiplied by the size of
 * the run first and go through its matrix last.
 */
import type { LetterRun } from '#database/core/renderer.ts'
import type { Point } from '#geometry/types.ts'
import { transform } from '#geometry/vec.ts'
import type { GlyphFont, GlyphSource } from './canvas.ts'
import { triangulate } from './hatch.ts'
import type { Shape } from './mesh.ts'

interface Glyph {
  advance: number
  /**
   * Triangles are indices into the points of the same area, three for each.
   */
  areas: { points: readonly Point[]; triangles: readonly number[] }[]
  strokes: readonly (readonly Point[])[]
}

/** A letter in a font. */
export const glyphKey = (character: string, { fontFamily, bold, italic }: GlyphFont): string =>
  `${character}${bold ? 'b' : ''}${italic ? 'i' : ''} ${fontFamily}`

/** Letters as triangles. Each is cut once, however often it is written. */
export class GlyphBook {
  private readonly glyphs = new Map<string, Glyph>()

  constructor(private readonly source: GlyphSource) {}

  get(character: string, { fontFamily, bold, italic }: LetterRun): Glyph | undefined {
    const key = glyphKey(character, { fontFamily, bold, italic })
    const known = this.glyphs.get(key)
    if (known) return known
    const shape = this.source.getGlyph(character, { fontFamily, bold, italic })
    // A missing outline is not remembered, so the letter is asked for again next time and can
    // appear once the source has it.
    if (!shape) return undefined
    const glyph: Glyph = {
      advance: shape.advance,
      areas: (shape.areas ?? []).map((area) => ({ points: area.points, triangles: triangulate(area) })),
      strokes: shape.strokes ?? [],
    }
    this.glyphs.set(key, glyph)
    return glyph
  }

  /** Calls with every letter of a run and how far it stands from the beginning, in drawing units. */
  private forLetters(run: LetterRun, call: (glyph: Glyph, x: number) => void): void {
    let x = 0
    for (const character of run.text) {
      const glyph = this.get(character, run)
      // A letter without an outline takes no room: the next one moves up to its place.
      if (!glyph) continue
      call(glyph, x)
      // With an advance of 0.5, size 10 and no tracking, the second letter stands at 5.
      x += glyph.advance * run.size * (run.tracking ?? 1)
    }
  }

  addAreas(shape: Shape, run: LetterRun): void {
    this.forLetters(run, (glyph, x) => {
      for (const { points, triangles } of glyph.areas) {
        // Indices of an area count from 0, so they are shifted by the vertices already in the
        // shape.
        const base = shape.vertexCount
        for (const p of points) addPoint(shape, run, x + p.x * run.size, p.y * run.size)
        for (let i = 0; i < triangles.length; i += 3)
          shape.triangle(base + triangles[i], base + triangles[i + 1], base + triangles[i + 2])
      }
    })
  }

  strokes(run: LetterRun): Point[][] {
    const strokes: Point[][] = []
    this.forLetters(run, (glyph, x) => {
      for (const stroke of glyph.strokes)
        strokes.push(stroke.map((p) => transform({ x: x + p.x * run.size, y: p.y * run.size }, run.matrix)))
    })
    return strokes
  }

  /** A bar for each word: what is left of a text from far away. */
  addBars(shape: Shape, run: LetterRun): void {
    const height = BAR_HEIGHT * run.size
    let from: number | undefined
    let to = 0
    const end = () => {
      if (from === undefined) return
      const v = addPoint(shape, run, from, 0)
      addPoint(shape, run, to, 0)
      addPoint(shape, run, from, height)
      addPoint(shape, run, to, height)
      shape.triangle(v, v + 1, v + 2)
      shape.triangle(v + 2, v + 1, v + 3)
      from = undefined
    }
    this.forLetters(run, (glyph, x) => {
      // A letter with nothing to draw, such as a space, closes the bar of the word before it.
      if (!glyph.areas.length && !glyph.strokes.length) return end()
      from ??= x
      to = x + glyph.advance * run.size
    })
    // The last word has no blank behind it to close its bar.
    end()
  }
}
/** About as high as a small letter. */
const BAR_HEIGHT = 0.6

function addPoint(shape: Shape, { matrix: m }: LetterRun, x: number, y: number): number {
  return shape.vertex(m.a * x + m.c * y + m.tx, m.b * x + m.d * y + m.ty)
}
