import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { PointTypeEnum } from '#database/entities/point/figures.ts'
import { DbPoint } from '#database/entities/point/point.ts'

/** How points without a figure of their own look. */
export interface PointStyle {
  type: number
  /** The size is a share of the view, in percent, or one in drawing units. */
  style: 'relative' | 'absolute'
  size: number
}

export const pointStyleOf = ({ systemVariable }: DbDrawing): PointStyle => ({
  type: systemVariable.pointType || PointTypeEnum.POINT,
  style: systemVariable.pointStyle === 'absolute' ? 'absolute' : 'relative',
  size: DbPoint.convertPointSize(systemVariable.pointSize),
})

const redrawPoints = (drawing: DbDrawing) => {
  const points = drawing.getPoints()
  if (points.length) drawing.updateEntity(points)
}

/** Stores the look in the drawing, in one step. */
export function savePointStyle(drawing: DbDrawing, view: ViewHost, { type, style, size }: PointStyle): void {
  void commitChanges({ drawing, view }, 'updatePointStyle', [drawing], (transaction) => {
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { ...draft.systemVariable, pointType: type, pointStyle: style, pointSize: size }
    })
    transaction.updateEntity(drawing)
  })
  redrawPoints(drawing)
}

/** Points look different after an undo too, and when a colleague has changed them. */
export function followPointStyle(drawing: DbDrawing): () => void {
  const look = () => JSON.stringify(pointStyleOf(drawing))
  let known = look()
  return drawing.events.onCompleteCommit.addEventListener(() => {
    const now = look()
    if (now === known) return
    known = now
    redrawPoints(drawing)
  })
}
