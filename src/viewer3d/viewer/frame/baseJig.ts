import type { FileView } from '../fileView.ts'
import type { SelectModelHelper } from '../picking/selectModelHelper.ts'
import type { SceneView } from '../sceneView.ts'

/** What panels read and send. */
export type JigAttr = Record<string, any>

/**
 * A tool of the viewer. It lives from its first use until it is destroyed, so it keeps its state while its panel is
 * closed. The pointer speaks to the tool that was opened last.
 */
export class BaseJig {
  readonly sceneView: SceneView
  readonly selectJig: SelectModelHelper
  readonly isCompare: boolean
  /** The values of its panel. */
  dlgAttr: JigAttr = {}

  constructor(readonly view: FileView) {
    this.sceneView = view.sceneView
    this.selectJig = view.selectJig
    this.isCompare = view.isCompare
  }

  /** Once, when the tool has been made. */
  init(): void {}

  /** Each time when somebody starts to use it. */
  prepare(): void | Promise<void> {}

  /** The pointer speaks to it from now on, or again after another tool: it says what may be picked. */
  takePointer(): void {}

  /** Takes what a panel or the toolbar sends; the toolbar sends `operationId`. */
  updateAttr(attr: JigAttr): void {
    Object.assign(this.dlgAttr, attr)
  }

  /** What a panel reads. */
  getAttr(): JigAttr {
    return this.dlgAttr
  }

  /** Its panel was closed. */
  clearJig(): void {}

  /** It is forgotten. */
  destroyJig(): void {}

  _onMouseDown(_event: PointerEvent): void {}
  _onMouseMove(_event: PointerEvent): void {}
  _onMouseUp(_event: PointerEvent): void {}
}

export type JigClass = new (view: FileView) => BaseJig

/** Whether a tool listens to the pointer at all. */
export const takesPointer = (jig: BaseJig): boolean =>
  (['_onMouseDown', '_onMouseMove', '_onMouseUp'] as const).some((name) => jig[name] !== BaseJig.prototype[name])
