/*
 * Subscribes a view to the events of its drawing and to its selection set. Changes of entities
 * mostly go to the view's own methods, while work on the scene alone runs inside view.changed. The
 * request for an image also sends an answer back. The caller has to keep the returned functions
 * and run them, or the listeners stay attached.
 */
import { changeRenderObjToArr } from './entityScene.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'

/** How pale everything else is while a block is edited in place. */
const DIMMED = 0.7

/** A drawing tells its views what changed. Returns the functions that end it. */
export function followDrawing(view: GpuDrawingView): (() => void)[] {
  // Read once: the listeners keep this scene even if the view should get another one.
  const { scene } = view
  const { events, selectSet } = view.drawing
  return [
    events.onAddEntity.addEventListener((entities) => view.onAddEntity(entities)),
    events.onUpdateEntity.addEventListener((entities, offset) => view.onUpdateEntity(entities, undefined, offset)),
    events.onDestroyEntity.addEventListener((entities) => view.onDestroyEntity(entities)),
    events.onNumbered.addEventListener((objects) => view.changed(() => scene.sortIn(objects))),
    events.onRerenderEntity.addEventListener((entities) => view.onRerenderEntity(entities)),
    events.onRerenderView.addEventListener(() => view.rerender()),
    events.onClearPreview.addEventListener((kind) => view.changed(() => scene.clearPreview(kind))),
    events.onStartEditBlock.addEventListener(() => view.dim(DIMMED)),
    events.onStopEditBlock.addEventListener(() => view.dim(0)),
    events.onAddIcon.addEventListener((icons) => view.changed(() => scene.addIcons(icons))),
    events.onRemoveIcon.addEventListener((icons) => view.changed(() => scene.removeIcons(icons))),
    events.onMoveIcon.addEventListener((icon, to) => view.changed(() => scene.moveIcon(icon, to))),
    events.onRerenderSelect.addEventListener((entities) => view.changed(() => scene.showSelected(entities))),
    events.onResetSelect.addEventListener((entities) => {
      view.changed(() => scene.restore(entities))
      view.sheetWork.mark(changeRenderObjToArr(entities))
    }),
    events.onRerenderAssistantEntityIfSelected.addEventListener((entities) =>
      view.onRerenderAssistantEntityIfSelected(entities),
    ),
    events.modelsToImage.addEventListener((request) => {
      // The picture goes back on the request object itself, so the sender must hold on to that
      // object to read it.
      const { models, imageWidth, imageHeight, background } = request
      request.resImage = view.modelsToImage(models, imageWidth, imageHeight, undefined, undefined, background)
    }),
    selectSet.onChange.addEventListener(() => {
      // Looked up at each change, because the view may have no hover; the assistants in the scene
      // follow the selection either way.
      view.hover?.handleSelectedBorder()
      view.changed(() => scene.assistants.followSelection())
    }),
  ]
}
