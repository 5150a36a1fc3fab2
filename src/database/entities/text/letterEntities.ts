/*
 * Turns laid out rows of letters into entities, polygons and lines for a renderer. Rows hold
 * coordinates of the unturned text, so the points of letters go through the text's matrix here,
 * directly or by way of `calcTransform`. Outlines come from `letterPieces`, and from `ringsOf`
 * where areas are wanted. Letters in circles take another path: they become a small text and a
 * circle, made together with the decoration lines. Finding a letter by its number needs the rows
 * alone.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { DbBaseText } from './baseText.ts'
import { decorationLines } from './decoration.ts'
import { calcTransform, letterPieces, ringsOf } from './glyphs.ts'
import type { Letter, TextRow } from './layoutTypes.ts'

/** Single letters of a text, and what is drawn beside them. */

export function letterAt(rows: readonly TextRow[], index: number): { row: TextRow; letter: Letter } | undefined {
  // Numbers run on through the rows, and `index` shrinks by the length of each row passed. With
  // rows of 3 and 2 letters, 4 becomes 1 in the second row; empty rows change nothing.
  for (const row of rows) {
    // A negative number is below any length, so it ends the search at the first row.
    if (index < row.letters.length) return index < 0 ? undefined : { row, letter: row.letters[index] }
    index -= row.letters.length
  }
  return undefined
}

type Make = (typeName: string, attrs: EntityAttrs, color?: string) => DbEntity

function circledModels(text: DbBaseText, letter: Letter, matrix: MatrixRecord, make: Make): DbEntity[] {
  const radius = letter.width / 2
  // The middle of the letter's frame. Both models are centered on it, hence `alignment` and
  // `verticalMode` below. A letter 10 high and 14 wide gets a text of size 7 in a circle of radius
  // 6.58 instead of 7, which leaves a gap to its neighbours.
  const center = transform({ x: letter.x + radius, y: letter.y + letter.height / 2 }, matrix)
  const { font, color } = letter.run.attributes
  const attributes = font ? { font } : undefined
  return [
    make(
      ObjectNameEnum.MultiText,
      {
        delta: JSON.stringify([{ insert: letter.circle, attributes }]),
        position: center,
        rotate: text.getAngle(),
        fontSize: letter.height * 0.7,
        alignment: 'middle',
        verticalMode: 2,
        textStyleId: text.attrs.textStyleId,
        widthFactor: text.attrs.widthFactor,
      },
      color,
    ),
    make(ObjectNameEnum.Circle, { cx: center.x, cy: center.y, radius: radius * 0.94 }, color),
  ]
}

/** Lines that belong to the text, and texts in circles with their circles. */
export function entitiesBesideLetters(text: DbBaseText, rows: readonly TextRow[]): DbEntity[] {
  const matrix = text.getMatrix()
  const style = text.cloneStyleAttrs()
  // The order of the spread counts: what the caller passes wins over the text's style, and the
  // resolved color wins over both.
  const make: Make = (typeName, attrs, color) => {
    const entity = text.drawing.createPreviewEntity(typeName, { ...style, ...attrs, color: text.getColor(color) })
    if (text.parentStyle) entity.setParentStyle(text.parentStyle)
    return entity
  }
  const lines = decorationLines(rows).map(({ color, x1, y1, x2, y2 }) => {
    const [a, b] = [transform({ x: x1, y: y1 }, matrix), transform({ x: x2, y: y2 }, matrix)]
    return make(ObjectNameEnum.Line, { x1: a.x, y1: a.y, x2: b.x, y2: b.y }, color)
  })
  const circled = rows
    .flatMap((row) => row.letters)
    .filter((letter) => letter.circle !== undefined)
    .flatMap((letter) => circledModels(text, letter, matrix, make))
  return [...lines, ...circled]
}

/** The outlines of all letters in the drawing. */
export function letterPolygons(text: DbBaseText): { points: Point[]; color: string }[] {
  const matrix = text.getMatrix()
  return text
    .getTextLayout()
    .flatMap(({ letters }) => letters.flatMap((letter) => letterPieces(letter, calcTransform(letter, matrix))))
    .flatMap((piece) => ringsOf(piece).map((points) => ({ points, color: text.getColor(piece.color) })))
}

/** A letter as polylines or filled areas. */
export function entitiesOfLetter(text: DbBaseText, letter: Letter): DbEntity[] {
  const { drawing } = text
  return letterPieces(letter, calcTransform(letter, text.getMatrix())).flatMap((piece) => {
    const color = text.getColor(piece.color)
    const polyline = (points: Point[], closed: boolean) => ({
      color,
      closed,
      dataArray: GeoPolyline.fromPoints(points, closed).dataArray,
    })
    // Strokes stay open. A piece of fewer than two points has no length to draw; its empty list
    // vanishes in `flatMap`.
    if (letter.renderMode === 'line')
      return piece.points.length > 1
        ? drawing.createTempEntity(ObjectNameEnum.PolylinePlus, polyline(piece.points, false))
        : []
    // Each ring becomes a loop of its own with one closed polyline in it, holes just like outer
    // rings.
    const loops = ringsOf(piece).map((ring) => [{ typeName: ObjectNameEnum.PolylinePlus, ...polyline(ring, true) }])
    return drawing.createTempEntity(ObjectNameEnum.Hatch, {
      color,
      patternName: 'SOLID',
      solidFill: true,
      patternAngle: 0,
      patternScale: 1,
      pathGraphics: JSON.stringify(loops),
    })
  })
}

/** Frames of the text and of its letters, for looking into a layout. */
export function drawLayout(text: DbBaseText, renderer: EntityRenderer, options: RenderOptions): RenderGeometry {
  const matrix = text.getMatrix()
  const style = { ...text.getDrawStyle(), opacity: 70 }
  // One stroke for each letter, from its start on the base line to its upper right corner, shows
  // width and height at once.
  const diagonals = text
    .getTextLayout()
    .flatMap(({ letters }) =>
      letters.map(({ x, y, width, height }) => [
        transform({ x, y }, matrix),
        transform({ x: x + width, y: y + height }, matrix),
      ]),
    )
  return renderer.drawSubGeometries([
    ...text.getTextBorderLines().map((line) => line.draw(renderer, options, style)),
    ...renderer.drawLines(diagonals, style),
  ])
}
