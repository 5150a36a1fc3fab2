import type { BatchItem } from '#common/protocol/records.ts'
import type { Reads } from '#database/core/drawing/reads.ts'
import type { Change } from '../records/changes.ts'
import type { Deferred } from '../records/deferred.ts'
import type { Retold } from '../records/retoldSteps.ts'
import type { CommitResult, Step } from '../records/historyStep.ts'
import type { LeftBatch } from './unsent.ts'

export interface CommitInput {
  changes: Change[]
  commandName: string
  /** The drawing that receives the batch, when it isn't the one that was changed. */
  drawingId?: string
  /** Whether the commit becomes a step of the history; replayed steps don't. */
  record?: boolean
  /** A step of the history is taken back or done again. */
  isReplay?: boolean
  /** Everybody has to know of it, though it changes nothing as long as others have taken away what the step did. */
  isToldEmpty?: boolean
  /** The changes are on the screen already. */
  isShown?: boolean
  /** An undo tells how the later steps read since. */
  steps?: readonly Retold[]
  /** Which step it takes back, or does again. */
  turns?: number
  /** What was read to find out what follows from the step. */
  reads?: Reads
  /** The caller tells the user of a refusal. */
  silent?: boolean
  /** The batch that an earlier page could not send. */
  left?: LeftBatch
}

/** One commit on its way to the server. */
export interface Batch {
  readonly id: string
  readonly commandName: string
  readonly drawingId: string
  readonly changes: Change[]
  readonly step: Step
  /** Whether the user may take the step back. */
  readonly isRecorded: boolean
  readonly silent: boolean
  readonly isReplay: boolean
  /** An earlier page may have sent it already. */
  readonly isLeft: boolean
  /** The server's revision when the batch was captured. */
  readonly revision: number
  readonly done: Deferred<CommitResult>
  /** Completes when the batch is in the browser's database. */
  kept(): Promise<unknown>
  /** False while new objects wait for their identifiers. */
  identified: boolean
  steps?: readonly Retold[]
  readonly turns?: number
  reads?: Reads
  /** How often it was sent. */
  tries: number
  /** It is stored only when nobody else was first, whatever he did. */
  isAlone: boolean
  /** The content of the request, once nothing in it can change any more. */
  items?: BatchItem[]
  text?: string
  /** The lines beside those that it has changed, as they were then. */
  beside?: Pick<Change, 'object' | 'own'>[]
}

export class CommitRefused extends Error {
  constructor(
    readonly status: number | undefined,
    readonly commandNames: string[],
    options?: ErrorOptions,
  ) {
    super(`The server refused ${commandNames.join(', ')}`, options)
    this.name = 'CommitRefused'
  }
}
