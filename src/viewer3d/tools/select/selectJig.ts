import type { FileView } from '../../viewer/fileView.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'
import type { Capture } from '../../viewer/picking/selectModelHelper.ts'

const everything: Capture = { face: true, edge: true, point: true }

export const isPicked = ({ selectJig }: FileView, what: keyof Capture): boolean =>
  (selectJig.getCapture ?? everything)[what]

/** Says which of faces, edges and points the pointer may pick, whatever tool is in use. */
export class SelectJig extends BaseJig {
  override updateAttr({ operationId }: JigAttr): void {
    const what = operationId as keyof Capture
    if (!(what in everything)) return
    this.selectJig.removeHover()
    this.selectJig.capture = { ...everything, ...this.selectJig.capture, [what]: !isPicked(this.view, what) }
  }
}
