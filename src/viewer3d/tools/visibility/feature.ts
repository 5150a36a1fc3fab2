/*
 * Registers the tool that hides and shows marked parts, with its toolbar items, its texts and the
 * undo keys. The item ids come from the same constants that VisibleJig compares with
 * `operationId`. `listenForUndo` runs as `mount` and returns the function that takes its key
 * listener away again.
 */
import { JIGID } from '../../model/ids.ts'
import { type ToolBarSubItem, toolFeature } from '../../viewer/feature.ts'
import { listenForUndo } from './undoKeys.ts'
import { VISIBLEFUNCID, VisibleJig } from './visibleJig.ts'

/**
 * `hide` becomes `viewer3d.visible.hide`, which has to be among the messages below.
 */
const item = (id: string, order: number): ToolBarSubItem => ({ id, order, message: `viewer3d.visible.${id}` })

export default toolFeature({
  tools: { [JIGID.VISIBLE]: VisibleJig },
  mount: listenForUndo,
  toolbar: {
    visible: {
      id: JIGID.VISIBLE,
      message: 'viewer3d.visible',
      icon: 'M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12zM12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6z',
      order: 70,
      func: [item(VISIBLEFUNCID.HIDE, 1), item(VISIBLEFUNCID.ISOLATE, 2), item(VISIBLEFUNCID.SHOWALL, 3)],
      // VisibleJig ignores marked ids that are not in this map, so with an empty one it could hide
      // nothing.
      isThere: (view) => view.sceneView.meshDataMap.size > 0,
    },
  },
  messages: {
    'viewer3d.visible': {
      en: 'Hide and show parts',
      cn: '隐藏和显示零件',
      tw: '隱藏和顯示零件',
      ru: 'Видимость деталей',
    },
    'viewer3d.visible.hide': {
      en: 'Hide marked parts',
      cn: '隐藏所选零件',
      tw: '隱藏所選零件',
      ru: 'Скрыть отмеченные',
    },
    'viewer3d.visible.isolate': {
      en: 'Show only marked parts',
      cn: '仅显示所选零件',
      tw: '僅顯示所選零件',
      ru: 'Только отмеченные',
    },
    'viewer3d.visible.showAll': { en: 'Show all parts', cn: '显示全部零件', tw: '顯示全部零件', ru: 'Показать все' },
    'viewer3d.visible.nothing': {
      en: 'Click the parts first.',
      cn: '请先单击零件。',
      tw: '請先按一下零件。',
      ru: 'Сначала щёлкните детали.',
    },
  },
})
