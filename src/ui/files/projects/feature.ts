/*
 * Registers two commands, one for a new drawing and one for a copy of the open one, both answered
 * by the same dialog. The command names tie commands, menu items, icons and messages together, and
 * init binds each command to the panel with inputs taken from the drawing. The two bindings differ
 * in mode and title alone; the mode decides whether the server adds a drawing or copies one.
 * CopyToInputs is imported as a type, which leaves nothing at run time, so the dialog's code loads
 * through the import in panels.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { ExternalUIAttrs } from '#editor/ports.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'
import type { CopyToInputs } from './CopyToDialog.tsx'

/** New drawings and copies lie in projects of one's own. */
const inputs =
  (mode: CopyToInputs['mode'], titleIntlId: string) =>
  ({ drawing }: ExternalUIAttrs): CopyToInputs => ({
    mode,
    titleIntlId,
    sourceId: drawing.id,
    name: drawing.attrs.name,
    customMenu: ['mine'],
  })

/**
 * A command's name must be the same in commands, init, tools and icons, and its title is kept
 * under 'cmd.' and that name. Likewise 'copy-to-dialog' must agree with the key that
 * CopyToDialog.tsx adds to PanelInputs. The dialog puts the identifiers 'copytoDialog.sort.'
 * together from the sorting values, so a new sorting needs a text here.
 */
export default feature({
  commands: [
    { name: 'newDrawing', keys: ['NEW'], cmd: DialogCmd, read: true },
    { name: 'copyDrawing', keys: ['SAVEAS'], cmd: DialogCmd, read: true },
  ],
  panels: { 'copy-to-dialog': () => import('./CopyToDialog.tsx') },
  init(app: VelmoraApp) {
    // inputs gives a function of the drawing, so id and name are read when that function is
    // called, not while the app starts. The id goes along in this mode too, but the dialog hands
    // it to createDrawing for 'save' alone.
    bindDialog('newDrawing', 'copy-to-dialog', inputs('create', 'cmd.newDrawing'))(app)
    // Here the id becomes the drawingId of the copy request, and the name is the stem of the
    // proposed one: in English 'Plan' gives 'Plan – copy', and so does 'Plan – copy' itself where
    // that name is free.
    bindDialog('copyDrawing', 'copy-to-dialog', inputs('save', 'cmd.copyDrawing'))(app)
  },
  tools: [
    { place: 'menu', order: 1, item: { action: { cmd: 'newDrawing' } } },
    { place: 'menu', order: 2, item: { action: { cmd: 'copyDrawing' } } },
  ],
  icons: {
    newDrawing: 'M12 20.5H5v-17h9l5 5V12M14 3.5v5h5M17.5 14.5v7M14 18h7',
    copyDrawing: 'M9 3.5h6l4 4V16H9zM9 7H5v13.5h10V16',
  },
  messages: {
    'cmd.newDrawing': { en: 'New drawing', cn: '新建图纸', tw: '新增圖紙', ru: 'Новый чертёж' },
    'cmd.newDrawing.help': {
      en: 'Makes an empty drawing in a project and opens it.',
      cn: '在项目中新建空白图纸并打开。',
      tw: '在專案中新增空白圖紙並開啟。',
      ru: 'Создаёт в проекте пустой чертёж и открывает его.',
    },
    'cmd.copyDrawing': { en: 'Save a copy', cn: '另存为副本', tw: '另存為副本', ru: 'Сохранить копию' },
    'cmd.copyDrawing.help': {
      en: 'Makes a drawing with everything that this one shows, and opens it.',
      cn: '复制当前图纸的全部内容为新图纸并打开。',
      tw: '將目前圖紙的全部內容複製為新圖紙並開啟。',
      ru: 'Создаёт чертёж со всем содержимым этого и открывает его.',
    },
    'menu.myProjects': { en: 'My projects', cn: '我的项目', tw: '我的專案', ru: 'Мои проекты' },
    'menu.companyProjects': { en: 'Open to all', cn: '企业项目', tw: '企業專案', ru: 'Открытые всем' },
    'menu.collaborateProject': { en: 'Shared with me', cn: '协作项目', tw: '協作專案', ru: 'Доступные мне' },
    'copytoDialog.create': { en: 'Create', cn: '新建', tw: '新增', ru: 'Создать' },
    'copytoDialog.newDrawing': { en: 'Drawing', cn: '新建图纸', tw: '新增圖紙', ru: 'Чертёж' },
    'copytoDialog.copySuffix': { en: ' – copy', cn: '_副本', tw: '_副本', ru: ' – копия' },
    'copytoDialog.fileNameEmpty': {
      en: 'Enter a name',
      cn: '请输入图纸名称',
      tw: '請輸入圖紙名稱',
      ru: 'Введите имя',
    },
    'copytoDialog.parentEmpty': {
      en: 'Choose where it is to lie',
      cn: '请选择保存位置',
      tw: '請選擇儲存位置',
      ru: 'Выберите место',
    },
    'copytoDialog.made': {
      en: '“{name}” is in the list of drawings. The browser let no window open.',
      cn: '“{name}”已在图纸列表中。浏览器未允许打开新窗口。',
      tw: '「{name}」已在圖紙清單中。瀏覽器未允許開啟新視窗。',
      ru: '«{name}» в списке чертежей. Браузер не позволил открыть окно.',
    },
    'copytoDialog.failed': {
      en: 'The projects could not be loaded.',
      cn: '无法加载项目。',
      tw: '無法載入專案。',
      ru: 'Не удалось загрузить проекты.',
    },
    'copytoDialog.nothing': {
      en: 'Nothing found',
      cn: '未找到内容',
      tw: '找不到內容',
      ru: 'Ничего не найдено',
    },
    'copytoDialog.tree': { en: 'List', cn: '列表', tw: '清單', ru: 'Список' },
    'copytoDialog.cards': { en: 'Cards', cn: '卡片', tw: '卡片', ru: 'Карточки' },
    'copytoDialog.sort': { en: 'Order', cn: '排序', tw: '排序', ru: 'Порядок' },
    'copytoDialog.sort.Name_Asc': { en: 'Name, A to Z', cn: '名称升序', tw: '名稱遞增', ru: 'Имя, А–Я' },
    'copytoDialog.sort.Name_Desc': { en: 'Name, Z to A', cn: '名称降序', tw: '名稱遞減', ru: 'Имя, Я–А' },
    'copytoDialog.sort.UTime_Desc': { en: 'Last changed first', cn: '最近修改', tw: '最近修改', ru: 'Сначала новые' },
    'copytoDialog.sort.UTime_Asc': { en: 'Last changed last', cn: '最早修改', tw: '最早修改', ru: 'Сначала старые' },
    'copytoDialog.sort.CTime_Desc': { en: 'Newest first', cn: '最近创建', tw: '最近建立', ru: 'Недавно созданные' },
    'copytoDialog.sort.CTime_Asc': { en: 'Oldest first', cn: '最早创建', tw: '最早建立', ru: 'Давно созданные' },
  },
})
