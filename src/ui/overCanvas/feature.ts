/*
 * Builds the boxes, menus and key suggestions over the canvas for each editor before it is
 * mounted, and ties their removal to its unmounting.
 */
import { feature } from '#common/feature.ts'
import { HoverInformationBox } from './hoverInformationBox.ts'
import { InfoBox } from './infoBox.ts'
import { ContextMenuController } from './menus/contextMenuController.ts'
import { SnapOverrideView } from './menus/snapOverrideView.ts'
import { HotKeySuggestions } from './menus/suggestions.ts'

declare module '#common/feature.ts' {
  interface EditorParts {
    snapOverrideView: SnapOverrideView
  }
}

/** Every editor has its own set over its canvas. */
export default feature({
  premount(editor) {
    const { drawingView: view } = editor
    // Grouped so that one object serves both for putting them on the editor under these names and
    // for destroying them later.
    const widgets = {
      infoBox: new InfoBox(view.canvasElement),
      hoverInformationBox: new HoverInformationBox(view.canvasElement),
      contextMenuController: new ContextMenuController(view.canvasElement),
    }
    Object.assign(editor, widgets)
    editor.snapOverrideView = new SnapOverrideView(view)
    // Not reachable through the editor, so the listener below keeps hold of it for destroying.
    const suggestions = new HotKeySuggestions(editor)
    editor.events.unMounted.onceEventListener(() => {
      for (const widget of [...Object.values(widgets), suggestions]) widget.destroy()
    })
  },
})
