import { feature } from '#common/feature.ts'
import { LayoutContextMenuView } from './layoutContextMenuView.ts'

export default feature({
  premount(editor) {
    editor.layoutContextMenuView = new LayoutContextMenuView(editor.drawingView)
  },
})
