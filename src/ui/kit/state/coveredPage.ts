/** What covers the page: the mask of a dialog, or the sign that it is at work. */
const COVER = '.ant-modal-mask:not(.ant-modal-mask-hidden), .page-cover'

const dialogAround = (target: EventTarget | null) => (target as Partial<Element> | null)?.closest?.('[role=dialog]')

/**
 * A key belongs to where it went down. What it opens gets neither the rest of it nor its repetitions: nobody has read
 * that yet.
 */
function guardOpening(page: Document, options: AddEventListenerOptions): void {
  const homes = new Map<string, Element | null | undefined>()
  const isStrange = ({ target, code }: KeyboardEvent) => {
    const dialog = dialogAround(target)
    return Boolean(dialog) && homes.has(code) && homes.get(code) !== dialog
  }
  const guard = (event: KeyboardEvent) => {
    if (event.type === 'keydown' && !event.repeat) homes.set(event.code, dialogAround(event.target))
    else if (isStrange(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  for (const type of ['keydown', 'keypress', 'keyup'] as const) page.addEventListener(type, guard, options)
}

/**
 * While something covers the page, no key reaches what lies behind. After a press beside a dialog the keyboard stays
 * where it was in the dialog.
 */
export function guardCoveredPage(page: Document, behind: Node | null = page.getElementById('app')): () => void {
  const stop = new AbortController()
  const options = { signal: stop.signal, capture: true }
  /** Where the keyboard was last outside of the page behind. */
  let last: HTMLElement | undefined
  const isBehind = (target: EventTarget | null) =>
    target === page.body || target === page.documentElement || Boolean(behind?.contains(target as Node))

  guardOpening(page, options)
  page.addEventListener('focusin', ({ target }) => (last = isBehind(target) ? last : (target as HTMLElement)), options)
  page.addEventListener(
    'mousedown',
    (event) => {
      const { target } = event as MouseEvent & { target: Element }
      if (target.closest('.ant-modal-wrap, .page-cover') && !target.closest('[role=dialog]')) event.preventDefault()
    },
    options,
  )
  page.addEventListener(
    'keydown',
    (event) => {
      const cover = [...page.querySelectorAll(COVER)].at(-1)
      if (!cover) return
      const dialog = cover.matches('.page-cover')
        ? undefined
        : cover.parentElement?.querySelector<HTMLElement>('[role=dialog]')
      // Lists and menus of the dialog lie beside it.
      if (dialog && !isBehind(event.target)) return
      event.stopImmediatePropagation()
      const home = last && dialog?.contains(last) ? last : dialog
      home?.focus({ preventScroll: true })
      // A letter arrives in the field that has the keyboard again; a button must not be pressed by the way.
      if (event.key.length > 1 || event.key === ' ' || event.ctrlKey || !home) event.preventDefault()
      if (event.key === 'Escape') home?.dispatchEvent(new KeyboardEvent('keydown', event))
    },
    options,
  )
  return () => stop.abort()
}
