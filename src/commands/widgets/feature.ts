/*
 * Puts an information box, a hover box and a context menu controller on the canvas of each editor
 * before it mounts, and makes them available as properties of that editor.
 */
import { feature } from '#common/feature.ts'
import { ContextMenuController } from './contextMenuController.ts'
import { HoverInformationBox } from './hoverInformationBox.ts'
import { InfoBox } from './infoBox.ts'

/** Every editor has its own set over its canvas. */
export default feature({
  premount(editor) {
    const { canvasElement } = editor.drawingView
    const widgets = {
      infoBox: new InfoBox(canvasElement),
      hoverInformationBox: new HoverInformationBox(canvasElement),
      contextMenuController: new ContextMenuController(canvasElement),
    }
    Object.assign(editor, widgets)
    // The same three objects are destroyed, once, when their editor unmounts.
    editor.events.unMounted.onceEventListener(() => {
      for (const widget of Object.values(widgets)) widget.destroy()
    })
  },
})
