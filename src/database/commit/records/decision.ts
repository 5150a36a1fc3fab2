import type { Patch } from '#database/core/drawing/history.ts'
import type { Reads } from '#database/core/drawing/reads.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from './changes.ts'

/** A patch of a step that is done anew. Objects that are made again may be those that were there before. */
export interface Decision extends Patch {
  object?: DbObject
  /** Something new that has gone along already with what others have moved. */
  isThere?: boolean
}

/** What others have done since a person has made a step. */
export interface Since {
  theirs?: readonly Change[]
  /** What they have changed, as he had it before him. */
  shapes?: ReadonlyMap<DbObject, ObjectAttrs>
  /** Of the step. */
  commandName?: string
  /** It isn't there any more, or is there again, though he had made the step in view of it. */
  isTurned?: boolean
}

/** What becomes of a step that is done again, and what it has read. */
export interface Done {
  changes: Change[]
  reads: Reads
}

/** Does what was decided in a step on the drawing as it is now. */
export type DoAgain = (commandName: string, decisions: readonly Decision[], since?: Since) => Done
