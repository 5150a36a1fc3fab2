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
function behindCrossing(pipe: DbWaterPipe, end: End, gone: ReadonlySet<DbWaterPipe>): Behind | undefined {
  const joint = endPoint(pipe.axis, end)
  const met = pipesAt(joint, pipe.drawing).flatMap((other): Behind[] => {
    if (other === pipe || gone.has(other) || other.getCategory() !== pipe.getCategory()) return []
    const its = (['start', 'end'] as const).find((one) => samePoint(endPoint(other.axis, one), joint, JOINT))
    return its ? [{ pipe: other, end: its }] : []
  })
  const onward = met.find((other) => goesOn(pipe.axis, end, other.pipe.axis, other.end))
  return met.length > 2 && onward && pipe.isAlike(end, onward.pipe, onward.end) ? onward : undefined
}

/**
 * Puts pipes over all that they cross, or under them. At a crossing of one rank four pipes end: one takes the place of the
 * one behind it, and of all that are meant beyond that, and those across become one again by themselves. Answers those
 * whose place was taken.
 */
export function changeRanks(pipes: readonly DbWaterPipe[], isDown: boolean, drawing: DbDrawing): Set<DbWaterPipe> {
  const gone = new Set<DbWaterPipe>()
  for (const pipe of pipes)
    for (const end of gone.has(pipe) ? [] : (['start', 'end'] as const)) {
      let next = behindCrossing(pipe, end, gone)
      while (next) {
        const { axis } = pipe
        const far = endPoint(next.pipe.axis, otherEnd(next.end))
        if (distance(far, endPoint(axis, otherEnd(end))) < JOINT) break
        pipe.setByGeoLine(end === 'end' ? between(axis, axis.start, far) : between(axis, far, axis.end))
        pipe.takeOver(next.pipe)
        gone.add(next.pipe)
        next = pipes.includes(next.pipe) ? behindCrossing(pipe, end, gone) : undefined
      }
    }
  for (const pipe of pipes) {
    if (gone.has(pipe)) continue
    const [lowest, highest] = getBoundaryShelter([pipe.start, pipe.end], drawing, pipe.getCategory())
    pipe.write({ shelter: isDown ? lowest - 1 : highest + 1 })
  }
  return gone
}
