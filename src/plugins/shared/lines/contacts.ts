import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Axis, End } from '../joints/axis.ts'
import type { JoinedLine } from '../joints/nearby.ts'

/** A line on which devices sit, as the pass before each commit sees it. */
export interface ConnectionLine extends JoinedLine {
  needUpdateAnonymous: boolean
  /** As the drawing had it before this step. */
  readonly formerAxis: Axis | undefined
  /** What its neighbours see of it, by keys of its parameters. */
  readonly jointKeys: readonly string[]
  /** How far beside its axis things still stand on it; 0 without it. */
  readonly halfWidth?: number
  /** Out of a block again: only its parameters say where it stands. */
  takePlacement(): void
  setByGeoLine(axis: Axis): void
  isMyDevice(entity: DbEntity): boolean
  /** Whether the two divide each other, or are one joint, where they meet. */
  canBreakWithOtherLineModel(other: ConnectionLine, point: Point): boolean
  /** Whether two that lie on each other are one there. */
  isOneWith(other: ConnectionLine): boolean
  /** Whether it could stand for both, which run on in each other at these ends. */
  isAlike(end: End, other: ConnectionLine, itsEnd: End): boolean
  /** Keeps to the part of it between two points; its axis is set by itself. */
  keepStretch(from: Point, to: Point): void
  /** Takes over what belonged to a line that it now stands for as well. */
  takeOver(other: ConnectionLine): void
  /** Ends there from now on; `along` is the one of the two in its line that ran through the place. */
  shiftEnd(end: End, point: Point, along: ConnectionLine): void
  /** Notes the next lines at an end, counter-clockwise and clockwise. */
  link?(end: End, next: ConnectionLine | undefined, previous: ConnectionLine | undefined): void
  /** Those that are there. */
  getDevices(): Device[]
  setDevices(devices: readonly Device[]): void
}

/** What sits on lines or at their ends. */
export interface Device extends DbEntity {
  readonly position: Point
  /** The lines that it names. */
  readonly lineIds: readonly string[]
  /** How far from its position its lines may run. */
  readonly reach: number
  /** Whether lines of some kind end at it. */
  readonly isParting: boolean
  /** Whether it tells something of its one line, to which it belongs wherever it was put. */
  readonly isLabel: boolean
  partsLine(line: ConnectionLine): boolean
  /** The length of the line that it hides. */
  gapOn(line: ConnectionLine): number
  /** Whether it outlives its lines. */
  isLikePillar(): boolean
  standsOn(line: ConnectionLine): boolean
  setLines(lines: readonly ConnectionLine[]): void
}

export const isConnectionLine = (object: unknown): object is ConnectionLine =>
  typeof object === 'object' && object !== null && 'canBreakWithOtherLineModel' in object
export const isDevice = (object: unknown): object is Device =>
  typeof object === 'object' && object !== null && 'partsLine' in object

/** What a link names, as long as it is there. */
export function linked({ drawing }: DbObject, id: string | null | undefined): DbEntity | undefined {
  const found = id ? (drawing.getObject(id) as DbEntity | undefined) : undefined
  return found?.isDestroyed() ? undefined : found
}

export const isNamed = (ids: readonly string[], { id, selId, hasCid, cid }: DbEntity): boolean =>
  ids.includes(id ?? selId) || (hasCid && ids.includes(cid))
