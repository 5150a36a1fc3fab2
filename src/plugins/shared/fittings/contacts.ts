import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { End } from '../joints/axis.ts'
import type { ConnectionLine } from '../lines/contacts.ts'

/** What runs straight from one fitting to the next and has a width: a duct, a tray. */
export interface Run extends ConnectionLine {
  readonly width: number
  /** The fittings at its ends, by name. */
  partnerId(end: End): string | undefined
  setPartner(end: End, id: string | undefined): void
  /**
   * Before its changes are carried on: lets go of fittings that it passes by now, and tells the others what they take over
   * besides its width. Answers whether its ends may belong to other mouths.
   */
  adaptFittings?(changes: PendingChanges): boolean
}

/** How a run leaves a fitting. */
export interface Arm {
  /** Out of the fitting, of length 1. */
  way: Point
  width: number
}

/** Where a run ends in a fitting, or another fitting begins. */
export interface Mouth extends Arm {
  point: Point
  /** The run that ends here, or another fitting. */
  partnerId?: string
}

/** Where a fitting stands. The order of its mouths is stored and never changes. */
export interface Joint {
  /** Where the axes of its runs meet. */
  center: Point
  mouths: readonly Mouth[]
}

/** What joins the ends of runs, or sits between them: an elbow, a tee, a reducer, a damper. */
export interface Fitting extends DbEntity {
  readonly joint: Joint
  /** As the drawing had it before this step. */
  readonly formerJoint: Joint | undefined
  setJoint(joint: Joint): void
  /** Its place for runs that leave it like this, one for each mouth; nothing when it can't be built so. */
  fit(center: Point, arms: readonly Arm[]): Joint | undefined
  accepts(run: Run): boolean
  /** Out of a block again: only its parameters say where it stands. */
  takePlacement?(): void
  /** First of all: sizes that were typed for its mouths are those of the runs there. */
  handOn?(changes: PendingChanges): void
  /** The user has moved it: turned round between its runs it may exchange them. */
  exchangeRuns?(): void
  /** When all has come to rest, for what belongs to its mouths. It may be erased. */
  settle?(changes: PendingChanges): void
}

export const isRun = (object: unknown): object is Run =>
  typeof object === 'object' && object !== null && 'setPartner' in object
export const isFitting = (object: unknown): object is Fitting =>
  typeof object === 'object' && object !== null && 'setJoint' in object
