import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { type Holder, newLayer } from '../drawings.ts'
import { sendLines } from '../lines.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export default routes({
  endpoints: drawingEndpoints,
  handlers: ({ accounts, drawings, batches, coedit }) => {
    const present = ({ id }: Holder) => drawings.find(id) as Holder

    /** A change that the server makes reaches the pages that have the drawing open like any other. */
    const commit = (
      user: User,
      drawing: Holder,
      commandName: string,
      action: 'create' | 'update',
      record: StoredRecord,
    ) => {
      const items = [{ action, type: Number(record.id.split(':', 1)[0]), payload: record }]
      const { batch } = batches.commit(user, drawing.id, { sessionId: '', commandName, items })
      if (batch) coedit.handOn(batch, user)
    }

    const projectRecord = (holder: Holder): StoredRecord => ({
      ...drawings.recordOf(holder),
      layers: drawings.objectsOfType(holder, TypeEnum.layer),
      layerGroups: drawings.objectsOfType(holder, TypeEnum.layerGroup),
    })

    return {
      drawings: ({ user }) => drawings.list(user),

      createDrawing: ({ user, body }) => {
        mustBe(isRecord(body), 'body')
        return drawings.recordOf(drawings.create(user, body))
      },

      /** Every drawing has its layer "0" from the start, so a layer of a known name is changed and not doubled. */
      createLayer: ({ user, drawing, body }) => {
        mustBe(isRecord(body) && typeof body.name === 'string' && body.name, 'name')
        const known = drawings.objectsOfType(drawing, TypeEnum.layer).find((layer) => layer.name === body.name)
        const id = known?.id ?? buildId(TypeEnum.layer, drawing.id, drawings.nextIndexes(drawing, 1)[0])
        const layer = { ...(known ?? newLayer(drawing.id, {})), ...body, id }
        commit(user, drawing, 'createLayer', known ? 'update' : 'create', layer)
        return layer
      },

      setDrawingStatus: ({ user, drawing, body }) => {
        mustBe(body === 'loaded', 'body')
        const record = drawings.recordOf(drawing)
        if (record.status === 'loaded') return record
        commit(user, drawing, 'setDrawingStatus', 'update', { ...record, status: 'loaded' })
        return drawings.recordOf(present(drawing))
      },

      access: ({ drawing }) => drawings.sharing(drawing),

      setAccess: ({ drawing, body }) => {
        mustBe(isRecord(body) && Array.isArray(body.members), 'members')
        const members = new Map<string, number>()
        for (const { account, right } of body.members) {
          mustBe(right === 'read' || right === 'edit', 'right')
          const member = accounts.find(String(account))
          if (!member) throw new Refusal('ACCOUNT_NOT_FOUND', { account })
          members.set(account, member.key)
        }
        drawings.share(drawing, body, members)
        coedit.rightsChanged(drawing)
        return drawings.sharing(present(drawing))
      },

      loadDrawing: ({ drawing, request, reply }) => sendLines(drawings.lines(drawing), request, reply),

      // Changes reach the stored records at once, so there is never a file that lags behind them.
      partialEntities: () => ({}),

      matrices: ({ drawing }) => drawings.moves.matrices(drawing),

      project: ({ drawing }) => projectRecord(drawing),
      projects: ({ user, query }) =>
        [query['ids[]'] ?? []].flat().map((id) => projectRecord(drawings.open(user, id, 'read', 'project'))),

      importStatus: ({ drawing }) => ({ status: String(drawings.recordOf(drawing).status), target: drawing.id }),
    }
  },
})
