import { MAX_BATCH_BYTES } from '../limits.ts'
import { type ById, forEditors, forOwners, forReaders } from './endpoints.ts'
import type { BatchAnswer, BatchItem, ChangeItem, DrawingBatch, LockItem } from './records.ts'

/** How drawings are changed, and how the others in them hear of it. */
export const batchEndpoints = {
  nextIds: forEditors<{
    body: { drawingId: string; num: number; writeToRedis?: boolean }
    answer: { result: number[] }
  }>('POST', 'api/drawingHub/v1.0/batch/next-ids', 'body.drawingId'),
  projectNextIds: forOwners<{
    body: { projectId: string; num: number; writeToRedis?: boolean }
    answer: { result: number[] }
  }>('POST', 'api/drawingHub/v1.0/project/next-ids', 'body.projectId', { kind: 'project' }),
  /**
   * Headers: `session-id`, `command-name`, `revision`, `captured` (the revision from which the items were made, when it
   * was an earlier one), `source-drawing-id` and `batch-id`, which names the batch for good. With `answer` "changed" the answer leaves out what was stored as it came.
   * With `overtaken` "tell" a batch that meets changes of others is not stored, and its sender is told so. With "any"
   * whatever they have changed since is a meeting.
   */
  commitBatch: forEditors<{ query: { drawingId: string }; body: BatchItem[]; answer: BatchAnswer }>(
    'POST',
    'api/v1.0/sync/batch',
    'query.drawingId',
    { maxBody: MAX_BATCH_BYTES },
  ),
  /**
   * The beginning of a step that is too large for one request. Headers: `batch-id` and `part`, which counts from 0. It is
   * stored with the batch of that name, whose header `parts` says how many came before it. Answers the present revision.
   */
  commitPart: forEditors<{ query: { drawingId: string }; body: BatchItem[]; answer: { revision: number } }>(
    'POST',
    'api/v1.0/sync/batch/part',
    'query.drawingId',
    { maxBody: MAX_BATCH_BYTES },
  ),
  /** Header: `drawing_id`. */
  commitBatch3: forEditors<{
    body: {
      sessionId: string
      commandName: string
      drawingRevision: number | string
      data: ChangeItem[]
    }
    answer: BatchAnswer
  }>('POST', 'api/drawingHub/v1.0/batch/batch3', 'header.drawing_id', { maxBody: MAX_BATCH_BYTES }),
  /**
   * 410 when the revision is too old, or isn't the one of this time that the server knows: the drawing has to be loaded
   * anew.
   */
  batchesAfter: forReaders<ById & { query: { after: number; lastUpdate?: string }; answer: DrawingBatch[] }>(
    'GET',
    'api/drawingHub/v1.0/drawing/:id/batches',
    'path.id',
  ),
  /** Headers: `session-id`, `command-name`. A status other than "success" means that somebody else holds the lock. */
  lockNotice: forEditors<{ query: { drawingId: string }; body: LockItem[]; answer: { result: { status: string } } }>(
    'POST',
    'api/drawingHub/v1.0/hash/drawing/notify',
    'query.drawingId',
  ),
  /**
   * Tells the pages whose drawings refer to `payload.sourceDrawingId` of its latest version. Headers: `document-id` (the
   * drawing from which it is sent), `session-id`, `command-name`.
   */
  referenceNotice: forEditors<{ body: unknown[]; answer: { result: true } }>(
    'POST',
    'api/drawingHub/v1.0/external-references/notify',
    'header.document-id',
  ),
}
