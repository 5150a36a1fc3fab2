/*
 * Stores three kinds of material for reading dimensions out of drawings: workbook templates,
 * tolerance tables and levels of key symbols. A template's workbook lies in `storage` while its
 * row holds the path, and the workbook functions read or fill its bytes. Each access is tied to
 * the user, through `seen` for templates, `mustOwn` for tolerance tables and levels, or an owner
 * condition in the SQL. Long listings fetch ids first and then write one record after another.
 */
import { guid } from '#common/ids.ts'
import {
  extractionEndpoints,
  KeyDimensionType,
  type KeySymbolLevel,
  type SheetRecord,
  type SizeTemplate,
  type StoredKeySymbol,
  type ToleranceRecord,
  type ToleranceTemplate,
} from '#common/protocol/extraction.ts'
import type { User } from '../accounts.ts'
import { bodyText } from '../bodies.ts'
import { mustHaveRoom } from '../db.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { type Call, routes } from '../route.ts'
import { inSlices } from '../slices.ts'
import { inResult, listOf, Written } from '../written.ts'
import { exampleColumns, fillWorkbook, sheetNames } from '../workbooks.ts'

const WORKBOOK = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
const MAX_NAME = 255
const MAX_ROWS = 1000
/** Of what marks a dimension; there may be pictures in it. */
const MOST_SIGNS = 4 * 1024 * 1024

/**
 * Trims before measuring, so blanks alone are refused as an empty name. Anything but a string is
 * treated likewise.
 */
function nameOf(given: unknown): string {
  const name = typeof given === 'string' ? given.trim() : ''
  mustBe(name && name.length <= MAX_NAME, 'name')
  return name
}

async function fileIn(body: unknown): Promise<{ form: FormData; bytes: Uint8Array }> {
  mustBe(body instanceof FormData, 'body')
  const file = body.get('file')
  mustBe(file instanceof Blob, 'file')
  return { form: body, bytes: new Uint8Array(await file.arrayBuffer()) }
}

/**
 * An empty array passes, and the handlers then have nothing to do. One element that is not a
 * string refuses the whole list before anything is deleted.
 */
const idsOf = (body: unknown): string[] => {
  mustBe(Array.isArray(body) && body.length <= MAX_ROWS && body.every((id) => typeof id === 'string'), 'body')
  return body
}

/**
 * The declared result `never` fits any handler's return type, which lets bytes be returned where
 * the endpoint is typed otherwise. What really returns is the buffer, after the reply's headers
 * are set.
 */
function send({ reply }: Pick<Call, 'reply'>, bytes: Buffer): never {
  reply.type(WORKBOOK).header('x-content-type-options', 'nosniff')
  return bytes as never
}

/** Only what a row says is kept of it. */
function toleranceOf(given: Partial<ToleranceRecord> | null, index: number): ToleranceRecord {
  // Overlong texts are cut to MAX_NAME characters here, whereas `nameOf` refuses them.
  const text = (value: unknown) => asText(value).slice(0, MAX_NAME)
  mustBe(given && typeof given === 'object', 'rows')
  return {
    type: text(given.type),
    leftRange: text(given.leftRange),
    rightRange: text(given.rightRange),
    tolerance: text(given.tolerance),
    angleTolerance: 0,
    isDefault: false,
    templateName: text(given.templateName),
    index,
  }
}

export default routes({
  endpoints: extractionEndpoints,
  steps: {
    'extraction/1': `
    CREATE TABLE size_template (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      company INTEGER NOT NULL,
      name TEXT NOT NULL,
      path TEXT NOT NULL,
      info TEXT NOT NULL
    );
    CREATE INDEX size_template_owner ON size_template (owner);
    CREATE TABLE tolerance_template (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      name TEXT NOT NULL,
      items TEXT NOT NULL
    );
    CREATE INDEX tolerance_template_owner ON tolerance_template (owner);
    CREATE TABLE key_symbol_level (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      name TEXT NOT NULL
    );
    CREATE INDEX key_symbol_level_owner ON key_symbol_level (owner);
    CREATE TABLE key_symbol (
      id TEXT PRIMARY KEY,
      level TEXT NOT NULL REFERENCES key_symbol_level ON DELETE CASCADE,
      type TEXT NOT NULL,
      content TEXT NOT NULL
    );
    CREATE INDEX key_symbol_level_symbols ON key_symbol (level);`,
  },
  handlers: ({ db, storage }) => {
    type TemplateRow = SizeTemplate & { owner: number; company: number }
    const templateFields = 'id, name, path AS excelPath, info, owner, company FROM size_template'
    // The flag picks one of two lists: with 1 the company templates of all owners, with 0 only the
    // user's own private ones. A user's own company templates therefore appear in the first list,
    // not in the second.
    const templates = db
      .prepare<[number, number], string>(
        'SELECT id FROM size_template WHERE company = ? AND (company = 1 OR owner = ?) ORDER BY name, id',
      )
      .pluck()
    const template = db.prepare<[string], TemplateRow>(`SELECT ${templateFields} WHERE id = ?`)
    const templateAt = db.prepare<[string], TemplateRow>(`SELECT ${templateFields} WHERE path = ?`)
    // Takes off the two columns that serve only the access checks, so they do not reach an answer.
    const plain = ({ owner: _owner, company: _company, ...record }: TemplateRow): SizeTemplate => record

    function* eachOf(ids: string[], read: (id: string) => TemplateRow | undefined) {
      for (const id of ids) {
        // The ids were fetched beforehand and each row is read only when its turn comes. A
        // template deleted in between is passed over.
        const row = read(id)
        if (row) yield JSON.stringify(plain(row))
      }
    }

    /** One that the account may use; `isChanged` when it has to be its own. */
    const seen = (user: User, row: TemplateRow | undefined, isChanged = false): TemplateRow => {
      // Somebody else's private template is refused just like one that does not exist, so the
      // answer does not reveal it. A company template is visible anyway, and there the second
      // check can say openly that it belongs to another.
      if (!row || (!row.company && row.owner !== user.key)) throw new Refusal('NOT_FOUND')
      if (isChanged && row.owner !== user.key) throw new Refusal('NOT_YOURS')
      return row
    }
    const bytesOf = async ({ excelPath }: SizeTemplate): Promise<Uint8Array> => {
      const pieces: Uint8Array[] = []
      for await (const piece of (await storage.read(excelPath)).stream) pieces.push(piece as Uint8Array)
      return Buffer.concat(pieces)
    }

    // The table's name cannot be a bound parameter, so the type limits it to two literals. For an
    // unknown id the owner is undefined, which never equals a key, and so both cases end in the
    // same refusal.
    const mustOwn = (table: 'tolerance_template' | 'key_symbol_level', { key }: User, id: string) => {
      const row = db.prepare<[string], { owner: number }>(`SELECT owner FROM ${table} WHERE id = ?`).get(id)
      if (row?.owner !== key) throw new Refusal('NOT_FOUND')
    }
    const levels = db.prepare<[number], KeySymbolLevel>(
      'SELECT id, name FROM key_symbol_level WHERE owner = ? ORDER BY rowid',
    )
    const keySymbol = db.prepare<[string], StoredKeySymbol>(
      'SELECT id, type AS symbolType, content AS symbolJson FROM key_symbol WHERE id = ?',
    )
    const symbolsIn = db.prepare<[string], string>('SELECT id FROM key_symbol WHERE level = ?').pluck()
    // The owner is checked in the statement itself, by way of the level. An id that belongs to
    // somebody else deletes nothing and raises no error.
    const removeSymbol = db.prepare<[string, number]>(
      'DELETE FROM key_symbol WHERE id = ? AND level IN (SELECT id FROM key_symbol_level WHERE owner = ?)',
    )
    /** All of them or none, and each name once. */
    const changeLevels = (user: User, change: () => void) =>
      db.transaction(() => {
        // The change is made first and the resulting set checked afterwards; a refusal thrown
        // below rolls everything back. Two levels can thus exchange their names in one request,
        // although they share a name halfway through. The limit applies to the total: 990 levels
        // and 20 new ones make 1010, and none of the 20 is kept.
        change()
        const all = levels.all(user.key)
        if (all.length > MAX_ROWS) throw new Refusal('TOO_MANY', { most: MAX_ROWS })
        const names = new Set<string>()
        for (const { name } of all) {
          if (names.has(name)) throw new Refusal('NAME_TAKEN', { name })
          names.add(name)
        }
      })()

    return {
      sizeTemplates: ({ user, query }) => {
        const ids = templates.all(query.is_company === 'true' ? 1 : 0, user.key)
        return new Written(inResult(listOf(eachOf(ids, (id) => template.get(id)))))
      },
      addSizeTemplate: async ({ user, body }) => {
        const { form, bytes } = await fileIn(body)
        const name = nameOf(form.get('name'))
        const info: SheetRecord[] = (await sheetNames(user, bytes)).map((sheetName) => ({
          sheetName,
          configState: 0,
          ruleInfo: '',
        }))
        // Checked before the file is written, so a refusal at this point leaves no file behind.
        // The row comes after the file, and its path is thus known to exist when the row appears.
        mustHaveRoom(db, 'size_template WHERE owner = ?', user.key)
        const path = await storage.write('size-templates', '.xlsx', bytes)
        const id = guid()
        db.prepare('INSERT INTO size_template (id, owner, company, name, path, info) VALUES (?, ?, ?, ?, ?, ?)').run(
          id,
          user.key,
          form.get('is_company') === 'true' ? 1 : 0,
          name,
          path,
          JSON.stringify(info),
        )
        return { result: plain(seen(user, template.get(id))) }
      },
      updateSizeTemplate: ({ user, body }) => {
        // Changing and deleting pass `true` to `seen`: a company template can be used by everyone
        // but altered only by its owner.
        const { id } = seen(user, template.get(asText(body?.id)), true)
        let sheets: unknown
        try {
          // Broken JSON leaves `sheets` undefined, and the check below refuses it together with
          // JSON that is not an array. Only the outer form is examined; the text is then stored as
          // it was given.
          sheets = JSON.parse(body.info)
        } catch {}
        mustBe(Array.isArray(sheets), 'info')
        db.prepare('UPDATE size_template SET info = ? WHERE id = ?').run(body.info, id)
        return '200'
      },
      deleteSizeTemplate: ({ user, path }) => {
        db.prepare('DELETE FROM size_template WHERE id = ?').run(seen(user, template.get(path.id), true).id)
        return { result: true as const }
      },
      templateColumns: async ({ user, path, query }) => {
        const bytes = await bytesOf(seen(user, template.get(path.id)))
        return { result: await exampleColumns(user, bytes, query.sheet ?? '', Number(query.row)) }
      },
      exportExcelByRule: async ({ user, body, request, reply }) => {
        const { templatePath } = body ?? {}
        // Here the client names a template by its stored path instead of its id. The path is first
        // looked up in the table and put through `seen`, so storage is asked only for a file whose
        // template the user may use. Without a path the workbook is filled with no template.
        const bytes = templatePath ? await bytesOf(seen(user, templateAt.get(asText(templatePath)))) : undefined
        // Passes the request's JSON text on as it arrived rather than turning `body` back into
        // text.
        return send({ reply }, await fillWorkbook(user, bodyText(request) ?? '', bytes))
      },
      updateExcel: async ({ user, body, reply }) => {
        const { form, bytes } = await fileIn(body)
        return send({ reply }, await fillWorkbook(user, String(form.get('content')), bytes))
      },

      toleranceTemplates: ({ user }) =>
        db
          .prepare<[number], ToleranceTemplate>(
            'SELECT id AS template_id, name AS template_name FROM tolerance_template WHERE owner = ? ORDER BY name, id',
          )
          .all(user.key),
      toleranceRows: ({ user, path }) => {
        mustOwn('tolerance_template', user, path.id)
        const items = db.prepare<[string], string>('SELECT items FROM tolerance_template WHERE id = ?').pluck()
        // The rows were stored as one JSON text and go out as a single piece, without being
        // parsed.
        return new Written<ToleranceRecord[]>([items.get(path.id) as string])
      },
      saveToleranceTemplate: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.length && body.length <= MAX_ROWS, 'rows')
        // The table takes its name from the first row. Names in later rows are kept with those
        // rows but do not count for the template.
        const name = nameOf(body[0]?.templateName)
        mustHaveRoom(db, 'tolerance_template WHERE owner = ?', user.key)
        const id = guid()
        db.prepare('INSERT INTO tolerance_template (id, owner, name, items) VALUES (?, ?, ?, ?)').run(
          id,
          user.key,
          name,
          JSON.stringify(body.map(toleranceOf)),
        )
        return { template_id: id, template_name: name }
      },
      deleteToleranceTemplate: ({ user, path }) => {
        mustOwn('tolerance_template', user, path.id)
        db.prepare('DELETE FROM tolerance_template WHERE id = ?').run(path.id)
        return '200'
      },

      keySymbolLevels: ({ user }) => levels.all(user.key),
      addKeySymbolLevels: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.length <= MAX_ROWS, 'body')
        // All names are checked before the transaction begins, and the ids made here are returned
        // in the order of the request.
        const made = body.map((level) => ({ id: guid(), name: nameOf(level?.name) }))
        const add = db.prepare('INSERT INTO key_symbol_level (id, owner, name) VALUES (?, ?, ?)')
        changeLevels(user, () => {
          for (const { id, name } of made) add.run(id, user.key, name)
        })
        return made
      },
      renameKeySymbolLevels: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.length <= MAX_ROWS, 'body')
        const rename = db.prepare('UPDATE key_symbol_level SET name = ? WHERE id = ?')
        changeLevels(user, () => {
          for (const level of body) {
            // Ownership is checked for each level inside the transaction, so one foreign id among
            // ten undoes the renames made before it.
            mustOwn('key_symbol_level', user, asText(level?.id))
            rename.run(nameOf(level.name), level.id)
          }
        })
        return { result: true as const }
      },
      deleteKeySymbolLevels: async ({ user, body }) => {
        const remove = db.prepare('DELETE FROM key_symbol_level WHERE id = ? AND owner = ?')
        for (const id of idsOf(body)) {
          // The levels are read anew on each turn, because other requests may run during the
          // awaits. An id that is unknown, foreign or listed a second time is passed over without
          // a refusal.
          if (!levels.all(user.key).some((level) => level.id === id)) continue
          // The symbols go first and the level last. `removeSymbol` finds the owner through the
          // level, so once the level's row was gone it would match nothing.
          await inSlices(symbolsIn.all(id), (symbol) => removeSymbol.run(symbol, user.key))
          remove.run(id, user.key)
        }
        return { result: true as const }
      },
      keySymbols: ({ user, query }) => {
        const level = query.symbolLevelId ?? ''
        mustOwn('key_symbol_level', user, level)
        // Only ids are held for the whole level, since a single symbol's content may run to
        // millions of characters. The contents are then read one by one, and a symbol deleted
        // meanwhile is left out.
        const ids = db
          .prepare<[string, string, string], string>(
            "SELECT id FROM key_symbol WHERE level = ? AND (? = '' OR type = ?) ORDER BY rowid",
          )
          .pluck()
          .all(level, query.symbolType ?? '', query.symbolType ?? '')
        function* texts() {
          for (const id of ids) {
            const symbol = keySymbol.get(id)
            if (symbol) yield JSON.stringify(symbol)
          }
        }
        return new Written<StoredKeySymbol[]>(listOf(texts()))
      },
      addKeySymbol: ({ user, body }) => {
        const { symbolLevelId, symbolType, symbolJson } = body ?? {}
        mustOwn('key_symbol_level', user, asText(symbolLevelId))
        // `hasOwn` accepts only the keys of KeyDimensionType itself; a plain lookup would also let
        // inherited names such as "toString" through. The content need only be a string and is not
        // parsed.
        mustBe(Object.hasOwn(KeyDimensionType, asText(symbolType)) && typeof symbolJson === 'string', 'symbolType')
        if (symbolJson.length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
        mustHaveRoom(db, 'key_symbol WHERE level = ?', asText(symbolLevelId))
        const id = guid()
        db.prepare('INSERT INTO key_symbol (id, level, type, content) VALUES (?, ?, ?, ?)').run(
          id,
          symbolLevelId,
          symbolType,
          symbolJson,
        )
        return { id, symbolType, symbolJson }
      },
      deleteKeySymbols: async ({ user, body }) => {
        // Ids that are unknown or belong to somebody else are ignored, so the answer is the same
        // whether or not something was deleted.
        await inSlices(idsOf(body), (id) => removeSymbol.run(id, user.key))
        return { result: true as const }
      },
    }
  },
})
