import type { Session } from '#common/protocol/records.ts'
import type { DbUser } from '#common/user.ts'

interface SessionApi {
  getSession(): Promise<Session>
}

const statusOf = (error: unknown) => (error as { status?: number } | undefined)?.status

/**
 * Whose page this is. The sign-in cookie is out of reach for scripts, so the page asks the server for the session and
 * keeps its token for the life of the window.
 */
export async function openSession(api: SessionApi, user: DbUser): Promise<'signedIn' | 'signedOut'> {
  try {
    const { user: owner, token } = await api.getSession()
    user.setToken(token)
    user.writeData({
      id: owner.id,
      account: owner.account,
      displayName: owner.displayName,
      type: owner.type,
      organization: owner.organization,
      organizationId: owner.organizationId,
      identify: owner.identify,
    })
    return 'signedIn'
  } catch (error) {
    if (statusOf(error) === 401) return 'signedOut'
    throw error
  }
}

/** The sign-in page, which leads back here. */
export const loginAddress = ({ pathname, search }: Pick<Location, 'pathname' | 'search'>): string =>
  `/login?RedirectUrl=${encodeURIComponent(pathname + search)}`
