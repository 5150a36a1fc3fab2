/*
 * Registers the commands for selecting, together with their buttons, icons and texts in four
 * languages, and ties a keyboard shortcut to the drawing. The tools point to the commands by name,
 * and the icons are keyed by the same names. Commands marked internal have neither typed keys nor
 * a button here.
 */
import { feature } from '#common/feature.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import { CmdName } from '../framework/cmdName.ts'
import { reachesDrawing } from '#editor/view/keyboard.ts'
import type { EditorHost } from '../framework/host.ts'
import { BoxSelectDragCmd } from './boxSelectJig.ts'
import { DesignateRegionCmd } from './designateRegion.ts'
import { QuickSelectCmd, SelectAllCmd } from './selectCommands.ts'

/**
 * Renaming a command means changing it in several tables at once: `name` in the commands, `cmd` in
 * the tools, the key of its icon and the `cmd.` key of its messages.
 */
export default feature({
  mount(editor: EditorHost) {
    // What the registration returns is passed on to the caller of `mount`.
    return editor.drawingView.pageEvents.onKeyDown.addEventListener((event) => {
      // A key that fails one of these checks leaves before `preventDefault`, so the browser still
      // handles it in its own way.
      if (shortcutLetter(event) !== 'a' || event.shiftKey || !reachesDrawing(event)) return
      // The browser would mark the texts of the page.
      event.preventDefault()
      // While another command runs, the key is swallowed but starts nothing. The check therefore
      // comes after `preventDefault`: otherwise the page's texts would be marked in the middle of
      // a command.
      if (!editor.activeCmd) editor.triggerCmd(CmdName.SELECT_ALL)
    })
  },
  commands: [
    { name: 'selectAll', keys: ['SA'], cmd: SelectAllCmd, read: true },
    { name: 'quickSelect', keys: ['QS'], cmd: QuickSelectCmd, read: true },
    { name: 'boxSelectDrag', internal: true, cmd: BoxSelectDragCmd, read: true },
    { name: 'designateRegion', internal: true, cmd: DesignateRegionCmd, read: true },
  ],
  tools: [
    { place: 'home.properties', order: 11, item: { action: { cmd: 'quickSelect' } } },
    { place: 'view.select', order: 1, item: { action: { cmd: 'selectAll' }, iconSize: 24 } },
    { place: 'view.select', order: 2, item: { action: { cmd: 'quickSelect' }, iconSize: 24 } },
    { place: 'right', order: 3, item: { action: { cmd: 'selectAll' } } },
    { place: 'right', order: 4, item: { action: { cmd: 'quickSelect' } } },
  ],
  icons: {
    quickSelect: 'M10 20H4v-6M4 10V4h6M14 4h6v6M12 11l9 3.5-4 1.5-1.5 4z',
    selectAll: 'M4 7V4h3M10.5 4h3M17 4h3v3M20 10.5v3M20 17v3h-3M13.5 20h-3M7 20H4v-3M4 13.5v-3M8.5 8.5h7v7h-7z',
  },
  messages: {
    'cmd.selectAll': { en: 'Select all', cn: '全部选择', tw: '全部選取', ru: 'Выбрать всё' },
    'cmd.quickSelect': { en: 'Quick select', cn: '快速选择', tw: '快速選取', ru: 'Быстрый выбор' },
    'cmd.boxSelectDrag': { en: 'Select cells', cn: '选择单元格', tw: '選取儲存格', ru: 'Выбрать ячейки' },
    'cmd.designateRegion': { en: 'Designate region', cn: '指定区域', tw: '指定區域', ru: 'Указать область' },
    'tips.selected.unsuitable': {
      en: 'Selected, but of no use here: {C}.',
      cn: '所选对象中不适用于此的：{C} 个。',
      tw: '所選物件中不適用於此的：{C} 個。',
      ru: 'Выбраны, но здесь не подходят: {C}.',
    },
    'tips.selected.locked': {
      en: 'Selected, but locked: {C}.',
      cn: '所选对象中已锁定的：{C} 个。',
      tw: '所選物件中已鎖定的：{C} 個。',
      ru: 'Выбраны, но заблокированы: {C}.',
    },
    'tips.selected.tooMany': {
      en: 'Selected: {C}. Needed here: {max}.',
      cn: '已选择 {C} 个，此处需要 {max} 个。',
      tw: '已選取 {C} 個，此處需要 {max} 個。',
      ru: 'Выбрано: {C}. Здесь нужно: {max}.',
    },
    'tips.select.nothing': {
      en: 'Nothing there suits this question.',
      cn: '此处没有符合要求的对象。',
      tw: '此處沒有符合要求的物件。',
      ru: 'Здесь нет ничего подходящего.',
    },
    'noun.selectObjects': { en: 'Select objects', cn: '选择对象', tw: '選取物件', ru: 'Выберите объекты' },
    'noun.corner.first': { en: 'first corner', cn: '第一个角点', tw: '第一角點', ru: 'первый угол' },
    'noun.corner.opposite': { en: 'opposite corner', cn: '对角点', tw: '對角點', ru: 'противоположный угол' },
  },
})
