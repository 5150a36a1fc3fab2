import type { Point } from '#geometry/base/types.ts'
import { add, distance } from '#geometry/base/vec.ts'
import { type StandpipeLabelProps, textOf, writingsOf } from './labelShape.ts'
import type { DbStandpipeDimension } from './standpipeDimension.ts'

/** Of the level line, in heights of its letters: a number in a circle has none. */
const SHORTEST = 3

/** The same label at another place, up and to the right of it, clear of what it tells of. It belongs to no standpipe. */
export function labelAt(label: DbStandpipeDimension, startPoint: Point): StandpipeLabelProps {
  const { standPipeId: _former, ...own } = label.customedProps
  // As long as it is drawn: where it is to fit its texts, the stored one says nothing.
  const [, turn, end = turn] = label.getRelativeGripPoints()
  const length = Math.max(distance(turn, end), SHORTEST * own.fontHeight * own.drawingRatio)
  const turnPoint = add(startPoint, { x: length * Math.SQRT1_2, y: length * Math.SQRT1_2 })
  return { ...own, startPoint, turnPoint, endPoint: add(turnPoint, { x: length, y: 0 }), drawingRotate: 0 }
}

/** A leader that says the same. */
export function leaderLike(props: StandpipeLabelProps, drawingRatio: number) {
  const { startPoint, turnPoint, endPoint, fontHeight: fontSize, textStyleId } = props
  const [upText = textOf(props, 'number'), downText = ''] = writingsOf(props).map((writing) => textOf(props, writing))
  return {
    ...{ start: turnPoint, end: endPoint, polylines: [[turnPoint, startPoint]] },
    ...{ upText, downText, alignment: 'end', distRatio: 0.3, fontSize },
    ...{ arrow1: 'none', arrowSize: 1, collinear: false, parallel: false, fixedAngle: false },
    ...{ drawingRatio, drawingRotate: 0, rotate: 0 },
    ...(textStyleId && { textStyleId }),
  }
}
