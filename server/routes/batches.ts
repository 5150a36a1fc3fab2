import { TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import type { BatchItem, ChangeItem, DrawingNotice, StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import type { Commit } from '../batches.ts'
import { bodyText } from '../bodies.ts'
import type { Holder } from '../drawings.ts'
import { References } from '../references.ts'
import { mustBe } from '../refusal.ts'
import { routes } from '../route.ts'

const actions = ['create', 'update', 'destroy']

function checkItems(items: unknown): asserts items is BatchItem[] {
  mustBe(Array.isArray(items), 'data')
  for (const item of items as BatchItem[]) {
    mustBe(actions.includes(item?.action) && Number.isInteger(item.type), 'action')
    const { id, parent_id }: { id?: unknown; parent_id?: unknown } =
      item.action === 'destroy' ? { id: item.payload } : ((item.payload ?? {}) as StoredRecord)
    mustBe(typeof id === 'string', 'id')
    // Pages look an owner up by its type code.
    mustBe(typeof (parent_id ?? '') === 'string', 'parent_id')
  }
}

/** The older form carries records as JSON text; identifiers come with quotes or without. */
function readItem({ action, type, payload }: ChangeItem): BatchItem {
  try {
    return { action, type, payload: JSON.parse(payload) }
  } catch {
    mustBe(action === 'destroy', 'payload')
    return { action, type, payload }
  }
}

/** The records of drawings and projects have fields for which the server answers. */
const isOfHolder = ({ type }: ChangeItem) => type === TypeEnum.drawing || type === TypeEnum.project

const revisionOf = (value: unknown): number | undefined =>
  value !== '' && value !== undefined && Number.isSafeInteger(Number(value)) ? Number(value) : undefined

export default routes({
  endpoints: batchEndpoints,
  handlers: ({ db, drawings, batches, coedit }) => {
    const references = new References(db, drawings)
    const commit = (user: User, drawing: Holder, value: Commit, onlyChanged = false) => {
      checkItems(value.items)
      const { answer, batch, settled } = batches.commit(user, drawing.id, value)
      if (batch) coedit.handOn(batch, user)
      // What a repeated batch did may be long ago, and its sender needs all of it.
      return batch && onlyChanged
        ? { ...answer, content: answer.content.filter((item) => isOfHolder(item) || settled?.has(item)) }
        : answer
    }

    const notify = (
      user: User,
      drawing: Holder,
      notice: Pick<DrawingNotice, 'sessionId' | 'commandName' | 'content'>,
    ) => {
      const { displayName: operator, account: username } = user
      coedit.handOn(
        { notice: true, drawingId: drawing.id, revision: drawing.revision, operator, username, ...notice },
        user,
      )
    }

    return {
      nextIds: ({ drawing, body }) => ({ result: drawings.nextIndexes(drawing, body.num) }),
      projectNextIds: ({ drawing, body }) => ({ result: drawings.nextIndexes(drawing, body.num) }),

      commitBatch: ({ user, drawing, body, header, request }) => {
        const value = {
          batchId: header('batch-id') || undefined,
          revision: revisionOf(header('revision')),
          captured: revisionOf(header('captured')),
          sessionId: header('session-id'),
          commandName: header('command-name'),
          items: body,
          text: bodyText(request),
          tellsOvertaken: header('overtaken') === 'tell',
        }
        return commit(user, drawing, value, header('answer') === 'changed')
      },

      commitBatch3: ({ user, drawing, body, header }) => {
        mustBe(Array.isArray(body?.data), 'data')
        return commit(user, drawing, {
          batchId: header('batch-id') || undefined,
          revision: revisionOf(body.drawingRevision),
          sessionId: String(body.sessionId ?? ''),
          commandName: String(body.commandName ?? ''),
          items: body.data.map(readItem),
        })
      },

      batchesAfter: ({ drawing, query }) => batches.after(drawing, revisionOf(query.after) ?? -1, query.lastUpdate),

      lockNotice: ({ user, drawing, body, header }) => {
        const sessionId = header('session-id')
        mustBe(Array.isArray(body) && body.length === 1, 'body')
        const [{ action, payload }] = body
        mustBe(typeof payload === 'string' && (action === 'lock' || action === 'unlock'), 'action')
        if (action === 'unlock') coedit.unlock(drawing.id, payload, sessionId, user)
        else if (!coedit.lock(drawing.id, payload, sessionId, user)) return { result: { status: 'locked' } }
        notify(user, drawing, {
          sessionId,
          commandName: header('command-name'),
          content: [{ action, type: TypeEnum.blockReference, payload: JSON.stringify(payload) }],
        })
        return { result: { status: 'success' } }
      },

      referenceNotice: ({ user, drawing, body, header }) => {
        mustBe(Array.isArray(body), 'body')
        for (const item of body as { payload?: { sourceDrawingId?: unknown } }[]) {
          const id = item?.payload?.sourceDrawingId
          const source = drawings.open(user, id ? String(id) : drawing.id, 'edit', 'drawing')
          references.announce(coedit, user, source, header('session-id'))
        }
        return { result: true }
      },
    }
  },
})
