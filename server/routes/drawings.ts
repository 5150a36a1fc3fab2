import { Readable } from 'node:stream'
import type { FastifyReply } from 'fastify'
import { TypeEnum } from '#common/objectTypes.ts'
import { buildId } from '#common/ids.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { type Drawings, type Holder, newLayer } from '../drawings.ts'
import type { Services } from '../services.ts'
import { type Handlers, mustBe } from './route.ts'

type Names =
  | 'drawings'
  | 'createDrawing'
  | 'createLayer'
  | 'setDrawingStatus'
  | 'access'
  | 'setAccess'
  | 'loadDrawing'
  | 'partialEntities'
  | 'matrices'
  | 'project'
  | 'projects'
  | 'importStatus'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A drawing as lines of text, one record each, no faster than they are taken. */
export function sendLines(drawings: Drawings, drawing: Holder, reply: FastifyReply): Readable {
  reply.type('application/x-ndjson; charset=utf-8')
  return Readable.from(drawings.lines(drawing), { objectMode: false })
}

export const drawingRoutes = ({ accounts, drawings, batches, coedit }: Services): Handlers<Names> => {
  /** A change that the server makes reaches the pages that have the drawing open like any other. */
  const commit = (
    user: User,
    drawingId: string,
    commandName: string,
    action: 'create' | 'update',
    record: StoredRecord,
  ) => {
    const items = [{ action, type: Number(record.id.split(':', 1)[0]), payload: record }]
    const { batch } = batches.commit(user, drawingId, { sessionId: '', commandName, items })
    if (batch) coedit.handOn(batch, user)
  }

  const project = (user: User, id: string): StoredRecord => {
    const holder = drawings.open(user, id, 'read')
    return {
      ...drawings.recordOf(holder),
      layers: drawings.objectsOfType(holder, TypeEnum.layer),
      layerGroups: drawings.objectsOfType(holder, TypeEnum.layerGroup),
    }
  }

  return {
    drawings: ({ user }) => drawings.list(user),

    createDrawing: ({ user, body }) => {
      mustBe(isRecord(body), 'A drawing is a record')
      return drawings.recordOf(drawings.create(user, body))
    },

    /** Every drawing has its layer "0" from the start, so a layer of a known name is changed and not doubled. */
    createLayer: ({ user, path, body }) => {
      mustBe(isRecord(body) && typeof body.name === 'string' && body.name, 'A layer needs a name')
      const drawing = drawings.open(user, path.id, 'edit')
      const known = drawings.objectsOfType(drawing, TypeEnum.layer).find((layer) => layer.name === body.name)
      const id = known?.id ?? buildId(TypeEnum.layer, drawing.id, drawings.nextIndexes(drawing, 1)[0])
      const layer = { ...(known ?? newLayer(drawing.id, {})), ...body, id }
      commit(user, drawing.id, 'createLayer', known ? 'update' : 'create', layer)
      return layer
    },

    setDrawingStatus: ({ user, path, body }) => {
      mustBe(body === 'loaded', 'A drawing can only be set to "loaded"')
      const drawing = drawings.open(user, path.id, 'edit')
      const record = drawings.recordOf(drawing)
      if (record.status === 'loaded') return record
      commit(user, drawing.id, 'setDrawingStatus', 'update', { ...record, status: 'loaded' })
      return drawings.recordOf(drawings.open(user, path.id, 'read'))
    },

    access: ({ user, path }) => drawings.sharing(drawings.open(user, path.id, 'read')),

    setAccess: ({ user, path, body }) => {
      const drawing = drawings.open(user, path.id, 'own')
      mustBe(isRecord(body) && Array.isArray(body.members), 'The members are a list')
      const members = new Map<string, number>()
      for (const { account, right } of body.members) {
        mustBe(right === 'read' || right === 'edit', 'A member may "read" or "edit"')
        const member = accounts.find(String(account))
        mustBe(member, `There is no account "${account}"`)
        members.set(account, member.key)
      }
      drawings.share(drawing, body, members)
      return drawings.sharing(drawings.open(user, path.id, 'read'))
    },

    loadDrawing: ({ user, path, reply }) => sendLines(drawings, drawings.open(user, path.id, 'read'), reply),

    // Changes reach the stored records at once, so there is never a file that lags behind them.
    partialEntities: ({ user, path }) => {
      drawings.open(user, path.id, 'read')
      return {}
    },

    matrices: ({ user, path }) => drawings.moves.matrices(drawings.open(user, path.id, 'read')),

    project: ({ user, path }) => project(user, path.id),
    projects: ({ user, query }) => [query['ids[]'] ?? []].flat().map((id) => project(user, id)),

    importStatus: ({ user, path }) => {
      const drawing = drawings.open(user, path.id, 'read')
      return { status: String(drawings.recordOf(drawing).status), target: drawing.id }
    },
  }
}
