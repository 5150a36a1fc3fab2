/*
 * Serves drawings with their layers, status and access rights. Changes to layers and status go
 * through `commit`, which stores them as a batch and hands it to the pages that have the drawing
 * open; access is stored by `share` and followed by `rightsChanged`. Larger answers are not built
 * as one object: generators yield pieces of JSON that `Written` or `sendLines` takes over.
 */
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { type Holder, newLayer } from '../drawings.ts'
import { sendLines } from '../lines.ts'
import { mend } from '../mending.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { listOf, Written } from '../written.ts'

const MOST_MEMBERS = 2000

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export default routes({
  endpoints: drawingEndpoints,
  handlers: ({ db, accounts, drawings, batches, coedit }) => {
    // Looks the drawing up again by its id, so that an answer given after a change is not built
    // from the holder fetched before it.
    const present = ({ id }: Holder) => drawings.find(id) as Holder

    /** A change that the server makes reaches the pages that have the drawing open like any other. */
    const commit = (
      user: User,
      drawing: Holder,
      commandName: string,
      action: 'create' | 'update',
      record: StoredRecord,
    ) => {
      // The type is the number ahead of the first colon of the record's id: an id beginning "7:"
      // gives 7. Records passed here must have such an id.
      const items = [{ action, type: Number(record.id.split(':', 1)[0]), payload: record }]
      const { batch } = batches.commit(user, drawing.id, { sessionId: '', commandName, items })
      if (batch) coedit.handOn(batch, user)
    }

    /** The record of a project with its layers, as JSON. */
    function* projectText(holder: Holder) {
      // Cuts the closing brace off the record's JSON so that more fields can follow: {"id":"a"}
      // goes out as {"id":"a" and then ,"layers": with its list. The last yield puts the brace
      // back.
      yield JSON.stringify(drawings.recordOf(holder)).slice(0, -1)
      yield ',"layers":'
      yield* listOf(drawings.textsOfType(holder, TypeEnum.layer))
      yield ',"layerGroups":'
      yield* listOf(drawings.textsOfType(holder, TypeEnum.layerGroup))
      yield '}'
    }
    function* projectTexts(holders: Holder[]) {
      for (let i = 0; i < holders.length; i++) {
        yield i ? ',' : '['
        yield* projectText(holders[i])
      }
      yield holders.length ? ']' : '[]'
    }

    return {
      drawings: ({ user }) => drawings.list(user),

      createDrawing: ({ user, body }) => {
        mustBe(isRecord(body), 'body')
        return drawings.recordOf(drawings.create(user, body))
      },

      /** Every drawing has its layer "0" from the start, so a layer of a known name is changed and not doubled. */
      createLayer: ({ user, drawing, body }) => {
        mustBe(isRecord(body) && typeof body.name === 'string' && body.name, 'name')
        const known = drawings.layerNamed(drawing, body.name)
        const id = known?.id ?? buildId(TypeEnum.layer, drawing.id, drawings.nextIndex(drawing))
        // Later parts win: the body overrides the stored layer or the defaults, and `id` comes
        // last so that a body cannot give the layer another one.
        const layer = { ...(known ?? newLayer(drawing.id, {})), ...body, id }
        commit(user, drawing, 'createLayer', known ? 'update' : 'create', layer)
        return layer
      },

      setDrawingStatus: ({ user, drawing, body }) => {
        mustBe(body === 'loaded', 'body')
        const record = drawings.recordOf(drawing)
        // Asking twice is harmless: the second time nothing is committed and no page is told.
        if (record.status === 'loaded') return record
        commit(user, drawing, 'setDrawingStatus', 'update', { ...record, status: 'loaded' })
        return drawings.recordOf(present(drawing))
      },

      access: ({ drawing }) => drawings.sharing(drawing),

      setAccess: ({ drawing, body }) => {
        mustBe(isRecord(body) && Array.isArray(body.members) && body.members.length <= MOST_MEMBERS, 'members')
        // Keyed by account, so one named twice has a single entry. All accounts are resolved
        // before `share` runs, and one unknown name leaves the access as it was.
        const members = new Map<string, number>()
        for (const given of body.members) {
          const { account, right } = given ?? {}
          mustBe(typeof account === 'string' && (right === 'read' || right === 'edit'), 'right')
          const member = accounts.find(account)
          if (!member) throw new Refusal('ACCOUNT_NOT_FOUND', { account })
          members.set(account, member.key)
        }
        drawings.share(drawing, body, members)
        coedit.rightsChanged(drawing)
        return drawings.sharing(present(drawing))
      },

      loadDrawing: ({ drawing, request, reply }) =>
        sendLines(
          drawings.lines(drawing, () => mend(db)),
          request,
          reply,
        ),

      // Changes reach the stored records at once, so there is never a file that lags behind them.
      partialEntities: () => ({}),

      matrices: ({ drawing }) => new Written(drawings.moves.matrices(drawing)),

      project: ({ drawing }) => new Written(projectText(drawing)),
      // Every id is opened before the first piece is written, so a drawing the user may not read
      // refuses the whole request instead of breaking off a half-sent list.
      projects: ({ user, queryList }) =>
        new Written(projectTexts(queryList('ids[]').map((id) => drawings.open(user, id, 'read', 'project')))),

      importStatus: ({ drawing }) => ({ status: asText(drawings.recordOf(drawing).status), target: drawing.id }),
    }
  },
})
