import { sizesOf } from '#commands/dimension/continue/continueDimensionJig.ts'
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { _VCH_ARCH } from '#database/styles/archDimensions.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, rotateVector } from '#geometry/base/vec.ts'
import { transformItems } from '#geometry/polyline/items.ts'
import { itemBox } from '#geometry/polyline/segments.ts'
import { LayerFuncEnum } from '../../names.ts'
import type { WallPillarSetting } from '../../settings/defaults.ts'
import type { Drawn } from '../../shared/drawn.ts'

type Rows = Pick<WallPillarSetting['HTSZ'], 'dimensionMergeTol' | 'dimensionSide' | 'sideC' | 'sideD'>

/** The angle of the longest straight side, as near to that of an axis as its right angles allow; of equal ones the nearest. */
function angleOf(items: readonly PolylineItem[], axis = 0): number {
  const sides = items.flatMap(({ type, startPoint, endPoint }) => {
    const quarter = Math.PI / 2
    const angle = directionAngle(startPoint, endPoint) - axis
    return type === 'line'
      ? { length: distance(startPoint, endPoint), angle: angle - Math.round(angle / quarter) * quarter }
      : []
  })
  const longest = Math.max(...sides.map(({ length }) => length))
  const angles = sides.flatMap(({ length, angle }) => (length > longest * (1 - 1e-6) ? angle : []))
  return axis + (angles.sort((a, b) => Math.abs(a) - Math.abs(b))[0] ?? 0)
}

/** An outline as it stands along its own sides, with its box. */
export function levelled(items: readonly PolylineItem[], angle = angleOf(items)): { items: PolylineItem[]; box: Bbox } {
  const level = transformItems(items, new Matrix().rotate(-angle))
  return { items: level, box: mergeBboxArray(level.map(itemBox)) }
}

/** From the one end to the other; what hardly differs from its neighbour belongs to that. */
function steps(values: readonly number[], [min, max]: readonly [number, number], tol: number): number[] {
  const marks = [min]
  for (const value of values.toSorted((a, b) => a - b))
    if (value - (marks.at(-1) as number) > tol && max - value > tol) marks.push(value)
  return [...marks, max]
}

/** The measured stretches of one side: each leg by itself, and in a second row the whole. */
const rowsOf = (marks: readonly number[]): [number, number][][] => {
  const legs = marks.slice(1).map((mark, i): [number, number] => [marks[i], mark])
  return legs.length > 1 ? [legs, [[marks[0], marks.at(-1) as number]]] : [legs]
}

/** Millimetres on paper that a text of three digits takes along its dimension line, and above it. */
const TEXT_WIDTH = 8
const TEXT_HEIGHT = 6

/**
 * The dimensions of an outline and of its legs, on two of its sides: `sideD` apart, and no farther off than `sideC`. Which
 * side is the right one is seen along an axis, in radians.
 */
export function outlineDimensions(items: readonly PolylineItem[], rows: Rows, drawing: DbDrawing, axis = 0): Drawn[] {
  const { dimensionMergeTol, dimensionSide, sideC, sideD } = rows
  const angle = angleOf(items, axis)
  const { items: level, box } = levelled(items, angle)
  const ends = level.filter(({ type }) => type === 'line').flatMap(({ startPoint, endPoint }) => [startPoint, endPoint])
  const marksOf = (key: 'x' | 'y', min: number, max: number) =>
    steps(
      ends.map((point) => point[key]),
      [min, max],
      Math.max(dimensionMergeTol, 1e-6),
    )
  const [xs, ys] = [marksOf('x', box.minX, box.maxX), marksOf('y', box.minY, box.maxY)]
  const shortest = Math.min(...[xs, ys].flatMap((marks) => marks.slice(1).map((mark, i) => mark - marks[i])))
  const sizes = sizesOf(_VCH_ARCH.allDim, Math.min(paperRatio(drawing), shortest / TEXT_WIDTH, sideD / TEXT_HEIGHT))
  const dimensionInfo = {
    ...sizes,
    arrow: { ..._VCH_ARCH.allDim?.arrow, ...sizes.arrow },
  }
  const dimension = (linePoint1: Point, linePoint2: Point, dimLinePoint: Point, rotation: number): Drawn => ({
    typeName: ObjectNameEnum.RotatedDimension,
    layer: LayerFuncEnum.PUB_DIM,
    linePoint1: rotateVector(linePoint1, angle),
    linePoint2: rotateVector(linePoint2, angle),
    dimLinePoint: rotateVector(dimLinePoint, angle),
    rotation: rotation + angle,
    ...(axis && { readAxis: toDegree(axis) }),
    dimensionInfo,
  })
  const away = (row: number) => Math.min((row + 1) * sideD, sideC)
  const isTop = dimensionSide.endsWith('TOP')
  const isLeft = dimensionSide.startsWith('LEFT')
  const [y, up] = isTop ? [box.maxY, 1] : [box.minY, -1]
  const [x, right] = isLeft ? [box.minX, -1] : [box.maxX, 1]
  return [
    ...rowsOf(xs).flatMap((row, i) =>
      row.map(([from, to]) => dimension({ x: from, y }, { x: to, y }, { x: to, y: y + up * away(i) }, 0)),
    ),
    ...rowsOf(ys).flatMap((row, i) =>
      row.map(([from, to]) => dimension({ x, y: from }, { x, y: to }, { x: x + right * away(i), y: to }, Math.PI / 2)),
    ),
  ]
}
