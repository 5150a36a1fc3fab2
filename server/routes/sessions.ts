import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

export default routes({
  endpoints: sessionEndpoints,
  handlers: ({ accounts, sessions, drawings }) => ({
    session: ({ request }) => {
      // A page that stood open while its session ended still has the old token; the cookie is newer.
      const token = [sessions.tokenOf(request), sessions.cookieOf(request)].find((held) => accounts.byToken(held))
      const user = accounts.byToken(token)
      if (!user || !token) throw new Refusal('UNAUTHORIZE')
      const { id, account, displayName } = user
      // Whoever set the server up looks after what all share.
      const identify = user.key === accounts.owner().key ? 'admin' : 'member'
      return { user: { id, account, displayName, identify }, token }
    },

    logout: ({ request, reply }) => {
      sessions.signOut(reply, [sessions.tokenOf(request), sessions.cookieOf(request)])
      return { result: true }
    },

    // The body says what was found: clients read a lost session from `code`, not from the status.
    writeAuth: ({ user, query }) => {
      if (!user) return { code: 401, data: { updateAuth: false, isPublic: false } }
      const drawing = drawings.find(query.drawingId ?? '')
      const access = drawing && drawings.access(user, drawing)
      if (!access) return { code: 404, data: { updateAuth: false, isPublic: false, noAuth: true } }
      return { code: 200, data: { updateAuth: access !== 'read', isPublic: Boolean(drawing.public) } }
    },

    exportAuth: ({ user, drawing }) => ({
      result: { update: drawings.access(user, drawing) !== 'read', export: true },
    }),
  }),
})
