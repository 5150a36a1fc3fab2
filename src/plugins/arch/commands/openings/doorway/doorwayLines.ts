/*
 * Decides which doorway lines an opening should have and redraws them. A clicked point is first
 * turned into a side, the present lines and the request then give a new parameter, and that is
 * written to the opening with freshly made lines. Undefined and null differ along this path: the
 * first means no change, the second no lines.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { side } from '#geometry/base/vec.ts'
import type { DbCustomDoorWindow } from '../../../objects/opening/opening.ts'
import type { DoorwayParam } from '../../../objects/opening/openingProps.ts'

/** What the panel asks: `single` is the side of a clicked point. */
export interface DoorwaySettings {
  operType: 'addLine' | 'deleteLine'
  posType: 'middle' | 'single' | 'double' | 'allPos'
  offset: number
}

/** Whether a point lies on the side to which the opening opens. */
export function sideOf(opening: DbCustomDoorWindow, point: Point): 'inside' | 'outside' {
  const [, from, to, towards] = opening.getGripPoints()
  // Compares the signs of two `side` results, so the direction from `from` to `to` doesn't matter;
  // a result of 0 counts with the side that isn't positive.
  return side(from, to, point) > 0 === side(from, to, towards) > 0 ? 'inside' : 'outside'
}

const other = { inside: 'outside', outside: 'inside' } as const

/** The lines that an opening has afterwards; nothing when it is left alone, null for none. */
export function doorwayAfter(
  present: DoorwayParam | undefined,
  { operType, posType, offset }: DoorwaySettings,
  clicked: 'inside' | 'outside' = 'inside',
): DoorwayParam | null | undefined {
  const now = present?.posType
  if (operType === 'addLine') {
    if (posType !== 'single') return { posType: posType === 'middle' ? 'middle' : 'double', offset }
    // A line on the other side makes two: with `outside` present and `inside` clicked the result
    // is `double`, and the new offset holds for both.
    const isSecond = now === 'double' || now === other[clicked]
    return { posType: isSecond ? 'double' : clicked, offset }
  }
  if (posType === 'allPos' || (posType === 'middle' && now === 'middle')) return null
  // Takes whatever stands at the sides, even lines without a stored parameter, but spares a middle
  // line.
  if (posType === 'double') return now === 'middle' ? undefined : null
  if (posType !== 'single' || !now || now === 'middle') return undefined
  // Deleting `inside` from `double` leaves `outside` with its old offset.
  if (now === 'double') return { ...present, posType: other[clicked] }
  return now === clicked ? null : undefined
}

/** Draws the lines of an opening anew; its numbers stay. */
export function writeDoorway(
  opening: DbCustomDoorWindow,
  doorwayParam: DoorwayParam | null,
  transaction: BatchRequestTransaction,
): void {
  const former = new Set(opening.getDoorway())
  for (const line of former) transaction.destroyEntity(line)
  opening.setChildEntities(opening.childEntities().filter((child) => !former.has(child)))
  const { doorwayParam: _former, ...props } = opening.customedProps
  const customedProps = doorwayParam ? { ...props, doorwayParam } : props
  opening.replaceAttrs({ ...opening.attrs, customedProps })
  // Takes no arguments, so the new parameter has to be on the opening by now.
  const lines = opening.creatDoorwayLine()
  const look = { layerId: opening.attrs.layerId, color: DEFAULT_COLOR.byLayer, lineType: 'ByLayer' }
  for (const line of lines) line.replaceAttrs({ ...line.attrs, ...look })
  opening.addChildEntities(lines)
  transaction.updateEntity(opening)
}
