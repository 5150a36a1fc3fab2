import { tell } from '#common/program/notify.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { CommandExternalInterface, ExternalUIAttrs } from '#editor/ports.ts'
import { CHOOSE_DRAWING, type ChosenDrawing } from './choice.ts'
import { INSERT_REFERENCE, REFERENCE_LIST, UPDATE_TIPS } from './keys.ts'

const COMMAND = 'insertExternalReference'

/** Started without a drawing, the command opens the list of references, and is over: one can draw beside the list. */
export function initExternalDrawing(app: Pick<VelmoraApp, 'dialogs' | 'registerCmdExternalUI'>): void {
  const externalUI: CommandExternalInterface = {
    checkAttrs: ({ attrs }: ExternalUIAttrs) => Boolean(attrs?.props),
    showModal(_attrs, answer) {
      app.dialogs.showPanel(REFERENCE_LIST, {})
      queueMicrotask(() => answer(undefined, 'closed'))
      return {}
    },
    hideModal() {},
  }
  app.registerCmdExternalUI({ cmd: COMMAND, key: REFERENCE_LIST, externalUI })
}

/** A drawing is chosen, looked at and placed; in place of a lost one when that is named. */
export function triggerSelectDrawing({ dialogs, drawing }: VelmoraEditor2d, replaces?: string): void {
  dialogs?.showDialog(CHOOSE_DRAWING, {
    titleIntlId: 'cmd.insertExternalReference',
    hidden: [drawing.id ?? ''],
    onConfirm: (chosen) => {
      const { drawingId, name } = chosen as ChosenDrawing
      dialogs.showDialog(INSERT_REFERENCE, { drawingId, name, replaces })
    },
  })
}

/** Without a drawing the list appears. */
export function placeReference(editor: VelmoraEditor2d, props?: { drawingId: string; [key: string]: unknown }): void {
  editor.triggerCmd(COMMAND, props && { props })
}

export function showUpdates({ dialogs }: VelmoraEditor2d): void {
  dialogs?.showPanel(UPDATE_TIPS, {})
}

/** Tells the users of drawings that refer to this one of its latest version. */
export async function notify(sourceDrawingId: string, { drawing }: VelmoraEditor2d, operator: string): Promise<void> {
  await ApiService.instance.syncNotify({
    header: {
      operator: operator || 'anonymity',
      documentId: drawing.id ?? '',
      sessionId: drawing.sessionMap.get(drawing.id ?? '') ?? '',
      commandName: 'xref',
    },
    input: { action: 'sync:drawing', type: '3', payload: { sourceDrawingId } },
  })
  tell('noun.externalReference.sent', {}, 'success')
}
