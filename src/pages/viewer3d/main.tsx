/*
 * Starts the viewer page: registers the texts, reads the address and shows either the help or a
 * model. The address decides which host supplies the model: a package, one stored model or two to
 * compare. Texts have to be registered before anything is shown, because titles and notices are
 * looked up at once. Whatever fails on the way ends in a plain notice at the bottom of this
 * module.
 */
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { convertLanguage, intlHelper, readIntlByLocalStorage } from '#common/program/messages.ts'
import { newVersionTexts, tellOfNewVersions } from '#common/page/newVersion.ts'
import { UserError } from '#common/program/notify.ts'
import { refusals } from '#common/protocol/refusals.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { DbUser } from '#common/user.ts'
import { HttpClient } from '#database/api/httpClient.ts'
import { AppContext } from '#ui/kit/context.ts'
import { DialogManager } from '#ui/kit/dialogs/dialogs.ts'
import { DialogHost } from '#ui/kit/dialogs/DialogHost.tsx'
import { ErrorBoundary } from '#ui/kit/ErrorBoundary.tsx'
import { Notices } from '#ui/kit/dialogs/Notices.tsx'
import { PageTheme } from '#ui/kit/theme.ts'
import { WidgetKit } from '#ui/kit/WidgetKit.tsx'
import type { FileView } from '#viewer3d/viewer/fileView.ts'
import type { ViewerHost } from '#viewer3d/viewer/host.ts'
import { loginAddress, openSession } from '../editor/session.ts'
import { gatherTools } from './features.ts'
import { compareHost } from './host/compare/compareHost.ts'
import { openModelHost } from './host/modelHost.ts'
import { openPackageHost } from './host/packageLoader.ts'
import { modelRefusals } from './messages.ts'
import { ViewerPage } from './ViewerPage.tsx'
import './viewer.css'

declare global {
  interface Window {
    /** For tests and for whoever looks into the page. */
    VelmoraViewer?: FileView
  }
}

const tools = gatherTools()
const theme = new PageTheme(document.documentElement)
const { intl } = intlHelper
const text = (id: string, values?: Record<string, string>) => intl.formatMessage({ id }, values)

function speak(): void {
  intlHelper.registerFeatureMessages(tools.messages)
  // Each refusal becomes a message under its code, with the prefix refusal. in front; the status
  // is left out because it is no text.
  intlHelper.registerFeatureMessages(
    Object.fromEntries(Object.entries(refusals).map(([code, { status, ...texts }]) => [`refusal.${code}`, texts])),
  )
  intlHelper.registerFeatureMessages({ ...modelRefusals, ...newVersionTexts })
  const language = readIntlByLocalStorage()
  intlHelper.changeLanguage(language)
  // The page itself has to name its language too, for hyphenation and screen readers.
  document.documentElement.lang = convertLanguage(language)
}

/** The model that the address names, or nothing when somebody has to sign in first. */
async function openHost(address: URLSearchParams): Promise<ViewerHost | undefined> {
  const folder = address.get('package')
  // A package is opened before any session is asked for, so it needs no sign-in.
  if (folder) return openPackageHost(folder)
  const user = DbUser.instance
  const http = new HttpClient({
    gateway: location.origin,
    // A function, so the token is read when it is needed and one that is set later still counts.
    authorization: () => (user.token ? `Bearer ${user.token}` : undefined),
  })
  const session = await openSession({ getSession: () => http.call(sessionEndpoints.session, {}) }, user)
  if (session === 'signedOut') {
    // Replaces the entry in the history, so that going back doesn't lead to this page and straight
    // on to the login again.
    location.replace(loginAddress(location))
    return undefined
  }
  const model = address.get('model')
  // Thrown as a UserError, so that the notice at the end tells this reason instead of the general
  // one.
  if (!model) throw new UserError('viewer3d.page.noModel')
  const other = address.get('compare')
  if (!other) return openModelHost(http, model)
  // Both are opened at the same time, and if either fails there is no comparison. The order stays:
  // model is left, compare is right.
  const [left, right] = await Promise.all([model, other].map((id) => openModelHost(http, id)))
  return compareHost(left, right)
}

/** Puts something on the page, with what the kit needs round it. */
function show(dialogs: DialogManager, content: ReactNode): void {
  // Called once for a visit, with either the help or the viewer, since each call makes a new root.
  createRoot(document.getElementById('app') as HTMLElement).render(
    <WidgetKit intl={intlHelper} theme={theme}>
      <AppContext value={{ app: { intl }, dialogs }}>
        <ErrorBoundary title={text('tips.dialog.failed')} retry={text('noun.retry')}>
          {content}
        </ErrorBoundary>
      </AppContext>
    </WidgetKit>,
  )
}

async function showHelp(): Promise<void> {
  // Loaded on demand, so that whoever opens a model doesn't fetch the help. Its texts come along
  // and are registered before the title needs one.
  const [{ default: MeasureHelp }, { helpTexts }] = await Promise.all([
    import('./help/MeasureHelp.tsx'),
    import('./help/texts.ts'),
  ])
  intlHelper.registerFeatureMessages(helpTexts)
  document.title = `${text('help.title')} – Velmora CAD`
  show(new DialogManager([]), <MeasureHelp />)
}

async function startup(): Promise<void> {
  speak()
  tellOfNewVersions()
  const address = new URLSearchParams(location.search)
  // Help comes before the host, and therefore needs neither a session nor a model.
  if (address.has('help')) return showHelp()
  const host = await openHost(address)
  // The browser is already on its way to the login, so nothing is drawn.
  if (!host) return
  document.title = `${host.fileInfo.name} – Velmora CAD`
  // These dialogs are fetched through their import functions and not with the page.
  const dialogs = new DialogManager([
    ['model-choice', () => import('./dialogs/ModelChoice.tsx')],
    ['recompare', () => import('./dialogs/RecompareNotice.tsx')],
  ])
  show(
    dialogs,
    <>
      <Notices />
      <ViewerPage host={host} tools={tools} />
      <DialogHost />
    </>,
  )
}

// Reached when something fails before the page is drawn, such as a missing model or a refused
// request. What fails while React draws is the business of the ErrorBoundary.
startup().catch((error) => {
  console.error(error)
  // Only a UserError carries a message meant for the reader; the details of others go to the
  // console.
  const reason = error instanceof UserError ? text(error.messageId, error.values as never) : text('viewer3d.notLoaded')
  // Nothing of the page is there yet that could say it better.
  const notice = Object.assign(document.createElement('p'), { className: 'viewer-notice', textContent: reason })
  const back = Object.assign(document.createElement('a'), {
    href: '/models',
    textContent: text('viewer3d.page.models'),
  })
  // Added to the element directly, without React, which may not have been started.
  document.getElementById('app')?.append(notice, back)
})
