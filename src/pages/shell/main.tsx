/*
 * Starts a shell page. It builds the objects that live as long as the page, registers the texts,
 * and waits for the client to fetch its tabs and environment before it renders for the first time.
 * The address decides between the home page and the page for nothing, and a change of language
 * renders the same tree again.
 */
import { createRoot } from 'react-dom/client'
import { intlHelper } from '#common/program/messages.ts'
import { AppContext } from '#ui/kit/context.ts'
import { DialogManager } from '#ui/kit/dialogs/dialogs.ts'
import { DialogHost } from '#ui/kit/dialogs/DialogHost.tsx'
import { ErrorBoundary } from '#ui/kit/ErrorBoundary.tsx'
import kit from '#ui/kit/feature.ts'
import { Notices } from '#ui/kit/dialogs/Notices.tsx'
import { PageTheme } from '#ui/kit/theme.ts'
import { WidgetKit } from '#ui/kit/WidgetKit.tsx'
import { ShellContext, speak } from './context.ts'
import { HomePage } from './HomePage.tsx'
import { shellMessages } from './messages.ts'
import { NothingPage } from './NothingPage.tsx'
import { ShellClient } from './shellClient.ts'
import './shell.css'

const address = new URLSearchParams(location.search)
const { intl } = intlHelper
const theme = new PageTheme(document.documentElement)
const shell = new ShellClient()
/**
 * The shell's own dialogs are given as import functions, so their code is loaded only when one of
 * them is called.
 */
const dialogs = new DialogManager([
  ...Object.entries(kit.panels ?? {}),
  ['Info', () => import('./InfoDialog.tsx')],
  ['SelectingHost', () => import('./SelectingHost.tsx')],
  ['SystemSetting', () => import('./SystemSetting.tsx')],
])
intlHelper.registerFeatureMessages(kit.messages ?? {})
intlHelper.registerFeatureMessages(shellMessages)

const root = createRoot(document.getElementById('app') as HTMLElement)
/**
 * Rendering again into the same root updates the tree and keeps the state of its components. The
 * language and the texts of the error boundary are read anew in each call.
 */
const show = () =>
  root.render(
    <WidgetKit intl={{ language: intlHelper.language }} theme={theme}>
      <AppContext value={{ app: { intl }, dialogs }}>
        <ShellContext value={shell}>
          <ErrorBoundary title={intl.formatMessage('tips.dialog.failed')} retry={intl.formatMessage('noun.retry')}>
            <Notices />
            {address.get('key') === 'nothing' ? <NothingPage back={address.get('back')} /> : <HomePage />}
            <DialogHost />
          </ErrorBoundary>
        </ShellContext>
      </AppContext>
    </WidgetKit>,
  )

void shell.start().then(({ settings }) => {
  // The language must be set before the first show(), or the page would appear in another one. The
  // listener is added afterwards, so this first change does not cause a second rendering.
  speak(settings.language)
  show()
  // After the listeners the texts are there.
  intlHelper.eventChangeLanguage.addEventListener(() => queueMicrotask(show))
})
