import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { DbArc } from '#database/entities/arc/arc.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/** Doors with two leaves of different widths, made from a symbol in which they are drawn at unit width. */

const MEETING = 0.01

/** Where the swings of two leaves meet, and their other ends. */
export function meetingOfLeaves(
  entities: readonly DbEntity[],
): [meeting: Point, far: Point, otherFar: Point] | undefined {
  const arcs = entities.filter(({ typeName }) => typeName === ObjectNameEnum.Arc).map(({ attrs }) => attrs)
  for (const [i, one] of arcs.entries())
    for (const other of arcs.slice(i + 1))
      for (const [meeting, far] of [
        [one.start, one.end],
        [one.end, one.start],
      ]) {
        if (samePoint(meeting, other.start, MEETING)) return [meeting, far, other.end]
        if (samePoint(meeting, other.end, MEETING)) return [meeting, far, other.start]
      }
  return undefined
}

const boxOf = (entities: readonly DbEntity[]) => mergeBboxArray(entities.map((entity) => entity.bbox()))

/** Turned into the opening, without its swing. */
function shut(leaf: readonly DbEntity[], meeting: Point): DbEntity[] {
  const swing = leaf.find(({ typeName }) => typeName === ObjectNameEnum.Arc) as DbArc | undefined
  if (!swing) return [...leaf]
  const { start, end } = swing.attrs
  const hinge = swing.center()
  const tip = samePoint(start, meeting, MEETING) ? end : start
  const rest = leaf.filter((entity) => entity !== swing)
  for (const entity of rest) entity.rotate?.(directionAngle(hinge, meeting) - directionAngle(hinge, tip), hinge)
  return rest
}

/**
 * The leaf on the right becomes as wide as told, the other one takes the rest, and may stay shut. Both keep their shapes,
 * so that swings stay round. Widths are those in the symbol, where the opening is mostly 1 wide.
 */
export function proportionedLeaves(
  symbol: readonly DbEntity[],
  mainPart: number,
  { whole = 1, isOtherShut = false } = {},
): TemplateRecord[] {
  const copies = symbol.map((entity) => entity.clone())
  const meeting = meetingOfLeaves(copies)?.[0]
  if (!meeting || !(mainPart > 0 && mainPart < whole)) return []
  const isMain = (entity: DbEntity) => entity.bbox().minX >= meeting.x - 1e-9
  const [main, other] = [copies.filter(isMain), copies.filter((entity) => !isMain(entity))]
  const [mainBox, otherBox] = [boxOf(main), boxOf(other)]
  const mainWidth = mainBox.maxX - mainBox.minX
  const otherFactor = (whole - mainPart) / (whole - mainWidth)
  for (const entity of other) entity.scale?.({ x: otherBox.minX, y: otherBox.minY }, otherFactor)
  const startX = otherBox.minX + (otherBox.maxX - otherBox.minX) * otherFactor
  for (const entity of main) {
    entity.translate?.({ x: startX - mainBox.minX, y: 0 })
    entity.scale?.({ x: startX, y: mainBox.minY }, mainPart / mainWidth)
  }
  const met = { x: startX, y: meeting.y }
  return [...(isOtherShut ? shut(other, met) : other), ...main].map(({ typeName, attrs }) => {
    // Layers of a symbol are known inside it alone.
    const { id: _id, cid: _cid, parent_id: _parent, layerId: _layer, ...record } = attrs
    return { ...record, typeName }
  })
}
