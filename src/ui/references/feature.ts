/*
 * Registers the panels, the action, the tool and the texts for working with references. At the
 * start it ties the insert command to the list of references and begins to listen for notices. A
 * notice named 'xref' opens the panel of updates with the announced status, while the tool opens
 * the same panel without one.
 */
import { feature } from '#common/feature.ts'
import type { DrawingNotice } from '#common/protocol/records.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { CHOOSE_DRAWING } from './choice.ts'
import { COMPARE_BAR, INSERT_REFERENCE, REFERENCE_LIST, UPDATE_TIPS, VERSION_CHOICE } from './keys.ts'
import { initExternalDrawing, showUpdates } from './manager.ts'
import { messages } from './messages.ts'

/** Somebody has saved a version of a drawing that is shown in this one. */
function tellOfVersion(app: VelmoraApp, { commandName, content }: DrawingNotice): void {
  // One comparison at a time; the list says later what is new.
  if (commandName !== 'xref' || app.comparison?.comparing) return
  // The status travels as JSON text in the first entry of the content and is expected to have the
  // form of UpdateStatus.
  app.dialogs.showPanel(UPDATE_TIPS, { status: JSON.parse(content[0].payload) })
}

export default feature({
  init(app: VelmoraApp) {
    initExternalDrawing(app)
    app.events.notice.addEventListener((notice) => tellOfVersion(app, notice))
  },
  panels: {
    // Each panel's module is imported when its entry is called. The keys have to be those that
    // showPanel and showDialog are given.
    [CHOOSE_DRAWING]: () => import('./ChooseDrawingDialog.tsx'),
    [REFERENCE_LIST]: () => import('./ReferenceList.tsx'),
    [INSERT_REFERENCE]: () => import('./InsertReferenceDialog.tsx'),
    [VERSION_CHOICE]: () => import('./VersionChoice.tsx'),
    [COMPARE_BAR]: () => import('./CompareBar.tsx'),
    [UPDATE_TIPS]: () => import('./UpdateTips.tsx'),
  },
  actions: { showReferenceUpdates: showUpdates },
  tools: [
    {
      place: 'insert.references',
      order: 1.5,
      item: {
        key: 'ReferenceUpdates',
        icon: 'history',
        intlId: 'noun.externalReference.updates',
        action: 'showReferenceUpdates',
      },
    },
  ],
  messages,
})
