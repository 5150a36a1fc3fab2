import type { DialogName, DialogResult } from '#shell/protocol.ts'
import type { ShellClient } from './shellClient.ts'

/** Nothing when the user closed the dialog without an answer; "swap" is the wish for another server. */
export type ShowDialog = (name: DialogName) => Promise<DialogResult | ['swap'] | undefined>

/** Opens the drawing server in a tab, or goes there when one is open. */
export async function login(
  shell: Pick<ShellClient, 'ask' | 'tabs' | 'environment'>,
  showDialog: ShowDialog,
  title: string,
): Promise<void> {
  const open = shell.tabs.tabs.find(
    ({ type, url }) => type === 'Online' && url?.startsWith(`${shell.environment?.server}/`),
  )
  if (open) return shell.ask('focusTab', open.id)
  if (shell.environment?.settings.host === 'unknown') {
    const answer = await showDialog('Info')
    if (answer?.[0] === 'swap') await showDialog('SelectingHost')
    if (answer?.[0] !== 'continue') return
  }
  await shell.ask('createTab', { type: 'Online', title, showClose: true, url: await shell.ask('entrance') })
}
