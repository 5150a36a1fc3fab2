/*
 * Registers the settings dialogs with the program: their commands, lazily loaded panels, tool
 * buttons, icons and texts. A tool button names a command, init binds that command to a panel key,
 * and the panel's function imports the component. init works on the app, while mount works on an
 * editor and brings its settings into play. The messages serve the dialogs of this folder,
 * including labels whose keys are put together while rendering.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature, type Host } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'
import { followDrawing } from './settingRows.ts'
import { keepSettings } from './userSettings.ts'

/**
 * The parts are joined by plain strings, so a rename has to reach all of them. systemSetting
 * stands in commands, tools, icons, init and the message cmd.systemSetting; setting-dialog stands
 * in panels and init, and SettingsDialog uses it to reopen itself. Many message keys never appear
 * whole in the code that reads them: settings.page.bars comes from the page key, and
 * settings.isSimpleMode from the objectKey of a row. A text search without a hit therefore does
 * not prove a message unused. Each message carries the same four languages.
 */
export default feature({
  commands: [
    { name: 'systemSetting', keys: ['SET'], cmd: DialogCmd, read: true },
    { name: 'hotKeyManager', keys: ['SHN'], cmd: DialogCmd, read: true },
  ],
  panels: {
    'setting-dialog': () => import('./SettingsDialog.tsx'),
    'hotkey-list-dialog': () => import('./HotKeyDialog.tsx'),
    'pad-setting-dialog': () => import('./SnapSettingsDialog.tsx'),
  },
  // Takes the app and not an editor, so nothing here may count on an open drawing. The third
  // dialog, pad-setting-dialog, gets no command in this place; it is reachable through its panel
  // key.
  init(app: Host<'app'>) {
    // bindDialog works in two steps: the first call takes the command and the panel key, and the
    // function it returns takes the app. Without the second call nothing would be bound. The first
    // name must match an entry in commands, the second a key in panels.
    bindDialog('systemSetting', 'setting-dialog')(app)
    // The panel key is also what the button on the bars page passes to leave, so the same dialog
    // opens from the command and from the settings.
    bindDialog('hotKeyManager', 'hotkey-list-dialog')(app)
    keepSettings(app)
  },
  // Works on the editor it is given, and the order counts: the settings are updated from what the
  // browser keeps before followDrawing starts, so that it begins with the user's values and not
  // with the defaults.
  mount(editor) {
    // Switches and bars have shown the defaults until now.
    editor.systemSetting.updateLocalStorage()
    // Returned and not merely called, so that whatever followDrawing gives back reaches the caller
    // of mount. Dropping the return would lose it without any error.
    return followDrawing(editor)
  },
  tools: [
    { place: 'view.settings', order: 2, item: { action: { cmd: 'systemSetting' } } },
    { place: 'view.settings', order: 11, item: { action: { cmd: 'hotKeyManager' } } },
  ],
  icons: {
    hotKeyManager: 'M3 6.5h18v11H3zM6.5 10h.5M10 10h.5M13.5 10h.5M17 10h.5M8 14h8',
    systemSetting: 'M4 7h8M18 7h2M4 17h2M12 17h8M18 7a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM12 17a3 3 0 1 1-6 0 3 3 0 0 1 6 0z',
  },
  messages: {
    'cmd.systemSetting': { en: 'Settings', cn: '设置', tw: '設定', ru: 'Настройки' },
    'cmd.hotKeyManager': { en: 'Short names', cn: '快捷命令', tw: '快速指令', ru: 'Короткие имена' },
    'hotKeys.search': { en: 'Find a command', cn: '查找命令', tw: '尋找指令', ru: 'Найти команду' },
    'hotKeys.none': { en: 'No such command', cn: '没有此命令', tw: '沒有此指令', ru: 'Такой команды нет' },
    'hotKeys.other': { en: 'Other commands', cn: '其他命令', tw: '其他指令', ru: 'Другие команды' },
    'hotKeys.add': { en: 'Add a short name', cn: '添加快捷命令', tw: '新增快速指令', ru: 'Добавить короткое имя' },
    'hotKeys.remove': { en: 'Remove', cn: '移除', tw: '移除', ru: 'Убрать' },
    'hotKeys.taken': {
      en: '“{name}” has this short name already.',
      cn: '“{name}”已使用此快捷命令。',
      tw: '「{name}」已使用此快速指令。',
      ru: 'Это имя уже у команды «{name}».',
    },
    'noun.hotKey.saveChangeBeforeClose': {
      en: 'Apply the changed short names before closing?',
      cn: '关闭前是否应用已更改的快捷命令？',
      tw: '關閉前是否套用已變更的快速指令？',
      ru: 'Применить изменённые имена перед закрытием?',
    },
    'settings.page.display': { en: 'Display', cn: '显示', tw: '顯示', ru: 'Экран' },
    'settings.page.input': { en: 'Input', cn: '输入', tw: '輸入', ru: 'Ввод' },
    'settings.page.bars': { en: 'Toolbars', cn: '工具栏', tw: '工具列', ru: 'Панели' },
    'settings.page.snapping': { en: 'Snapping', cn: '捕捉', tw: '鎖點', ru: 'Привязка' },
    'settings.theme': { en: 'Theme', cn: '主题', tw: '主題', ru: 'Тема' },
    'settings.commandBar': { en: 'Command line', cn: '命令行', tw: '命令列', ru: 'Командная строка' },
    'settings.cursorSize': { en: 'Crosshair', cn: '十字光标大小', tw: '十字游標大小', ru: 'Перекрестие' },
    'settings.selectorRectSize': { en: 'Pick box', cn: '拾取框大小', tw: '點選框大小', ru: 'Прицел выбора' },
    'settings.ofDrawing': { en: 'This drawing', cn: '当前图纸', tw: '目前圖面', ru: 'Этот чертёж' },
    'settings.lwdisplay': { en: 'Show lineweights', cn: '显示线宽', tw: '顯示線寬', ru: 'Показывать толщину линий' },
    'settings.lineWeightScale': {
      en: 'Scale of lineweights',
      cn: '线宽比例',
      tw: '線寬比例',
      ru: 'Масштаб толщины линий',
    },
    'settings.ltscale': { en: 'Scale of linetypes', cn: '线型比例', tw: '線型比例', ru: 'Масштаб типов линий' },
    'settings.fillMode': { en: 'Show fillings', cn: '显示填充', tw: '顯示填滿', ru: 'Показывать заливку' },
    'settings.dynamicInputSetting.isActive': {
      en: 'Fields at the pointer',
      cn: '动态输入',
      tw: '動態輸入',
      ru: 'Поля у курсора',
    },
    'settings.coordinateType': {
      en: 'Typed points, architecture',
      cn: '输入坐标（建筑）',
      tw: '輸入座標（建築）',
      ru: 'Ввод точек, архитектура',
    },
    'settings.coordinateType.absolute': {
      en: 'From the origin',
      cn: '绝对坐标',
      tw: '絕對座標',
      ru: 'От начала координат',
    },
    'settings.coordinateType.relative': {
      en: 'From the last point',
      cn: '相对坐标',
      tw: '相對座標',
      ru: 'От последней точки',
    },
    'settings.customRightClick': { en: 'Right click', cn: '右键单击', tw: '按右鍵', ru: 'Правая кнопка' },
    'settings.customRightClick.contextMenu': { en: 'Opens the menu', cn: '打开菜单', tw: '開啟功能表', ru: 'Меню' },
    'settings.customRightClick.repeatCommand': {
      en: 'Repeats the last command',
      cn: '重复上一命令',
      tw: '重複上一個指令',
      ru: 'Повтор последней команды',
    },
    'settings.inverseMouseZoom': {
      en: 'Zoom with the wheel reversed',
      cn: '反转滚轮缩放',
      tw: '反轉滾輪縮放',
      ru: 'Обратное направление колеса',
    },
    'settings.associativeDimensions': {
      en: 'Dimensions follow objects',
      cn: '关联标注',
      tw: '關聯標註',
      ru: 'Размеры следуют за объектами',
    },
    'settings.isSimpleMode': { en: 'At the top', cn: '顶部', tw: '頂部', ru: 'Сверху' },
    'settings.disciplines': {
      en: 'Show in the left bar',
      cn: '在左侧工具栏显示',
      tw: '在左側工具列顯示',
      ru: 'Показывать на левой панели',
    },
    'settings.customLayout': {
      en: 'Restore the default layout',
      cn: '恢复默认布局',
      tw: '恢復預設配置',
      ru: 'Вернуть исходный вид',
    },
    'settings.tracking': { en: 'Tracking', cn: '追踪', tw: '追蹤', ru: 'Отслеживание' },
    'settings.osnapTrack.isActive': {
      en: 'From snapped points',
      cn: '对象捕捉追踪',
      tw: '物件鎖點追蹤',
      ru: 'От точек привязки',
    },
    'settings.ortho.isActive': { en: 'Right angles only', cn: '正交', tw: '正交', ru: 'Только прямые углы' },
    'settings.polar.isActive': { en: 'Polar tracking', cn: '极轴追踪', tw: '極座標追蹤', ru: 'Полярное отслеживание' },
    'settings.polar.measuringAngle': {
      en: 'Polar angles from',
      cn: '极轴角测量',
      tw: '極座標角度測量',
      ru: 'Полярные углы от',
    },
    'settings.measuringAngle.1': { en: 'The X axis', cn: '绝对', tw: '絕對', ru: 'Оси X' },
    'settings.measuringAngle.2': {
      en: 'The last segment',
      cn: '相对上一段',
      tw: '相對上一段',
      ru: 'Последнего отрезка',
    },
    'settings.polar.step': { en: 'Polar step', cn: '增量角', tw: '增量角度', ru: 'Полярный шаг' },
    'settings.polar.own': { en: 'Further angles', cn: '附加角', tw: '附加角度', ru: 'Другие углы' },
    'settings.polar.add': { en: 'New angle', cn: '新建角度', tw: '新角度', ru: 'Новый угол' },
    'settings.polar.remove': { en: 'Remove', cn: '移除', tw: '移除', ru: 'Убрать' },
    'settings.polar.exists': {
      en: 'It is there already',
      cn: '该角度已存在',
      tw: '該角度已存在',
      ru: 'Такой угол уже есть',
    },
    'settings.grid.isShow': { en: 'Show the grid', cn: '显示栅格', tw: '顯示格線', ru: 'Показывать сетку' },
    'settings.grid.isActive': { en: 'Snap to the grid', cn: '栅格捕捉', tw: '格線鎖點', ru: 'Привязка к сетке' },
    'settings.grid.majorLine.every': {
      en: 'Main line every',
      cn: '主线间隔',
      tw: '主線間隔',
      ru: 'Главная линия через',
    },
    'settings.grid.majorLine.color': { en: 'Main lines', cn: '主线颜色', tw: '主線顏色', ru: 'Главные линии' },
    'settings.grid.minorLine.color': { en: 'Other lines', cn: '次线颜色', tw: '次線顏色', ru: 'Прочие линии' },
    'settings.grid.gridSpace': { en: 'Grid spacing', cn: '栅格间距', tw: '格線間距', ru: 'Шаг сетки' },
    'settings.grid.catchSpace': { en: 'Snap spacing', cn: '捕捉间距', tw: '鎖點間距', ru: 'Шаг привязки' },
    'dialog.snapSetting.errNumTips': {
      en: 'Enter a number above 0',
      cn: '请输入大于 0 的数字',
      tw: '請輸入大於 0 的數字',
      ru: 'Введите число больше 0',
    },
  },
})
