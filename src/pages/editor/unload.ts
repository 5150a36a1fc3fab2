import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

/** Asks the user to stay while changes are on their way, and closes everything when the page goes. */
export function guardUnload(app: VelmoraApp, page: Window = window): () => void {
  const handleBeforeUnload = (event: BeforeUnloadEvent) => {
    app.editor?.activeCmd?.leave?.()
    const { drawing } = app
    if (!drawing) return
    const queue = drawing.transactionQueue
    // What can't be sent from here any more is with the next page.
    const isLeft = queue?.isClosed && queue.isKept
    const isWaiting = !isLeft && (queue?.isEmpty === false || drawing.activeNextIdPromise !== undefined)
    // Of a block that is edited in place nothing has left this window.
    if (isWaiting || drawing.blockEditing?.session?.isChanged) event.preventDefault()
  }
  const leave = (event: PageTransitionEvent) => {
    // A page that the browser keeps may be shown again.
    if (event.persisted) return
    app.editor?.activeCmd?.leave?.()
    app.destroy()
    delete page.VelmoraApp
    end()
  }
  const end = () => {
    page.removeEventListener('beforeunload', handleBeforeUnload)
    page.removeEventListener('pagehide', leave)
  }
  page.addEventListener('beforeunload', handleBeforeUnload)
  page.addEventListener('pagehide', leave)
  return end
}
