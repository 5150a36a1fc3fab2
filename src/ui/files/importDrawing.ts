import { tell } from '#common/program/notify.ts'
import { editorAddress } from '#common/protocol/endpoints.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { withLoading } from '../kit/state/withLoading.ts'

/** The server makes a drawing of a file that the user chooses, and the page goes there. */
export function importDrawing(app: VelmoraApp, kinds: readonly string[]): void {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = kinds.map((kind) => `.${kind}`).join()
  input.onchange = async () => {
    const [file] = input.files ?? []
    if (!file) return
    const id = await withLoading(app.importDrawing(file)).catch((error) => {
      console.warn(error)
      return false as const
    })
    if (id) location.assign(editorAddress(id))
    else tell('tips.import.failed', { name: file.name }, 'error')
  }
  input.click()
}
