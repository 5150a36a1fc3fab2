import type { FastifyInstance, FastifyReply } from 'fastify'
import { editorAddress } from '#common/protocol/endpoints.ts'
import type { DrawingAccess } from '#common/protocol/records.ts'
import { type Html, html, page } from './html.ts'
import type { Services } from './services.ts'
import { pathInside } from './sessions.ts'

const time = new Intl.DateTimeFormat('en-GB', { dateStyle: 'medium', timeStyle: 'short' })

const loginAddress = (target: string) => `/login?RedirectUrl=${encodeURIComponent(target)}`

const show = (reply: FastifyReply, title: string, content: Parameters<typeof page>[1]) =>
  reply
    .type('text/html; charset=utf-8')
    .header('cache-control', 'no-store')
    .header('x-frame-options', 'DENY')
    .send(page(title, content))

const rights = { edit: 'may edit', read: 'may read' }

const sharing = (id: string, { members }: DrawingAccess): Html => html`
<details><summary>Share</summary>
<form method="post" action="/share">
<input type="hidden" name="drawing" value="${id}">
<input name="account" placeholder="Account" aria-label="Account" required>
<select name="right" aria-label="Right">
<option value="edit">${rights.edit}<option value="read">${rights.read}<option value="">may not open it</select>
<button>Share</button>
</form>
${members.map(({ account, right }) => html`<div class="aside">${account} ${rights[right]}</div>`)}
</details>`

/** The few pages that lead into the editor: signing in, and the list of drawings. */
export function addPages(app: FastifyInstance, { accounts, sessions, drawings }: Services): void {
  app.get('/', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'))
    const rows = drawings.list(user).map(
      ({ id, name, lastUpdate, ownerId }) => html`
<tr><td><a href="${editorAddress(id)}">${name}</a>
${ownerId === user.id ? sharing(id, drawings.sharing(drawings.open(user, id, 'own'))) : undefined}<td><time datetime="${lastUpdate}">${time.format(new Date(lastUpdate))}</time>`,
    )
    return show(
      reply,
      'Drawings',
      html`
<form method="post" action="/drawings">
<input name="name" maxlength="200" placeholder="Name of a new drawing" aria-label="Name of a new drawing" required>
<button>New drawing</button>
</form>
<table>${rows}</table>
<p class="aside">Signed in as ${user.displayName}. <a href="/login">Sign in as somebody else</a>`,
    )
  })

  app.post<{ Body: URLSearchParams }>('/drawings', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'), 303)
    const drawing = drawings.create(user, { name: request.body.get('name') ?? '' })
    return reply.redirect(editorAddress(drawing.id), 303)
  })

  app.post<{ Body: URLSearchParams }>('/share', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'), 303)
    const { body } = request
    const drawing = drawings.open(user, body.get('drawing') ?? '', 'own')
    const member = accounts.find(body.get('account') ?? '')
    if (!member) return show(reply.code(404), 'Share', html`<p>There is no account of this name. <a href="/">Back</a>`)
    const right = body.get('right')
    drawings.shareWith(drawing, member, right === 'edit' || right === 'read' ? right : undefined)
    return reply.redirect('/', 303)
  })

  const showLogin = (reply: FastifyReply, target: string, failed = false) =>
    show(
      reply.code(failed ? 401 : 200),
      'Sign in',
      html`
<form method="post" action="/login" class="upright">
<input type="hidden" name="RedirectUrl" value="${target}">
<label>Account <input name="account" autocomplete="username" required autofocus></label>
<label>Password <input name="password" type="password" autocomplete="current-password" required></label>
${failed ? html`<div class="error" role="alert">Account or password is wrong.</div>` : undefined}
<button>Sign in</button>
</form>
${
  accounts.owner().hasPassword
    ? undefined
    : html`<p class="aside">The owner comes in through the address that the program shows when it starts.`
}`,
    )

  app.get<{ Querystring: { RedirectUrl?: string } }>('/login', (request, reply) =>
    showLogin(reply, pathInside(request.query.RedirectUrl)),
  )

  app.post<{ Body: URLSearchParams }>('/login', async (request, reply) => {
    const target = pathInside(request.body.get('RedirectUrl') ?? undefined)
    const user = await accounts.checkPassword(request.body.get('account') ?? '', request.body.get('password') ?? '')
    if (!user) return showLogin(reply, target, true)
    sessions.signIn(reply, user)
    return reply.redirect(target, 303)
  })

  /** The owner's way in, without typing: the ticket works once and is gone from the address at once. */
  app.get<{ Querystring: { ticket?: string; RedirectUrl?: string } }>('/enter', (request, reply) => {
    const owner = accounts.owner()
    const last = drawings.list(owner).find(({ ownerId }) => ownerId === owner.id)
    const target = request.query.RedirectUrl
      ? pathInside(request.query.RedirectUrl)
      : last
        ? editorAddress(last.id)
        : '/'
    reply.header('cache-control', 'no-store')
    if (sessions.useTicket(request.query.ticket ?? '')) sessions.signIn(reply, owner)
    else if (!accounts.byToken(sessions.cookieOf(request))) return reply.redirect(loginAddress(target))
    return reply.redirect(target)
  })
}
