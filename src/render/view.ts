import type { Bbox, MatrixRecord } from '#geometry/types.ts'
import { Matrix } from '#geometry/matrix.ts'
import { transform } from '#geometry/vec.ts'
import { bboxOfPoints } from './clip.ts'

/** The box of drawing units that a picture of this size shows under a matrix. */
export function seenBbox(matrix: MatrixRecord, width: number, height: number): Bbox {
  const back = Matrix.create(matrix).inverse()
  return bboxOfPoints(
    [
      { x: 0, y: 0 },
      { x: width, y: 0 },
      { x: width, y: height },
      { x: 0, y: height },
    ].map((p) => transform(p, back)),
  )
}

/** Shows a box as large as it fits, y up, with a small margin. */
export function fittingMatrix(box: Bbox, width: number, height: number): Matrix {
  const w = box.maxX - box.minX
  const h = box.maxY - box.minY
  const scale =
    0.98 * Math.min(w > 0 ? width / w : Number.POSITIVE_INFINITY, h > 0 ? height / h : Number.POSITIVE_INFINITY)
  const factor = Number.isFinite(scale) ? scale : 1
  return new Matrix()
    .translate(-(box.minX + box.maxX) / 2, -(box.minY + box.maxY) / 2)
    .scale(factor, -factor)
    .translate(width / 2, height / 2)
}
