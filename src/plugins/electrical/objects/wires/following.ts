import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { besides, entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { isNamed, linked } from '#plugins/shared/lines/contacts.ts'
import { CONDUCTORS_BLOCK, ElecObjectNameEnum } from '../../names.ts'
import type { DbLoopNumber } from './loopNumber.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

/**
 * What stands on wires: tags with their loop number and signs with the number of conductors. They stay at their wire
 * whatever is done to it. When it is cut, joined or erased, the one that runs there now has them.
 */

const isWire = (object: unknown): object is DbPlaneWiring =>
  (object as DbEntity).typeName === ElecObjectNameEnum.PLANE_WIRING
const isTag = (object: unknown): object is DbLoopNumber =>
  (object as DbEntity).typeName === ElecObjectNameEnum.LOOP_NUMBER

const isSign = (object: unknown): object is DbEntity => {
  const { typeName, attrs, drawing } = object as DbEntity
  return (
    typeName === ObjectNameEnum.BlockReference && drawing.getObject(attrs.extractId)?.attrs.name === CONDUCTORS_BLOCK
  )
}

/** Drawing units. */
const AT = 1

const boxAt = (point: Point) => expandBbox(getBboxFromPoints([point]), AT)
const passes = (wire: DbPlaneWiring, point: Point): boolean => wire.toGeo().getNearest(point).minDist <= AT

/** The place of a wire at which something stood before that was changed, as far along its piece as it was. */
function placeAfter(wire: DbPlaneWiring, point: Point): Point {
  const now = wire.toGeo()
  const former = wire.originAttrs && wire.drawing.createTempEntity<DbPlaneWiring>(wire.typeName, wire.originAttrs)
  const isAlike = former?.pieces.length === wire.pieces.length
  const at = isAlike ? former.toGeo().pointParam(point, undefined, AT) : undefined
  if (at === undefined) return now.getNearest(point).snapPos
  return now.paramPoint(Math.min(Math.max(at, 0), wire.pieces.length))
}

/** Tags that name the wire, however far aside somebody has moved them. */
const tagsOf = (wire: DbPlaneWiring): DbLoopNumber[] =>
  entitiesOfType(wire.drawing, ElecObjectNameEnum.LOOP_NUMBER)
    .filter(isTag)
    .filter((tag) => !tag.isDestroyed() && isNamed(tag.customedProps.connectIds, wire))
const signOf = (wire: DbPlaneWiring): DbEntity | undefined => linked(wire, wire.customedProps.numberOfWires)

/** What goes along when the wire is moved, copied, turned or erased. */
export function marksOf(wire: DbPlaneWiring): DbEntity[] {
  const sign = signOf(wire)
  return [...tagsOf(wire), ...(sign ? [sign] : [])]
}

export function followWires(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  for (const tag of [...updateItems.values()].filter(isTag)) {
    tellWires(tag, changes)
    leadBack(tag, changes)
  }
  for (const sign of [...updateItems.values()].filter(isSign)) {
    const wire = besides(sign, boxAt((sign.originAttrs ?? sign.attrs).position)).find(
      (one): one is DbPlaneWiring => isWire(one) && signOf(one) === sign,
    )
    // It tells nothing beside its wire. One that has changed as well says where it stands.
    if (wire && !updateItems.has(wire.cid) && !passes(wire, sign.attrs.position)) bringBack(sign, wire, changes)
  }
  const wires = [...updateItems.values(), ...destroyItems.values()].filter(isWire)
  const made = [...createItems.values(), ...updateItems.values()].filter(isWire)
  const wireAt = (point: Point, former: DbPlaneWiring): DbPlaneWiring | undefined =>
    [...made, ...besides(former, boxAt(point)).filter(isWire)].find(
      (wire) => !wire.isDestroyed() && wire !== former && wire.parentId === former.parentId && passes(wire, point),
    )
  for (const wire of wires) {
    for (const tag of tagsOf(wire)) settleTag(tag, wire, wireAt, changes)
    const sign = signOf(wire)
    if (sign) settleSign(sign, wire, wireAt, changes)
  }
}

type WireAt = (point: Point, former: DbPlaneWiring) => DbPlaneWiring | undefined

/** A number that was written at the tag in this step is that of its wires. */
function tellWires(tag: DbLoopNumber, changes: PendingChanges): void {
  const before = tag.originAttrs?.customedProps?.text?.delta
  if (tag.isDestroyed() || before === undefined || before === tag.customedProps.text.delta) return
  for (const id of tag.customedProps.connectIds) {
    const wire = linked(tag, id)
    if (!wire || !isWire(wire) || wire.customedProps.loopNumber === tag.loopNumber) continue
    wire.write({ loopNumber: tag.loopNumber })
    changes.updateEntity(wire)
  }
}

/** Moved aside by hand it stays there, but for the end of its leader. */
function leadBack(tag: DbLoopNumber, changes: PendingChanges): void {
  const wires = tag.customedProps.connectIds.map((id) => linked(tag, id)).filter((one) => one && isWire(one))
  const [wire] = wires as DbPlaneWiring[]
  // Where its wires have changed as well, they say where it stands.
  if (tag.isDestroyed() || !wire || wires.some((one) => changes.updateItems.has((one as DbPlaneWiring).cid))) return
  if ((wires as DbPlaneWiring[]).some((one) => passes(one, tag.anchor))) return
  tag.moveGripPointsAt(0, wire.toGeo().getNearest(tag.anchor).snapPos)
  changes.updateEntity(tag)
}

function settleTag(tag: DbLoopNumber, wire: DbPlaneWiring, wireAt: WireAt, changes: PendingChanges): void {
  const { attrs, anchor } = tag
  const isThere = !wire.isDestroyed() && passes(wire, anchor)
  const heir = isThere ? wire : wireAt(anchor, wire)
  if (heir && heir !== wire) {
    const others = tag.customedProps.connectIds.filter((id) => !isNamed([id], wire))
    tag.write({ connectIds: [...others, heir.selId] })
  } else if (!heir && wire.isDestroyed()) {
    changes.destroyEntity(tag)
    return
  } else if (!heir) tag.moveGripPointsAt(0, placeAfter(wire, anchor))
  tag.setLoopNumber((heir ?? wire).customedProps.loopNumber)
  if (tag.attrs !== attrs) changes.updateEntity(tag)
}

function settleSign(sign: DbEntity, wire: DbPlaneWiring, wireAt: WireAt, changes: PendingChanges): void {
  const position = sign.attrs.position as Point
  if (!wire.isDestroyed() && passes(wire, position)) return
  const heir = wireAt(position, wire)
  if (heir) {
    heir.write({ numberOfWires: sign.selId })
    changes.updateEntity(heir)
    if (wire.isDestroyed()) return
    wire.write({ numberOfWires: undefined })
    changes.updateEntity(wire)
  } else if (wire.isDestroyed()) changes.destroyEntity(sign)
  else bringBack(sign, wire, changes)
}

function bringBack(sign: DbEntity, wire: DbPlaneWiring, changes: PendingChanges): void {
  const position = sign.attrs.position as Point
  const place = placeAfter(wire, position)
  sign.translate?.(sub(place, position))
  const rotate = directionAt(wire, place)
  // In turned axes it may be read the other way.
  const isTurned = Math.abs(Math.sin(toRadian(rotate - sign.attrs.rotate))) > 1e-6
  if (isTurned) sign.replaceAttrs({ ...sign.attrs, rotate })
  changes.updateEntity(sign)
}

/** As one reads along it whose axes are turned by `layout`, in degrees. */
export const directionAt = (wire: DbPlaneWiring, point: Point, layout = 0): number =>
  readable(toDegree(wire.tangentAt(point)), layout)
