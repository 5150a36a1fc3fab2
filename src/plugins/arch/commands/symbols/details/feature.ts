/*
 * Registers the commands for details, rain-water pipes, hiding objects and layer standards,
 * together with their buttons, icons and texts. The parts are tied together by the name of the
 * command: a button refers to it, an icon is stored under it, and its title is the message with
 * `cmd.` before it. A new name must therefore be entered in each of these places. The commands
 * themselves are imported when needed, so this module stays light to load.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * A button that does nothing but start a command. The string must equal the `name` of a registered
 * command, and the type `string` lets a misspelt one pass unnoticed by the compiler.
 */
const tool = (cmd: string) => ({ action: { cmd } })
/**
 * Hiding the selected objects and hiding all others share one command module, so both names below
 * get this same value. The import sits inside a function and runs when that function is called.
 */
const hide = lazyCmd(() => import('./hideCmd.ts'))

/**
 * The pipe is wrapped by `modelCmd`, unlike the others, which use `lazyCmd`; a detail can also be
 * inserted on a sheet. The three commands for hiding and the layer standards form one group in the
 * left bar, with the icon of `localHide`, while the detail and the pipe have buttons of their own.
 * The message keys are also used as plain strings elsewhere, such as `arch.rainPipe.crosses` in
 * the jig of the pipe and in the tests, so renaming one means changing these too. Each message has
 * a text in all four languages.
 */
export default feature({
  commands: [
    { name: 'insertModelViewport', keys: ['XT'], cmd: lazyCmd(() => import('./insertModelViewportCmd.ts')) },
    { name: 'facadeRainWaterPipe', keys: ['YSG'], cmd: modelCmd(() => import('./facadeRainWaterPipeCmd.ts')) },
    { name: 'localHide', keys: ['JBY'], cmd: hide },
    { name: 'localShow', keys: ['JBX'], cmd: hide },
    { name: 'showHide', keys: ['HFX'], cmd: lazyCmd(() => import('./showHideCmd.ts')) },
    { name: 'aLayerManager', keys: ['TCB'], cmd: lazyCmd(() => import('./layerManagerCmd.ts')) },
  ],
  tools: [
    {
      place: 'left.arch',
      order: 11,
      leads: true,
      item: {
        ...{ type: 'GROUP', key: 'layerControl', icon: 'localHide', intlId: 'arch.hide' },
        children: [tool('localHide'), tool('localShow'), tool('showHide'), tool('aLayerManager')],
      },
    },
    { place: 'left.arch', order: 11, item: tool('insertModelViewport') },
    { place: 'left.arch', order: 10, item: tool('facadeRainWaterPipe') },
  ],
  icons: {
    insertModelViewport: 'M3.5 3.5h7v7h-7zM12 12h8.5v8.5H12zM10.5 10.5 12 12M14.5 16.2h3.5M16.2 14.5V18',
    facadeRainWaterPipe: 'M7 3.5h10L14 8h-4zM10 8v12.5M14 8v12.5M8.5 12h7M8.5 17h7',
    localHide: 'M3 12c5-6.5 13-6.5 18 0-5 6.5-13 6.5-18 0zM4.5 4.5l15 15',
    localShow: 'M3 12c5-6.5 13-6.5 18 0-5 6.5-13 6.5-18 0zM14.5 12a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0z',
    showHide: 'M3 12c5-6.5 13-6.5 18 0M12 13v7M9 17l3 3 3-3',
    aLayerManager: 'M12 3.5 3 8l9 4.5L21 8zM3 12l9 4.5L21 12M5 20.5h14',
  },
  messages: {
    'arch.hide': { en: 'Hide and show', cn: '图层控制', tw: '圖層控制', ru: 'Скрыть и показать' },
    'cmd.insertModelViewport': { en: 'Detail view', cn: '插入详图', tw: '插入詳圖', ru: 'Вид детали' },
    'cmd.facadeRainWaterPipe': { en: 'Rain-water pipe', cn: '立面雨水管', tw: '立面雨水管', ru: 'Водосточная труба' },
    'cmd.localHide': { en: 'Hide objects', cn: '局部隐藏', tw: '局部隱藏', ru: 'Скрыть объекты' },
    'cmd.localShow': { en: 'Hide all others', cn: '局部显示', tw: '局部顯示', ru: 'Скрыть остальные' },
    'cmd.showHide': { en: 'Bring back hidden objects', cn: '恢复显示', tw: '恢復顯示', ru: 'Вернуть скрытые' },
    'cmd.aLayerManager': {
      en: 'Layer standards of buildings',
      cn: '建筑图层标准',
      tw: '建築圖層標準',
      ru: 'Стандарты слоёв зданий',
    },
    'arch.hide.localHide': {
      en: 'Select what to hide, then press Enter',
      cn: '选择需要隐藏的对象，按 Enter 结束',
      tw: '選擇需要隱藏的物件，按 Enter 結束',
      ru: 'Выберите, что скрыть, и нажмите Enter',
    },
    'arch.hide.localShow': {
      en: 'Select what stays, then press Enter',
      cn: '选择需要保留的对象，按 Enter 结束',
      tw: '選擇需要保留的物件，按 Enter 結束',
      ru: 'Выберите, что оставить, и нажмите Enter',
    },
    'arch.hide.showHide': {
      en: 'Click a hidden object to bring it back; Enter brings back all',
      cn: '点击虚线对象恢复显示，按 Enter 全部恢复',
      tw: '點擊虛線物件恢復顯示，按 Enter 全部恢復',
      ru: 'Укажите скрытый объект; Enter вернёт все',
    },
    'arch.hide.none': {
      en: 'Nothing is hidden',
      cn: '没有隐藏的对象',
      tw: '沒有隱藏的物件',
      ru: 'Скрытых объектов нет',
    },
    'arch.detail.from': {
      en: 'First corner of the detail',
      cn: '详图范围的第一个角点',
      tw: '詳圖範圍的第一個角點',
      ru: 'Первый угол детали',
    },
    'arch.detail.to': { en: 'Opposite corner', cn: '对角点', tw: '對角點', ru: 'Противоположный угол' },
    'arch.detail.flat': {
      en: 'The detail has no area',
      cn: '范围面积为零',
      tw: '範圍面積為零',
      ru: 'У детали нет площади',
    },
    'arch.detail.noView': {
      en: 'No view of the model lies there',
      cn: '该处没有模型视口',
      tw: '該處沒有模型視埠',
      ru: 'Там нет вида модели',
    },
    'arch.detail.scale': { en: 'How many times larger', cn: '放大倍数', tw: '放大倍數', ru: 'Во сколько раз крупнее' },
    'arch.detail.position': { en: 'Place of the detail', cn: '详图位置', tw: '詳圖位置', ru: 'Место детали' },
    'arch.rainPipe.diameter': { en: 'Diameter', cn: '管径', tw: '管徑', ru: 'Диаметр' },
    'arch.rainPipe.head': { en: 'top of the rain-water head', cn: '雨水斗顶部', tw: '雨水斗頂部', ru: 'верх воронки' },
    'arch.rainPipe.next': {
      en: 'next point of the pipe',
      cn: '雨水管下一点',
      tw: '雨水管下一點',
      ru: 'следующая точка трубы',
    },
    'arch.rainPipe.crosses': {
      en: 'The pipe would cross itself',
      cn: '雨水管不能自相交',
      tw: '雨水管不能自相交',
      ru: 'Труба пересекла бы саму себя',
    },
  },
})
