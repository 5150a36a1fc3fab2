import type { LetterRun } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { GlyphFont, GlyphShape, GlyphSource } from '../canvas.ts'
import type { Shape } from '../meshes/mesh.ts'
import { triangulate } from '../meshes/triangulate.ts'

/** A letter in a font. */
export interface FontLetter extends GlyphFont {
  character: string
}

export const getTextExtractKey = ({ character, ...font }: FontLetter): string => character + fontKey(font)

/** What the keys of all letters of a font end with. */
const fontKey = ({ fontFamily, bold, italic }: GlyphFont, fineness = 0): string =>
  `${bold ? 'b' : ''}${italic ? 'i' : ''} ${fontFamily}${fineness ? `\n${fineness}` : ''}`

/** A letter one unit high, ready to be written anywhere: its areas as triangles, or its strokes. */
export class PolygonTextExtract {
  private readonly vertices: number[] = []
  private readonly indices: number[] = []

  constructor(
    readonly advance: number,
    readonly strokes: readonly (readonly Point[])[] = [],
  ) {}

  iniGeometry(areas: NonNullable<GlyphShape['areas']>): void {
    for (const area of areas) {
      const base = this.vertices.length / 2
      for (const { x, y } of area.points) this.vertices.push(x, y)
      for (const index of triangulate(area)) this.indices.push(base + index)
    }
  }

  /** x and y of every vertex. */
  get aVertexPositionArr(): readonly number[] {
    return this.vertices
  }

  getIndexBuffer(): readonly number[] {
    return this.indices
  }

  get isBlank(): boolean {
    return !this.indices.length && !this.strokes.length
  }
}

/** Who knows the outlines of letters, and keeps those that were cut. */
interface LetterKeeper {
  readonly textExtractMap: Map<string, PolygonTextExtract>
  readonly glyphs?: GlyphSource
}

/** Nothing while the font isn't there. */
export function createTextExtract(
  letter: FontLetter,
  renderer: LetterKeeper,
  fineness = 0,
): PolygonTextExtract | undefined {
  const shape = renderer.glyphs?.getGlyph(letter.character, letter, fineness)
  if (!shape) return undefined
  const extract = new PolygonTextExtract(shape.advance, shape.strokes)
  extract.iniGeometry(shape.areas ?? [])
  renderer.textExtractMap.set(letter.character + fontKey(letter, fineness), extract)
  return extract
}

/** Writes letters. Each is cut once for every fineness, however often it is written. */
export class GlyphBook {
  constructor(private readonly renderer: LetterKeeper) {}

  private extractOf(character: string, font: GlyphFont, key: string, fineness: number): PolygonTextExtract | undefined {
    const { renderer } = this
    const known = renderer.textExtractMap.get(character + key)
    return known ?? createTextExtract({ character, ...font }, renderer, fineness)
  }

  /** Calls with every letter of a run and how far it stands from the beginning, in drawing units. */
  private forLetters(run: LetterRun, call: (extract: PolygonTextExtract, x: number) => void, fineness = 0): void {
    const { fontFamily, bold, italic, size, tracking = 1 } = run
    const font = { fontFamily, bold, italic }
    const key = fontKey(font, fineness)
    let x = 0
    for (const character of run.text) {
      const extract =
        this.extractOf(character, font, key, fineness) ??
        (fineness ? this.extractOf(character, font, fontKey(font), 0) : undefined)
      if (!extract) continue
      call(extract, x)
      x += extract.advance * size * tracking
    }
  }

  addAreas(shape: Shape, run: LetterRun, fineness?: number): void {
    const addLetter = (extract: PolygonTextExtract, x: number) => {
      const base = shape.vertexCount
      const xy = extract.aVertexPositionArr
      for (let i = 0; i < xy.length; i += 2) addPoint(shape, run, x + xy[i] * run.size, xy[i + 1] * run.size)
      const indices = extract.getIndexBuffer()
      for (let i = 0; i < indices.length; i += 3)
        shape.triangle(base + indices[i], base + indices[i + 1], base + indices[i + 2])
    }
    this.forLetters(run, addLetter, fineness)
  }

  strokes(run: LetterRun): Point[][] {
    const strokes: Point[][] = []
    this.forLetters(run, (extract, x) => {
      for (const stroke of extract.strokes)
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
    this.forLetters(run, (extract, x) => {
      if (extract.isBlank) return end()
      from ??= x
      to = x + extract.advance * run.size
    })
    end()
  }
}
/** About as high as a small letter. */
const BAR_HEIGHT = 0.6

function addPoint(shape: Shape, { matrix: m }: LetterRun, x: number, y: number): number {
  return shape.vertex(m.a * x + m.c * y + m.tx, m.b * x + m.d * y + m.ty)
}
