import { openDownloadDialog } from '#common/page/page.ts'
import { tell } from '#common/program/notify.ts'

const CLASS = 'pdfPrintIframe'
/** Safari never says that a document is there, and would print its own viewer. */
const LONGEST_LOADING = 4000
const UNTIL_LOADED = 500
const UNTIL_BACK = 200

/**
 * Hands a document to the printer by the dialog of the system, through a hidden frame of the page. Where that can't be, it
 * becomes a file of this name.
 */
export function openWindowPrint(bytes: Uint8Array<ArrayBuffer>, fileName: string, page: Document = document): void {
  const frame = page.querySelector<HTMLIFrameElement>(`.${CLASS}`) ?? page.createElement('iframe')
  frame.className = CLASS
  // A frame that isn't laid out loads no document.
  Object.assign(frame.style, { visibility: 'hidden', position: 'fixed', width: '0', height: '0', border: '0' })
  const file = new Blob([bytes], { type: 'application/pdf' })
  const address = URL.createObjectURL(file)
  const end = () => {
    frame.remove()
    URL.revokeObjectURL(address)
  }
  const handOver = setTimeout(() => {
    frame.onload = null
    end()
    openDownloadDialog(file, fileName)
    tell('tips.print.asFile', { name: fileName })
  }, LONGEST_LOADING)
  const waitUntilBack = () => {
    // The dialog may take its time to open, and until then the page has the keyboard.
    let wasAway = false
    const timer = setInterval(() => {
      wasAway ||= !page.hasFocus()
      if (!wasAway || !page.hasFocus()) return
      clearInterval(timer)
      end()
    }, UNTIL_BACK)
  }
  frame.onload = () => {
    clearTimeout(handOver)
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
