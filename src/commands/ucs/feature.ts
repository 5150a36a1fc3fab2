/*
 * Registers the `ucs` command with its key, its tool in the view group, its icon and its texts in
 * four languages. The command class comes in through a dynamic import, so that `ucsCmd.ts` and the
 * jig are not loaded along with this registration. Mounting makes the view take over the system
 * that the drawing has marked as in use. The texts are reached by key from the command and its
 * jig, which ask for them as plain strings.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * `step.switchToCS` ends in the value of `COMMIT_NAME` from `coordinate.ts`, so the two have to
 * change together. `cmd.ucs.askName` serves both restoring and deleting, and its wording has to
 * suit both.
 */
export default feature({
  // The coordinate service has to be on the view before this runs, as it is used without a check.
  // Even where no system is in use, `readCurrent` still sets the cursor and brings the icon up to
  // date.
  mount: (editor) => editor.drawingView.coordinate.readCurrent(),
  commands: [{ name: 'ucs', keys: ['UCS'], cmd: lazyCmd(() => import('./ucsCmd.ts')) }],
  tools: [{ place: 'view', item: { action: { cmd: 'ucs' } } }],
  icons: { ucs: 'M5 19V4M2.5 6.5 5 4l2.5 2.5M5 19h15M17.5 16.5 20 19l-2.5 2.5M9 15l5-5' },
  messages: {
    'cmd.ucs': { en: 'Coordinate system', cn: '用户坐标系', tw: '使用者座標系', ru: 'Система координат' },
    'step.switchToCS': { en: 'Coordinate system', cn: '用户坐标系', tw: '使用者座標系', ru: 'Система координат' },
    'cmd.ucs.originOf': {
      en: 'origin of the coordinate system',
      cn: '坐标系原点',
      tw: '座標系原點',
      ru: 'начало системы координат',
    },
    'cmd.ucs.askXAxis': {
      en: 'Specify a point on the x axis; Enter keeps the axes',
      cn: '指定 X 轴上的点，按 Enter 保持轴向',
      tw: '指定 X 軸上的點，按 Enter 維持軸向',
      ru: 'Укажите точку на оси X; Enter сохраняет оси',
    },
    'cmd.ucs.askYAxis': {
      en: 'Specify the side of the y axis; Enter takes the left one',
      cn: '指定 Y 轴所在一侧，按 Enter 取左侧',
      tw: '指定 Y 軸所在一側，按 Enter 取左側',
      ru: 'Укажите сторону оси Y; Enter берёт левую',
    },
    'cmd.ucs.askNewName': {
      en: 'Enter a name for the coordinate system',
      cn: '输入坐标系名称',
      tw: '輸入座標系名稱',
      ru: 'Введите имя системы координат',
    },
    'cmd.ucs.askName': {
      en: 'Enter the name of a saved coordinate system',
      cn: '输入已保存的坐标系名称',
      tw: '輸入已儲存的座標系名稱',
      ru: 'Введите имя сохранённой системы координат',
    },
    'cmd.ucs.askSearch': {
      en: 'Enter a name to list, or nothing for all',
      cn: '输入要列出的名称，留空则列出全部',
      tw: '輸入要列出的名稱，留空則列出全部',
      ru: 'Введите имя для списка или ничего, чтобы показать все',
    },
    'cmd.ucs.world': { en: 'World', cn: '世界', tw: '世界', ru: 'Мировая' },
    'cmd.ucs.restore': { en: 'Restore', cn: '恢复', tw: '取回', ru: 'Восстановить' },
    'cmd.ucs.list': { en: 'List', cn: '列表', tw: '列表', ru: 'Список' },
    'cmd.ucs.currentUCSName': { en: 'Current system', cn: '当前坐标系', tw: '目前座標系', ru: 'Текущая система' },
    'cmd.ucs.savedCoordSystem': {
      en: 'Saved systems',
      cn: '已保存的坐标系',
      tw: '已儲存的座標系',
      ru: 'Сохранённые системы',
    },
    'cmd.ucs.origin': { en: 'Origin', cn: '原点', tw: '原點', ru: 'Начало' },
    'cmd.ucs.XAxis': { en: 'X axis', cn: 'X 轴', tw: 'X 軸', ru: 'Ось X' },
    'cmd.ucs.YAxis': { en: 'Y axis', cn: 'Y 轴', tw: 'Y 軸', ru: 'Ось Y' },
    'tips.ucs.nameTaken': {
      en: 'A coordinate system needs a name of its own.',
      cn: '坐标系需要一个未使用的名称。',
      tw: '座標系需要一個未使用的名稱。',
      ru: 'Системе координат нужно собственное имя.',
    },
    'tips.ucs.unknown': {
      en: 'There is no coordinate system of this name.',
      cn: '没有此名称的坐标系。',
      tw: '沒有此名稱的座標系。',
      ru: 'Системы координат с таким именем нет.',
    },
    'tips.ucs.onlyModel': {
      en: 'Coordinate systems belong to the model.',
      cn: '坐标系只能在模型中设置。',
      tw: '座標系只能在模型中設定。',
      ru: 'Системы координат относятся к модели.',
    },
  },
})
