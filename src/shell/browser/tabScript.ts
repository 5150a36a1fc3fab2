import { shortcutLetter } from '#common/page/typing.ts'

/** What a tab's page says to the program. */
export type TabReport = { title: string; url: string } | { signIn: true } | { close: true } | { open: string }

export const REPORT_BINDING = 'velmoraReport'
export const TAB_WORLD = 'velmora'

/** Runs in each page of a tab, out of reach of its scripts. It travels as text, so it may name nothing from outside. */
function watchPage(binding: string, letterOf: typeof shortcutLetter): void {
  if (window === window.top) return
  const report = (about: unknown) => (window as any)[binding]?.(JSON.stringify(about))
  const isField = (element: unknown) =>
    element instanceof HTMLElement && element.matches('input, textarea, [contenteditable]')

  window.addEventListener(
    'keydown',
    (event) => {
      const key = letterOf(event)
      // Selecting the texts of the page is no use in a drawing, and only in the way.
      if (key === 'a' && location.href.includes('Drawing') && !isField(event.target)) event.preventDefault()
      // The browser would close the window with all tabs.
      if (key === 'w' && !event.shiftKey) {
        event.preventDefault()
        report({ close: true })
      }
    },
    true,
  )

  // What would be a window of its own becomes a tab.
  const openLink = (event: MouseEvent) => {
    const link = event.composedPath().find((element) => element instanceof HTMLAnchorElement)
    const isBeside = link?.target === '_blank' || event.ctrlKey || event.metaKey || event.button === 1
    if (!link || !isBeside || event.button === 2 || event.defaultPrevented || link.origin !== location.origin) return
    event.preventDefault()
    report({ open: link.href })
  }
  window.addEventListener('click', openLink)
  window.addEventListener('auxclick', openLink)

  // A frame's first page may take over what the empty frame had, so nothing here holds on to a document.
  let told: string | undefined
  let hasForm = false
  setInterval(() => {
    if (document.readyState === 'loading') return
    if (document.title !== told) {
      told = document.title
      report({ title: told, url: location.href })
    }
    if (!hasForm && document.getElementById('username')) {
      hasForm = true
      report({ signIn: true })
    }
  }, 200)
}

export const tabScript = `(${watchPage})(${JSON.stringify(REPORT_BINDING)}, ${shortcutLetter})`

/** Also travels as text; account and password come as values. */
export function fillSignIn(account: string, password: string, isPressed: boolean): void {
  const fill = (id: string, value: string) => {
    const field = document.getElementById(id)
    if (!(field instanceof HTMLInputElement)) return
    field.value = value
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
  }
  fill('username', account)
  fill('password', password)
  if (isPressed) document.getElementById('loginBtn')?.click()
}
