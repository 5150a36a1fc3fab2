import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { isWide } from './characters.ts'
import type { FontGlyph, TextFont } from './font.ts'
import { getFontScale, isSHX } from './font.ts'
import type { DbFontStore } from './fontStore.ts'
import type { Letter } from './layoutTypes.ts'
import { pathRuns, polygonToHoleAndPoints, type TextPolygon, toPolygons, withoutWayBack } from './outlines.ts'

/** Letters as geometry. Nothing here knows what draws them. */

export interface OutlinePiece {
  points: Point[]
  /** Numbers of the points at which the hole rings begin. */
  holes: number[]
  color?: string
  opacity?: number
}

type Placed = Pick<Letter, 'x' | 'y' | 'scaleX' | 'scaleY' | 'rotate' | 'slant'>

/** From letter space (origin on the base line, in drawing units) to the drawing. */
export function calcTransform(letter: Placed, rowTf?: MatrixRecord, center?: Point): Matrix {
  const matrix = new Matrix()
  if (letter.rotate && center) matrix.translate(-center.x, -center.y).rotate(letter.rotate).translate(center)
  matrix.scale(letter.scaleX, letter.scaleY).translate(letter.x, letter.y)
  matrix.c += letter.slant
  return rowTf ? matrix.prepend(rowTf) : matrix
}

const glyphRuns = (glyph: FontGlyph, size: number, fineness?: number): Point[][] =>
  pathRuns(glyph.getPath(0, 0, size), size, fineness)

const moved = (points: readonly Point[], tf?: MatrixRecord): Point[] =>
  tf ? points.map((p) => transform(p, tf)) : [...points]

/** The strokes of a letter. */
export function letterToLinePoints(letter: Letter, tf?: MatrixRecord, fontSize = letter.fontSize): OutlinePiece[] {
  const { glyph, color, opacity } = letter
  if (!glyph) return []
  return glyphRuns(glyph, fontSize).map((run) => ({
    points: moved(withoutWayBack(run), tf),
    holes: [],
    color,
    opacity,
  }))
}

/** The areas of a letter. */
export function letterToMeshPoints(letter: Letter, tf?: MatrixRecord, fontSize = letter.fontSize): OutlinePiece[] {
  const { glyph, color, opacity } = letter
  if (!glyph) {
    console.error('glyph not found：', letter.character)
    return []
  }
  return toPolygons(glyphRuns(glyph, fontSize)).map((polygon) => {
    const { points, holes } = polygonToHoleAndPoints(polygon)
    return { points: moved(points, tf), holes, color, opacity }
  })
}

export const letterPieces = (letter: Letter, tf?: MatrixRecord): OutlinePiece[] =>
  letter.glyph ? (letter.renderMode === 'line' ? letterToLinePoints : letterToMeshPoints)(letter, tf) : []

/** The rings of a piece, each a polygon of its own. */
export function ringsOf({ points, holes }: OutlinePiece): Point[][] {
  const starts = [0, ...holes, points.length]
  return starts.slice(1).map((end, i) => points.slice(starts[i], end))
}

// ----- for whoever draws letters in great numbers -----

export interface GlyphShape {
  advance: number
  areas?: { points: Point[]; holes?: number[] }[]
  strokes?: Point[][]
}

function shapeOf(font: TextFont, glyph: FontGlyph, fineness: number): GlyphShape {
  const size = 1 / getFontScale(font)
  const advance = (font.getAdvanceWidthWithGlyphs?.(glyph) ?? 0) * size
  const runs = glyphRuns(glyph, size, fineness)
  if (isSHX(font)) return { advance, strokes: runs.map(withoutWayBack) }
  return { advance, areas: toPolygons(runs).map((polygon: TextPolygon) => polygonToHoleAndPoints(polygon)) }
}

/** How much thicker bold letters are, relative to their height; few fonts have a bold face of their own. */
const BOLD = 0.045

function boldShape({ advance, areas, strokes }: GlyphShape): GlyphShape {
  const aside = (points: Point[]) => points.map(({ x, y }) => ({ x: x + BOLD, y }))
  return {
    advance,
    areas: areas?.flatMap((area) => [area, { ...area, points: aside(area.points) }]),
    strokes: strokes?.flatMap((stroke) => [stroke, aside(stroke)]),
  }
}

/** Shapes of letters one high, by the family under which the store knows their font. */
export function glyphSource(fonts: DbFontStore) {
  return {
    getGlyph(
      character: string,
      { fontFamily, bold }: { fontFamily: string; bold?: boolean },
      fineness = 0,
    ): GlyphShape | undefined {
      // Another font would have other letters than those that are to be refined.
      if (fineness && !fonts.get(fontFamily)) return undefined
      const { font, glyph } = fonts.getRealFont(character, [fontFamily], isWide(character))
      const shape = font && glyph && shapeOf(font, glyph, fineness)
      return shape && bold ? boldShape(shape) : shape
    },
  }
}
