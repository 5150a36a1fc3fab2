import { Button, Modal } from 'antd'
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { useText } from '../context.ts'
import type { OpenDialog } from './dialogs.ts'
import { convertModalFooter, type FooterButton, type FooterDescription } from './footer.ts'
import { startDrag } from '../state/useDrag.ts'

export interface DialogFrameProps {
  dialog: Pick<OpenDialog, 'emit' | 'close'>
  /** Gives the window a class of its own. */
  name?: string
  header?: { title?: string; titleIntlId?: string }
  footer?: FooterDescription
  width?: number | string
  /** Of the content. */
  height?: number | string
  draggable?: boolean
  mask?: boolean
  closeWithClickMask?: boolean
  closeOnPressEscape?: boolean
  hideClose?: boolean
  /** Content that grows moves nothing above it. */
  keepsPlace?: boolean
  /** It comes by itself, perhaps while somebody types: until it is there, no key is an answer. */
  unasked?: boolean
  /** Runs before a button acts; false keeps the dialog as it is. */
  clickEvent?(mode: string): Promise<boolean | void> | boolean | void
  /** Asked before the user leaves without a button. */
  mayClose?(): Promise<boolean>
  /** What the buttons hand over. */
  value?: unknown
  children?: ReactNode
}

export const MAIN_BUTTON = '.ant-modal-footer .ant-btn-primary'
/** Enter in a field means the main button, which acts once however often it is pressed. */
export function pressMain({ nativeEvent, currentTarget }: KeyboardEvent<HTMLElement>): void {
  if (nativeEvent.isComposing) return
  currentTarget.closest('.ant-modal')?.querySelector<HTMLElement>(MAIN_BUTTON)?.click()
}
/** Where there are no buttons, the arrows lead from page to page. */
const MAIN = `${MAIN_BUTTON}, .ant-modal-body [role=tab][aria-selected=true]`

/**
 * The keyboard begins at what has `data-focus`, or in the first field there, else at the main button. A dialog below holds the focus until this one is
 * there, so it can't have it from the start.
 */
function focusMain(window: HTMLElement | null): void {
  const marked = window?.querySelector<HTMLElement>('[data-focus]')
  const firstField = marked?.matches('div') ? marked.querySelector('input') : undefined
  // What is typed takes the place of what stands there.
  firstField?.select()
  const wanted = firstField ?? marked
  // Unless the content has taken it, by a field of its own.
  const isInside = window?.querySelector('.ant-modal-body')?.contains(document.activeElement)
  const mains = isInside ? [] : [...(window?.querySelectorAll<HTMLElement>(MAIN) ?? [])]
  // The buttons stand below the pages.
  const main = wanted ?? mains.at(-1)
  main?.focus()
}

/** What was typed while the dialog opened comes behind what the drawing had taken before. */
function typeAgain(window: HTMLElement | null, keys: readonly string[]): void {
  const end = keys.indexOf('Enter')
  const text = keys.slice(0, end < 0 ? undefined : end).join('')
  if (text && document.activeElement?.matches('input, textarea')) document.execCommand('insertText', false, text)
  if (end < 0) return
  setTimeout(() => {
    const main = window?.querySelector<HTMLElement>(MAIN_BUTTON)
    // Without buttons the field itself knows what Enter means.
    if (main) main.click()
    else document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  })
}

/** Whoever has clicked between the fields is in none of them: Enter means the main button again. */
function confirmBeside(window: HTMLElement | null): void {
  const dialog = window?.closest<HTMLElement>('[role=dialog]')
  dialog?.addEventListener('keydown', ({ key, repeat, target }) => {
    if (key === 'Enter' && !repeat && target === dialog) window?.querySelector<HTMLElement>(MAIN_BUTTON)?.click()
  })
}

const CHOSEN = '[role=listbox]:not([aria-multiselectable=true]) [role=option][aria-selected=true]'

/** Who has clicked one of several pictures has chosen it: Enter goes on from there. */
function confirmChoice(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter' || !(event.target as Element).matches(CHOSEN)) return
  const main = event.currentTarget.querySelector<HTMLElement>(MAIN_BUTTON)
  if (!main) return
  event.preventDefault()
  main.click()
}

/** The window of every dialog: title bar, content, and buttons from a short description. */
export function DialogFrame(props: DialogFrameProps) {
  const { dialog, name, header, footer, width, height, draggable = true, mask = true, hideClose, children } = props
  const text = useText()
  const [open, setOpen] = useState(true)
  const [busy, setBusy] = useState(props.unasked ?? false)
  const [offset, setOffset] = useState({ x: 0, y: 0 })
  /** Where it opened, in pixels from the top; the middle of the page until then. */
  const [top, setTop] = useState<number>()
  /** The button that closed it; without one the user merely left. */
  const [closedBy, setClosedBy] = useState<string>()
  const frame = useRef<HTMLDivElement>(null)
  /** Keys for the field in which the keyboard begins, from the time before it is there. */
  const early = useRef<string[] | undefined>([])
  const keepEarly = (event: KeyboardEvent<HTMLElement>) => {
    const { key, ctrlKey, metaKey, altKey, target, currentTarget } = event
    // A key that is held down answers one question: a field may have led to the button.
    if (key === 'Enter' && event.repeat && (target as Element).matches('button')) event.preventDefault()
    const isTyped = key === 'Enter' || (key.length === 1 && !ctrlKey && !metaKey && !altKey)
    if (!early.current || !isTyped || (target as Element).matches('input, textarea')) return
    if (!currentTarget.querySelector('[data-focus]')) return
    event.preventDefault()
    event.stopPropagation()
    early.current.push(key)
  }

  const click = async ({ mode = '', handle }: FooterButton) => {
    setBusy(true)
    try {
      if (handle) await handle()
      else if ((await props.clickEvent?.(mode)) !== false) {
        dialog.emit(mode, props.value)
        if (mode === 'apply') return
        setClosedBy(mode)
        setOpen(false)
      }
    } catch (error) {
      console.error(error)
      tell('tips.dialog.failed', {}, 'error')
    } finally {
      setBusy(false)
    }
  }

  const title = header?.title ?? (header?.titleIntlId && text(header.titleIntlId))
  return (
    <Modal
      open={open}
      className={name && `dialog-${name}`}
      width={width}
      mask={{ enabled: mask, closable: props.closeWithClickMask ?? false }}
      keyboard={props.closeOnPressEscape ?? true}
      closable={!hideClose && { disabled: props.unasked && busy, 'aria-label': text('noun.dialog.close') }}
      centered={top === undefined}
      style={top === undefined ? undefined : { top }}
      // Without a mask the drawing below stays in use.
      wrapProps={mask ? undefined : { style: { pointerEvents: 'none' } }}
      styles={height ? { body: { height } } : undefined}
      title={
        draggable ? (
          <div
            className="dialog-title"
            onPointerDown={(event) => startDrag(event, (dx, dy) => setOffset({ x: offset.x + dx, y: offset.y + dy }))}
          >
            {title}
          </div>
        ) : (
          title
        )
      }
      modalRender={(window) => (
        <div
          ref={frame}
          role="presentation"
          style={{ transform: `translate(${offset.x}px, ${offset.y}px)`, pointerEvents: 'auto' }}
          onKeyDownCapture={keepEarly}
          onKeyDown={confirmChoice}
        >
          {window}
        </div>
      )}
      onCancel={async () => (await props.mayClose?.()) !== false && setOpen(false)}
      afterOpenChange={(shown) => {
        if (!shown) return dialog.close(closedBy)
        if (props.keepsPlace && frame.current) setTop(frame.current.getBoundingClientRect().top - offset.y)
        focusMain(frame.current)
        confirmBeside(frame.current)
        if (props.unasked) setBusy(false)
        dialog.emit('showed')
        const keys = early.current ?? []
        early.current = undefined
        // Behind what has just been written there, which React has to hear of first.
        if (keys.length) queueMicrotask(() => typeAgain(frame.current, keys))
      }}
      footer={convertModalFooter(footer).map((button) => (
        <Button
          key={button.intlId}
          type={button.type}
          danger={button.danger}
          // Enter means the answer that stands out, and not the cross at the top.
          autoFocus={button.type === 'primary'}
          loading={button.loading}
          disabled={busy}
          onClick={() => click(button)}
        >
          {text(button.intlId)}
        </Button>
      ))}
    >
      {children}
    </Modal>
  )
}
