import { feature } from '#common/feature.ts'

export default feature({
  mount: (editor) => editor.drawingView.coordinate.readCurrent(),
})
