import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { cross, dot, samePoint, sub } from '#geometry/base/vec.ts'
import {
  type Axis,
  type End,
  endPoint,
  isArc,
  leaving,
  offsetFrom,
  pointOn,
  positionOn,
} from '#plugins/shared/joints/axis.ts'
import { type JointKind, joinLines } from '#plugins/shared/joints/joinLines.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import type { HostedOpening, JointPillar } from '../../shared/contacts.ts'
import { Arch_UDO_TYPE, ArchObjectNameEnum } from '../../shared/names.ts'
import { GeoWall, settledEnd } from './geoWall.ts'
import { nextField, previousField } from '#plugins/shared/joints/links.ts'
import { addOpening, linked, linkedWall, openingsOf, removeOpening } from './links.ts'
import { pieceProps } from './edits.ts'
import { linkPillars, pillarDividers } from './pillars.ts'
import { isAlike, untangle } from './untangle.ts'
import { axisOf, writeAxis } from './wallAxis.ts'
import { isWall, type Wall, type WallParams } from './wallProps.ts'

/** Dimensions go on with what a wall was divided into. */
function noteHeirs({ heirs }: PendingChanges, wall: DbEntity, others: readonly DbEntity[]): void {
  heirs.set(wall, new Set([...(heirs.get(wall) ?? []), ...others]))
}

const axisKeys = ['type', 'start', 'end', 'radius', 'largeArc', 'sweep'] as const
/** What a wall's neighbours see of it. */
const shapeKeys = [
  ...axisKeys,
  'leftWidth',
  'rightWidth',
  'material',
  'leftInsulation',
  'rightInsulation',
  'leftInsulationWidth',
  'rightInsulationWidth',
] as const satisfies readonly (keyof WallParams)[]

const formerProps = (wall: Wall): WallParams | undefined => wall.originAttrs?.customedProps

const wallJoints = (changes: PendingChanges, added: Wall[]): JointKind<Wall> => ({
  matches: isWall,
  formerAxis(wall) {
    const props = formerProps(wall)
    return props && axisOf(props)
  },
  isReshaped(wall) {
    const former = formerProps(wall)
    // What two people have made of it together nobody has looked at yet.
    return changes.isStep === false || !former || shapeKeys.some((key) => former[key] !== wall.customedProps[key])
  },
  reach: ({ leftWidth, rightWidth }) => leftWidth + rightWidth,
  settledEnd: (wall, end, other) => settledEnd(other.axis, other.customedProps, wall.axis, endPoint(wall.axis, end)),
  setAxis: (wall, axis) => wall.write(writeAxis(axis)),

  isAlike,

  merge(kept, gone) {
    const { startPillarId, endPillarId, unitDoorWindowIds = [] } = gone.customedProps
    const changed: Partial<WallParams> = {
      unitDoorWindowIds: [...new Set([...(kept.customedProps.unitDoorWindowIds ?? []), ...unitDoorWindowIds])],
    }
    for (const id of new Set([startPillarId, endPillarId])) {
      const pillar = linked<JointPillar>(gone, id)
      if (!pillar) continue
      pillar.replaceWall(gone.selId, kept.selId)
      changes.updateEntity(pillar)
      changed[endNear(kept, pillar) === 'start' ? 'startPillarId' : 'endPillarId'] = pillar.selId
    }
    kept.write(changed)
    noteHeirs(changes, gone, [kept])
  },

  split(wall, rest) {
    const pieces = rest.map((axis) => {
      const piece = wall.clone() as Wall & DbEntity
      piece.status = 'normal'
      // As a whole: what the first piece is linked to isn't meant.
      piece.replaceAttrs({ ...piece.attrs, customedProps: pieceProps(wall.customedProps, axis) })
      wall.drawing.commitObject(piece)
      added.push(piece)
      return piece
    })
    noteHeirs(changes, wall, pieces)
    const pillar = linked<JointPillar>(wall, wall.customedProps.endPillarId)
    const last = pieces.at(-1)
    if (pillar && last) {
      const isAtStart = wall.customedProps.startPillarId === wall.customedProps.endPillarId
      if (isAtStart) pillar.addWall(last.selId)
      else pillar.replaceWall(wall.selId, last.selId)
      last.write({ endPillarId: pillar.selId })
      wall.write({ endPillarId: null })
      changes.updateEntity(pillar)
    }
    return pieces
  },

  dividers: pillarDividers(changes),

  link(wall, end, next, previous) {
    const [ahead, behind] = [next?.selId ?? null, previous?.selId ?? null]
    const { [nextField(end)]: first, [previousField(end)]: second } = wall.customedProps
    if ((first ?? null) !== ahead || (second ?? null) !== behind)
      wall.write({ [nextField(end)]: ahead, [previousField(end)]: behind })
  },
})

/** The end of a wall at which something stands. */
const endNear = (wall: Wall, { attrs }: DbEntity): End =>
  attrs.position && positionOn(wall.axis, attrs.position) < 0.5 ? 'start' : 'end'

const standsIn = (opening: HostedOpening, wall: Wall | undefined): wall is Wall =>
  wall !== undefined && GeoWall.isPtOnWall(wall.customedProps, opening.attrs.position)

/**
 * Openings go with a wall that was turned or pushed aside by a grip, at their distance from the end that stayed. One that
 * was only made longer or shorter leaves them where they are.
 */
function carryOpenings(wall: Wall, former: Axis, isQueued: (object: DbObject) => boolean): void {
  const now = wall.axis
  if (isArc(former) !== isArc(now)) return
  const length = former.getLength()
  const [isStartKept, isEndKept] = [samePoint(former.start, now.start), samePoint(former.end, now.end)]
  const isMoved = !isStartKept && !isEndKept && Math.abs(length - now.getLength()) < JOINT
  for (const opening of openingsOf(wall)) {
    const { position } = opening.attrs
    const isAside = Math.abs(offsetFrom(former, position) - offsetFrom(now, position)) > JOINT
    if (isQueued(opening) || !(isMoved || isAside)) continue
    const at = positionOn(former, position)
    const reached = isStartKept || isMoved ? (at * length) / now.getLength() : 1 - ((1 - at) * length) / now.getLength()
    const [from, to] = [pointOn(former, at), pointOn(now, reached)]
    const [v, w] = [leaving(former, 'start'), leaving(now, 'start')]
    opening.rotate?.(Math.atan2(cross(v, w), dot(v, w)), from)
    opening.translate?.(sub(to, from))
  }
}

/** The walls that show what stands in them or at their ends. */
function hostsOf(object: DbObject): Wall[] {
  const ids = [object.attrs.customedProps?.wallId, ...((object as { wallIds?: readonly string[] }).wallIds ?? [])]
  return ids.flatMap((id) => linkedWall(object as DbEntity, id) ?? [])
}

/** The drawing may have begun to fill its walls, or to show their axes. */
function shownAnew({ drawing, createItems, updateItems }: PendingChanges): Wall[] {
  const isSet = [createItems, updateItems].some((items) =>
    [...items.values()].some(({ typeName }) => typeName === Arch_UDO_TYPE.ARCH_AETTING),
  )
  return isSet ? drawing.getModelsByTypeName(ArchObjectNameEnum.Wall).filter(isWall) : []
}

/** Runs before every commit in drawings with walls, which enter it in `drawing.followers` themselves. */
export function followWalls(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  const isQueued = ({ cid }: DbObject) => createItems.has(cid) || updateItems.has(cid)
  const stale = new Set(
    [createItems, updateItems, destroyItems].flatMap((items) => [...items.values()].flatMap(hostsOf)),
  )

  for (const wall of createItems.values()) if (isWall(wall)) wall.takePlacement()
  for (const wall of updateItems.values()) {
    const former = isWall(wall) && !wall.isDestroyed() ? formerProps(wall) : undefined
    if (former && axisKeys.some((key) => former[key] !== (wall as Wall).customedProps[key]))
      carryOpenings(wall as Wall, axisOf(former), isQueued)
  }

  const added: Wall[] = []
  const joints = wallJoints(changes, added)
  if (changes.isStep === false) untangle(changes, joints)
  const { joined, lines } = joinLines(changes, joints)
  linkPillars(changes, { joined, lines })
  for (const wall of [...joined, ...shownAnew(changes)]) stale.add(wall)

  const gone = [...destroyItems.values()].filter(isWall)
  const hosts = new Map<HostedOpening, Wall[]>()
  for (const wall of new Set([...stale, ...gone]))
    for (const opening of openingsOf(wall)) {
      const list = hosts.get(opening)
      if (list) list.push(wall)
      else hosts.set(opening, [wall])
    }
  for (const [opening, former] of hosts) {
    const { wallId } = opening.customedProps
    const named = linkedWall(opening, wallId)
    const { position } = opening.attrs
    const wall = standsIn(opening, named)
      ? named
      : lines.around(position, JOINT, opening.parentId).find((one) => standsIn(opening, one))
    if (wall !== named || (wallId && !named)) opening.setWall(wall?.selId ?? '')
    for (const one of former) if (one !== wall && stale.has(one)) removeOpening(one, opening)
    if (wall) {
      addOpening(wall, opening)
      stale.add(wall)
    }
    if (opening.isChanged) changes.updateEntity(opening)
  }

  for (const wall of added) changes.newEntityByDbModel(wall)
  for (const wall of stale) {
    if (wall.isDestroyed()) continue
    wall.needUpdateAnonymous = true
    changes.updateEntity(wall)
  }
}
