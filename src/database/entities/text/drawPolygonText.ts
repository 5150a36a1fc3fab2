import type { DrawStyle, EntityRenderer, LetterRun, RenderGeometry } from '#database/core/objects/renderer.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { calcTransform } from './glyphs.ts'
import type { Letter, TextRow } from './layoutTypes.ts'

interface ColoredRuns {
  /** Nothing for the colour of the text. */
  color?: string
  runs: LetterRun[]
}

const isDrawn = (letter: Letter) => letter.glyph !== undefined && letter.opacity !== 100

/** Letters that follow each other in one font and colour are handed over together. */
function letterRuns(rows: readonly TextRow[], rowTf: MatrixRecord): ColoredRuns[] {
  const byColor = new Map<string | undefined, ColoredRuns>()
  for (const { letters } of rows) {
    let run: LetterRun | undefined
    let previous: Letter | undefined
    for (const letter of letters) {
      if (!isDrawn(letter)) {
        previous = undefined
        continue
      }
      const follows =
        run !== undefined &&
        previous !== undefined &&
        previous.run === letter.run &&
        previous.face.family === letter.face.family &&
        previous.y === letter.y &&
        Math.abs(previous.x + previous.width - letter.x) < 1e-6 * letter.height
      previous = letter
      if (follows) {
        ;(run as LetterRun).text += letter.character
        continue
      }
      run = undefined
      if (letter.kind === 'blank') {
        previous = undefined
        continue
      }
      const { a, b, c, d, tx, ty } = calcTransform(letter, rowTf)
      run = {
        text: letter.character,
        fontFamily: letter.face.family,
        size: letter.height,
        matrix: { a, b, c, d, tx, ty },
        ...(letter.bold && { bold: true }),
      }
      let group = byColor.get(letter.color)
      if (!group) {
        group = { color: letter.color, runs: [] }
        byColor.set(letter.color, group)
      }
      group.runs.push(run)
    }
  }
  return [...byColor.values()]
}

export interface LetterOptions extends DrawStyle {
  /** What a colour of single letters stands for. */
  getColor?(color: string): string
}

/** The letters of laid out rows, one geometry for each colour. What stands in circles is drawn by itself. */
export function drawPolygonText(
  rows: readonly TextRow[],
  renderer: EntityRenderer,
  rowTf: MatrixRecord,
  { getColor = (color) => color, ...style }: LetterOptions,
): RenderGeometry[] {
  return letterRuns(rows, rowTf).map(({ color, runs }) =>
    renderer.drawLetters(runs, color ? { ...style, color: getColor(color) } : style),
  )
}
