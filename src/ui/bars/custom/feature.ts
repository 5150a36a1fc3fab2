/*
 * Registers the dialog for arranging toolbars with its command, button, icon and texts, and brings
 * the user's bars back at the start. What is stored in the browser is applied first, so the bars
 * don't wait for the server. After the first completed rendering of a drawing they are
 * synchronised with the account.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'
import { readToolbars, syncToolbars, takeToolbars } from './customBars.ts'
import { readStrip, takeStrip } from './strip.ts'

/**
 * Command, dialog, panel, button and icon are tied together by this one name. The title in the
 * messages spells it out and has to be changed along with it.
 */
const CUSTOM_LEFT_BAR = 'customLeftBar'

/**
 * The panel is given as a function with a dynamic import, so the dialog's module is loaded only
 * when that function is called.
 */
export default feature({
  // The general tab is there by then.
  order: 1,
  commands: [{ name: CUSTOM_LEFT_BAR, keys: ['CUI'], cmd: DialogCmd }],
  panels: { [CUSTOM_LEFT_BAR]: () => import('./CustomBars.tsx') },
  init(app) {
    bindDialog(CUSTOM_LEFT_BAR, CUSTOM_LEFT_BAR)(app)
    // This fills the general tab of the left bar, which must exist by now: if it isn't found, the
    // left bar's text is skipped without an error.
    takeToolbars(app, readToolbars())
    // The strip is read separately, as syncToolbars deals only with the left, right and top bars.
    takeStrip(app, readStrip())
    // Bars that the server hasn't got yet are sent; otherwise the account's replace those applied
    // above. A failed send is caught inside syncToolbars, so this catch is for a failure to fetch
    // or apply the setting. If fetching fails, the bars from the browser stay.
    app.events.drawingRenderCompleted.onceEventListener(() =>
      syncToolbars(app, app.apiService).catch((error) => console.warn(error)),
    )
  },
  tools: [{ place: 'view.settings', order: 10, item: { action: { cmd: CUSTOM_LEFT_BAR } } }],
  icons: { [CUSTOM_LEFT_BAR]: 'M3.5 4.5h17v15h-17zM3.5 9h17M8.5 9v10.5M12 14h5M14.5 11.5v5' },
  messages: {
    'cmd.customLeftBar': {
      en: 'Arrange toolbars',
      cn: '自定义工具栏',
      tw: '自訂工具列',
      ru: 'Настроить панели',
    },
    'noun.customLeftBar.left': { en: 'Left bar', cn: '左侧工具栏', tw: '左側工具列', ru: 'Левая панель' },
    'noun.customLeftBar.right': { en: 'Right bar', cn: '右侧工具栏', tw: '右側工具列', ru: 'Правая панель' },
    'noun.customLeftBar.top': {
      en: 'In the header, without the ribbon',
      cn: '顶部工具栏（无功能区时）',
      tw: '頂部工具列（無功能區時）',
      ru: 'Верхняя панель, когда нет ленты',
    },
    'noun.customLeftBar.strip': { en: 'Below the drawing', cn: '底部工具栏', tw: '底部工具列', ru: 'Под чертежом' },
    'noun.customLeftBar.showStrip': {
      en: 'Show the picked tools below the drawing',
      cn: '在图纸下方显示所选工具',
      tw: '在圖紙下方顯示所選工具',
      ru: 'Показывать выбранные инструменты под чертежом',
    },
    'noun.customLeftBar.showRight': {
      en: 'Show the right bar while drawing, too',
      cn: '绘图时也显示右侧工具栏',
      tw: '繪圖時也顯示右側工具列',
      ru: 'Показывать правую панель и при черчении',
    },
    'noun.customLeftBar.search': { en: 'Find a tool', cn: '查找工具', tw: '尋找工具', ru: 'Найти инструмент' },
    'noun.customLeftBar.reset': { en: 'As at the beginning', cn: '恢复默认', tw: '恢復預設', ru: 'Как было вначале' },
    'noun.customLeftBar.add': { en: 'Add', cn: '添加', tw: '新增', ru: 'Добавить' },
    'noun.customLeftBar.remove': { en: 'Remove', cn: '移除', tw: '移除', ru: 'Убрать' },
    'noun.customLeftBar.forward': { en: 'Forward', cn: '前移', tw: '前移', ru: 'Вперёд' },
    'noun.customLeftBar.backward': { en: 'Back', cn: '后移', tw: '後移', ru: 'Назад' },
    'noun.customLeftBar.dragAndAddNewCmd': {
      en: 'Drag a tool into a bar to add it.',
      cn: '将工具拖入工具栏即可添加。',
      tw: '將工具拖入工具列即可新增。',
      ru: 'Перетащите инструмент на панель, чтобы добавить его.',
    },
    'noun.customLeftBar.sortOrRemoveCmd': {
      en: 'Drag it within the bars to sort, and back to remove.',
      cn: '在工具栏内拖动可排序，拖回列表可移除。',
      tw: '在工具列內拖曳可排序，拖回清單可移除。',
      ru: 'Внутри панелей — порядок, обратно в список — убрать.',
    },
  },
})
