/** Pages without a secure connection have no clipboard of their own, only what a key or a click may copy. */
function copyAsByKey(parts: Readonly<Record<string, string>>): void {
  const before = document.activeElement as HTMLElement | null
  const field = document.createElement('textarea')
  field.value = 'x'
  field.style.position = 'fixed'
  field.style.opacity = '0'
  const write = (event: ClipboardEvent) => {
    event.preventDefault()
    event.stopImmediatePropagation()
    for (const [type, text] of Object.entries(parts)) event.clipboardData?.setData(type, text)
  }
  // A dialog lets the keyboard go nowhere else.
  const place = before?.closest('[role=dialog]') ?? document.body
  place.append(field)
  field.select()
  window.addEventListener('copy', write, true)
  const isCopied = document.execCommand('copy')
  window.removeEventListener('copy', write, true)
  field.remove()
  before?.focus()
  if (!isCopied) throw new Error('The browser refused')
}

/** Puts a text on the clipboard in one or several forms, by their types such as "text/html". */
export async function copyText(parts: Readonly<Record<string, string>>): Promise<void> {
  if (!navigator.clipboard) return copyAsByKey(parts)
  const blobs = Object.entries(parts).map(([type, text]) => [type, new Blob([text], { type })])
  await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))])
}
