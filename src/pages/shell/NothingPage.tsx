/*
 * Shows that the server can't be reached and leads back to the given address, by a button or by
 * itself once the browser is online again.
 */
import { DisconnectOutlined } from '@ant-design/icons'
import { Button } from 'antd'
import { useEffect } from 'react'
import { useText } from '#ui/kit/context.ts'

/** Stands in a tab whose server is out of reach. */
export function NothingPage({ back }: { back: string | null }) {
  const text = useText()
  const title = text('shell.projects')
  // The parse check comes first because new URL throws on a malformed text. 'about:blank' parses
  // but fails the protocol test, so it gets neither button nor retry.
  const isAddress = back !== null && URL.canParse(back) && /^https?:$/.test(new URL(back).protocol)
  useEffect(() => {
    document.title = title
    if (!isAddress) return
    const retry = () => location.replace(back)
    window.addEventListener('online', retry)
    return () => window.removeEventListener('online', retry)
  }, [title, back, isAddress])
  return (
    <main className="shell-nothing">
      <DisconnectOutlined aria-hidden />
      <p>{text('shell.offline')}</p>
      {isAddress && <Button onClick={() => location.replace(back)}>{text('noun.retry')}</Button>}
    </main>
  )
}
