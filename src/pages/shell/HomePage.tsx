/*
 * Draws the window around the tabs and the start page that shows while currentTabId is -1. Actions
 * go to the shell through ask and sendFile, while tabs and environment are read through hooks.
 * Dialogs are wrapped in promises, so that signing in can wait for their outcome, and messages
 * logged by the shell drive the window title and the question about an update. Signing in and
 * opening a package share one busy state, and an open menu or dialog covers the frames.
 */
import { Alert, Button } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import type { LogMessage } from '#shell/protocol.ts'
import { useEvent, useEventValue, useKit, useText } from '#ui/kit/context.ts'
import { useEnvironment, useQuestion, useShell, useTabs } from './context.ts'
import { login, type ShowDialog } from './signIn.ts'
import { TabFrames } from './TabFrames.tsx'
import { TabStrip } from './TabStrip.tsx'

/** The dialogs of the program, each with the word that ended it. */
function useDialogs(): { showDialog: ShowDialog; showSettings(): void } {
  const shell = useShell()
  const { dialogs } = useKit()
  const showDialog: ShowDialog = (name) =>
    new Promise((resolve) => {
      // The value comes with 'confirm' and the ending word with 'closed', so it has to be held
      // between the two events.
      let value: string | undefined
      dialogs.showDialog(name, {}, (event, payload) => {
        if (event === 'confirm') value = payload
        if (event !== 'closed') return
        // 'swap' goes back to the caller without a word to the shell. Endings other than the three
        // named here, such as a cancel, give undefined.
        if (payload !== 'confirm' && payload !== 'continue') return resolve(payload === 'swap' ? ['swap'] : undefined)
        // The promise resolves only when the shell has dealt with the ending, so the caller
        // doesn't run ahead of it. With finally a failed request releases the caller too.
        shell.ask('endDialog', name, [payload, value]).finally(() => resolve([payload, value]))
      })
    })
  const showSettings = () =>
    dialogs.showDialog('SystemSetting', {}, (event, payload) => {
      // The settings dialog closes with this word from its button for changing the server, and the
      // choice of server opens only after that.
      if (event === 'closed' && payload === 'selectingHost') void showDialog('SelectingHost')
    })
  return { showDialog, showSettings }
}

/** How far an update has come, in the title of the window. */
function useUpdates(): void {
  const shell = useShell()
  const text = useText()
  const sure = useQuestion()
  const title = `Velmora CAD ${useEnvironment().version}`
  useEffect(() => void (document.title = title), [title])
  // Held in state so that the listener stays the same function on every render. What it closes
  // over, such as title, is therefore what the first render saw.
  const [hear] = useState(() => ({ message, data }: LogMessage) => {
    console.log('收到了信息：', message, data)
    const { percent, version } = (data ?? {}) as { percent?: number; version?: string }
    if (message === 'confirmDownload') tell('shell.update.started')
    // A percent of 41.6 is shown as '41.60%'.
    if (message === 'download-progress') document.title = `${percent?.toFixed(2)}% - ${text('shell.update.progress')}`
    if (message === 'no-update') tell('shell.update.none')
    if (message === 'update-failed') tell('shell.update.failed', {}, 'error')
    // These three messages end the progress, so the title goes back from the percentage to name
    // and version. Every other message leaves here with the title as it is.
    if (!['no-update', 'update-failed', 'update-ready'].includes(message)) return
    document.title = title
    if (message === 'update-ready')
      void sure({
        message: text('shell.update.ready', { version: version ?? '' }),
        confirmButtonText: 'shell.update.install',
        cancelButtonText: 'shell.update.later',
      }).then((isSure) => void (isSure && shell.ask('installUpdate')))
  })
  useEvent(shell.logged, hear)
}

/** The window of the program: the strip of tabs, their pages, and a page of its own while none is on top. */
export function HomePage() {
  const text = useText()
  const shell = useShell()
  const { server, settings, hasUpdates } = useEnvironment()
  const { currentTabId } = useTabs()
  const { showDialog, showSettings } = useDialogs()
  const { dialogs } = useKit()
  const hasDialog = useEventValue(dialogs.changed, () => dialogs.open.length > 0)
  const [isMenuOpen, setIsMenuOpen] = useState(false)
  const [busy, setBusy] = useState(false)
  const file = useRef<HTMLInputElement>(null)
  useUpdates()

  useEffect(() => {
    // The browser would close the window with all tabs.
    const closeTab = (event: KeyboardEvent) => {
      // With Shift held the key keeps its usual meaning.
      if (shortcutLetter(event) !== 'w' || event.shiftKey) return
      // Read from the shell at the time of the press, so the listener needn't be renewed when
      // another tab comes up. Without a tab on top the press is left to the browser.
      if (shell.tabs.currentTabId === -1) return
      event.preventDefault()
      void shell.ask('closeCurrentTab')
    }
    window.addEventListener('keydown', closeTab)
    return () => window.removeEventListener('keydown', closeTab)
  }, [shell])

  const signIn = async () => {
    // The menu offers it as well, and the server may take its time.
    if (busy) return
    setBusy(true)
    await login(shell, showDialog, text('shell.online')).finally(() => setBusy(false))
  }
  const openPackage = async (chosen?: File) => {
    // Choosing a file can end without one, and then nothing is sent and busy stays as it was.
    if (!chosen) return
    // Blocks both buttons of the start page. The finally below follows the catch, so busy is
    // cleared after a failure as well as after a success.
    setBusy(true)
    await shell
      .sendFile(chosen)
      .catch(() => tell('shell.openPackage.failed', {}, 'error'))
      .finally(() => setBusy(false))
  }

  // Each key is also the end of a text id: 'signIn' gets its label from 'shell.signIn'. The entry
  // for updates appears only where the environment has them.
  const menu = [
    { key: 'signIn', onClick: signIn },
    { key: 'openPackage', onClick: () => file.current?.click() },
    { key: 'chooseServer', onClick: () => void showDialog('SelectingHost') },
    { key: 'settings', onClick: showSettings },
    ...(hasUpdates ? [{ key: 'checkForUpdates', onClick: () => void shell.ask('checkForUpdates') }] : []),
  ].map((item) => ({ ...item, label: text(`shell.${item.key}`) }))

  return (
    <div className="shell">
      <TabStrip menu={menu} isMenuOpen={isMenuOpen} setIsMenuOpen={setIsMenuOpen} />
      <TabFrames isCovered={isMenuOpen || hasDialog} />
      <main hidden={currentTabId !== -1}>
        <h1>Velmora CAD</h1>
        {!settings.isOnline && <Alert type="warning" showIcon title={text('shell.offline')} />}
        <Button type="primary" loading={busy} onClick={signIn}>
          {text('shell.signIn')}
        </Button>
        <p>{text('shell.signIn.help', { server: new URL(server).host })}</p>
        <Button disabled={busy} onClick={() => file.current?.click()}>
          {text('shell.openPackage')}
        </Button>
        <Button onClick={() => void showDialog('SelectingHost')}>{text('shell.chooseServer')}</Button>
        <input
          ref={file}
          type="file"
          accept=".vmd,.v3d"
          hidden
          onChange={({ target }) => {
            // The file has to be taken out first, because clearing the value also empties the list
            // of files.
            void openPackage(target.files?.[0])
            // The same file may be chosen again.
            target.value = ''
          }}
        />
      </main>
    </div>
  )
}
