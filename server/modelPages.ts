/*
 * Serves the page on which a user sees a list of models, uploads another one and picks two to
 * compare. The handlers find the user by the session cookie; without one, the pages lead to the
 * login, and an upload is refused. They share showList, which draws the list again with a problem
 * above it after the caller has set an error status. An uploaded body passes as a stream through
 * readFormFile to storeModel, and a redirect leads back to the list.
 */
import { Readable } from 'node:stream'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { modelAddress } from '#common/protocol/models.ts'
import { refusals } from '#common/protocol/refusals.ts'
import type { User } from './accounts.ts'
import { readFormFile } from './formFile.ts'
import { Html, html } from './html.ts'
import { languageOf, listFrame, loginAddress, show, timeIn } from './pages.ts'
import { Refusal } from './refusal.ts'
import { storeModel } from './routes/models.ts'
import { sharing } from './sharing.ts'
import type { Services } from './services.ts'

const MAX_FILE_BYTES = 256 * 1024 * 1024

const texts = {
  en: {
    models: '3D models',
    none: 'There is no model yet. Add the first one.',
    file: 'GLB, OBJ or STL file',
    add: 'Add model',
    compare: 'Compare',
    two: 'Tick two models to compare them.',
  },
  cn: {
    models: '三维模型',
    none: '还没有模型。请添加第一个。',
    file: 'GLB、OBJ 或 STL 文件',
    add: '添加模型',
    compare: '对比',
    two: '请勾选两个模型进行对比。',
  },
  tw: {
    models: '三維模型',
    none: '還沒有模型。請新增第一個。',
    file: 'GLB、OBJ 或 STL 檔案',
    add: '新增模型',
    compare: '比對',
    two: '請勾選兩個模型進行比對。',
  },
  ru: {
    models: '3D-модели',
    none: 'Моделей пока нет. Добавьте первую.',
    file: 'Файл GLB, OBJ или STL',
    add: 'Добавить модель',
    compare: 'Сравнить',
    two: 'Отметьте две модели, чтобы сравнить их.',
  },
}

/**
 * From the tag of a page's language to the key in the texts above and in refusals.BAD_MODEL: zh-CN
 * becomes cn. keyOf casts the tag, so a further language in languageOf needs an entry here, or its
 * texts are undefined.
 */
const languages = { en: 'en', 'zh-CN': 'cn', 'zh-TW': 'tw', ru: 'ru' } as const

const keyOf = (request: FastifyRequest) => languages[languageOf(request).tag as keyof typeof languages]

/** The list of models in space, which takes files and opens the viewer. */
export function addModelPages(app: FastifyInstance, services: Services): void {
  const { accounts, sessions, drawings } = services
  const userOf = (request: FastifyRequest) => accounts.byToken(sessions.cookieOf(request))

  const showList = (reply: FastifyReply, user: User, problem?: string) => {
    const { tag, texts: common } = languageOf(reply.request)
    const own = texts[keyOf(reply.request)]
    const time = timeIn(tag)
    // The tick boxes lie outside the compare form and join it by their form attribute, so two
    // ticks send model twice. Sharing is drawn for the user's own models alone, as drawings.open
    // is asked for 'own'.
    const rows = drawings.list(user, 'model').map(
      ({ id, name, lastUpdate, ownerId }) => html`
<tr><td><input type="checkbox" form="compare" name="model" value="${id}" aria-label="${own.compare}: ${name}">
<a href="${modelAddress(id)}" target="_blank">${name}</a>
${ownerId === user.id ? sharing(id, drawings.sharing(drawings.open(user, id, 'own')).members, common, '/models') : undefined}<td><time datetime="${lastUpdate}">${time.format(new Date(lastUpdate))}</time>`,
    )
    return show(
      reply,
      own.models,
      html`
<h1>${own.models}</h1>
<form method="post" action="/models" enctype="multipart/form-data">
<input type="file" name="file" accept=".glb,.obj,.stl" aria-label="${own.file}" required>
<button>${own.add}</button>
</form>
${problem ? html`<p class="error" role="alert">${problem}` : undefined}
${rows.length ? html`<table>${rows}</table>` : html`<p>${own.none}`}
${rows.length > 1 ? new Html(`<form id="compare" action="/models/compare" target="_blank">${html`<button>${own.compare}</button>`.text}</form>`) : undefined}`,
      listFrame(common, '/models', user, user.key === accounts.owner().key),
    )
  }

  app.get('/models', (request, reply) => {
    const user = userOf(request)
    return user ? showList(reply, user) : reply.redirect(loginAddress('/models'))
  })

  app.get<{ Querystring: { model?: string | string[] } }>('/models/compare', (request, reply) => {
    const user = userOf(request)
    if (!user) return reply.redirect(loginAddress('/models'))
    // One ticked model arrives as a string, several as an array, none as undefined; flat makes a
    // list of each. Two ids open the viewer, while none, one or three bring the list back with
    // status 400.
    const [first, second, more] = [request.query.model ?? []].flat()
    if (first && second && !more) return reply.redirect(modelAddress(first, { compare: second }))
    return showList(reply.code(400), user, texts[keyOf(request)].two)
  })

  // Fastify keeps the exchange of the parser within this scope, so routes outside it read forms as
  // before.
  app.register(async (uploads) => {
    // Elsewhere forms are read into the memory first.
    uploads.removeContentTypeParser('multipart/form-data')
    uploads.addContentTypeParser('multipart/form-data', async (_request: FastifyRequest, body: Readable) => body)
    uploads.post<{ Body: Readable }>(
      '/models',
      {
        bodyLimit: MAX_FILE_BYTES,
        // Strangers send nothing large.
        onRequest: async (request) => {
          // This hook runs before the body is parsed, so a refusal needs none of the file.
          if (!userOf(request)) throw new Refusal('UNAUTHORIZE')
        },
      },
      async (request, reply) => {
        const user = userOf(request)
        if (!user) return reply.redirect(loginAddress('/models'), 303)
        try {
          // Without a body, or with one that another parser has read, there is no stream to take a
          // file from.
          if (!(request.body instanceof Readable)) throw new Refusal('BAD_MODEL')
          const file = await readFormFile(request.body, request.headers['content-type'])
          await storeModel(services, user, file, MAX_FILE_BYTES)
        } catch (error) {
          // Only a file that is no model is explained on the page; whatever else went wrong is
          // thrown on.
          if (!(error instanceof Refusal) || error.code !== 'BAD_MODEL') throw error
          return showList(reply.code(422), user, refusals.BAD_MODEL[keyOf(request)])
        }
        // With 303 the browser gets the list by GET, so loading it again doesn't send the file
        // twice.
        return reply.redirect('/models', 303)
      },
    )
  })
}
