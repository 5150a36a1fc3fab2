const CLASS = 'pdfPrintIframe'
const UNTIL_LOADED = 500
const UNTIL_BACK = 200

/** Hands a document to the printer by the dialog of the system, through a hidden frame of the page. */
export function openWindowPrint(bytes: Uint8Array<ArrayBuffer>, page: Document = document): void {
  const frame = page.querySelector<HTMLIFrameElement>(`.${CLASS}`) ?? page.createElement('iframe')
  frame.className = CLASS
  // A frame that isn't laid out loads no document.
  Object.assign(frame.style, { visibility: 'hidden', position: 'fixed', width: '0', height: '0', border: '0' })
  const address = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }))
  const waitUntilBack = () => {
    // The dialog may take its time to open, and until then the page has the keyboard.
    let wasAway = false
    const timer = setInterval(() => {
      wasAway ||= !page.hasFocus()
      if (!wasAway || !page.hasFocus()) return
      clearInterval(timer)
      frame.remove()
      URL.revokeObjectURL(address)
    }, UNTIL_BACK)
  }
  frame.onload = () => {
    const timer = setInterval(() => {
      if (frame.contentDocument && frame.contentDocument.readyState !== 'complete') return
      clearInterval(timer)
      frame.contentWindow?.focus()
      frame.contentWindow?.print()
      waitUntilBack()
    }, UNTIL_LOADED)
  }
  frame.src = address
  page.body.append(frame)
}
