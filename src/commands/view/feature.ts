/*
 * Registers the commands that change what part of the drawing is seen: zoom, pan and plan, with
 * their keys, tools, icons and texts. The classes behind them are imported lazily. The history of
 * views is different: it is imported directly, created when the feature is mounted and stored on
 * the editor. One zoom command covers several ways of zooming, told apart by a `subType` letter
 * that comes either from a longer key or from a tool. Keys and tools need not offer the same ways:
 * the extent has a key here but no tool, the object a tool but no key.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import type { EditorHost } from '../framework/host.ts'
import { ViewHistory } from './viewHistory.ts'
import { movableView } from './viewState.ts'

/** A letter more than the command itself starts one of its ways. */
const way = (subType: string, intlId: string) => ({ key: `Z${subType}`, intlId, defaultProps: { subType } })
/**
 * Builds a tool for one way of zooming. `zoom('W', 'Window', 'cmd.zoom.window')` gives the key
 * `ZoomToWindow`, the icon `zoomToWindow` and an action that starts `zoom` with `subType` `W`. The
 * name therefore has to match an entry under `icons` below, including its capital letter, and the
 * letter has to be one that the zoom command understands.
 */
const zoom = (subType: string, name: string, intlId: string) => ({
  place: 'view' as const,
  item: { key: `ZoomTo${name}`, icon: `zoomTo${name}`, intlId, action: { cmd: 'zoom', subType } },
})

/**
 * `P` alone starts panning, while `ZP` is the way of zoom that goes back to the previous view, so
 * a new key has to be checked against both the plain keys and the `Z` combinations. The tools for
 * pan and plan name just their command; their icons and titles are found under the same word, as
 * `pan` and `cmd.pan`. A new tool made with `zoom` needs its icon and message added here as well.
 */
export default feature({
  // Runs once for each editor it is mounted on, so two editors do not share a history.
  mount(editor: EditorHost) {
    // The history gets the view through the adapter that `movableView` makes from the editor, not
    // the editor itself.
    const history = new ViewHistory(movableView(editor))
    // Kept on the editor so that code holding the editor, such as a command, can reach the same
    // history.
    editor.viewHistory = history
    // The returned function is the counterpart of mounting. It holds on to the history made above,
    // so it ends that one even if `editor.viewHistory` has been given another in the meantime.
    return () => history.end()
  },
  commands: [
    {
      name: 'zoom',
      cmd: lazyCmd(() => import('./zoomCmd.ts')),
      read: true,
      spec: {
        hotkey: [
          { key: 'Z', intlId: 'cmd.zoom', keyFullName: 'ZOOM' },
          way('W', 'cmd.zoom.window'),
          way('E', 'cmd.zoom.extent'),
          way('P', 'cmd.zoom.previous'),
        ],
      },
    },
    { name: 'pan', keys: ['P'], cmd: lazyCmd(() => import('./panCmd.ts')), read: true },
    { name: 'plan', keys: ['PLAN'], cmd: lazyCmd(() => import('./planCmd.ts')), read: true },
  ],
  tools: [
    zoom('W', 'Window', 'cmd.zoom.window'),
    zoom('P', 'Previous', 'cmd.zoom.previous'),
    zoom('O', 'Object', 'cmd.zoom.object'),
    { place: 'view', item: { action: { cmd: 'pan' } } },
    { place: 'view', item: { action: { cmd: 'plan' } } },
  ],
  icons: {
    zoom: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0zM15.5 15.5 21 21',
    zoomToWindow: 'M3 3h9v9H3zM19.5 14.5a4 4 0 1 1-8 0 4 4 0 0 1 8 0zM18.5 17.5l3 3',
    zoomToPrevious: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0zM15.5 15.5 21 21M10 8l-2.5 2.5L10 13M7.5 10.5h6',
    zoomToObject: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0zM15.5 15.5 21 21M8 8h5v5H8z',
    plan: 'M4 20V9l8-5 8 5v11zM9 20v-6h6v6',
    pan: 'M8 12.5V6a1.5 1.5 0 0 1 3 0v5V4.5a1.5 1.5 0 0 1 3 0V11V6a1.5 1.5 0 0 1 3 0v8c0 4-2 7-6 7-3 0-4.5-1.5-6-4l-2-4c0-1.5 1.5-2 2.5-1z',
  },
  messages: {
    'cmd.zoom': { en: 'Zoom', cn: '缩放视图', tw: '縮放視圖', ru: 'Показать' },
    'cmd.pan': { en: 'Pan', cn: '平移', tw: '平移', ru: 'Сдвинуть вид' },
    'cmd.zoom.all': { en: 'All', cn: '全部', tw: '全部', ru: 'Всё' },
    'cmd.zoom.centerOf': { en: 'Center', cn: '中心点', tw: '中心點', ru: 'Центр' },
    'cmd.zoom.dynamic': { en: 'Frame', cn: '取景框', tw: '取景框', ru: 'Рамка экрана' },
    'cmd.zoom.extent': { en: 'Zoom to the drawing', cn: '显示图形范围', tw: '顯示圖形範圍', ru: 'Показать чертёж' },
    'cmd.zoom.previous': { en: 'Previous view', cn: '上一个视图', tw: '上一個視圖', ru: 'Предыдущий вид' },
    'cmd.zoom.object': { en: 'Zoom to objects', cn: '显示对象', tw: '顯示物件', ru: 'Показать объекты' },
    'cmd.zoom.window': { en: 'Zoom to a window', cn: '窗口缩放', tw: '窗口縮放', ru: 'Показать рамку' },
    'cmd.zoom.realtimeOf': { en: 'By dragging', cn: '实时', tw: '即時', ru: 'Мышью' },
    'cmd.change.select': {
      en: 'Select the objects to be seen',
      cn: '选择要显示的对象',
      tw: '選取要顯示的物件',
      ru: 'Выберите объекты для показа',
    },
    'cmd.zoom.firstCorner': { en: 'first corner', cn: '第一个角点', tw: '第一角點', ru: 'первый угол' },
    'cmd.zoom.diagonalPoint': { en: 'opposite corner', cn: '对角点', tw: '對角點', ru: 'противоположный угол' },
    'cmd.zoom.frameCenter': {
      en: 'Place the frame around what is to fill the screen',
      cn: '将取景框放到要充满屏幕的内容上',
      tw: '將取景框放到要填滿螢幕的內容上',
      ru: 'Поместите рамку на то, что должно заполнить экран',
    },
    'cmd.zoom.frameSize': {
      en: 'Open the frame as far as needed',
      cn: '将取景框拉到所需大小',
      tw: '將取景框拉到所需大小',
      ru: 'Раздвиньте рамку до нужного размера',
    },
    'cmd.zoom.center': {
      en: 'Specify the point for the middle of the screen',
      cn: '指定屏幕中心的点',
      tw: '指定螢幕中心的點',
      ru: 'Укажите точку для середины экрана',
    },
    'cmd.zoom.height': {
      en: 'Enter the height to be seen, or how many times larger (2x)',
      cn: '输入可见高度，或放大倍数（2x）',
      tw: '輸入可見高度，或放大倍數（2x）',
      ru: 'Введите видимую высоту или кратность увеличения (2x)',
    },
    'cmd.zoom.scale': {
      en: 'Enter how many times larger the drawing is to be shown',
      cn: '输入显示的放大倍数',
      tw: '輸入顯示的放大倍數',
      ru: 'Введите, во сколько раз увеличить изображение',
    },
    'cmd.zoom.realtime': {
      en: 'Drag upwards to see more closely, downwards to see more; Enter ends it',
      cn: '向上拖动放大，向下拖动缩小；按 Enter 结束',
      tw: '向上拖曳放大，向下拖曳縮小；按 Enter 結束',
      ru: 'Тяните вверх, чтобы приблизить, вниз, чтобы отдалить; Enter завершает',
    },
    'cmd.plan': { en: 'Turn the plan upright', cn: '平面视图', tw: '平面視圖', ru: 'Повернуть план прямо' },
    'cmd.plan.axes': {
      en: 'Choose the axes that are to stand upright',
      cn: '选择要摆正的坐标轴',
      tw: '選擇要擺正的座標軸',
      ru: 'Выберите оси, по которым выровнять план',
    },
    'cmd.plan.current': { en: 'Current', cn: '当前', tw: '目前', ru: 'Текущие' },
    'cmd.plan.saved': { en: 'Saved', cn: '已保存', tw: '已儲存', ru: 'Сохранённые' },
    'tips.plan.onSheet': {
      en: 'Sheets stay level. Turn the plan in the model: new viewports show it as it is turned there.',
      cn: '图纸保持水平。请在模型中旋转平面：新视口按其方向显示。',
      tw: '圖紙保持水平。請在模型中旋轉平面：新視埠按其方向顯示。',
      ru: 'Листы не поворачиваются. Поверните план в модели: новые окна покажут его повёрнутым так же.',
    },
    'cmd.pan.drag': {
      en: 'Drag the drawing; Enter or Esc ends it',
      cn: '拖动图形；按 Enter 或 Esc 结束',
      tw: '拖曳圖形；按 Enter 或 Esc 結束',
      ru: 'Перетаскивайте чертёж; Enter или Esc завершает',
    },
    'tips.zoom.noPrevious': {
      en: 'There is no earlier view.',
      cn: '没有更早的视图。',
      tw: '沒有更早的視圖。',
      ru: 'Предыдущего вида нет.',
    },
  },
})
