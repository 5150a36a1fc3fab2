import { TypeEnum } from '#common/objectTypes.ts'
import type { BatchItem, ChangeItem, DrawingNotice, StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import type { Commit } from '../batches.ts'
import type { Services } from '../services.ts'
import { bodyText } from './bodyText.ts'
import { type Handlers, mustBe } from './route.ts'

const actions = ['create', 'update', 'destroy']

function checkItems(items: unknown): asserts items is BatchItem[] {
  mustBe(Array.isArray(items), 'A batch is a list of changes')
  for (const item of items as BatchItem[]) {
    mustBe(actions.includes(item?.action) && Number.isInteger(item.type), 'This is no change of a batch')
    const named = item.action === 'destroy' ? item.payload : (item.payload as StoredRecord | undefined)?.id
    mustBe(typeof named === 'string', 'Every change names its object')
  }
}

/** The older form carries records as JSON text; identifiers come with quotes or without. */
function readItem({ action, type, payload }: ChangeItem): BatchItem {
  try {
    return { action, type, payload: JSON.parse(payload) }
  } catch {
    mustBe(action === 'destroy', 'A record is JSON text')
    return { action, type, payload }
  }
}

/** The records of drawings and projects have fields for which the server answers. */
const isOfHolder = ({ type }: ChangeItem) => type === TypeEnum.drawing || type === TypeEnum.project

const revisionOf = (value: unknown): number | undefined =>
  value !== '' && value !== undefined && Number.isSafeInteger(Number(value)) ? Number(value) : undefined

type Names =
  'nextIds' | 'projectNextIds' | 'commitBatch' | 'commitBatch3' | 'batchesAfter' | 'lockNotice' | 'referenceNotice'

export const batchRoutes = ({ drawings, batches, coedit }: Services): Handlers<Names> => {
  const commit = (user: User, drawingId: string, value: Commit, onlyChanged = false) => {
    checkItems(value.items)
    const { answer, batch } = batches.commit(user, drawingId, value)
    if (batch) coedit.handOn(batch, user)
    // What a repeated batch did may be long ago, and its sender needs all of it.
    return batch && onlyChanged ? { ...answer, content: answer.content.filter(isOfHolder) } : answer
  }

  const notify = (
    user: User,
    drawingId: string,
    notice: Pick<DrawingNotice, 'sessionId' | 'commandName' | 'content'>,
  ) => {
    const drawing = drawings.open(user, drawingId, 'edit')
    const { displayName: operator, account: username } = user
    coedit.handOn(
      { notice: true, drawingId: drawing.id, revision: drawing.revision, operator, username, ...notice },
      user,
    )
  }

  return {
    nextIds: ({ user, body }) => ({
      result: drawings.nextIndexes(drawings.open(user, String(body?.drawingId), 'edit'), body.num),
    }),
    projectNextIds: ({ user, body }) => ({
      result: drawings.nextIndexes(drawings.open(user, String(body?.projectId), 'own'), body.num),
    }),

    commitBatch: ({ user, query, body, header, request }) => {
      const value = {
        batchId: header('batch-id') || undefined,
        revision: revisionOf(header('revision')),
        captured: revisionOf(header('captured')),
        sessionId: header('session-id'),
        commandName: header('command-name'),
        items: body,
        text: bodyText(request),
      }
      return commit(user, query.drawingId ?? '', value, header('answer') === 'changed')
    },

    commitBatch3: ({ user, body, header }) => {
      mustBe(Array.isArray(body?.data), 'A batch is a list of changes')
      return commit(user, String(body.drawingId), {
        batchId: header('batch-id') || undefined,
        revision: revisionOf(body.drawingRevision),
        sessionId: String(body.sessionId ?? ''),
        commandName: String(body.commandName ?? ''),
        items: body.data.map(readItem),
      })
    },

    batchesAfter: ({ user, path, query }) =>
      batches.after(drawings.open(user, path.id, 'read'), revisionOf(query.after) ?? -1),

    lockNotice: ({ user, query, body, header }) => {
      const drawing = drawings.open(user, query.drawingId ?? '', 'edit')
      const sessionId = header('session-id')
      mustBe(Array.isArray(body) && body.length === 1, 'One block is locked at a time')
      const [{ action, payload }] = body
      mustBe(typeof payload === 'string' && (action === 'lock' || action === 'unlock'), 'A block is locked or unlocked')
      if (action === 'unlock') coedit.unlock(drawing.id, payload, sessionId, user)
      else if (!coedit.lock(drawing.id, payload, sessionId, user)) return { result: { status: 'locked' } }
      notify(user, drawing.id, {
        sessionId,
        commandName: header('command-name'),
        content: [{ action, type: TypeEnum.blockReference, payload: JSON.stringify(payload) }],
      })
      return { result: { status: 'success' } }
    },

    referenceNotice: ({ user, body, header }) => {
      mustBe(Array.isArray(body), 'A notice is a list')
      const content = (body as { action?: unknown; type?: unknown; payload?: unknown }[]).map((item) => ({
        action: String(item?.action),
        type: Number(item?.type),
        payload: JSON.stringify(item?.payload ?? null),
      }))
      notify(user, header('document-id'), {
        sessionId: header('session-id'),
        commandName: header('command-name'),
        content,
      })
      return { result: true }
    },
  }
}
