/*
 * Lets the user take the official server or type one of his own. The typed text is read into host
 * on every render, and confirm checks it in steps: its form, then whether the server answers, then
 * whether the user means it. Each step that fails gives false, and the value of the dialog is
 * either 'official' or the host.
 */
import { Input, Radio } from 'antd'
import { useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { readHost, serverAddress } from '#shell/servers/hosts.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { useEnvironment, useQuestion, useShell } from './context.ts'

/** The choice of the drawing server. */
export default function SelectingHost({ dialog }: DialogContentProps) {
  const text = useText()
  const shell = useShell()
  const sure = useQuestion()
  const { settings, officialHost } = useEnvironment()
  // 'official' and 'unknown' are words that stand in place of a host. With either of them the
  // official choice is preselected and the field starts empty.
  const isOwn = !['official', 'unknown'].includes(settings.host)
  const [isOfficial, setIsOfficial] = useState(!isOwn)
  const [customHost, setCustomHost] = useState(isOwn ? settings.host : '')
  const host = readHost(customHost)

  /** Whether the server that was typed answers, and is meant. */
  const confirm = async (): Promise<boolean> => {
    if (isOfficial) return true
    // An empty field is refused without a message.
    if (!customHost.trim()) return false
    // The official host is refused when typed, since it has a choice of its own. It is compared
    // after readHost, not as the raw text.
    const problem = !host ? 'shell.server.notHost' : host === officialHost ? 'shell.server.isOfficial' : undefined
    if (problem || !host) {
      tell(problem ?? '', {}, 'error')
      return false
    }
    tell('shell.server.probing')
    // The network is asked only once the form of the host is right, and the message on failure
    // names the exact address that was tried.
    const address = `${serverAddress(host)}/login`
    if (!(await shell.ask('probe', address))) {
      tell('shell.server.unreachable', { address }, 'error')
      return false
    }
    const isSure = await sure({ title: text('shell.server.sure'), message: text('shell.server.sure.text', { host }) })
    if (!isSure) console.log('用户取消了操作')
    return isSure
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'shell.server' }}
      footer={['cancel', 'confirm']}
      width={380}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
      value={isOfficial ? 'official' : host}
    >
      <Radio.Group
        className="server-choice"
        value={isOfficial}
        onChange={({ target }) => setIsOfficial(target.value)}
        options={[
          { value: true, label: text('shell.server.official', { server: officialHost }) },
          { value: false, label: text('shell.server.custom') },
        ]}
      />
      <Input
        aria-label={text('shell.server.host')}
        placeholder="cad.example.com"
        disabled={isOfficial}
        value={customHost}
        onChange={({ target }) => setCustomHost(target.value)}
      />
    </DialogFrame>
  )
}
