import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { endPoint } from '#plugins/shared/joints/axis.ts'
import { type JointKind, joinLines } from '#plugins/shared/joints/joinLines.ts'
import { nextField, previousField } from '#plugins/shared/joints/links.ts'
import type { Spoke } from '#plugins/shared/joints/nearby.ts'
import { Arch_UDO_TYPE, ArchObjectNameEnum } from '../../shared/names.ts'
import { settledEnd } from './geoWall.ts'
import { redrawWall } from './links.ts'
import { pieceProps } from './edits.ts'
import { keepMeeting } from './meeting.ts'
import { pillarDividers } from './pillars.ts'
import { axisOf, swappedSides, writeAxis } from './wallAxis.ts'
import { formattedKeys, isWall, type Wall, type WallParams } from './wallProps.ts'

/** Dimensions go on with what a wall was divided into. */
function noteHeirs({ heirs }: PendingChanges, wall: DbEntity, others: readonly DbEntity[]): void {
  heirs.set(wall, new Set([...(heirs.get(wall) ?? []), ...others]))
}

/** What a wall's neighbours see of it. */
const shapeKeys = [
  'type',
  'start',
  'end',
  'radius',
  'largeArc',
  'sweep',
  'leftWidth',
  'rightWidth',
  'material',
  'leftInsulation',
  'rightInsulation',
  'leftInsulationWidth',
  'rightInsulationWidth',
] as const satisfies readonly (keyof WallParams)[]

const formerProps = (wall: Wall): WallParams | undefined => wall.originAttrs?.customedProps

const isReshaped = (wall: Wall): boolean => {
  const former = formerProps(wall)
  return !former || shapeKeys.some((key) => former[key] !== wall.customedProps[key])
}

/** Whether the second one could be a stretch of the first: its other end meets this one's, or it runs the same way. */
function isAlike(kept: Spoke<Wall>, gone: Spoke<Wall>): boolean {
  const own = kept.line.customedProps
  // The other one may run the opposite way.
  const its = kept.end === gone.end ? swappedSides(gone.line.customedProps) : gone.line.customedProps
  const isSameLayer = kept.line.layer === gone.line.layer
  return isSameLayer && formattedKeys.every((key) => (own[key] ?? false) === (its[key] ?? false))
}

const wallJoints = (changes: PendingChanges, added: Wall[]): JointKind<Wall> => ({
  matches: isWall,
  formerAxis(wall) {
    const props = formerProps(wall)
    return props && axisOf(props)
  },
  isReshaped,
  reach: ({ leftWidth, rightWidth }) => leftWidth + rightWidth,
  settledEnd: (wall, end, other) => settledEnd(other.axis, other.customedProps, wall.axis, endPoint(wall.axis, end)),
  setAxis: (wall, axis) => wall.write(writeAxis(axis)),

  isAlike,

  merge(kept, gone) {
    const { unitDoorWindowIds: own = [] } = kept.customedProps
    const others = (gone.customedProps.unitDoorWindowIds ?? []).filter((id) => !own.includes(id))
    if (others.length) kept.write({ unitDoorWindowIds: [...own, ...others] })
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
    return pieces
  },

  dividers: pillarDividers(changes, isReshaped),

  link(wall, end, next, previous) {
    const [ahead, behind] = [next?.selId ?? null, previous?.selId ?? null]
    const { [nextField(end)]: first, [previousField(end)]: second } = wall.customedProps
    if ((first ?? null) !== ahead || (second ?? null) !== behind)
      wall.write({ [nextField(end)]: ahead, [previousField(end)]: behind })
  },
})

/** The drawing may have begun to fill its walls, or to show their axes. */
function shownAnew({ drawing, createItems, updateItems }: PendingChanges): Wall[] {
  const isSet = [createItems, updateItems].some((items) =>
    [...items.values()].some(({ typeName }) => typeName === Arch_UDO_TYPE.ARCH_AETTING),
  )
  return isSet ? drawing.getModelsByTypeName(ArchObjectNameEnum.Wall).filter(isWall) : []
}

/**
 * Runs before every commit in drawings with walls, which enter it in `drawing.followers` themselves. What stands in walls or
 * at their ends finds its place in them afterwards.
 */
export function followWalls(changes: PendingChanges): void {
  for (const wall of changes.createItems.values()) if (isWall(wall)) wall.takePlacement()
  const added: Wall[] = []
  const joints = wallJoints(changes, added)
  if (changes.isStep !== false) keepMeeting(changes)
  const { joined } = joinLines(changes, joints)
  for (const wall of added) changes.newEntityByDbModel(wall)
  for (const wall of new Set([...joined, ...shownAnew(changes)])) if (!wall.isDestroyed()) redrawWall(wall, changes)
}
