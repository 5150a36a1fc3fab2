import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, midPoint, rotateAbout, sub } from '#geometry/base/vec.ts'
import { directionOf, travelAt } from '#plugins/shared/joints/axis.ts'
import { carriedAt } from '#plugins/shared/joints/carrying.ts'
import { NearbyLines } from '#plugins/shared/joints/nearby.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { isLeftBehind, isOutgrown, isTornAside, lineOfLabel, wayWithin } from '#plugins/shared/lines/labelled.ts'
import { isReshaped } from '#plugins/shared/lines/relations.ts'
import type { DbWaterPipe } from './waterPipe.ts'

/** What an arrow beside a pipe tells. */
export interface SlopeTold {
  /** Its pipe; a copy has none until it is put beside one. */
  id?: string
  /** A typed slope; without one each pipe tells its own. */
  slope?: string
  tellsSlope: boolean
  tellsLength: boolean
  /** What it was given to tell; whoever writes something else means that. */
  text?: string
}

const ARROW = 'arrowDimension'
/** How far from a pipe a copy may be put to tell of it, on paper, and the sine of the angle between them. */
const REACH = 15
const ALONG = 0.1

const trimmed = (value: number, decimals: number) => String(Number(value.toFixed(decimals)))

/** Its own, or what its heights give. */
export const slopeOf = (pipe: DbWaterPipe): number => Math.abs(Number(pipe.getPropertyByKey('slope')))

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
const isTelling = (one: DbObject): one is TellingArrow => Boolean(one.attrs.toldOf)

const middleOf = ([first, ...rest]: readonly PolylineItem[]): Point =>
  midPoint(first.startPoint, (rest.at(-1) ?? first).endPoint)

/** The pipe of an arrow: its own, or for a copy the one along which it was put. */
function pipeOf(arrow: TellingArrow, middle: Point, pipes: NearbyLines<ConnectionLine>): ConnectionLine | undefined {
  const { attrs, drawing, parentId } = arrow
  const way = directionOf(sub(attrs.dataArray[attrs.dataArray.length - 1].endPoint, attrs.dataArray[0].startPoint))
  const isAlong = ({ axis }: ConnectionLine) =>
    Math.abs(Math.sin(directionOf(travelAt(axis, axis.getNearest(middle).snapPos)) - way)) < ALONG
  const lineIds = [attrs.toldOf.id ?? '']
  const reach = REACH * (Number(attrs.drawingRatio) || 100)
  return lineOfLabel(
    { ...{ entity: arrow, drawing, parentId, lineIds, reach }, position: middle, standsOn: isAlong },
    pipes,
  )
}

const movedBy = (items: readonly PolylineItem[], move: (point: Point) => Point): PolylineItem[] =>
  items.map((item) => ({ ...item, startPoint: move(item.startPoint), endPoint: move(item.endPoint) }))

/** Moved alone it stays where it was put. */
const isPulledAside = ({ originAttrs, attrs }: TellingArrow, pipe: DbWaterPipe): boolean =>
  originAttrs !== undefined &&
  isReshaped(pipe) &&
  isTornAside(middleOf(originAttrs.dataArray), middleOf(attrs.dataArray), pipe)

/** Its path after its pipe was pushed aside or turned. */
function goneWith({ attrs, originAttrs }: TellingArrow, { formerAxis, axis }: DbWaterPipe): PolylineItem[] {
  const { dataArray } = (originAttrs ?? attrs) as TellingArrow['attrs']
  const carried = formerAxis && carriedAt(formerAxis, axis, middleOf(dataArray))
  if (!carried) return dataArray
  const { turn, from, by } = carried
  return movedBy(dataArray, (point) => add(rotateAbout(from, point, turn), by))
}
/** It goes along when its pipe has drawn back from it. */
function keptBeside(pipe: DbWaterPipe, items: PolylineItem[], { attrs, originAttrs }: TellingArrow): PolylineItem[] {
  const middle = middleOf(items)
  const former = middleOf((originAttrs ?? attrs).dataArray)
  const points = items.flatMap((item) => [item.startPoint, item.endPoint])
  if (!isLeftBehind(former, middle, pipe) && !isOutgrown(former, middle, points, pipe)) return items
  const by = wayWithin(middle, points, pipe)
  return by ? movedBy(items, (point) => add(point, by)) : items
}

/** Arrows go with their pipe, and tell what it is like now. What somebody has written over stays. */
export function followSlopes(changes: PendingChanges, isPipe: (object: unknown) => object is DbWaterPipe): void {
  const { drawing, updateItems, destroyItems, createItems } = changes
  const now = [...createItems.values(), ...updateItems.values()]
  const placed = now.filter(isTelling)
  const changed = [...now, ...destroyItems.values()].filter(isPipe)
  if (!placed.length && !changed.length) return
  const names = new Set(changed.flatMap(({ id, selId, cid }) => [id, selId, cid]))
  const standing = entitiesOfType(drawing, ARROW).filter(isTelling)
  const arrows = new Set([...placed, ...standing.filter(({ attrs }) => names.has(attrs.toldOf.id))])
  if (!arrows.size) return

  const pipes = new NearbyLines<ConnectionLine>(changes, isPipe)
  for (const pipe of changed) pipes.put(pipe)
  for (const arrow of arrows) {
    if (arrow.isDestroyed()) continue
    const { toldOf } = arrow.attrs
    const named = toldOf.id ? drawing.getObject(toldOf.id) : undefined
    const isOwn = placed.includes(arrow) && !(isPipe(named) && isPulledAside(arrow, named))
    const dataArray = isOwn || !isPipe(named) ? arrow.attrs.dataArray : goneWith(arrow, named)
    const its = pipeOf(arrow, middleOf(dataArray), pipes)
    if (!isPipe(its)) {
      if (isPipe(named) && named.isDestroyed()) changes.destroyEntity(arrow)
      continue
    }
    const text = slopeText(its, toldOf)
    const isOurs = (toldOf.text ?? arrow.attrs.upText) === arrow.attrs.upText
    const upText = isOurs ? text : arrow.attrs.upText
    arrow.replaceAttrs({
      ...arrow.attrs,
      upText,
      dataArray: keptBeside(its, dataArray, arrow),
      toldOf: { ...toldOf, id: its.selId, text },
    })
    if (arrow.isChanged) changes.updateEntity(arrow)
  }
}
