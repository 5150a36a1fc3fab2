import { isWritingAt } from '#commands/draw/multiText/textTarget.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

/** A double click on what is written opens the text editor there, elsewhere the command that edits the kind of entity. */
export function initUpdateEntityByDbClick(app: VelmoraApp): void {
  const { commands } = app.registries
  const editorOf = (type: string) => [...commands].findLast(({ spec }) => spec?.edits?.includes(type))?.name
  app.events.drawingViewDbClick.addEventListener((event) => {
    const { editor } = app
    if (!editor) return
    const view = editor.drawingView
    if (!view.canUpdateEntityByDbClick) {
      view.canUpdateEntityByDbClick = true
      return
    }
    // The first click has shown the grips, and the second may have pressed one.
    if (editor.activeCmdSpec?.cmd === 'moveVertex') editor.cancelCmd()
    if (editor.hasActiveCmd) return
    const dbPoint = view.getPosInViewportByEvent(event)
    const entity = view.getSelectUtil().getEntityByPos(dbPoint, view.getTransformInActiveViewport())
    if (!entity) return
    const cmdName = isWritingAt(entity, dbPoint) ? 'updateMultiText' : editorOf(entity.typeName)
    if (cmdName) editor.triggerCmd(cmdName, { entity, dbPoint })
    else if (entity.editableInOwnDialog()) editor.triggerCmd('editEntity', { entityId: entity.id })
  })
}
