import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DrawingEditor } from '../editor/drawingEditor.ts'
import { CustomRightClickType } from '../settings/defaults.ts'

type MenuEditor = Pick<DrawingEditor, 'drawing' | 'drawingView' | 'events' | 'systemSetting' | 'triggerCmd'> & {
  readonly hoverInformationBox?: { hideEl(): void }
}
type WithCells = DbEntity & { hasFocusCells?: boolean }

/** The entity at a place of the canvas. */
export function getEntityByPos(mousePos: Point, { drawingView: view }: MenuEditor): DbEntity | undefined {
  const transform = view.getTransformInActiveViewport()
  return view.getSelectUtil().getEntityByPos(transform.clone().inverse().apply(mousePos), transform)
}

/** Which menu is shown is decided by whoever listens: the program itself, or a discipline. */
export function triggerContextMenuForModel(mousePos: Point, editor: MenuEditor, entity?: DbEntity): void {
  const target = entity ?? getEntityByPos(mousePos, editor)
  editor.events.onTriggerContextMenu.dispatch(target ? { mousePos, entity: target } : { mousePos })
}

/** A selection of one kind has a menu of its own; answers whether it was asked for. */
export function triggerSelectedModelContextMenu(mousePos: Point, editor: MenuEditor, isMenuWanted: boolean): boolean {
  const [first, ...others] = editor.drawing.selectSet.data as WithCells[]
  if (!first || others.some(({ typeName }) => typeName !== first.typeName)) return false
  const { hasFocusCells } = first
  if (hasFocusCells !== undefined) {
    if (hasFocusCells) editor.triggerCmd('modifyTableCell', { entity: first })
    return hasFocusCells
  }
  if (isMenuWanted) triggerContextMenuForModel(mousePos, editor, first)
  return isMenuWanted
}

/** A right click while no command runs; `mousePos` is in canvas pixels. */
export function triggerContextMenu(mousePos: Point, editor: MenuEditor): void {
  editor.hoverInformationBox?.hideEl()
  const { customRightClick } = editor.systemSetting.basicSystemSetting.regular
  const isMenuWanted = customRightClick === CustomRightClickType.CONTEXT_MENU
  // Beside everything the click still means the selection.
  const isForSelection = triggerSelectedModelContextMenu(mousePos, editor, isMenuWanted)
  if (!isMenuWanted) return
  const entity = getEntityByPos(mousePos, editor)
  if (entity && !editor.drawing.selectSet.has(entity)) triggerContextMenuForModel(mousePos, editor, entity)
  else if (!isForSelection) triggerContextMenuForModel(mousePos, editor, entity)
}
