import type { DbEntity } from '#database/core/objects/entity.ts'
import type { IdlePointer } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { PickGesture } from '../selection/pickGesture.ts'
import type { SelectionArea } from '../selection/selectionArea.ts'
import { CmdName } from './cmdName.ts'
import type { EditorHost } from './host.ts'

/** A table selects the cell that was clicked. */
type SelectsInside = DbEntity & { onSelectClicked?(pos: Point, keys: { shift?: boolean }): void }

/**
 * What the pointer does while no command runs: it presses grips, selects by click, window and lasso. With Shift what is
 * picked leaves the selection, or joins it when none of it is selected.
 */
export function createIdlePointer(editor: EditorHost): IdlePointer {
  const view = editor.drawingView
  const { drawing } = editor
  const { selectSet } = drawing

  const onPick = (entities: DbEntity[], area?: SelectionArea, pos?: Point) => {
    const [clicked] = entities as SelectsInside[]
    if (pos && clicked?.onSelectClicked) {
      const isInside = !view.keyShift && selectSet.getSelectNum() === 1 && selectSet.has(clicked)
      clicked.onSelectClicked(pos, { shift: view.keyShift })
      // Pulled on, the pointer selects all cells on its way.
      if (isInside) editor.triggerCmd(CmdName.BOX_SELECT_DRAG, { startPos: pos, entities: [clicked] })
      return
    }
    const selected = view.keyShift ? entities.filter((entity) => selectSet.has(entity)) : []
    if (selected.length) selectSet.removeEntities(selected)
    else if (entities.length) selectSet.addEntities(entities, area?.isRectSelect ? area.rect : null)
  }

  let gesture: PickGesture | undefined
  const picking = () => {
    gesture ??= new PickGesture({ view, select: view.getSelectUtil().setRequireEditable(false), onPick })
    return gesture
  }

  /** A grip that starts its own command comes before the grips that move. */
  const pressGrip = (event: PointerEvent): boolean => {
    const pos = view.getPosInViewportByEvent(event)
    const transform = view.getTransformInActiveViewport()
    const select = view.getSelectUtil()
    const command = select.getCmdGripPointMap(pos, transform, selectSet.cmdGripPointMap)
    if (command?.action) {
      editor.triggerCmd(command.action, { existCommandGripPoint: command })
      return true
    }
    const grip = select.selectGripPoints(pos, transform, selectSet.gripPointMap)
    const entity = grip && drawing.getObject(grip.modelId)
    if (!entity) return false
    const index = selectSet.gripPointMap.get(grip.modelId)?.indexOf(grip.icon) ?? 0
    const gripPoint = { ...grip.icon.position }
    const pressed = { entity, index, gripPoint, startPos: gripPoint }
    // Ctrl copies, also when it is held already.
    return editor.triggerCmd(CmdName.MOVE_VERTEX, { ...pressed, tabCtrl: event.ctrlKey }) !== false
  }

  return {
    onPointerDown(event) {
      if (!drawing.finished) return
      // With Shift the entity is meant, also where a grip lies on it.
      if (gesture?.isActive || view.keyShift || !pressGrip(event)) picking().press(event)
    },
    onPointerMove: (event) => gesture?.move(event),
    onPointerUp: (event) => gesture?.release(event),
    onDoubleClick() {},
    pressGrip,
    cancel: () => gesture?.cancel() ?? false,
  }
}
