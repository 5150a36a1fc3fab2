import type { DbUser } from '#common/user.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

type Page = Pick<Location, 'pathname' | 'search'>

/**
 * The sign-in page for whoever opened a shared drawing. It may let him in by his link, and leads back to the drawing;
 * nothing when the address names none.
 */
export function visitorLoginAddress({ pathname, search }: Page, password = '', isSignedIn = false): string | undefined {
  const given = new URLSearchParams(search)
  const drawingId = given.get('drawing') || given.get('drawingId')
  if (!drawingId) return undefined
  const query = new URLSearchParams({
    RedirectUrl: `${pathname}?${new URLSearchParams({ key: 'editor', drawing: drawingId })}`,
    FailedRedirectUrl: pathname + search,
    drawingId,
    link: isSignedIn ? '' : (given.get('link') ?? ''),
    password: isSignedIn ? '' : password,
  })
  return `/login?${query}`
}

/** For a visitor who has an account after all. */
export function handleVisitorLogin(app: Pick<VelmoraApp, 'linkPassword'>, user: DbUser, page = window.location): void {
  const isSignedIn = user.isLogin() && !user.isAnonymous
  const address = visitorLoginAddress(page, app.linkPassword, isSignedIn)
  if (!address) return
  user.removeData()
  page.assign(address)
}
