import { tell } from '#common/program/notify.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { LayoutLike } from '#database/core/drawing/drawing.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** What the tabs of the sheets do to the drawing. */

const transactionOf = ({ drawing, drawingView }: VelmoraEditor2d, layout?: LayoutLike) =>
  new BatchRequestTransaction(drawing, drawingView, layout ? [layout] : [])

export async function addLayout(editor: VelmoraEditor2d): Promise<void> {
  const names = new Set(editor.drawing.layouts.map((layout) => layout.attrs.name))
  const word = editor.intl.formatMessage('noun.layout')
  let number = names.size + 1
  while (names.has(`${word}${number}`)) number++
  const transaction = transactionOf(editor)
  const layout = transaction.newLayout(`${word}${number}`)
  const committed = transaction.commit('addLayout')
  editor.switchToLayout(editor.drawing.layouts.indexOf(layout as LayoutLike))
  await committed
}

export async function deleteLayout(editor: VelmoraEditor2d, layout: LayoutLike): Promise<void> {
  if (editor.drawing.activeLayout === layout) editor.switchToLayout(-1)
  const transaction = transactionOf(editor, layout)
  transaction.destroyEntity(layout as never)
  await transaction.commit('deleteLayout')
}

export async function renameLayout(editor: VelmoraEditor2d, layout: LayoutLike, name: string): Promise<void> {
  if (!name || name === layout.attrs.name) return
  const isSame = (other: string) => other.toLowerCase() === name.toLowerCase()
  const isTaken = editor.drawing.layouts.some((one) => one !== layout && isSame(one.attrs.name))
  // The first tab has a name as well.
  if (isTaken || isSame(editor.intl.formatMessage('footbar.model'))) {
    tell('tips.name.taken', {}, 'warning')
    return
  }
  const transaction = transactionOf(editor, layout)
  layout.updateAttrs((draft) => {
    draft.name = name
  })
  transaction.updateEntity(layout)
  await transaction.commit('updateLayout')
}

/** Numbers of sheets change when a colleague takes one away; what this window calls them doesn't. */
export const findLayout = ({ drawing }: VelmoraEditor2d, cid: string): LayoutLike | undefined =>
  drawing.layouts.find((layout) => layout.cid === cid)

/** How many of the tabs fit into the left half of the status bar. The first is the model. */
export function updateVisibleLayoutIndex(
  names: readonly string[],
  windowWidth: number,
  measure: (text: string) => number,
): number {
  let room = (windowWidth - 80) / 2 - 60
  const hidden = names.findIndex((name) => {
    room -= measure(name) + 30
    return room < 0
  })
  return hidden < 0 ? names.length : hidden
}
