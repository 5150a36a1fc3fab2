import { JIGID } from '../../model/ids.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { Kept, KeptObjects } from './keptObjects.ts'
import { isOfModel, type ReferenceObject, type ReferenceSystem } from './referenceObjStore.ts'

/** A row of the lists in which the user's objects are managed. */
export interface ManagedRow {
  name: string
  visible: boolean
  isUnsaved: boolean
  /** A message identifier. */
  type: string
  /** The coordinate system in use. */
  isCurrent?: boolean
  /** Belongs to the model, and is never deleted. */
  isFixed?: boolean
}

/** What the lists send; each names a row. */
export interface ManageMessages {
  edit: string
  remove: string
  toggle: string
  /** Once more, after the server didn't take it. */
  save: string
  /** Makes a coordinate system the one in use. */
  use: string
}

export abstract class ManageJig<V extends Kept> extends BaseJig {
  /** The tool that changes one. */
  protected abstract readonly editor: JIGID
  protected abstract get kept(): Pick<KeptObjects<V, never>, 'map' | 'setVisible' | 'save' | 'delete'>
  protected abstract rowOf(value: V): Pick<ManagedRow, 'type' | 'isCurrent' | 'isFixed'>

  override getAttr(): { rows: ManagedRow[] } {
    return {
      rows: [...this.kept.map.values()].map((value) => {
        const { name, visible, isUnsaved = false } = value
        return { name, visible, isUnsaved, ...this.rowOf(value) }
      }),
    }
  }

  override updateAttr({ edit, remove, toggle, save }: Partial<ManageMessages>): void {
    const { kept, view, editor } = this
    const value = kept.map.get(edit ?? remove ?? toggle ?? save ?? '')
    if (!value) return
    if (remove) void kept.delete(value)
    if (toggle) void kept.setVisible(value, !value.visible)
    if (save) void kept.save(value)
    if (!edit) return
    if (view.JigDlgManager.getDlgController(editor).value) view.JigDlgManager.activeDlg(editor)
    else view.JigDlgManager.openDlg(editor)
    view.JigDlgManager.updateDlg(editor, { edit })
  }
}

export class ReferenceObjManageJig extends ManageJig<ReferenceObject> {
  protected override readonly editor = JIGID.REFERNECEOBJ

  protected override get kept() {
    return this.view.referenceObjStore.objects
  }

  protected override rowOf({ referenceType }: ReferenceObject) {
    return { type: `manage_dialog['${referenceType}']` }
  }
}

export class ReferenceCSManageJig extends ManageJig<ReferenceSystem> {
  protected override readonly editor = JIGID.REFERNECECS

  protected override get kept() {
    return this.view.referenceObjStore.systems
  }

  protected override rowOf({ name, isCurrent }: ReferenceSystem) {
    const isFixed = isOfModel(name)
    return { type: `manage_dialog['${isFixed ? 'world' : 'system'}']`, isCurrent, isFixed }
  }

  override updateAttr(attr: Partial<ManageMessages>): void {
    super.updateAttr(attr)
    const used = this.kept.map.get(attr.use ?? '')
    if (used) void this.view.referenceObjStore.use(used)
  }
}
