import type { Point } from '#geometry/base/types.ts'
import { add, distance } from '#geometry/base/vec.ts'
import { type StandpipeLabelProps, textOf } from './labelShape.ts'

/** The same label at another place, up and to the right of it. It belongs to no standpipe. */
export function labelAt(props: StandpipeLabelProps, startPoint: Point): StandpipeLabelProps {
  const { standPipeId: _former, ...own } = props
  const length = distance(props.turnPoint, props.endPoint)
  const turnPoint = add(startPoint, { x: length * Math.SQRT1_2, y: length * Math.SQRT1_2 })
  return { ...own, startPoint, turnPoint, endPoint: add(turnPoint, { x: length, y: 0 }), drawingRotate: 0 }
}

/** A leader that says the same. */
export function leaderLike(props: StandpipeLabelProps, drawingRatio: number) {
  const { startPoint, turnPoint, endPoint, textStyleId } = props
  return {
    ...{ start: turnPoint, end: endPoint, polylines: [[turnPoint, startPoint]] },
    ...{ upText: textOf(props, 'number'), downText: '', alignment: 'end', distRatio: 0.3, fontSize: 3.5 },
    ...{ arrow1: 'none', arrowSize: 1, collinear: false, parallel: false, fixedAngle: false },
    ...{ drawingRatio, drawingRotate: 0, rotate: 0 },
    ...(textStyleId && { textStyleId }),
  }
}
