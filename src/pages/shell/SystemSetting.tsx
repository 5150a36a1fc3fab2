/*
 * Shows the settings for language, server, kept password and stored packages. Each change goes to
 * the shell at once, so the dialog has nothing to collect at its end and needs a single button.
 * The server is the exception: the dialog closes with 'selectingHost', and showSettings in
 * HomePage.tsx then opens the choice of server.
 */
import { Button, Input, Select, Space } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { LANGUAGE_LOCALES } from '#common/program/messages.ts'
import { formatBytes } from '#shell/packages/formatBytes.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { speak, useEnvironment, useShell } from './context.ts'

/** Account and password for the server in use, kept by the system. */
function KeptPassword() {
  const text = useText()
  const shell = useShell()
  const { account, keepsPasswords } = useEnvironment()
  const [name, setName] = useState('')
  const [password, setPassword] = useState('')
  // There are three states: no store gives a notice, a kept account can only be forgotten, and
  // otherwise a new one can be typed. The hooks stand above these returns because React needs the
  // same hooks on every render.
  if (!keepsPasswords) return text('shell.system.noStore')
  if (account)
    return (
      <Space>
        {account}
        <Button onClick={() => shell.ask('keepPassword', account)}>{text('shell.system.forget')}</Button>
      </Space>
    )
  // The same request serves for keeping and forgetting: here it carries a password, while the
  // button above sends the account alone.
  const keep = async () => {
    await shell.ask('keepPassword', name.trim(), password)
    // The password leaves the state of the page once the shell has answered. If the request fails,
    // this line isn't reached and the text stays in its field.
    setPassword('')
  }
  return (
    <Space.Compact>
      <Input
        placeholder={text('shell.system.account')}
        aria-label={text('shell.system.account')}
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <Input.Password
        placeholder={text('shell.system.password')}
        aria-label={text('shell.system.password')}
        autoComplete="new-password"
        visibilityToggle={false}
        value={password}
        onChange={({ target }) => setPassword(target.value)}
      />
      <Button disabled={!name.trim() || !password} onClick={keep}>
        {text('shell.system.keep')}
      </Button>
    </Space.Compact>
  )
}

function PackageCache() {
  const text = useText()
  const shell = useShell()
  // Undefined until the first answer, which shows as '…'. The button is disabled then, and also at
  // 0, when there is nothing to clear.
  const [size, setSize] = useState<number>()
  // Stays the same function as long as the shell does, so the effect measures on mount and not on
  // every render. After clearing, the button calls it again to show the new size.
  const measure = useCallback(() => void shell.ask('packageSize').then(setSize), [shell])
  useEffect(measure, [measure])
  return (
    <Space>
      {size === undefined ? '…' : formatBytes(size)}
      <Button disabled={!size} onClick={() => shell.ask('clearPackages').then(measure)}>
        {text('shell.system.clear')}
      </Button>
    </Space>
  )
}

export default function SystemSetting({ dialog }: DialogContentProps) {
  const text = useText()
  const shell = useShell()
  // With an empty settings.language the select has no value and shows the name that belongs to the
  // lang attribute of the document as its placeholder.
  const { settings, server } = useEnvironment()
  return (
    <DialogFrame dialog={dialog} header={{ titleIntlId: 'shell.system' }} footer={['confirm']} width={460}>
      <div className="param-fields">
        <label htmlFor="language">{text('shell.system.language')}</label>
        <span>
          <Select
            id="language"
            value={settings.language || undefined}
            placeholder={LANGUAGE_LOCALES.find(({ locale }) => locale === document.documentElement.lang)?.name}
            options={LANGUAGE_LOCALES.map(({ lang, name }) => ({ value: lang, label: name }))}
            onChange={(language) => {
              // Called before the request goes out, so it doesn't wait for the shell to store the
              // choice.
              speak(language)
              void shell.ask('setLanguage', language)
            }}
          />
        </span>
        <label htmlFor="server">{text('shell.system.server')}</label>
        <span>
          {new URL(server).host}{' '}
          <Button id="server" onClick={() => dialog.close('selectingHost')}>
            {text('shell.system.change')}
          </Button>
        </span>
        <label>{text('shell.system.signIn')}</label>
        <span>
          <KeptPassword />
        </span>
        <label>{text('shell.system.packages')}</label>
        <span>
          <PackageCache />
        </span>
      </div>
    </DialogFrame>
  )
}
