/*
 * Declares what the layer tools add to the program: a command with its keys, two dialogs,
 * components for bars, tools, icons and texts in four languages. The parts refer to each other by
 * plain strings, such as the tool that names the command layerManager or the component
 * LayerSelector, so a key has to be renamed wherever it is used. User interface modules are given
 * as functions that import them, which keeps them out of the initial load. Dialogs are tied to
 * their commands in init, since that step needs the app.
 */
import { CmdName } from '#commands/framework/cmdName.ts'
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * Two of the three bar components call this function and the third is the function itself, as all
 * of them live in one module. The import starts only when it is called, and later calls get the
 * same module instance, so the module's code runs once however many of the components are shown. A
 * static import here would load the selector together with this declaration.
 */
const selector = () => import('./LayerSelector.tsx')

/**
 * Message keys are a contract with the code that tells them: the names in braces must match the
 * values passed along. For example, deleteSelection sends count and name with cantDelUsed, so one
 * used layer called Walls gives “Walls” stays, with the reason, while three give “3 layers stay”
 * and no name. The endings of the filter texts all, used, non-ref and ref are the same strings
 * that filterOf compares, so changing one side alone would part them.
 */
export default feature({
  commands: [{ name: 'layerManager', keys: ['LAY', 'LA'], cmd: DialogCmd }],
  panels: {
    // The value is a function and not a promise. Written as a bare import() it would start loading
    // as soon as this object is built, even if the dialog is never opened.
    layerManager: () => import('./LayerManager.tsx'),
    // The module's default export is the dialog component, so the import needs no wrapping as the
    // named exports below do. The component reads a drawing from its props at the first render, so
    // whoever opens this panel has to pass one.
    openLayerDialog: () => import('./OpenLayerDialog.tsx'),
  },
  // The object around this is built when the module is evaluated, before there is an app to work
  // with. Whatever needs the app therefore waits for this call. bindDialog takes the names first
  // and returns a function, which is then given the app.
  init(app) {
    // The two equal words mean different things: the first is the name of the command declared
    // above, the second the key under panels. Renaming either one means changing only its own
    // argument here.
    bindDialog('layerManager', 'layerManager')(app)
    // Here the names differ, which shows the order of the arguments: command first, panel second.
    // This command comes from the shared CmdName and isn't in the commands list of this feature,
    // which supplies only its dialog. The second argument has to stay equal to the key under
    // panels.
    bindDialog(CmdName.OPEN_LAYER, 'openLayerDialog')(app)
  },
  barComponents: {
    LayerSelector: selector,
    // A loader here resolves to an object whose default is the component, the shape that a module
    // with a default export has by itself. ReadOnlyLayerSelector is a named export, so the module
    // is awaited and the component is put under default by hand. If the import fails, the
    // rejection passes through to the caller. The key differs from the name of the export, so a
    // search for one won't find the other.
    LayerSelectorRead: async () => ({ default: (await selector()).ReadOnlyLayerSelector }),
    // Wrapped for the same reason as the entry above. Passing selector directly, as LayerSelector
    // does, would yield the module's default export, so this key would show the ordinary selector
    // in place of the mobile one.
    LayerHelperMobile: async () => ({ default: (await selector()).LayerHelperMobile }),
  },
  tools: [
    { place: 'home.layers', order: -10, item: { action: { cmd: 'layerManager' }, iconSize: 24 } },
    {
      place: 'home.layers',
      order: -9,
      item: { type: 'COMPONENT', component: 'LayerSelector', width: 174, intlId: 'word.layer' },
    },
  ],
  icons: {
    layerManager: 'M12 3.5 3 8l9 4.5L21 8zM3 12l9 4.5 9-4.5M3 16l9 4.5 9-4.5',
    printed: 'M7 8.5v-5h10v5M7 17H3.5V8.5h17V17H17M7 14h10v6.5H7z',
    notPrinted: 'M7 8.5v-5h10v5M17 17h3.5V8.5h-10M3.5 8.5V17H7M7 14h7M7 14v6.5h10V17M3 3l18 18',
    folder: 'M3 5.5h6l2 2.5h10v11.5H3z',
    find: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0zM15 15l5.5 5.5',
  },
  messages: {
    // Parts of the names of layers for structure.
    ...storedNames([
      ['结构', 'Structure', '結構', 'Конструкции'],
      ['实线', 'solid', '實線', 'сплошные'],
      ['柱子', 'Columns', '柱子', 'Колонны'],
      ['墙', 'Walls', '牆', 'Стены'],
      ['填充', 'Filling', '填充', 'Заливка'],
    ]),
    'noun.useCurrentItem': { en: 'Nothing selected', cn: '未选择对象', tw: '未選擇物件', ru: 'Ничего не выбрано' },
    'cmd.layerManager': { en: 'Layers', cn: '图层', tw: '圖層', ru: 'Слои' },
    'cmd.layerManager.help': {
      en: 'Makes, renames, switches, colors and deletes the layers of the drawing.',
      cn: '新建、重命名、开关、着色和删除图纸的图层。',
      tw: '新增、重新命名、開關、著色和刪除圖面的圖層。',
      ru: 'Создаёт, переименовывает, переключает, окрашивает и удаляет слои чертежа.',
    },
    'step.newLayer': { en: 'New layer', cn: '新建图层', tw: '新增圖層', ru: 'Новый слой' },
    'step.newLayerGroup': { en: 'New layer group', cn: '新建图层组', tw: '新增圖層群組', ru: 'Новая группа слоёв' },
    'step.updateLayerAttrs': { en: 'Change layers', cn: '修改图层', tw: '變更圖層', ru: 'Изменить слои' },
    'step.setCurrentLayer': {
      en: 'Make a layer current',
      cn: '将图层置为当前',
      tw: '將圖層設為目前',
      ru: 'Сделать слой текущим',
    },
    'step.deleteLayer': { en: 'Delete layers', cn: '删除图层', tw: '刪除圖層', ru: 'Удалить слои' },
    'dialog.layerManage.dialogTitle': { en: 'Layers', cn: '图层', tw: '圖層', ru: 'Слои' },

    'tips.layerManage.needChooseBeforeSetCurr': {
      en: 'Choose a layer first.',
      cn: '请先选择图层。',
      tw: '請先選擇圖層。',
      ru: 'Сначала выберите слой.',
    },
    'tips.layerManage.needChooseBeforeDel': {
      en: 'Choose the layers to delete first.',
      cn: '请先选择要删除的图层。',
      tw: '請先選擇要刪除的圖層。',
      ru: 'Сначала выберите слои для удаления.',
    },
    'layer.printed': { en: 'Printed', cn: '打印', tw: '列印', ru: 'Печатается' },
    'layer.notPrinted': { en: 'Not printed', cn: '不打印', tw: '不列印', ru: 'Не печатается' },
    'layerManager.newLayer': { en: 'New layer', cn: '新建图层', tw: '新增圖層', ru: 'Новый слой' },
    'layerManager.newGroup': { en: 'New group', cn: '新建组', tw: '新增群組', ru: 'Новая группа' },
    'layerManager.toGroup': { en: 'Into group', cn: '移入组', tw: '移入群組', ru: 'В группу' },
    'layerManager.noGroup': { en: 'No group', cn: '无组', tw: '無群組', ru: 'Без группы' },
    'layerManager.setCurrent': { en: 'Set current', cn: '置为当前', tw: '設為目前', ru: 'Сделать текущим' },
    'layerManager.delete': { en: 'Delete', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'layerManager.delete.question': {
      en: 'Delete {areLayers, select, true {{count, plural, one {# layer} other {# layers}}} other {{count, plural, one {# entry} other {# entries}}}}?',
      cn: '删除 {count} 项？',
      tw: '刪除 {count} 項？',
      ru: 'Удалить {areLayers, select, true {{count, plural, one {# слой} few {# слоя} other {# слоёв}}} other {{count, plural, one {# строку} few {# строки} other {# строк}}}}?',
    },
    'layerManager.delete.hint': {
      en: '{names}{more, plural, =0 {} other { and # more}}. Undo brings them back.',
      cn: '{names}{more, plural, =0 {} other { 等，另有 # 项}}。可撤销恢复。',
      tw: '{names}{more, plural, =0 {} other { 等，另有 # 項}}。可復原。',
      ru: '{names}{more, plural, =0 {} other { и ещё #}}. Отмена вернёт их.',
    },
    'layerManager.ticked': {
      en: '{count} chosen',
      cn: '已选 {count} 个',
      tw: '已選 {count} 個',
      ru: 'Выбрано: {count}',
    },
    'layerManager.find': { en: 'Find', cn: '查找', tw: '尋找', ru: 'Найти' },
    'layerManager.tickAll': { en: 'Choose all', cn: '全选', tw: '全選', ru: 'Выбрать все' },
    'layerManager.nothing': {
      en: 'No layer matches.',
      cn: '没有符合的图层。',
      tw: '沒有符合的圖層。',
      ru: 'Таких слоёв нет.',
    },
    'layerManager.unfold': {
      en: 'Layers of {name}',
      cn: '{name} 的图层',
      tw: '{name} 的圖層',
      ru: 'Слои группы {name}',
    },
    'layerManager.foreign': { en: 'from a reference', cn: '来自外部参照', tw: '來自外部參考', ru: 'из внешней ссылки' },
    'layerManager.filter': { en: 'Show', cn: '显示', tw: '顯示', ru: 'Показать' },
    'layerManager.filter.all': { en: 'All', cn: '全部', tw: '全部', ru: 'Все' },
    'layerManager.filter.used': { en: 'Used', cn: '已使用', tw: '已使用', ru: 'Используемые' },
    'layerManager.filter.non-ref': { en: 'Of this drawing', cn: '本图纸', tw: '本圖面', ru: 'Этого чертежа' },
    'layerManager.filter.ref': { en: 'From references', cn: '外部参照', tw: '外部參考', ru: 'Из ссылок' },
    'layerManager.filter.reverse': { en: 'The others', cn: '反向过滤', tw: '反向篩選', ru: 'Остальные' },
    'layerManager.on': { en: 'On', cn: '开', tw: '開', ru: 'Вкл.' },
    'layerManager.frozen': { en: 'Frozen', cn: '冻结', tw: '凍結', ru: 'Замор.' },
    'layerManager.locked': { en: 'Locked', cn: '锁定', tw: '鎖住', ru: 'Блок.' },
    'layerManager.printed': { en: 'Printed', cn: '打印', tw: '列印', ru: 'Печать' },
    'layerManager.vpFrozen': { en: 'In viewport', cn: '视口冻结', tw: '視埠凍結', ru: 'В окне' },
    'layerManager.color': { en: 'Color', cn: '颜色', tw: '顏色', ru: 'Цвет' },
    'layerManager.lineType': { en: 'Linetype', cn: '线型', tw: '線型', ru: 'Тип линий' },
    'layerManager.lineWeight': { en: 'Weight', cn: '线宽', tw: '線寬', ru: 'Вес' },
    'layerManager.transparency': { en: 'Transp.', cn: '透明度', tw: '透明度', ru: 'Прозр.' },
    'layerManager.desc': { en: 'Note', cn: '说明', tw: '說明', ru: 'Заметка' },

    'noun.object.selectNumBeyondLimit': {
      en: 'At most {number} objects can be moved to another layer at once.',
      cn: '一次最多可将 {number} 个对象移至其他图层。',
      tw: '一次最多可將 {number} 個物件移至其他圖層。',
      ru: 'За один раз на другой слой можно перенести не более {number} объектов.',
    },
    'tips.layerManage.entWasLocked': {
      en: 'Nothing was moved: some of the objects lie on a layer that is locked, frozen or off.',
      cn: '未移动任何对象：部分对象所在图层已锁定、冻结或关闭。',
      tw: '未移動任何物件：部分物件所在圖層已鎖住、凍結或關閉。',
      ru: 'Ничего не перенесено: часть объектов лежит на заблокированном, замороженном или отключённом слое.',
    },
    'tips.layerManage.foreignCurrent': {
      en: 'Layers of referenced drawings cannot be drawn on.',
      cn: '不能在外部参照的图层上绘图。',
      tw: '不能在外部參考的圖層上繪圖。',
      ru: 'На слоях внешних ссылок чертить нельзя.',
    },
    'tips.layerManage.foreignInViewport': {
      en: 'A viewport hides referenced drawings only as a whole: freeze the layer on which the reference lies.',
      cn: '视口只能整体隐藏外部参照：请冻结参照所在的图层。',
      tw: '視埠只能整體隱藏外部參考：請凍結參考所在的圖層。',
      ru: 'Видовое окно скрывает внешнюю ссылку только целиком: заморозьте слой, на котором она лежит.',
    },
    'tips.layerManage.frozenCurrent': {
      en: 'The layer “{name}” is frozen. Thaw it first.',
      cn: '图层“{name}”已冻结，请先解冻。',
      tw: '圖層「{name}」已凍結，請先解凍。',
      ru: 'Слой «{name}» заморожен. Сначала разморозьте его.',
    },
    'tips.layerManage.nameExist': {
      en: 'The name “{name}” is taken.',
      cn: '名称“{name}”已被使用。',
      tw: '名稱「{name}」已被使用。',
      ru: 'Имя «{name}» уже занято.',
    },
    'dialog.layerManage.nameCantNull': {
      en: 'A layer needs a name.',
      cn: '名称不能为空。',
      tw: '名稱不能為空。',
      ru: 'Слою нужно имя.',
    },
    'tips.layerManage.cantDelDefaultLayer': {
      en: 'The layer “{name}” belongs to every drawing and stays.',
      cn: '不能删除默认图层“{name}”。',
      tw: '不能刪除預設圖層「{name}」。',
      ru: 'Слой «{name}» есть в каждом чертеже, его нельзя удалить.',
    },
    'tips.layerManage.cantDel': {
      en: 'The current layer “{name}” stays.',
      cn: '不能删除当前图层“{name}”。',
      tw: '不能刪除目前圖層「{name}」。',
      ru: 'Текущий слой «{name}» нельзя удалить.',
    },
    'tips.layerManage.cantDelForeign': {
      en: 'Layers of referenced drawings can only be deleted there.',
      cn: '外部参照的图层只能在其图纸中删除。',
      tw: '外部參考的圖層只能在其圖面中刪除。',
      ru: 'Слои внешних ссылок удаляются только в их чертежах.',
    },
    'tips.layerManage.cantDelUsed': {
      en: '{count, plural, one {“{name}” stays: there are objects on it.} other {# layers stay: there are objects on them.}}',
      cn: '{count} 个图层未删除：其上有对象。',
      tw: '{count} 個圖層未刪除：其上有物件。',
      ru: '{count, plural, one {Слой «{name}» не удалён: на нём есть объекты.} few {# слоя не удалены: на них есть объекты.} other {# слоёв не удалены: на них есть объекты.}}',
    },
  },
})
