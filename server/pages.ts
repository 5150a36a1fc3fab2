/*
 * Answers the requests for the pages around the editor: signing in and out, the list of drawings,
 * invitations, sharing and passwords. Typically a handler finds the user by the session cookie,
 * sends a stranger to the login page, lets the services do the work, and then shows a page or
 * redirects. Pages go through `show`, which takes the language from the request. Where a form can
 * fail, a `Refusal` becomes a page with its status and text, while other errors are thrown on.
 * `sessions.signIn` works on the reply, so it has to come before the redirect that sends it.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { editorAddress } from '#common/protocol/endpoints.ts'
import type { User } from './accounts.ts'
import { accountTools, drawingCards } from './drawingPage.ts'
import { allSamples } from './gathered.ts'
import { type Frame, type Html, html, page } from './html.ts'
import { type PageTexts, textsFor } from './pageTexts.ts'
import { Refusal } from './refusal.ts'
import { drawSamplesFor } from './sample/sample.ts'
import type { Services } from './services.ts'
import { pathInside } from './sessions.ts'

/** Milliseconds that a picture may take from a page that is being left. */
const PICTURE_TIME = 1000
/** Of an empty drawing nothing comes, and the list shows its own sign. */
const NO_PICTURE = '<svg xmlns="http://www.w3.org/2000/svg"/>'

/**
 * Plain `en` would give the American order of month and day with AM and PM; en-GB puts the day
 * first and counts 24 hours.
 */
export const timeIn = (tag: string) =>
  new Intl.DateTimeFormat(tag === 'en' ? 'en-GB' : tag, { dateStyle: 'medium', timeStyle: 'short' })

/**
 * Encoding keeps a target with its own `?` or `&` together as one parameter. `/` gives
 * `/login?RedirectUrl=%2F`.
 */
export const loginAddress = (target: string) => `/login?RedirectUrl=${encodeURIComponent(target)}`

/** What the user has chosen in the editor, else that of the browser. */
export function languageOf({ headers }: FastifyRequest) {
  // The name has to start the header or follow `; `, so a cookie whose name merely ends the same
  // way isn't taken.
  const chosen = /(?:^|; )velmora-language=([\w-]+)/.exec(headers.cookie ?? '')?.[1]
  // The choice goes in front of the browser's list: `ru` before `en-US,en` gives `ru,en-US,en`,
  // and Russian wins. A choice that the pages don't speak falls through to the browser's
  // languages.
  return textsFor(`${chosen ? `${chosen},` : ''}${headers['accept-language'] ?? ''}`)
}

/**
 * The same address gives different pages by language and by user, hence `vary`, and `no-store`
 * keeps a page from being shown after its session has ended. The status is left alone, so callers
 * set it on the reply beforehand.
 */
export const show = (reply: FastifyReply, title: string, content: Html, frame?: Frame) =>
  reply
    .header('vary', 'accept-language, cookie')
    .type('text/html; charset=utf-8')
    .header('cache-control', 'no-store')
    .header('x-frame-options', 'DENY')
    .send(page(title, content, languageOf(reply.request).tag, frame))

export function showRefusal(reply: FastifyReply, refusal: Refusal) {
  const { texts, key } = languageOf(reply.request)
  // A service may have said that its answer is no page.
  reply.removeHeader('content-security-policy')
  return show(reply.code(refusal.status), refusal.textIn(key), html`<p><a href="/">${texts.drawings}</a>`)
}

/** The lists are beside each other. */
export const listFrame = (texts: PageTexts, current: '/' | '/models', user: User, isOwner: boolean): Frame => ({
  tabs: [
    { address: '/', name: texts.drawings, isCurrent: current === '/' },
    { address: '/models', name: texts.models, isCurrent: current === '/models' },
  ],
  tools: accountTools(user, isOwner, texts),
})

/** The few pages that lead into the editor: signing in, and the list of drawings. */
export function addPages(app: FastifyInstance, { accounts, sessions, drawings, cards, coedit }: Services): void {
  // Whoever only asks for headers gets those of the page; at `/enter` he must not use up a ticket.
  const alsoHead = { exposeHeadRoute: true }

  app.get('/', alsoHead, async (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'))
    const language = languageOf(request)
    // Accounts are compared by `key`. The result decides which tools the frame offers; the route
    // that adds accounts checks again for itself.
    const frame = listFrame(language.texts, '/', user, user.key === accounts.owner().key)
    return show(reply, language.texts.drawings, await drawingCards(cards.of(user), language), frame)
  })

  app.post<{ Body: URLSearchParams }>('/drawings', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'), 303)
    const drawing = drawings.create(user, { name: request.body.get('name') ?? '' })
    // After a 303 the browser fetches the next page with GET, so reloading it doesn't create a
    // second drawing.
    return reply.redirect(editorAddress(drawing.id), 303)
  })

  app.get<{ Params: { id: string }; Querystring: { of?: string } }>('/drawings/:id/picture', async (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    // An image is asked for here, so a redirect to the login page would be of no use.
    if (!user) throw new Refusal('UNAUTHORIZE')
    const drawing = drawings.open(user, request.params.id, 'read', 'drawing')
    // `of` is the revision that the page expects. No picture counts as -1, so even the default 0
    // waits for one. With `of=7` revision 6 is too old, while 7 and 8 will do.
    const isThere = () => (drawings.picture(drawing)?.revision ?? -1) >= Number(request.query.of ?? 0)
    // Looks again every 50 milliseconds and stops as soon as the picture is there. When the time
    // is over, the answer is whatever exists by then, perhaps an older picture or none.
    for (const end = Date.now() + PICTURE_TIME; !isThere() && Date.now() < end; ) await wait(50)
    // An older one isn't what will be at this address.
    const caching = isThere() ? 'private, max-age=31536000, immutable' : 'no-store'
    // Type and body below both depend on this value, so that the empty SVG is never sent as a PNG.
    const bytes = drawings.pictureBytes(drawing)
    return reply
      .type(bytes ? 'image/png' : 'image/svg+xml')
      .headers({ 'cache-control': caching, 'x-content-type-options': 'nosniff' })
      .send(bytes ?? NO_PICTURE)
  })

  app.post<{ Body: URLSearchParams }>('/accounts', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'), 303)
    // Thrown outside the `try` below, so it isn't answered with the page about adding a colleague.
    if (user.key !== accounts.owner().key) throw new Refusal('FORBIDDEN')
    const { texts, key } = languageOf(request)
    const back = html`<p><a href="/">${texts.back}</a>`
    const name = (request.body.get('account') ?? '').trim()
    try {
      // Built from the protocol and host of this request, so it leads to where the owner's browser
      // has reached the server. A `Refusal` from `invite` ends in the `catch` below.
      const address = `${request.protocol}://${request.host}/invitation?ticket=${accounts.invite(name)}`
      // A function as replacement puts the name in as it is. In a plain string `$` has a meaning:
      // `a$$b` would come out as `a$b`.
      const told = texts.sendAddress.replace('{name}', () => name)
      const { hostname } = request
      const isLocal = /^(localhost|127\.|\[::1\])/.test(hostname)
      return show(
        reply,
        texts.addColleague,
        html`<p>${told}<p><input class="address" value="${address}" aria-label="${told}" readonly autofocus>${
          isLocal ? html`<p class="aside">${texts.onlyHere.replace('{host}', () => hostname)}` : undefined
        }${back}`,
      )
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      const told = html`<p class="error" role="alert">${error.textIn(key)}${back}`
      return show(reply.code(error.status), texts.addColleague, told)
    }
  })

  // Serves the first look and the form that comes back after a failed try. In the second case the
  // reply already has the status of the refusal, which stays if the ticket still holds and becomes
  // 404 if not.
  const showInvitation = (reply: FastifyReply, ticket: string, problem?: string) => {
    const { texts } = languageOf(reply.request)
    const user = accounts.invited(ticket)
    // Most often it is one's own, which has let one in.
    const over = html`<p>${texts.invitationOver}<p><a href="/">${texts.drawings}</a>`
    if (!user) return show(reply.code(404), texts.signIn, over)
    return show(
      reply,
      texts.choosePassword.replace('{name}', () => user.displayName),
      html`
<form method="post" action="/invitation" class="upright">
<input type="hidden" name="ticket" value="${ticket}">
<input type="hidden" name="account" value="${user.account}" autocomplete="username">
<label>${texts.newPassword} <input name="password" type="password" autocomplete="new-password" minlength="8" required autofocus></label>
${problem ? html`<div class="error" role="alert">${problem}</div>` : undefined}
<button>${texts.goOn}</button>
</form>`,
    )
  }

  // Looking at it uses nothing up: programs that show a preview of an address do that as well.
  app.get<{ Querystring: { ticket?: string } }>('/invitation', alsoHead, (request, reply) =>
    showInvitation(reply, String(request.query.ticket ?? '')),
  )

  app.post<{ Body: URLSearchParams }>('/invitation', async (request, reply) => {
    const ticket = request.body.get('ticket') ?? ''
    try {
      // The `await` matters: it brings a rejection into the `catch` below, which shows the form
      // again with the same ticket.
      const colleague = await accounts.accept(ticket, request.body.get('password') ?? '')
      sessions.signIn(reply, colleague)
      // Awaited, so that the list has the samples when the browser gets there. A failure is only
      // logged: the colleague has been accepted and signed in by now, and shall come in all the
      // same.
      await drawSamplesFor(colleague, { drawings, cards }, allSamples).catch((error) =>
        console.warn('Somebody has come in without samples', error),
      )
      return reply.redirect('/', 303)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return showInvitation(reply.code(error.status), ticket, error.textIn(languageOf(request).key))
    }
  })

  app.post<{ Body: URLSearchParams }>('/share', (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/'), 303)
    const { body } = request
    // Changing who may open a drawing asks for the right `own`, where looking at its picture asks
    // for `read`.
    const drawing = drawings.open(user, body.get('drawing') ?? '', 'own')
    const member = accounts.find(body.get('account') ?? '')
    const { texts } = languageOf(request)
    if (!member) return show(reply.code(404), texts.share, html`<p>${texts.noAccount} <a href="/">${texts.back}</a>`)
    const right = body.get('right')
    // A value other than `edit` or `read` is passed on as undefined, that is, as no right at all.
    drawings.shareWith(drawing, member, right === 'edit' || right === 'read' ? right : undefined)
    // Comes after `shareWith`, so that whoever is told of the change finds the new rights.
    coedit.rightsChanged(drawing)
    return reply.redirect(pathInside(body.get('back') ?? undefined), 303)
  })

  // The target travels in a hidden field, so it outlasts any number of failed tries. The hint for
  // the owner is there as long as he has no password.
  const showLogin = (reply: FastifyReply, target: string, problem?: string) => {
    const { texts } = languageOf(reply.request)
    return show(
      reply,
      texts.signIn,
      html`
<form method="post" action="/login" class="upright">
<input type="hidden" name="RedirectUrl" value="${target}">
<label>${texts.account} <input id="username" name="account" autocomplete="username" required autofocus></label>
<label>${texts.password} <input id="password" name="password" type="password" autocomplete="current-password" required></label>
${problem ? html`<div class="error" role="alert">${problem}</div>` : undefined}
<button id="loginBtn">${texts.signIn}</button>
</form>
${accounts.owner().hasPassword ? undefined : html`<p class="aside">${texts.owner}`}`,
    )
  }

  app.get<{ Querystring: { RedirectUrl?: string } }>('/login', alsoHead, (request, reply) =>
    showLogin(reply, pathInside(request.query.RedirectUrl)),
  )

  app.post<{ Body: URLSearchParams }>('/login', async (request, reply) => {
    // The field comes back from the browser and may hold anything, so it goes through `pathInside`
    // again. That takes undefined for a missing value, where `get` gives null.
    const target = pathInside(request.body.get('RedirectUrl') ?? undefined)
    const { texts, key } = languageOf(request)
    const [account, password] = ['account', 'password'].map((name) => request.body.get(name) ?? '')
    try {
      const user = await accounts.checkPassword(account, password, request.ip)
      // One text for an unknown account and a wrong password, so the answer doesn't tell which it
      // was.
      if (!user) return showLogin(reply.code(401), target, texts.wrong)
      sessions.signIn(reply, user)
      return reply.redirect(target, 303)
    } catch (error) {
      // Too many tries, or a busy server: the form is there for the next one.
      if (!(error instanceof Refusal)) throw error
      return showLogin(reply.code(error.status), target, error.textIn(key))
    }
  })

  app.post('/logout', (request, reply) => {
    // Nobody checks for a user first: signing out with an ended session leads to the login page as
    // well.
    sessions.signOut(reply, [sessions.cookieOf(request)])
    return reply.redirect('/login', 303)
  })

  // The hidden account name tells password managers whose entry to update. The handler doesn't
  // read it, but takes the user from the session.
  const showPassword = (reply: FastifyReply, user: User, problem?: string) => {
    const { texts } = languageOf(reply.request)
    return show(
      reply,
      texts.changePassword,
      html`
<form method="post" action="/password" class="upright">
<input type="hidden" name="account" value="${user.account}" autocomplete="username">
${
  // The owner may have none yet.
  accounts.hasPassword(user)
    ? html`<label>${texts.presentPassword} <input name="present" type="password" autocomplete="current-password" required autofocus></label>`
    : undefined
}
<label>${texts.newPassword} <input name="password" type="password" autocomplete="new-password" minlength="8" required></label>
${problem ? html`<div class="error" role="alert">${problem}</div>` : undefined}
<button>${texts.changePassword}</button>
</form>
<p><a href="/">${texts.back}</a>`,
    )
  }

  app.get('/password', alsoHead, (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    return user ? showPassword(reply, user) : reply.redirect(loginAddress('/password'))
  })

  app.post<{ Body: URLSearchParams }>('/password', async (request, reply) => {
    const user = accounts.byToken(sessions.cookieOf(request))
    if (!user) return reply.redirect(loginAddress('/password'), 303)
    const { texts, key } = languageOf(request)
    // A missing field becomes an empty string, and is then treated like a wrong or too short
    // password.
    const [present, password] = ['present', 'password'].map((name) => request.body.get(name) ?? '')
    try {
      if (accounts.hasPassword(user) && !(await accounts.checkPassword(user.account, present, request.ip)))
        return showPassword(reply.code(401), user, texts.wrongPresent)
      // It ends all sessions, also those that others may have.
      await accounts.setPassword(user.account, password)
      // Has to follow `setPassword`, which ends this session too; a session begun before it would
      // be gone at once.
      sessions.signIn(reply, user)
      return reply.redirect('/', 303)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return showPassword(reply.code(error.status), user, error.textIn(key))
    }
  })

  /** The owner's way in, without typing: the ticket works once and is gone from the address at once. */
  app.get<{ Querystring: { ticket?: string; RedirectUrl?: string } }>('/enter', (request, reply) => {
    const owner = accounts.owner()
    // A good ticket makes the visitor the owner, even if his cookie belongs to somebody else.
    // Otherwise the cookie counts, so an address that has been used still works in a browser that
    // is signed in.
    const isLetIn = sessions.signInWithTicket(reply, owner, request.query.ticket ?? '')
    const user = isLetIn ? owner : accounts.byToken(sessions.cookieOf(request))
    // A stranger learns nothing of what there is.
    const last = user && cards.of(user).find(({ from }) => from === undefined)
    // An address that was asked for goes first, then the first of the user's cards without `from`,
    // then the list. For a stranger without `RedirectUrl` there is no card, so `/` remains and he
    // gets `/login?RedirectUrl=%2F`.
    const target = request.query.RedirectUrl
      ? pathInside(request.query.RedirectUrl)
      : last
        ? editorAddress(last.id)
        : '/'
    // The answer depends on a ticket that works once, so a stored redirect must not be used again.
    reply.header('cache-control', 'no-store')
    return reply.redirect(user ? target : loginAddress(target))
  })
}
