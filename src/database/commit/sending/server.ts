import type { BatchAnswer, BatchItem, DrawingBatch } from '#common/protocol/records.ts'

export interface BatchRequest {
  /** Names the batch for good: the server applies it once, however often it arrives. */
  batchId: string
  drawingId: string
  sourceDrawingId?: string
  sessionId: string
  commandName: string
  revision: number
  /** What the items say is how the drawing was at this revision. */
  captured?: number
  items: BatchItem[]
  /** The same as JSON, when somebody needed it already. */
  text?: string
  /** Nothing is stored when others have changed anything since, and not only what the batch changes. */
  isAlone?: boolean
}

/** What the commit queue asks of a drawing server. A refusal is an error with its `status`; silence has none. */
export interface CommitServer {
  commit(request: BatchRequest): Promise<BatchAnswer>
  nextIds(drawingId: string, num: number): Promise<number[]>
  projectNextIds(projectId: string, num: number): Promise<number[]>
  /** With the time of the revision a server whose data were put back notices that it no longer has it. */
  batchesAfter(drawingId: string, revision: number, lastUpdate?: string): Promise<DrawingBatch[]>
}

export const statusOf = (error: unknown): number | undefined => {
  const { status } = (error ?? {}) as { status?: unknown }
  return typeof status === 'number' ? status : undefined
}

/** A request that was never made: as if the server had refused it. */
export class Unsendable extends Error {
  readonly status = 422
}
