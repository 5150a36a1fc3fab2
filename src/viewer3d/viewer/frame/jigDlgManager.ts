import type { JIGID } from '../../model/ids.ts'
import { Observable } from '../observable.ts'
import type { JigAttr } from './baseJig.ts'
import type { JigManager } from './jigManager.ts'

/** Opens, closes and feeds the panels of the tools. */
export class JigDlgManager {
  readonly visibleControler = new Map<JIGID, Observable<boolean>>()
  readonly curActiveDlgId = new Observable<JIGID | undefined>(undefined)
  /** The panels that are open, in the order of their opening. */
  readonly openDlgs = new Observable<readonly JIGID[]>([])

  constructor(private readonly jigs: JigManager) {}

  /** Whether the panel of a tool is open. */
  getDlgController(id: JIGID): Observable<boolean> {
    let flag = this.visibleControler.get(id)
    if (!flag) this.visibleControler.set(id, (flag = new Observable(false)))
    return flag
  }

  getJigAttr(id: JIGID): JigAttr {
    return this.jigs.getJig(id)?.getAttr() ?? {}
  }

  /** Opens a panel; one that is open is closed. */
  openDlg(id: JIGID): void {
    const flag = this.getDlgController(id)
    if (flag.value) {
      this.closeDlg(id)
      return
    }
    const jig = this.jigs.createJig(id)
    void jig.prepare()
    flag.value = true
    this.openDlgs.value = [...this.openDlgs.value, id]
    this.curActiveDlgId.value = id
  }

  closeDlg(id: JIGID, destroyJigAfterClose = false): void {
    this.getDlgController(id).value = false
    this.openDlgs.value = this.openDlgs.value.filter((other) => other !== id)
    if (this.curActiveDlgId.value === id) this.curActiveDlgId.value = undefined
    this.jigs.clearJig(id)
    if (destroyJigAfterClose) this.jigs.destroyJig(id)
  }

  updateDlg(id: JIGID, attr: JigAttr): void {
    this.jigs.updateJigAttr(id, attr)
  }

  activeDlg(id: JIGID): void {
    this.curActiveDlgId.value = id
    this.jigs.activeJig(id)
  }
}
