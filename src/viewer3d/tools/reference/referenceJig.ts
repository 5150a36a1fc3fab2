/*
 * One jig serves four operations: prepare emits the requests for measure and profile data, and
 * updateAttr looks up which dialog belongs to an operation id.
 */
import { JIGID, REFERENCEFUNCID } from '../../model/ids.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'

const panels: Record<string, JIGID> = {
  [REFERENCEFUNCID.CREATEREFERENCE]: JIGID.REFERNECEOBJ,
  [REFERENCEFUNCID.MANEGEREFERENCE]: JIGID.REFERNECEOBJMANAGE,
  [REFERENCEFUNCID.CREATECS]: JIGID.REFERNECECS,
  [REFERENCEFUNCID.MANAGECS]: JIGID.REFERNECECSMANAGE,
}

/** Opens the panels of reference objects and coordinate systems. */
export class ReferenceJig extends BaseJig {
  override prepare(): void {
    this.view.events.emit('loadMeasureData')
    this.view.events.emit('loadProfileData')
  }

  override updateAttr({ operationId }: { operationId?: string }): void {
    // Without an entry for the id there is no panel, and nothing opens.
    const panel = panels[operationId ?? '']
    if (panel) this.view.JigDlgManager.openDlg(panel)
  }
}
