/*
 * Registers the tools for the tree of parts and the parts list, with a toolbar button, its items
 * and the texts in four languages. The `tools` map ties an id to the class that serves it:
 * StructureJig answers the toolbar, while the other two stand behind the dialogs that it opens.
 * Which items are there is worked out from the view, through the state of the tree dialog and
 * `isCompare`, so no state is kept here.
 */
import { JIGID, STRUCTUREFUNCID } from '../../model/ids.ts'
import { type ToolBarSubItem, toolFeature } from '../../viewer/feature.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { StructureBomJig } from './structureBomJig.ts'
import { StructureJig } from './structureJig.ts'
import { StructureTreeJig } from './structureTreeJig.ts'

/**
 * The same flag that StructureJig tests before it acts. The items for showing and hiding the tree
 * use it in opposite senses, so exactly one of them is there at a time.
 */
const isTreeOpen = (view: FileView) => view.JigDlgManager.getDlgController(JIGID.STRUCTURETREE).value

/**
 * The id is also the end of the message key: `bom` gives `viewer3d.structure.bom`. A new item
 * therefore needs its text under `messages` as well.
 */
const item = (id: string, order: number, isThere: ToolBarSubItem['isThere']): ToolBarSubItem => ({
  ...{ id, order, isThere },
  message: `viewer3d.structure.${id}`,
})

/**
 * `isThere` works on two levels, first for the whole button and then for an item. With the tree
 * closed, a comparison leaves just the item that shows it; outside a comparison the parts list
 * joins it.
 */
export default toolFeature({
  tools: {
    [JIGID.STRUCTURE]: StructureJig,
    [JIGID.STRUCTURETREE]: StructureTreeJig,
    [JIGID.STRUCTUREBOM]: StructureBomJig,
  },
  toolbar: {
    structure: {
      id: JIGID.STRUCTURE,
      message: 'viewer3d.structure',
      icon: 'M4 3h7v5H4zM13 11h7v4h-7zM13 17h7v4h-7zM7 8v11h6M7 13h6',
      order: 10,
      func: [
        item(STRUCTUREFUNCID.SHOWTREE, 1, (view) => !isTreeOpen(view)),
        item(STRUCTUREFUNCID.HIDETREE, 2, isTreeOpen),
        item(STRUCTUREFUNCID.BOM, 3, (view) => !view.isCompare),
      ],
      // Files have parts, but no tree.
      isThere: (view) => view.structureStore.getStructureTreeData.length > 0,
    },
  },
  messages: {
    'viewer3d.structure': { en: 'Parts', cn: '结构', tw: '結構', ru: 'Структура' },
    'viewer3d.structure.showTree': { en: 'Show tree', cn: '显示结构树', tw: '顯示結構樹', ru: 'Показать дерево' },
    'viewer3d.structure.hideTree': { en: 'Hide tree', cn: '隐藏结构树', tw: '隱藏結構樹', ru: 'Скрыть дерево' },
    'viewer3d.structure.bom': { en: 'Parts list', cn: 'BOM表', tw: 'BOM表', ru: 'Спецификация' },
    'viewer3d.panel.structureTree': { en: 'Parts', cn: '结构树', tw: '結構樹', ru: 'Дерево деталей' },
    'viewer3d.panel.structureBom': { en: 'Parts list', cn: 'BOM表', tw: 'BOM表', ru: 'Спецификация' },
    'viewer3d.tree.new_window_open': {
      en: 'Open in a new window',
      cn: '在新窗口中打开',
      tw: '在新視窗中開啟',
      ru: 'Открыть в новом окне',
    },
    'viewer3d.tree.restore': { en: 'As it was', cn: '还原', tw: '還原', ru: 'Вернуть вид' },
    'viewer3d.tree.hidden': { en: 'Hide', cn: '隐藏', tw: '隱藏', ru: 'Скрыть' },
    'viewer3d.tree.change_opacity': {
      en: 'Translucent or opaque',
      cn: '切换透明',
      tw: '切換透明',
      ru: 'Прозрачность',
    },
    'viewer3d.tree.hide_other_instances': {
      en: 'Show only this',
      cn: '隐藏其他实例',
      tw: '隱藏其他實例',
      ru: 'Скрыть остальные',
    },
    'viewer3d.tree.show_all_instances': {
      en: 'Show all',
      cn: '显示所有实例',
      tw: '顯示所有實例',
      ru: 'Показать все',
    },
    'viewer3d.tree.hide_all_instances': {
      en: 'Hide all',
      cn: '隐藏所有实例',
      tw: '隱藏所有實例',
      ru: 'Скрыть все',
    },
    'viewer3d.tree.enlarge_part': { en: 'Enlarge', cn: '放大零件', tw: '放大零件', ru: 'Увеличить' },
    'viewer3d.tree.more': { en: 'What to do with it', cn: '更多操作', tw: '更多操作', ru: 'Действия' },
    'viewer3d.bom.Level': { en: 'By level', cn: '层级', tw: '層級', ru: 'По уровням' },
    'viewer3d.bom.Summary': { en: 'Summary', cn: '汇总', tw: '彙總', ru: 'Сводная' },
    'viewer3d.bom.export': { en: 'Save as spreadsheet', cn: '导出表格', tw: '匯出表格', ru: 'Сохранить таблицу' },
    'viewer3d.bom.cancel': { en: 'Cancel', cn: '取消', tw: '取消', ru: 'Отмена' },
  },
})
