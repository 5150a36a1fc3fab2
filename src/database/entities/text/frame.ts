/*
 * Measures laid-out rows in the letters' own frame and carries the box through a matrix into nine
 * named points. Four of them, always in the order leftTop, leftBottom, rightBottom, rightTop, form
 * the ring that widening works on. The outline for a moving grip is built from the text entity
 * itself instead.
 */
import { toRadian } from '#geometry/base/angle.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, distance, mul, rotateVector, sub, transform, unit } from '#geometry/base/vec.ts'
import type { DbBaseText } from './baseText.ts'
import type { TextAreaPoints } from './baseTextAttrs.ts'
import type { TextRow } from './layoutTypes.ts'

/** The frame around a text. */

/** In the frame of the letters. */
export function boxOfRows(rows: readonly TextRow[], isSingle: boolean): Bbox {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity }
  for (const { letters, x, width } of rows) {
    box.minX = Math.min(box.minX, x)
    box.maxX = Math.max(box.maxX, x + width)
    for (const letter of letters) {
      box.minY = Math.min(box.minY, letter.y + (isSingle ? 0 : letter.overstepBaselineOffset))
      box.maxY = Math.max(box.maxY, letter.y + letter.height)
    }
  }
  // Rows without letters leave minY at Infinity even though x is finite, so both axes are checked
  // before the box is used.
  return box.minX <= box.maxX && box.minY <= box.maxY ? box : { minX: 0, minY: 0, maxX: 0, maxY: 0 }
}

export function areaPoints({ minX, minY, maxX, maxY }: Bbox, matrix: MatrixRecord): TextAreaPoints {
  const at = (x: number, y: number) => transform({ x, y }, matrix)
  const [x, y] = [(minX + maxX) / 2, (minY + maxY) / 2]
  return {
    leftBottom: at(minX, minY),
    leftTop: at(minX, maxY),
    rightTop: at(maxX, maxY),
    rightBottom: at(maxX, minY),
    leftMiddle: at(minX, y),
    rightMiddle: at(maxX, y),
    middleMiddle: at(x, y),
    middleTop: at(x, maxY),
    middlBottom: at(x, minY),
  }
}

export const cornersOf = ({ leftTop, leftBottom, rightBottom, rightTop }: TextAreaPoints): Point[] => [
  leftTop,
  leftBottom,
  rightBottom,
  rightTop,
]

const OUTWARDS = [
  [-1, 1],
  [-1, -1],
  [1, -1],
  [1, 1],
]

/** The corners, `distance` further out. */
export function widened(corners: readonly Point[], distance: number): Point[] {
  const [leftTop, leftBottom, rightBottom] = corners
  const right = mul(unit(sub(rightBottom, leftBottom)), distance)
  const up = mul(unit(sub(leftTop, leftBottom)), distance)
  // Signs are looked up by index, so corners must come in the order of cornersOf. With distance 2,
  // an unturned leftTop moves by (-2, 2).
  return corners.map((p, i) => add(p, add(mul(right, OUTWARDS[i][0]), mul(up, OUTWARDS[i][1]))))
}

/** The outline shown while a grip moves; its last point is its first. */
export function frameOutline(text: DbBaseText): Point[] {
  const { leftTop, rightTop, leftBottom } = text.getTextAreaAroundPoints()
  const { width = 0, alignment } = text.attrs
  const isEnd = alignment === 'end'
  // Texts aligned at the end start at rightTop and run leftwards, hence the negative sign.
  const across = (width > 0 ? width : distance(leftTop, rightTop)) * (isEnd ? -1 : 1)
  const down = distance(leftBottom, leftTop)
  const start = isEnd ? rightTop : text.getLeftTopPoint()
  const angle = toRadian(text.getAngle())
  const at = (x: number, y: number) => add(start, rotateVector({ x, y }, angle))
  return [start, at(0, -down), at(across, -down), at(across, 0), start]
}
