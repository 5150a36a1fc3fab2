/*
 * Works out where a new drawing command can carry on, and in which direction, from the last
 * suitable entity in a list. The search hands the attributes of its match to a function picked by
 * type name. The last piece of a polyline goes through the same helpers as a line or arc that
 * stands alone.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { arcCenter } from '#geometry/arc/arcMath.ts'
import { savePreDirectPoints } from '#geometry/arc/arcRecords.ts'
import type { ArcRecord, Point, PolylineItem } from '#geometry/base/types.ts'

/** Where drawing goes on, and in which direction. */
export interface Continuation {
  basePos?: Point
  directPoints?: [Point, Point]
  isArc?: boolean
}

const afterLine = (start: Point, end: Point): Continuation => ({ basePos: end, directPoints: [start, end] })

function afterArc(arc: ArcRecord): Continuation {
  const { start, end, isLargeArc, isSweep } = arc
  return {
    basePos: end,
    directPoints: savePreDirectPoints(start, end, arcCenter(arc), isLargeArc, isSweep),
    isArc: true,
  }
}

const after: Record<string, (attrs: any) => Continuation> = {
  [ObjectNameEnum.Line]: ({ x1, y1, x2, y2 }) => afterLine({ x: x1, y: y1 }, { x: x2, y: y2 }),
  [ObjectNameEnum.Arc]: afterArc,
  [ObjectNameEnum.PolylinePlus]({ dataArray }: { dataArray: PolylineItem[] }) {
    const item = dataArray.at(-1)
    // A polyline without items gives an empty continuation, the same answer as when no entity is
    // found.
    if (!item) return {}
    const { startPoint: start, endPoint: end } = item
    return item.type === 'arc' ? afterArc({ ...item, start, end }) : afterLine(start, end)
  },
}

/** The end of the line, arc or polyline that was drawn last. */
export function findLastEntityForContinue(entities: readonly DbEntity[]): Continuation {
  // Only types with their own entry in the table pass, so the lookup below finds a function.
  const last = entities.findLast((entity) => Object.hasOwn(after, entity.typeName) && !entity.isDestroyed())
  return last ? after[last.typeName](last.attrs) : {}
}
