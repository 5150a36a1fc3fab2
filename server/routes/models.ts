/*
 * Keeps 3D models and the reference objects and coordinate systems that belong to them. A model is
 * either an uploaded file, checked by storeModel while it streams into storage, or a built-in
 * sample, which is generated on first request and then kept in memory. Each has a holder from
 * drawings and a row in the model table, and handlers go through rowOf to learn where the content
 * comes from. Records are stored as JSON text under one of two topics. Changes to them run through
 * telling, which wraps them in a transaction and then notifies the other pages.
 */
import { Readable } from 'node:stream'
import type { FastifyReply } from 'fastify'
import { guid } from '#common/ids.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import {
  type ModelInfo,
  type ModelKind,
  modelEndpoints,
  type ReferenceCSData,
  type ReferenceObjData,
  REFERENCES_CHANGED,
} from '#common/protocol/models.ts'
import { stlBodies } from '#common/protocol/stl.ts'
import { TILE_SET } from '#common/protocol/tiles.ts'
import type { User } from '../accounts.ts'
import { fieldOf, mustHaveRoom } from '../db.ts'
import type { Holder } from '../drawings.ts'
import type { FormFile } from '../formFile.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { describe } from '../sample/solids/describe.ts'
import type { TiledModel } from '../sample/solids/hall.ts'
import { sampleDesigns, tiledModels } from '../sample/solids/index.ts'
import type { Services } from '../services.ts'
import { stepByStep } from '../slices.ts'
import { inResult, listOf, withFields, Written } from '../written.ts'

interface ModelRow {
  kind: ModelKind
  /**
   * Bytes of an uploaded file; samples are entered with 0, as their content does not exist yet.
   */
  size: number
  /** A stored file, or the key of a sample, which is made when somebody wants to see it. */
  path: string | null
  /**
   * Set for samples alone. modelContent tests this field first and turns to path only when it is
   * null.
   */
  sample: string | null
}

/** "PlateWithHole" and "TTongue" as a user reads them. */
const titleOf = (key: string) => key.replace(/(?<=.)[A-Z](?=[a-z])/g, (letter) => ` ${letter.toLowerCase()}`)

/**
 * This decoding gives one character for each byte and never fails, so it can be used on binary
 * content, and 4 bytes are 4 characters.
 */
const decode = (bytes: Uint8Array, length = bytes.length) => new TextDecoder('latin1').decode(bytes.subarray(0, length))

/** As much of a file tells what it is. */
const HEAD = 2 ** 20

/** What a file is, by what it begins with and not by its name. */
export function modelKindOf(bytes: Uint8Array, size = bytes.length): ModelKind | undefined {
  if (decode(bytes, 4) === 'glTF') return 'glb'
  // The full size is handed over because bytes may be only the head of the file. The order counts:
  // the check for zero characters below ends the search, so content that has them can be
  // recognised only here or by the line above.
  if (stlBodies(bytes, size)) return 'stl'
  const head = decode(bytes, HEAD)
  if (head.includes('\0')) return undefined
  // Both words are required, since ordinary text may also begin with "solid".
  if (/^\s*solid\b/i.test(head) && /\bfacet\s+normal\b/i.test(head)) return 'stl'
  // OBJ has no signature, so one vertex line such as "v 1.0 0 0" decides. The m flag lets it stand
  // below comments or other lines.
  return /^v\s+[-+.\d]/m.test(head) ? 'obj' : undefined
}

/** Keeps a file while it comes in; what is no model, or too large, leaves nothing behind. */
export async function storeModel(
  { db, drawings, storage }: Services,
  owner: User,
  file: FormFile,
  most = Infinity,
): Promise<Holder> {
  // Both variables are filled by the generator while storage reads from it, so they hold their
  // final values only after the write has been awaited.
  let kind: ModelKind | undefined
  let size = 0
  async function* checked() {
    const head: Uint8Array[] = []
    for await (const piece of file.bytes) {
      // The size is compared before this piece is added, so the head may run past HEAD by part of
      // a piece. With pieces of 64 KiB, 16 are kept.
      if (size < HEAD) head.push(piece.slice())
      size += piece.length
      // Thrown before the yield, so the piece that crosses the limit is not handed to storage.
      if (size > most) throw new Refusal('TOO_LARGE')
      yield piece
    }
    // The kind is judged after the last piece, when the full size is known, but still inside the
    // generator. A refusal therefore reaches storage as a failed source, and the rows below are
    // not written.
    kind = modelKindOf(new Uint8Array(Buffer.concat(head)), size)
    if (!kind) throw new Refusal('BAD_MODEL')
  }
  const path = await storage.write('models', 'model', checked())
  // Holder and model row are made together, because rowOf refuses a holder that has no row.
  return db.transaction(() => {
    // Only the last ending goes: "part.v2.stl" becomes "part.v2".
    const holder = drawings.createModel(owner, file.name.replace(/\.\w{1,8}$/, ''))
    db.prepare('INSERT INTO model (holder, kind, size, path) VALUES (?, ?, ?, ?)').run(holder.key, kind, size, path)
    return holder
  })()
}

/**
 * Compared with the length of the JSON text, which counts UTF-16 units and not bytes.
 */
const MAX_RECORD_LENGTH = 64 * 1024

/** Numbers of a record end up in matrices of other people's pages. JSON has no infinite ones, but 1e999 is read as one. */
const isSound = (value: unknown): boolean =>
  typeof value === 'number'
    ? Number.isFinite(value)
    : typeof value !== 'object' || value === null || Object.values(value).every(isSound)

type Topic = 'object' | 'system'

export default routes({
  endpoints: modelEndpoints,
  steps: {
    'models/1': `
    CREATE TABLE model (
      holder INTEGER PRIMARY KEY REFERENCES holder,
      kind TEXT NOT NULL,
      size INTEGER NOT NULL,
      path TEXT,
      sample TEXT
    );
    -- Reference points, axes and planes, and coordinate systems.
    CREATE TABLE model_record (
      holder INTEGER NOT NULL REFERENCES holder,
      id TEXT NOT NULL,
      topic TEXT NOT NULL,
      record TEXT NOT NULL,
      PRIMARY KEY (holder, id)
    );`,
  },

  welcome: ({ db, drawings }, owner) => {
    const add = db.prepare('INSERT INTO model (holder, kind, size, sample) VALUES (?, ?, 0, ?)')
    // The last one stands on top of the list.
    const [first, ...others] = Object.keys(sampleDesigns)
    // Later additions stand higher in the list. Keys a, b, c are added as c, b, the hall, a, and
    // so read a, the hall, b, c.
    for (const key of others.reverse()) add.run(drawings.createModel(owner, titleOf(key)).key, 'solid', key)
    add.run(drawings.createModel(owner, titleOf('SampleHall')).key, 'tiles', 'SampleHall')
    add.run(drawings.createModel(owner, titleOf(first)).key, 'solid', first)
  },

  handlers: ({ db, drawings, storage, coedit }) => {
    const find = db.prepare<[number], ModelRow>('SELECT kind, size, path, sample FROM model WHERE holder = ?')
    const rowOf = (model: Holder): ModelRow => {
      const row = find.get(model.key)
      if (!row) throw new Refusal('FILE_NOT_FOUND')
      return row
    }
    // Samples are made when somebody first wants to see them.
    const made = new Map<string, Promise<Buffer>>()
    // Promises are kept instead of results, so a request that arrives while a model is being made
    // waits for the same work. Nothing is awaited between get and set, which rules out a second
    // start.
    const tiled = new Map<string, Promise<TiledModel>>()
    const tiledOf = async (key: string | null): Promise<TiledModel> => {
      // The key is null for uploaded models. Object.hasOwn also keeps out inherited names such as
      // "constructor", which a plain lookup would find.
      if (key === null || !Object.hasOwn(tiledModels, key)) throw new Refusal('FILE_NOT_FOUND')
      const model = tiled.get(key) ?? stepByStep(tiledModels[key]())
      tiled.set(key, model)
      return model
    }
    /** A name is looked up in the model's own list, and never part of a path. */
    const sendPiece = async (model: Holder, list: 'tiles' | 'archives', name: string, reply: FastifyReply) => {
      const pieces = (await tiledOf(rowOf(model).sample))[list]
      if (!Object.hasOwn(pieces, name)) throw new Refusal('FILE_NOT_FOUND')
      return sendBytes(pieces[name], reply, 'application/octet-stream')
    }
    const sampleOf = async (key: string): Promise<Buffer> => {
      // For a tiled model this is only its description; the pieces are fetched one by one through
      // sendPiece.
      if (Object.hasOwn(tiledModels, key)) return Buffer.from(JSON.stringify((await tiledOf(key)).content))
      if (!Object.hasOwn(sampleDesigns, key)) throw new Refusal('FILE_NOT_FOUND')
      const bytes =
        made.get(key) ?? stepByStep(describe(sampleDesigns[key]())).then((model) => Buffer.from(JSON.stringify(model)))
      made.set(key, bytes)
      return bytes
    }

    const ids = db
      .prepare<[number, Topic], string>('SELECT id FROM model_record WHERE holder = ? AND topic = ? ORDER BY rowid')
      .pluck()
    const record = db
      .prepare<[number, string], string>('SELECT record FROM model_record WHERE holder = ? AND id = ?')
      .pluck()
    const appliedSystems = db.prepare<[number], { id: string; record: string }>(
      `SELECT id, record FROM model_record WHERE holder = ? AND topic = 'system' AND ${fieldOf('record', 'applied')}`,
    )
    const put = db.prepare<[number, string, Topic, string]>(
      'INSERT OR REPLACE INTO model_record (holder, id, topic, record) VALUES (?, ?, ?, ?)',
    )
    // An UPDATE keeps the rowid and with it the record's place in the list, which INSERT OR
    // REPLACE would not. The topic in the condition stops an object's id from being used to change
    // a coordinate system.
    const change = db.prepare<[string, number, string, Topic]>(
      'UPDATE model_record SET record = ? WHERE holder = ? AND id = ? AND topic = ?',
    )
    const remove = db.prepare<[number, string, Topic]>(
      'DELETE FROM model_record WHERE holder = ? AND id = ? AND topic = ?',
    )
    // Ids are read first and each record when its turn comes, so the texts are not all loaded at
    // once. A record deleted in between is skipped.
    function* texts(model: Holder, topic: Topic) {
      for (const id of ids.all(model.key, topic)) {
        const text = record.get(model.key, id)
        if (text) yield withFields(text, { id, drawingId: model.id })
      }
    }
    const listed = <T>(model: Holder, topic: Topic) =>
      new Written<{ result: T[] }>(inResult(listOf(texts(model, topic))))

    // Returns the text to be stored, so a body gets into the table only after passing these
    // checks.
    const check = (body: unknown): string => {
      mustBe(typeof body === 'object' && body !== null && !Array.isArray(body) && isSound(body), 'body')
      const { name } = body as { name?: unknown }
      mustBe(typeof name === 'string' && name, 'name')
      const text = JSON.stringify(body)
      if (text.length > MAX_RECORD_LENGTH) throw new Refusal('TOO_LARGE')
      return text
    }

    const add = (model: Holder, topic: Topic, body: unknown): string => {
      const id = guid()
      mustHaveRoom(db, 'model_record WHERE holder = ?', model.key)
      put.run(model.key, id, topic, check(body))
      return id
    }
    const update = (model: Holder, topic: Topic, id: string, body: unknown): true => {
      // No changed row means that the id is unknown, belongs to another model or has the other
      // topic; all three get the same answer.
      if (!change.run(check(body), model.key, id, topic).changes) throw new Refusal('NOT_FOUND')
      return true
    }
    const erase = (model: Holder, topic: Topic, id: string): true => {
      if (!remove.run(model.key, id, topic).changes) throw new Refusal('NOT_FOUND')
      return true
    }
    /** Only one coordinate system is in use. */
    const applyOnly = (model: Holder, id: string, { applied }: { applied?: unknown }) => {
      // Storing a system that is not applied leaves the others as they are. If A is applied and B
      // is then stored as applied, the query finds both, skips B by its id and rewrites A with
      // applied set to false.
      if (!applied) return
      for (const other of appliedSystems.all(model.key))
        if (other.id !== id)
          change.run(JSON.stringify({ ...JSON.parse(other.record), applied: false }), model.key, other.id, 'system')
    }

    /** Does something to the records of a model, and tells the other pages that show it. */
    const telling =
      <C extends { drawing: Holder; user: User; query: { sessionId?: string } }, A>(change: (call: C) => A) =>
      (call: C): A => {
        // The transaction has committed before the notice goes out, so pages that reload on it
        // find the new state. If the change throws, it is rolled back and nobody is told. The
        // change has to be synchronous.
        const answer = db.transaction(change)(call)
        const { drawing, user, query } = call
        coedit.handOn(
          {
            notice: true,
            drawingId: drawing.id,
            revision: drawing.revision,
            sessionId: query.sessionId ?? '',
            commandName: REFERENCES_CHANGED,
            operator: user.displayName,
            username: user.account,
            content: [{ action: REFERENCES_CHANGED, type: TypeEnum.drawing, payload: '{}' }],
          },
          user,
        )
        return answer
      }

    return {
      model: ({ drawing }) => {
        const { kind, size } = rowOf(drawing)
        const name = asText(drawings.recordOf(drawing).name)
        const { id } = drawing
        // For other kinds this is false, and spreading false adds no fields.
        const links = kind === 'tiles' && {
          lodUrl: endpointPath(modelEndpoints.modelTile, { id, name: TILE_SET }),
          measurementUrl: endpointPath(modelEndpoints.modelArchive, { id, name: 'measures' }),
        }
        return { result: { id, name, kind, size, ...links } satisfies ModelInfo }
      },

      modelContent: async ({ drawing, reply }) => {
        const { path, sample } = rowOf(drawing)
        // Uploaded content is sent from here, so browsers are told to keep to the declared type
        // and not guess one from the bytes.
        reply.header('x-content-type-options', 'nosniff')
        if (sample !== null) return sendBytes(await sampleOf(sample), reply)
        const { stream, size } = await storage.read(path ?? '')
        reply.type('application/octet-stream').header('content-length', size)
        return stream
      },

      modelTile: ({ drawing, path, reply }) => sendPiece(drawing, 'tiles', path.name, reply),
      modelArchive: ({ drawing, path, reply }) => sendPiece(drawing, 'archives', path.name, reply),

      referenceObjects: ({ drawing }) => listed<ReferenceObjData>(drawing, 'object'),
      addReferenceObject: telling(({ drawing, body }) => ({ result: add(drawing, 'object', body) })),
      changeReferenceObject: telling(({ drawing, path, body }) => ({
        result: update(drawing, 'object', path.record, body),
      })),
      deleteReferenceObject: telling(({ drawing, path }) => ({ result: erase(drawing, 'object', path.record) })),

      coordinateSystems: ({ drawing }) => listed<ReferenceCSData>(drawing, 'system'),
      addCoordinateSystem: telling(({ drawing, body }) => {
        // The record is stored first, because applyOnly needs its id to leave it out. Both steps
        // share the transaction of telling, so a failure undoes them together.
        const id = add(drawing, 'system', body)
        applyOnly(drawing, id, body)
        return { result: id }
      }),
      changeCoordinateSystem: telling(({ drawing, path, body }) => {
        const result = update(drawing, 'system', path.record, body)
        applyOnly(drawing, path.record, body)
        return { result }
      }),
      deleteCoordinateSystem: telling(({ drawing, path }) => ({ result: erase(drawing, 'system', path.record) })),
    }
  },
})

function sendBytes(
  bytes: Uint8Array,
  reply: FastifyReply,
  type = 'application/json; charset=utf-8',
): NodeJS.ReadableStream {
  reply.type(type).header('content-length', bytes.length)
  // The array makes the buffer a single chunk; a bare Uint8Array would be iterated number by
  // number.
  return Readable.from([bytes])
}
