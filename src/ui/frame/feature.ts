/*
 * Registers what the frame adds to the editor: following the save key, the compass, the first
 * prompt, two tools and the texts of the frame. init works on the app, while premount and mount
 * work on one editor. premount puts a ViewCube on the editor, where both ViewCubePanel and the
 * toggleViewcube action find it, so the panel and the tool share one state. mount then starts the
 * hint for an empty drawing. The tools hold no code for being pressed; they name an action, which
 * is looked up by that name.
 */
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { showFirstPrompt } from './firstPrompt.ts'
import { followSaveKey } from './saveKey.ts'
import { isViewCubeShown, ViewCube } from './viewCube.ts'

/**
 * One object serves both places in which the tool is listed below, so a change here shows in both.
 * The names under icon, intlId and action must each have an entry in icons, messages and actions
 * of this feature.
 */
const zoomExtent = {
  key: 'ZoomExtent',
  icon: 'zoomExtent',
  intlId: 'menu.zoomExtent',
  action: 'zoomExtent',
  iconSize: 24,
}
/**
 * isViewCubeShown is handed over as a function and not called here. The bar can thus ask for the
 * present state whenever it draws the button, while a value taken now would stay as it was when
 * the module was loaded.
 */
const compass = {
  key: 'Viewcube',
  icon: 'viewcube',
  intlId: 'menu.viewcube',
  action: 'toggleViewcube',
  iconSize: 24,
  isSelected: isViewCubeShown,
}

/**
 * Plain strings tie these entries together, and the compiler may not notice a name that is changed
 * in one place only. The messages serve other files of the frame too: LoadingView falls back to
 * tips.openDrawing.loading, ProblemView uses menu.drawings, and ViewportTools the footbar texts
 * about paper and viewport. A text with {name} or {count} needs that placeholder in all four
 * languages, or the value is lost in one of them.
 */
export default feature({
  order: -90,
  // The page's document is passed in from here, so followSaveKey need not reach for the global
  // itself. Its result goes back to whoever calls init.
  init: (app) => followSaveKey(app as VelmoraApp, document),
  premount(editor: VelmoraEditor2d) {
    const cube = new ViewCube(editor.drawingView)
    // ViewCubePanel reads this field while it renders and otherwise listens to the cube's own
    // changed event, which cannot tell it that a cube has been assigned. So the cube has to be
    // there before the panel is drawn.
    editor.viewcube = cube
    // The listener holds this very cube, not the field of the editor, so it destroys the one made
    // here even if the field has been changed since. It runs once, as an editor's cube ends with
    // its unmounting.
    editor.events.unMounted.onceEventListener(() => cube.destroy())
  },
  // Passes on the function that ends the prompt's listening, or undefined if the drawing is
  // read-only or already holds entities. Without it the listener would stay until a commit leaves
  // something in the drawing.
  mount: (editor) => showFirstPrompt(editor as VelmoraEditor2d),
  tools: [
    { place: 'view', order: 1, item: zoomExtent },
    { place: 'view', order: 2, item: compass },
    { place: 'right', order: 1, item: zoomExtent },
    { place: 'right', order: 2, item: compass },
  ],
  icons: {
    zoomExtent: 'M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5M9 9h6v6H9z',
    compareFile: 'M5 3.5h6v17H5zM14 6h5v12h-5M8 8v.5M8 12v.5',
    padForm: 'M5 3.5h14v17H5zM10.5 17.5h3',
    desktopForm: 'M3 4.5h18v12H3zM8 20h8M12 16.5V20',
    fullScreen: 'M9 4H4v5M4 4l6 6M15 20h5v-5M20 20l-6-6',
    snapKinds: 'M5 19 19 5M9 12.5h6v-1H9zM17 3h4v4h-4zM3 17h4v4H3z',
    viewcube: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17M12 7l2.5 5-2.5 5-2.5-5z',
  },
  actions: {
    zoomExtent: (editor) => editor.drawingView.zoomExtent(),
    // An editor without a cube ignores the press. The cube's own state decides whether toggling
    // shows or hides it.
    toggleViewcube: (editor) => editor.viewcube?.toggle(),
  },
  messages: {
    'menu.zoomExtent': { en: 'Show everything', cn: '全部显示', tw: '全部顯示', ru: 'Показать всё' },
    'menu.viewcube': { en: 'Compass', cn: '指南针', tw: '指南針', ru: 'Компас' },
    'viewcube.left': {
      en: 'A quarter turn to the left',
      cn: '向左旋转 90°',
      tw: '向左旋轉 90°',
      ru: 'На четверть оборота влево',
    },
    'viewcube.right': {
      en: 'A quarter turn to the right',
      cn: '向右旋转 90°',
      tw: '向右旋轉 90°',
      ru: 'На четверть оборота вправо',
    },
    'viewcube.turn': {
      en: 'Drag to turn the plan',
      cn: '拖动以旋转图纸',
      tw: '拖曳以旋轉圖紙',
      ru: 'Потяните, чтобы повернуть план',
    },
    'viewcube.ucs': { en: 'Coordinate system', cn: '坐标系', tw: '座標系', ru: 'Система координат' },
    'menu.compareFile': {
      en: 'Compare with a file …',
      cn: '与文件比较…',
      tw: '與檔案比較…',
      ru: 'Сравнить с файлом…',
    },
    'tips.compare.nothing': {
      en: 'The file has nothing in common with this drawing.',
      cn: '此文件与该图纸没有相同的对象。',
      tw: '此檔案與該圖紙沒有相同的物件。',
      ru: 'В файле нет ничего общего с этим чертежом.',
    },
    'tips.compare.common': {
      en: 'Some objects are the same in the file and in this drawing.',
      cn: '此文件与该图纸有相同的对象。',
      tw: '此檔案與該圖紙有相同的物件。',
      ru: 'В файле и в этом чертеже есть одинаковые объекты.',
    },
    'tips.compare.unreadable': {
      en: 'This file is no drawing.',
      cn: '此文件不是图纸。',
      tw: '此檔案不是圖紙。',
      ru: 'Это не файл чертежа.',
    },
    'menu.desktopForm': { en: 'Desktop layout', cn: '切换到桌面端', tw: '切換到桌面端', ru: 'Вид для компьютера' },
    'menu.drawings': { en: 'Drawings', cn: '图纸列表', tw: '圖紙列表', ru: 'Чертежи' },
    'noun.layout': { en: 'Layout', cn: '布局', tw: '配置', ru: 'Лист' },
    'noun.newLayout': { en: 'New layout', cn: '新建布局', tw: '新增配置', ru: 'Новый лист' },
    'tips.deleteLayout': {
      en: 'Delete the layout “{name}” with everything on it?',
      cn: '删除布局“{name}”及其全部内容？',
      tw: '刪除配置「{name}」及其全部內容？',
      ru: 'Удалить лист «{name}» со всем содержимым?',
    },
    'step.addLayout': { en: 'New layout', cn: '新建布局', tw: '新增配置', ru: 'Новый лист' },
    'step.deleteLayout': { en: 'Deleted layout', cn: '删除布局', tw: '刪除配置', ru: 'Удаление листа' },
    'step.updateLayout': { en: 'Layout name', cn: '布局名称', tw: '配置名稱', ru: 'Имя листа' },
    'step.UpdateViewport': {
      en: 'View through a viewport',
      cn: '视口中的视图',
      tw: '視埠中的視圖',
      ru: 'Вид в видовом экране',
    },
    'footbar.sheets': { en: 'Model and layouts', cn: '模型和布局', tw: '模型與配置', ru: 'Модель и листы' },
    'footbar.moreSheets': {
      en: '{count} more layouts',
      cn: '另外 {count} 个布局',
      tw: '另外 {count} 個配置',
      ru: 'Ещё листов: {count}',
    },
    'footbar.graphicsCoordinates': {
      en: 'Position of the pointer',
      cn: '光标坐标',
      tw: '游標座標',
      ru: 'Координаты указателя',
    },
    'footbar.fullScreen': { en: 'Full screen', cn: '全屏', tw: '全螢幕', ru: 'Во весь экран' },
    'footbar.model': { en: 'Model', cn: '模型', tw: '模型', ru: 'Модель' },
    'footbar.onPaper': { en: 'Paper', cn: '图纸', tw: '圖紙', ru: 'Лист' },
    'footbar.inViewport': { en: 'Viewport', cn: '视口', tw: '視埠', ru: 'Видовой экран' },
    'footbar.toPaper': { en: 'Back to the paper', cn: '返回图纸空间', tw: '返回圖紙空間', ru: 'Вернуться на лист' },
    'footbar.toViewport': {
      en: 'Work in the model through a viewport',
      cn: '通过视口在模型中工作',
      tw: '透過視埠在模型中工作',
      ru: 'Работать в модели через видовой экран',
    },
    'footbar.objectSnap': { en: 'Snap', cn: '捕捉', tw: '鎖點', ru: 'Привязка' },
    'footbar.objectSnap.help': { en: 'Object snap', cn: '对象捕捉', tw: '物件鎖點', ru: 'Объектная привязка' },
    'footbar.ortho': { en: 'Ortho', cn: '正交', tw: '正交', ru: 'Орто' },
    'footbar.ortho.help': {
      en: 'Only horizontal and vertical',
      cn: '仅水平和垂直',
      tw: '僅水平與垂直',
      ru: 'Только по горизонтали и вертикали',
    },
    'footbar.polar': { en: 'Polar', cn: '极轴', tw: '極座標', ru: 'Полярная' },
    'footbar.polar.help': {
      en: 'Follow fixed angles',
      cn: '沿固定角度追踪',
      tw: '沿固定角度追蹤',
      ru: 'Отслеживание углов',
    },
    'footbar.grid': { en: 'Grid', cn: '栅格', tw: '格線', ru: 'Сетка' },
    'footbar.grid.help': { en: 'Show the grid', cn: '显示栅格', tw: '顯示格線', ru: 'Показать сетку' },
    'tips.emptyDrawing': {
      en: 'Type a command to begin: L draws a line, REC a rectangle, C a circle',
      cn: '键入命令开始绘图：L 直线，REC 矩形，C 圆',
      tw: '鍵入指令開始繪圖：L 直線，REC 矩形，C 圓',
      ru: 'Введите команду, чтобы начать: L — отрезок, REC — прямоугольник, C — круг',
    },
    'tips.commit.saved': { en: 'Saved', cn: '已保存', tw: '已儲存', ru: 'Сохранено' },
    'tips.commit.sending': { en: 'Saving …', cn: '正在保存…', tw: '正在儲存…', ru: 'Сохранение…' },
    'tips.commit.noAnswer': {
      en: 'Not on the server yet. Your changes are kept and sent later.',
      cn: '尚未存到服务器。您的更改已保留，稍后发送。',
      tw: '尚未存到伺服器。您的變更已保留，稍後傳送。',
      ru: 'Ещё не на сервере. Изменения сохранены и будут отправлены позже.',
    },
    'tips.commit.signIn': {
      en: 'Please sign in again. Your changes are kept.',
      cn: '请重新登录。您的更改已保留。',
      tw: '請重新登入。您的變更已保留。',
      ru: 'Войдите снова. Изменения сохранены.',
    },
    'tips.commit.notKept': {
      en: 'Not saved yet, and this browser keeps nothing. Leave the window open.',
      cn: '尚未保存，且此浏览器无法保留更改。请勿关闭窗口。',
      tw: '尚未儲存，且此瀏覽器無法保留變更。請勿關閉視窗。',
      ru: 'Ещё не сохранено, а браузер ничего не хранит. Не закрывайте окно.',
    },
    'tips.openDrawing.loading': {
      en: 'Opening the drawing',
      cn: '正在打开图纸',
      tw: '正在開啟圖紙',
      ru: 'Чертёж открывается',
    },
  },
})
