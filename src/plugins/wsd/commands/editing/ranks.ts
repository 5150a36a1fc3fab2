import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { between, type End, endPoint, goesOn, otherEnd } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { getBoundaryShelter, pipesAt } from '../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'

interface Behind {
  pipe: DbWaterPipe
  end: End
}

/** The pipe that goes straight on behind a crossing at which this one ends. */
function behindCrossing(pipe: DbWaterPipe, end: End, drawing: DbDrawing): Behind | undefined {
  const joint = endPoint(pipe.axis, end)
  const met = pipesAt(joint, drawing).flatMap((other): Behind[] => {
    if (other === pipe || other.getCategory() !== pipe.getCategory()) return []
    const its = (['start', 'end'] as const).find((one) => samePoint(endPoint(other.axis, one), joint, JOINT))
    return its ? [{ pipe: other, end: its }] : []
  })
  const onward = met.find((other) => goesOn(pipe.axis, end, other.pipe.axis, other.end))
  return met.length > 2 && onward && pipe.isAlike(end, onward.pipe, onward.end) ? onward : undefined
}

/**
 * Puts a pipe over all that it crosses, or under them. At a crossing of one rank four pipes end: it takes the place of
 * the one behind it, and the others become one again by themselves. Answers those whose place it took.
 */
export function changeRank(pipe: DbWaterPipe, isDown: boolean, drawing: DbDrawing): DbWaterPipe[] {
  const gone: DbWaterPipe[] = []
  for (const end of ['start', 'end'] as const) {
    const found = behindCrossing(pipe, end, drawing)
    if (!found || gone.includes(found.pipe)) continue
    const { axis } = pipe
    const far = endPoint(found.pipe.axis, otherEnd(found.end))
    if (distance(far, endPoint(axis, otherEnd(end))) < JOINT) continue
    pipe.setByGeoLine(end === 'end' ? between(axis, axis.start, far) : between(axis, far, axis.end))
    pipe.takeOver(found.pipe)
    gone.push(found.pipe)
  }
  const [lowest, highest] = getBoundaryShelter([pipe.start, pipe.end], drawing, pipe.getCategory())
  pipe.write({ shelter: isDown ? lowest - 1 : highest + 1 })
  return gone
}
