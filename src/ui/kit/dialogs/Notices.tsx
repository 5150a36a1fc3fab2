import { App, Button, Space } from 'antd'
import { useEffect, useRef } from 'react'
import { guid } from '#common/ids.ts'
import { setNotifier } from '#common/program/notify.ts'
import { useText } from '../context.ts'

/** Seconds that a notice stays; errors want to be read. */
const duration = { info: 3, success: 3, warning: 6, error: 8 } as const

/** Milliseconds in which the same notice isn't given twice: when a hundred things fail at once, one reads it once. */
const TOLD = 1000

/** Gives the lower layers their voice while the page is shown. */
export function Notices() {
  const { message, modal } = App.useApp()
  const text = useText()
  const told = useRef(new Map<string, number>())
  useEffect(
    () =>
      setNotifier({
        tell: (id, values, kind = 'info') => {
          const content = text(id, values as Record<string, string>)
          const now = performance.now()
          if (now - (told.current.get(content) ?? -TOLD) < TOLD) return
          told.current.set(content, now)
          // The same notice again takes the place of the first.
          message.open({ key: content, type: kind, content, duration: duration[kind] })
        },
        ask: (id, answers, values) =>
          new Promise((resolve) => {
            // The key that led here would press a button: what it does by itself comes behind its handlers.
            setTimeout(() => {
              const done = (answer?: string) => {
                resolve(answer)
                dialog.destroy()
              }
              const buttonsId = guid()
              const dialog = modal.confirm({
                title: text(id, values as Record<string, string>),
                onCancel: () => resolve(undefined),
                focusable: { autoFocusButton: null },
                // A dialog below holds the keyboard until this one is there, and would hand it to the first button.
                afterOpenChange: (shown) => {
                  const buttons = shown && document.getElementById(buttonsId)
                  if (!buttons) return
                  buttons.inert = false
                  buttons.querySelector<HTMLElement>('.ant-btn-primary')?.focus()
                },
                // The kit's windows leave their margins to the parts, which a question has not.
                styles: { container: { padding: 16 } },
                footer: (
                  <Space
                    id={buttonsId}
                    inert
                    // A key that is held down has been pressed before the question was read.
                    onKeyDown={(event) => event.repeat && event.preventDefault()}
                    style={{ marginTop: 16, width: '100%', justifyContent: 'flex-end' }}
                  >
                    {answers.map((answer, i) => (
                      <Button
                        key={answer}
                        type={i === answers.length - 1 ? 'primary' : 'default'}
                        onClick={() => done(answer)}
                      >
                        {text(answer)}
                      </Button>
                    ))}
                  </Space>
                ),
              })
            })
          }),
      }),
    [message, modal, text],
  )
  return null
}
