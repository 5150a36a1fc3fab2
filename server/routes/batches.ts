/*
 * Takes in the changes that pages make to drawings, and passes them and short notices on to others
 * through `coedit`. Three ways of sending changes, as one body, in numbered parts or in an older
 * form with JSON texts, all end in the inner `commit`, which checks, stores, hands on and answers.
 * Parts are stored first and joined by the final request that names their batch and count. Locks
 * and news about references store no changes here: they only produce notices. The remaining
 * requests reserve indexes and read batches after a revision.
 */
import { MAX_STEP_CHANGES } from '#common/limits.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import type { BatchItem, ChangeItem, DrawingNotice, StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { batchPartSteps, BatchParts } from '../batchParts.ts'
import type { Commit } from '../batches.ts'
import { writtenAnswer } from '../batchTexts.ts'
import { bodyText } from '../bodies.ts'
import type { Holder } from '../drawings.ts'
import { References } from '../references.ts'
import { mustBe, Refusal, asText } from '../refusal.ts'
import { routes } from '../route.ts'
import { inSlices } from '../slices.ts'
import { Turns } from '../turns.ts'
import { inResult, listOf, Written } from '../written.ts'

const actions = ['create', 'update', 'destroy']

/** Identifiers of drawings and sessions, and names of commands. */
const MAX_NAME = 500
/** Drawings of which one notice tells. */
const MAX_SOURCES = 100

/**
 * The array check has to come first, because `length` of anything else would say nothing about the
 * number of changes.
 */
function checkCount(items: unknown): void {
  mustBe(Array.isArray(items), 'data')
  if (items.length > MAX_STEP_CHANGES) throw new Refusal('TOO_LARGE')
}

function checkItem(item: BatchItem): void {
  // The optional access lets a null item fail as a refusal rather than as a TypeError.
  mustBe(actions.includes(item?.action) && Number.isInteger(item.type), 'action')
  // When something is destroyed, the payload is the identifier itself; otherwise it is a record
  // with an `id`. A missing payload becomes an empty record and fails at the `id` check.
  const { id, parent_id }: { id?: unknown; parent_id?: unknown } =
    item.action === 'destroy' ? { id: item.payload } : ((item.payload ?? {}) as StoredRecord)
  mustBe(typeof id === 'string', 'id')
  // Pages look an owner up by its type code.
  mustBe(typeof (parent_id ?? '') === 'string', 'parent_id')
}

/** The older form carries records as JSON text; identifiers come with quotes or without. */
function readItem(item: ChangeItem): BatchItem {
  const { action, type, payload } = item ?? {}
  try {
    return { action, type, payload: JSON.parse(payload) }
  } catch {
    // A bare identifier such as `4:ab:7` is no JSON and ends up here, where it is kept as it
    // stands. Broken JSON in a `create` or `update` is refused, as is a null item, whose action is
    // undefined.
    mustBe(action === 'destroy', 'payload')
    return { action, type, payload }
  }
}

/** The records of drawings and projects have fields for which the server answers. */
const isOfHolder = ({ type }: ChangeItem) => type === TypeEnum.drawing || type === TypeEnum.project

/**
 * Empty text is sorted out first, since `Number('')` is 0 and a missing header would pass for
 * revision 0. So `12` gives 12, while an empty text, `x` and `1.5` give undefined.
 */
const revisionOf = (value: unknown): number | undefined => {
  const text = asText(value)
  return text !== '' && Number.isSafeInteger(Number(text)) ? Number(text) : undefined
}

export default routes({
  endpoints: batchEndpoints,
  steps: batchPartSteps,
  handlers: ({ db, drawings, batches, coedit }) => {
    const references = new References(db, drawings)
    const parts = new BatchParts(db)
    /** Steps of several parts fill the memory. */
    const turns = new Turns(1)
    // The common end of all commits. Everything is checked before `store`, so a bad item anywhere
    // refuses the whole batch. A repeated batch brings no `batch` back from the store and is
    // therefore not handed on a second time, but its sender still gets an answer.
    const commit = async (user: User, drawing: Holder, value: Commit, onlyChanged = false) => {
      checkCount(value.items)
      await inSlices(value.items, checkItem)
      mustBe(value.commandName.length <= MAX_NAME && value.sessionId.length <= MAX_NAME, 'commandName')
      const { answer, batch, settled } = await batches.store(user, drawing, value)
      if (batch) coedit.handOn(batch, user)
      // What a repeated batch did may be long ago, and its sender needs all of it.
      const isTold = (item: ChangeItem) => !batch || !onlyChanged || isOfHolder(item) || settled?.has(item)
      return writtenAnswer({ ...answer, content: answer.content.filter(isTold) })
    }

    const nextIds = (holder: Holder, count: number) => {
      // The whole range is reserved in one call before any number is written. With a first index
      // of 40 and a count of 3, the answer lists 40, 41 and 42.
      const first = drawings.nextIndex(holder, count)
      function* numbers() {
        for (let i = 0; i < count; i++) yield String(first + i)
      }
      return new Written<{ result: number[] }>(inResult(listOf(numbers())))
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
      nextIds: ({ drawing, body }) => nextIds(drawing, body.num),
      projectNextIds: ({ drawing, body }) => nextIds(drawing, body.num),

      commitPart: async ({ user, drawing, body, header, request }) => {
        checkCount(body)
        const batchId = header('batch-id')
        mustBe(batchId.length <= MAX_NAME, 'batch-id')
        // Uses the text as it arrived if that is at hand, and otherwise writes the parsed body out
        // again.
        const text = bodyText(request) ?? JSON.stringify(body)
        await parts.put(user, drawing, batchId, revisionOf(header('part')) ?? -1, text)
        return { revision: drawing.revision }
      },

      commitBatch: ({ user, drawing, body, header, request }) => {
        // The `overtaken` header sets two flags: `tell` sets only `tellsOvertaken`, `any` sets
        // both, and anything else leaves both false.
        const value = {
          batchId: header('batch-id') || undefined,
          revision: revisionOf(header('revision')),
          captured: revisionOf(header('captured')),
          sessionId: header('session-id'),
          commandName: header('command-name'),
          items: body,
          text: bodyText(request),
          tellsOvertaken: ['tell', 'any'].includes(header('overtaken')),
          isAlone: header('overtaken') === 'any',
        }
        const onlyChanged = header('answer') === 'changed'
        const count = revisionOf(header('parts')) ?? 0
        const { batchId } = value
        // Without a count of parts, or without a batch identifier to find them by, the body is the
        // whole batch.
        if (!count || !batchId) return commit(user, drawing, value, onlyChanged)
        checkCount(body)
        // The turn lasts until the commit is done, so the joined items of only one such batch are
        // in memory at a time.
        return turns.take(async () => {
          // The stored parts come first and the body of this request last. `commit` then checks
          // the count again, now for the sum.
          const items = await parts.read(user, drawing, batchId, count)
          for (const item of body) items.push(item)
          // The text of this body covers only the last part, so it must not go along with the
          // joined items. The parts are dropped only after the commit: if that fails, they are
          // still there for another try.
          const answer = await commit(user, drawing, { ...value, items, text: undefined }, onlyChanged)
          // What fails to go is removed when it is old.
          parts.drop(user, drawing, batchId).catch((error) => console.warn(error))
          return answer
        })
      },

      commitBatch3: async ({ user, drawing, body, header }) => {
        checkCount(body?.data)
        const items: BatchItem[] = []
        await inSlices(body.data, (item) => items.push(readItem(item)))
        // This form has no way to send `captured` or the `overtaken` flags, and its answer always
        // has the full content.
        return commit(user, drawing, {
          batchId: header('batch-id') || undefined,
          revision: revisionOf(body.drawingRevision),
          sessionId: asText(body.sessionId),
          commandName: asText(body.commandName),
          items,
        })
      },

      // Without a usable `after` the search starts from -1, which is below revision 0.
      batchesAfter: ({ drawing, query }) => batches.after(drawing, revisionOf(query.after) ?? -1, query.lastUpdate),

      lockNotice: ({ user, drawing, body, header }) => {
        const sessionId = header('session-id')
        mustBe(Array.isArray(body) && body.length === 1, 'body')
        const [{ action, payload }] = body
        mustBe(typeof payload === 'string' && (action === 'lock' || action === 'unlock'), 'action')
        mustBe(payload.length <= MAX_NAME, 'payload')
        // Unlocking always goes on to the notice. A lock that can't be had returns `locked` at
        // once, and nobody is notified.
        if (action === 'unlock') coedit.unlock(drawing.id, payload, sessionId, user)
        else if (!coedit.lock(drawing.id, payload, sessionId, user)) return { result: { status: 'locked' } }
        notify(user, drawing, {
          sessionId,
          commandName: header('command-name'),
          content: [{ action, type: TypeEnum.blockReference, payload: JSON.stringify(payload) }],
        })
        return { result: { status: 'success' } }
      },

      referenceNotice: async ({ user, drawing, body, header }) => {
        mustBe(Array.isArray(body) && body.length <= MAX_SOURCES, 'body')
        // An item that names no source stands for the drawing of the request itself.
        const ids = (body as { payload?: { sourceDrawingId?: unknown } }[]).map(
          (item) => asText(item?.payload?.sourceDrawingId) || drawing.id,
        )
        // The set makes sure that a source named several times is announced once. Each source is
        // opened with the `edit` right, because the route has checked only the drawing that the
        // request names.
        for (const id of new Set(ids))
          await references.announce(coedit, user, drawings.open(user, id, 'edit', 'drawing'), header('session-id'))
        return { result: true }
      },
    }
  },
})
