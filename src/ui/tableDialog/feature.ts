/*
 * Ties the insert-table command to its lazily loaded dialog, with a check in which 0 rows count as
 * none.
 */
import { CmdName } from '#commands/framework/cmdName.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

export default feature({
  panels: { insertTableDialog: () => import('./InsertTableDialog.tsx') },
  init: bindDialog(CmdName.INSERT_TABLE, 'insertTableDialog', {}, { checkAttrs: ({ attrs }) => Boolean(attrs?.rows) }),
})
