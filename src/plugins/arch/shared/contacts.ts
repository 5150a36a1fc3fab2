import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchObjectNameEnum, ArchType } from './names.ts'

/**
 * Walls, openings and pillars hold links to one another and never import each other's classes: they meet through these
 * interfaces. Links are identifiers (`selId`); a link to what is gone counts as none.
 */

export interface WallProps {
  /** An arc runs from `start` to `end`, with `sweep` in the direction of falling angles. */
  type: 'line' | 'arc'
  start: Point
  end: Point
  radius?: number
  largeArc?: boolean
  sweep?: boolean
  leftWidth: number
  rightWidth: number
  material: string
  drawingRatio: number
  /** Absent and null mean the same: nothing meets the wall there. */
  startLeftId?: string | null
  startRightId?: string | null
  endLeftId?: string | null
  endRightId?: string | null
  startPillarId?: string | null
  endPillarId?: string | null
  /** Openings. */
  partnerIds: string[]
  unitDoorWindowIds?: string[]
}

/** The corners of a wall as it is joined to its neighbours, and the radii of its borders when it is an arc. */
export interface WallWidthData {
  startLeft: Point
  startRight: Point
  endLeft: Point
  endRight: Point
  leftRadius?: number
  rightRadius?: number
}

/** What the others see of a wall. Lines and arcs that it answers are temporary entities, which nobody draws. */
export interface HostWall extends DbEntity {
  readonly customedProps: WallProps
  readonly wallType: 'line' | 'arc'
  readonly leftWidth: number
  readonly rightWidth: number
  readonly widthData: WallWidthData
  start(): Point
  end(): Point
  /** The axis. */
  getMidLine(): DbEntity
  /** Half way between both borders: openings stand on it. */
  getRealMidLine(): DbEntity
  /** Joined to its neighbours, but without pillars, openings, insulation and hatch: outlines of rooms come from it. */
  originEntities(): DbEntity[]
  addRefDoorWindow(opening: DbEntity): void
  removeRefDoorWindow(opening: DbEntity): void
  addRefStartPillar(pillar: DbEntity): void
  addRefEndPillar(pillar: DbEntity): void
  removeRefPillar(pillar: DbEntity): void
}

/** What a wall sees of its doors, windows and holes, and of what else follows it. */
export interface HostedOpening extends DbEntity {
  readonly customedProps: { name: string; width: number; wallId?: string | null }
  /** The points at which it cuts its wall, in the drawing; null for a port that its symbol lacks. */
  portPos(options?: { relative?: boolean }): { leftPortPos: Point | null; rightPortPos: Point | null }
  /** The scale across the wall. */
  getSy(): number
  /** Empty when it stands in none. */
  setWall(wallId: string): void
  /** With its wall; the running number is for those that are numbered in order. */
  scaleInWall(basePoint: Point, factor: number, value?: number): void
}

export const pillarTypes: readonly string[] = [ArchObjectNameEnum.Pillar, ArchType.CORNER_PILLAR]
export const isPillar = (object: unknown): object is JointPillar =>
  pillarTypes.includes((object as DbEntity | undefined)?.typeName ?? '')

/** What a wall sees of a pillar at its end or in its corner. */
export interface JointPillar extends DbEntity {
  readonly wallIds: readonly string[]
  /** Closed, in the drawing: lines and arcs in order, or one circle. */
  outline(): DbEntity[]
  /** The second wall takes the place of the first; without a second the pillar forgets the first. */
  replaceWall(wallId: string, byId?: string): void
  addWall(wallId: string): void
}
