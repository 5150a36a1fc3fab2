/*
 * Stands in for a drawing server, so that the editor can show an unpacked package without one.
 * `open` checks the package and makes the key from which `NameServer` derives a host name; each
 * request under that name then comes to `answer`. That tries the drawing itself, the files by path
 * and the table of fixed or stored replies, in this order. Other calls to the interface are
 * refused, and what remains is served from the program's pages. Nothing here writes to the folder.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { isDrawingId } from '#common/ids.ts'
import { commentEndpoints } from '#common/protocol/comments.ts'
import { type DrawingPackageInfo, packedFiles, type PackedImages } from '#common/protocol/drawingPackages.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { type Endpoint, editorAddress } from '#common/protocol/endpoints.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import { refusals } from '#common/protocol/refusals.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { settingEndpoints } from '#common/protocol/settings.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { versionEndpoints } from '#common/protocol/versions.ts'
import { sendFile } from '../names/files.ts'
import { APP_ORIGIN } from '../protocol.ts'

/** Others can't change a drawing that lies on this machine, so the page waits for nobody. */
const pageSettings = '<script type="application/json" id="velmora-settings">{"isUseWebSocket":false}</script>'

interface Asked {
  /** What stands in the path at the place of the drawing's identifier. */
  id: string
  request: IncomingMessage
}
/**
 * An endpoint and what makes its reply. The result, or what its promise yields, goes out as JSON
 * with status 200.
 */
type Row = [Endpoint, (asked: Asked) => unknown]

/**
 * Each `:name` in the path stands for exactly one segment: `a/:id/b` matches `/a/7/b` and yields
 * `7` as the first group. The path is compared while still encoded, so an encoded slash stays
 * within its segment; callers decode the group afterwards. A wrong method gives false and a wrong
 * path null.
 */
const matches = ({ method, path }: Endpoint, request: IncomingMessage, asked: string) =>
  request.method === method && new RegExp(`^/${path.replace(/:\w+/g, '([^/]+)')}$`).exec(asked)

/** A drawing that was unpacked: the editor shows it as one that comes from a server, and that nobody may change. */
export class PackagedDrawing {
  /**
   * Private, so that an instance comes only from `open`, with its identifier checked.
   */
  private constructor(
    readonly folder: string,
    readonly info: DrawingPackageInfo['drawingInfos'],
    /** Stays for as long as the folder does. Only those who may read it can know it. */
    readonly key: string,
  ) {}

  static async open(folder: string): Promise<PackagedDrawing> {
    const { drawingInfos }: DrawingPackageInfo = JSON.parse(await readFile(join(folder, packedFiles.info), 'utf8'))
    if (!isDrawingId(drawingInfos?.id)) throw new Error('The package holds no drawing')
    // A folder that is deleted and unpacked again at the same path differs in these values. It
    // thus gets another key and another name, and the browser doesn't mix its storage with that of
    // the earlier one.
    const { ino, birthtimeMs } = await stat(folder)
    return new PackagedDrawing(folder, drawingInfos, `${folder} ${ino} ${birthtimeMs}`)
  }

  /** The page that shows it, below the name under which it is offered. */
  get address(): string {
    // Relies on `editorAddress` having begun the query already.
    return `${editorAddress(this.info.id)}&type=read`
  }

  /**
   * Reads the file anew each time. One that is missing or damaged fails just the request that
   * needs it.
   */
  private async read<T>(name: string): Promise<T> {
    return JSON.parse(await readFile(join(this.folder, name), 'utf8'))
  }

  /**
   * What the page asks for besides drawings and files. The fixed replies describe a nameless user
   * without the right to change anything, and empty lists where a package has nothing to tell. For
   * endpoints without a placeholder `id` is empty.
   */
  private readonly rows: Row[] = [
    [sessionEndpoints.session, () => ({ user: { id: '', account: '', displayName: '' }, token: 'package' })],
    [sessionEndpoints.writeAuth, () => ({ code: 200, data: { updateAuth: false, isPublic: true } })],
    [drawingEndpoints.matrices, () => null],
    [drawingEndpoints.project, ({ id }) => (id === this.info.project?.id ? this.info.project : null)],
    [fileEndpoints.images, async ({ id }) => (await this.read<PackedImages>(packedFiles.images))[id] ?? []],
    [fileEndpoints.fonts, () => ({ private: [], company: [], system: [] })],
    [commentEndpoints.comments, () => ({ items: [], total: 0 })],
    [commentEndpoints.commentMembers, () => []],
    [versionEndpoints.versions, () => []],
    [settingEndpoints.systemSetting, () => ({ result: { logo: 'default', exports: [] } })],
    [settingEndpoints.userSettings, () => ({ result: { userSetting: [], toolbar: {} } })],
    [
      symbolEndpoints.symbols,
      async ({ request }) => {
        // Rejects when the request breaks off before its body is complete.
        const { ids } = (await json(request)) as { ids: string[] }
        const records = await this.read<StoredRecord[]>(packedFiles.symbols)
        // Symbols come in the order of the package, not of `ids`, and those it lacks are left out
        // without an error.
        return records.filter(({ id }) => ids.includes(id))
      },
    ],
  ]

  /** Answers a request of the page; `pages` are those of the program. */
  async answer(request: IncomingMessage, reply: ServerResponse, pages: string): Promise<void> {
    const { searchParams, pathname } = new URL(request.url ?? '', APP_ORIGIN)
    const say = (status: number, body: unknown) =>
      reply.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
    const drawing = matches(drawingEndpoints.loadDrawing, request, pathname)
    // Goes out as the stored file, without being parsed. As package data it also gets the strict
    // headers of `sendFile`.
    if (drawing) return sendFile(reply, this.folder, packedFiles.drawing(decodeURIComponent(drawing[1])), true)
    if (matches(fileEndpoints.fileByPath, request, pathname))
      return sendFile(reply, this.folder, packedFiles.file(searchParams.get('path') ?? ''), true)
    for (const [endpoint, tell] of this.rows) {
      const found = matches(endpoint, request, pathname)
      // `tell` is awaited before any header is written, so when it fails the name server can still
      // answer 500.
      if (found) return void say(200, await tell({ id: decodeURIComponent(found[1] ?? ''), request }))
    }
    // Must come after the rows and before the pages. Otherwise an unsupported call would get a
    // bare 404 from `sendFile` instead of a refusal in JSON.
    if (/^\/(api|uie)\//.test(pathname)) {
      const { status, en: message } = refusals.NOT_AVAILABLE
      return void say(status, { error: { code: 'NOT_AVAILABLE', message }, fieldErrors: [] })
    }
    // The program's own scripts and styles, sent without `isData` so that the browser may run
    // them.
    if (pathname !== '/editor.html') return sendFile(reply, pages, decodeURIComponent(pathname))
    // Not left to `sendFile`, for two reasons: the settings have to be put in, and its
    // `frame-ancestors 'self'` would mean the name of the drawing, which would keep the program's
    // window from showing the page in a frame.
    const page = await readFile(join(pages, 'editor.html'), 'utf8')
    reply
      .writeHead(200, {
        'content-type': 'text/html; charset=utf-8',
        'content-security-policy': `frame-ancestors ${APP_ORIGIN}`,
      })
      .end(page.replace('</head>', `${pageSettings}</head>`))
  }
}
