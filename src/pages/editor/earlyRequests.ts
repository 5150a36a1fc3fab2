import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { TOKEN_STORAGE_KEY } from '#common/user.ts'
import { pictureNames } from '#editor/cache/pictureNames.ts'
import { contextSettings } from '#render/contextSettings.ts'
import type { PreparedCanvas } from '#render/scene/programs.ts'
import { commonSources, startLink } from '#render/scene/shaders.ts'
import { readAhead } from './readAhead.ts'

/** Answers that the page has asked for before its program was there, by address. */
type EarlyAnswers = Map<string, Promise<Response>>

declare global {
  interface Window {
    earlyAnswers?: EarlyAnswers
    earlyCanvas?: PreparedCanvas
  }
}

/** What surrounds the canvas, in pixels. Where bars take more or less, the canvas only gets its size later. */
const BARS = { width: 36, height: 112 }

const addresses = {
  session: sessionEndpoints.session.path,
  rights: sessionEndpoints.writeAuth.path,
  drawing: drawingEndpoints.loadDrawing.path,
  token: TOKEN_STORAGE_KEY,
  picture: pictureNames,
  graphics: contextSettings,
  bars: BARS,
  sources: commonSources,
  matrices: drawingEndpoints.matrices.path,
  fonts: fileEndpoints.fonts.path,
}

/** Stands in the head of the page as text, so it may name nothing from outside. */
function askEarly(
  { session, rights, drawing, matrices, fonts, token: tokenKey, picture, graphics, bars, sources }: typeof addresses,
  link: typeof startLink,
  ahead: typeof readAhead,
): void {
  const address = new URLSearchParams(location.search)
  const id = address.get('drawing') || address.get('drawingId')
  // A token in the address opens another session than the one that is known by now.
  if (address.get('key') !== 'editor' || address.get('token') || !id) return
  const answers: EarlyAnswers = new Map()
  window.earlyAnswers = answers
  const ask = (path: string, token: string | null, take = (answer: Response) => answer) => {
    const asked = fetch(path, token ? { headers: { Authorization: `Bearer ${token}` } } : {}).then(take)
    answers.set(new URL(path, location.origin).href, asked)
    return asked
  }
  const signedIn = ask(`/${session}`, sessionStorage.getItem(tokenKey))
  // The page has to wait until its graphics are there, and now it waits for answers anyway.
  const canvas: PreparedCanvas = document.createElement('canvas')
  canvas.width = Math.round((innerWidth - bars.width) * devicePixelRatio)
  canvas.height = Math.round((innerHeight - bars.height) * devicePixelRatio)
  const gl = canvas.getContext('webgl2', graphics)
  window.earlyCanvas = canvas
  if (gl) {
    const { heads, vertex, fragment, sheet } = sources
    canvas.programs = { sheet: link(gl, sheet[0], sheet[1]) }
    for (const { kind, head } of heads) canvas.programs[kind] = link(gl, head + vertex, head + fragment)
  }
  signedIn
    .then((answer) => answer.clone().json())
    .then(({ token, user }) => {
      if (!token) return
      const whose = `drawingId=${encodeURIComponent(id)}&username=${encodeURIComponent(user.account)}`
      const team = user.organizationId ? `&organization_id=${encodeURIComponent(user.organizationId)}` : ''
      const whoseFonts = `user_id=${encodeURIComponent(user.id)}${team}&isSystem=true`
      const allowed = ask(`/${rights}?${whose}`, token)
      const asked = ask(`/${drawing.replace(':id', encodeURIComponent(id))}`, token, ahead)
      const beside = [
        ask(`/${matrices.replace(':id', encodeURIComponent(id))}`, token),
        ask(`/${fonts}?${whoseFonts}`, token),
      ]
      return Promise.all([allowed, asked, ...beside])
    })
    .catch(() => undefined)
  const stamp = localStorage.getItem(picture.stamp + id)
  if (stamp)
    window.earlyPicture = {
      stamp,
      content: navigator.storage
        .getDirectory()
        .then((directory) => directory.getFileHandle(id.replace(':', '_') + picture.file))
        .then((handle) => handle.getFile())
        .then((file) => file.arrayBuffer())
        .catch(() => new ArrayBuffer(0)),
    }
}

/** The script that asks for session, drawing and picture while the program is on its way. */
export const earlyScript = `(${askEarly})(${JSON.stringify(addresses)},${startLink},${readAhead})`

/** Hands out every early answer once, and fetches the rest. */
export function withEarlyAnswers(send: typeof fetch, answers: EarlyAnswers = new Map()): typeof fetch {
  return (input, init) => {
    const early = init?.method === 'GET' ? answers.get(String(input)) : undefined
    answers.delete(String(input))
    return early?.catch(() => send(input, init)) ?? send(input, init)
  }
}
