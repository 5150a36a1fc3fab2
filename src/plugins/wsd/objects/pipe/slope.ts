import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, midPoint, rotateVector, sub } from '#geometry/base/vec.ts'
import { type Axis, directionOf, pointOn, positionOn, travelAt } from '#plugins/shared/joints/axis.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { isNamed } from '#plugins/shared/lines/contacts.ts'
import { ratioOf } from './props.ts'
import type { DbWaterPipe } from './waterPipe.ts'

/** What an arrow beside a pipe tells. */
export interface SlopeTold {
  /** Its pipe. */
  id: string
  /** A typed slope; without one each pipe tells its own. */
  slope?: string
  tellsSlope: boolean
  tellsLength: boolean
  /** What it was given to tell; whoever writes something else means that. */
  text?: string
}

/** How far beside their pipe such arrows may stand, on paper. */
const REACH = 100

const trimmed = (value: number, decimals: number) => String(Number(value.toFixed(decimals)))

/** Its own, or what its heights give. */
export function slopeOf({ customedProps, elevation, endElevation, axis }: DbWaterPipe): number {
  if (customedProps.slope) return Math.abs(customedProps.slope)
  return Math.abs(elevation - endElevation) / (axis.getLength() / 1000 || 1)
}

export function slopeText(
  pipe: DbWaterPipe,
  { slope, tellsSlope, tellsLength }: Omit<SlopeTold, 'id' | 'text'>,
): string {
  const parts = [
    ...(tellsSlope ? [`i = ${slope ?? trimmed(slopeOf(pipe), 4)}`] : []),
    ...(tellsLength ? [`${trimmed(pipe.axis.getLength() / 1000, 3)}m`] : []),
  ]
  return parts.join(' ')
}

interface TellingArrow extends DbEntity {
  attrs: DbEntity['attrs'] & { toldOf: SlopeTold; dataArray: PolylineItem[]; upText: string }
}
const isTelling = (one: DbEntity): one is TellingArrow => typeof one.attrs.toldOf?.id === 'string'

/** Moves what stands about a place beside the pipe to the same place beside it as it runs now. */
function carrying(middle: Point, former: Axis, now: Axis): (point: Point) => Point {
  const at = Math.min(1, Math.max(0, positionOn(former, middle)))
  const [from, to] = [pointOn(former, at), pointOn(now, at)]
  const turn = directionOf(travelAt(now, to)) - directionOf(travelAt(former, from))
  return (point) => add(to, rotateVector(sub(point, from), turn))
}

/** Arrows go with their pipe, and tell what it is like now. What somebody has written over stays. */
export function followSlopes(changes: PendingChanges, isPipe: (object: unknown) => object is DbWaterPipe): void {
  const { drawing, updateItems, destroyItems, createItems } = changes
  const others = [...createItems.values(), ...updateItems.values()].filter(isPipe).filter((one) => !one.isDestroyed())
  for (const pipe of [...updateItems.values(), ...destroyItems.values()].filter(isPipe)) {
    const former = pipe.formerAxis ?? pipe.axis
    const isAlive = !pipe.isDestroyed()
    const box = mergeBboxArray([former.getBbox(), pipe.axis.getBbox()])
    const arrows = entitiesIn(drawing, pipe.parentId, expandBbox(box, REACH * ratioOf(pipe.customedProps)))
    for (const arrow of arrows) {
      if (!isTelling(arrow) || arrow.isDestroyed() || !isNamed([arrow.attrs.toldOf.id], pipe)) continue
      const { toldOf, dataArray } = arrow.attrs
      const middle = midPoint(dataArray[0].startPoint, dataArray[dataArray.length - 1].endPoint)
      const before = former.getNearest(middle).minDist
      // Cut in two or joined with another, it is the one that runs there now.
      const runsThere = (one: DbWaterPipe) => Math.abs(one.axis.getNearest(middle).minDist - before) < 1
      const its =
        others.find((one) => one !== pipe && runsThere(one) && !(isAlive && runsThere(pipe))) ??
        (isAlive ? pipe : undefined)
      if (!its) {
        changes.destroyEntity(arrow)
        continue
      }
      const isMoved = its === pipe && !updateItems.has(arrow.cid)
      const moved = isMoved ? carrying(middle, former, pipe.axis) : (point: Point) => point
      const items = dataArray.map((item) => ({
        ...item,
        startPoint: moved(item.startPoint),
        endPoint: moved(item.endPoint),
      }))
      const text = slopeText(its, toldOf)
      const isOurs = (toldOf.text ?? arrow.attrs.upText) === arrow.attrs.upText
      const upText = isOurs ? text : arrow.attrs.upText
      arrow.replaceAttrs({ ...arrow.attrs, upText, dataArray: items, toldOf: { ...toldOf, id: its.selId, text } })
      if (arrow.isChanged) changes.updateEntity(arrow)
    }
  }
}
