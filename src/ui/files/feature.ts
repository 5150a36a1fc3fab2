/*
 * Plugs the saving and importing of files into the editor. On start, init gives the app its
 * download manager, binds the PDF dialog and registers the plugin actions; the rest is declared as
 * data. The parts find one another by strings: a menu item's action has to equal a registered
 * action or name a command, and the panel key of the dialog has to equal the one given to
 * bindDialog. Panels are imported on demand. Which conversion items the menu shows depends on what
 * converts reports for each kind.
 */
import { feature } from '#common/feature.ts'
import { ApiService } from '#database/api/apiService.ts'
import { ProjectModuleKind } from '#database/core/tables/project.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { converts } from '../frame/systemInfo.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'
import { DownloadManager, type SaveTarget } from './downloadManager.ts'
import type { PickerOptions } from './fileKinds.ts'
import { importDrawing } from './importDrawing.ts'
import { SavePackageCmd, SavePdfCmd, SaveSvgCmd } from './saveDrawingCmd.ts'

declare global {
  interface Window {
    /**
     * Optional, because some browsers lack it; code has to check before calling. The result is
     * typed as SaveTarget, since createWritable is the one member that the manager uses.
     */
    showSaveFilePicker?(options: PickerOptions): Promise<SaveTarget>
  }
}

/** Kinds of files that some servers can read and write. */
const converted = ['dwg', 'dxf'] as const

/** Whoever names the sheet has said enough. */
const bindPdfDialog = bindDialog(
  'exportRegionPDF',
  'download-pdf-dialog',
  {},
  { checkAttrs: ({ attrs }) => Boolean(attrs?.size) },
)

/**
 * A kind added to converted gets its save action and menu item by itself, but its text has to be
 * added by hand. For example, 'dxf' yields the item key Save.dxf, the action save.dxf and the
 * message id menu.save.dxf. These items share the savePDF icon.
 */
export default feature({
  init(app: VelmoraApp) {
    // Running requests and their records live in this one object, so whatever starts or shows a
    // download has to go through app.downloads. The picker is bound to window because the manager
    // calls it without its object, which browser methods do not allow. Where there is no window or
    // no picker the option is undefined, and the manager uses the browser's usual download
    // instead.
    app.downloads = new DownloadManager({
      http: ApiService.instance.http,
      // Reads app.intl at each call, so the texts in the picker follow the language that is set at
      // that moment, not the one at start.
      textOf: (id) => app.intl.formatMessage({ id }),
      showSaveFilePicker: globalThis.window?.showSaveFilePicker?.bind(window),
    })
    // The dialog is for requests that still lack a sheet size: with attrs.size set, checkAttrs
    // gives true and there is nothing left to ask.
    bindPdfDialog(app)
    // The name is the one that the ImportDrawing menu item carries as its action. Both kinds, dwg
    // and dxf, are passed on without a call to converts here; the menu item makes that check for
    // its visibility.
    app.pluginTriggerActionMap.set('importDrawing', () => importDrawing(app, converted))
    // Registers save.dwg and save.dxf, names that the menu items below build in the same way; a
    // change on one side alone leaves an item without an action. The promise is dropped with void,
    // so the action returns before the export is done.
    for (const fileType of converted)
      app.pluginTriggerActionMap.set(`save.${fileType}`, () => void app.exportDrawing({ fileType, needDownload: true }))
  },
  panels: {
    'frame.files': () => import('./Downloads.tsx'),
    'download-pdf-dialog': () => import('./PdfDialog.tsx'),
  },
  commands: [
    { name: 'savePDF', keys: ['SPDF'], cmd: SavePdfCmd, later: () => import('./drawingPage.ts'), read: true },
    { name: 'saveSVG', keys: ['SVG'], cmd: SaveSvgCmd, read: true },
    { name: 'savePackage', keys: ['VMD'], cmd: SavePackageCmd, read: true },
  ],
  tools: [
    { place: 'menu', item: { action: { cmd: 'savePDF' }, part: 'download' } },
    {
      place: 'menu',
      item: { action: { cmd: 'saveSVG' }, part: ['download', 'saveof'], notIn: ProjectModuleKind.Electrical },
    },
    { place: 'menu', item: { action: { cmd: 'savePackage' }, part: 'download' } },
    ...converted.map((kind) => ({
      place: 'menu' as const,
      item: {
        key: `Save.${kind}`,
        icon: 'savePDF',
        intlId: `menu.save.${kind}`,
        action: `save.${kind}`,
        // A function, so converts is asked when visibility is evaluated and not while this module
        // loads.
        visible: () => converts(kind),
        part: 'download',
      },
    })),
    {
      place: 'menu',
      order: 3,
      item: {
        key: 'ImportDrawing',
        icon: 'importDrawing',
        intlId: 'menu.importDrawing',
        action: 'importDrawing',
        // One kind is enough. If dxf can be converted but dwg cannot, Import and Save.dxf are
        // shown while Save.dwg stays hidden; if neither can, all three are hidden.
        visible: () => converted.some((kind) => converts(kind)),
      },
    },
  ],
  icons: {
    importDrawing: 'M12 20.5H5v-17h9l5 5V12M14 3.5v5h5M17 21v-7M14 17l3-3 3 3',
    savePDF: 'M12 20.5H5v-17h9l5 5V12M14 3.5v5h5M17 14v7M14 18l3 3 3-3',
    savePackage: 'M12 20.5H5v-17h9l5 5V12M14 3.5v5h5M9 3.5v3M9 9v3M9 14.5v2.5M17 14v7M14 18l3 3 3-3',
    saveSVG: 'M12 20.5H5v-17h9l5 5V12M14 3.5v5h5M8 17l4-6M17 14v7M14 18l3 3 3-3',
  },
  messages: {
    'cmd.savePDF': { en: 'Save as PDF', cn: '另存为 PDF', tw: '另存為 PDF', ru: 'Сохранить как PDF' },
    'cmd.savePDF.help': {
      en: 'Saves the open layout, or everything in the model, as a document.',
      cn: '将当前布局或模型中的全部内容保存为文档。',
      tw: '將目前配置或模型中的全部內容儲存為文件。',
      ru: 'Сохраняет открытый лист или всю модель в документ.',
    },
    'cmd.saveSVG': { en: 'Save as SVG', cn: '另存为 SVG', tw: '另存為 SVG', ru: 'Сохранить как SVG' },
    'cmd.saveSVG.help': {
      en: 'Saves the open layout, or everything in the model, as a picture of vectors.',
      cn: '将当前布局或模型中的全部内容保存为矢量图。',
      tw: '將目前配置或模型中的全部內容儲存為向量圖。',
      ru: 'Сохраняет открытый лист или всю модель как векторный рисунок.',
    },
    'cmd.savePackage': {
      en: 'Save as package',
      cn: '另存为图纸包',
      tw: '另存為圖紙包',
      ru: 'Сохранить как пакет',
    },
    'cmd.savePackage.help': {
      en: 'Saves the drawing with all that it shows in one file. The desktop program opens it without a server.',
      cn: '将图纸及其显示的全部内容保存为一个文件，桌面程序无需服务器即可打开。',
      tw: '將圖紙及其顯示的全部內容儲存為一個檔案，桌面程式無需伺服器即可開啟。',
      ru: 'Сохраняет чертёж со всем содержимым в один файл. Программа для компьютера откроет его без сервера.',
    },
    'menu.importDrawing': { en: 'Import …', cn: '导入图纸…', tw: '匯入圖紙…', ru: 'Импорт…' },
    'tips.svgEmpty': {
      en: 'There is nothing to save here yet.',
      cn: '当前没有可保存的内容。',
      tw: '目前沒有可儲存的內容。',
      ru: 'Здесь пока нечего сохранять.',
    },
    'tips.import.failed': {
      en: '“{name}” could not be imported.',
      cn: '无法导入“{name}”。',
      tw: '無法匯入「{name}」。',
      ru: 'Не удалось импортировать «{name}».',
    },
    'menu.save.dwg': { en: 'Save as DWG', cn: '另存为 DWG', tw: '另存為 DWG', ru: 'Сохранить как DWG' },
    'menu.save.dxf': { en: 'Save as DXF', cn: '另存为 DXF', tw: '另存為 DXF', ru: 'Сохранить как DXF' },
    'download.kind.drawing': { en: 'Drawing', cn: '图纸', tw: '圖紙', ru: 'Чертёж' },
    'download.kind.model': { en: 'Model', cn: '模型', tw: '模型', ru: 'Модель' },
    'download.kind.document': { en: 'Document', cn: '文档', tw: '文件', ru: 'Документ' },
    'download.kind.archive': { en: 'Archive', cn: '压缩文件', tw: '壓縮檔', ru: 'Архив' },
    'download.kind.picture': { en: 'Picture', cn: '图片', tw: '圖片', ru: 'Рисунок' },
    'download.fileName': { en: 'File name', cn: '文件名', tw: '檔案名稱', ru: 'Имя файла' },
    'download.sheetSize': { en: 'Sheet size', cn: '图纸尺寸', tw: '圖紙尺寸', ru: 'Формат листа' },
    'download.pickRegion': { en: 'Pick the region', cn: '选择区域', tw: '選取區域', ru: 'Указать область' },
    'download.fail': { en: 'Not saved', cn: '保存失败', tw: '儲存失敗', ru: 'Не сохранено' },
    'download.cancelled': { en: 'Cancelled', cn: '已取消', tw: '已取消', ru: 'Отменено' },
    'download.pending': { en: 'Starting', cn: '准备中', tw: '準備中', ru: 'Подготовка' },
    'download.queue': { en: 'Waiting for the server', cn: '排队中', tw: '排隊中', ru: 'В очереди' },
    'download.fold': { en: 'Collecting the drawing', cn: '正在整理图纸', tw: '正在整理圖紙', ru: 'Сбор чертежа' },
    'download.pack': { en: 'Making the file', cn: '正在生成文件', tw: '正在產生檔案', ru: 'Создание файла' },
    'download.downloading': { en: 'Downloading', cn: '正在下载', tw: '正在下載', ru: 'Загрузка' },
    'download.finished': { en: 'Saved', cn: '已保存', tw: '已儲存', ru: 'Сохранено' },
    'download.seconds': {
      en: '{count} s left',
      cn: '剩余 {count} 秒',
      tw: '剩餘 {count} 秒',
      ru: 'осталось {count} с',
    },
    'download.minutes': {
      en: '{count} min left',
      cn: '剩余 {count} 分钟',
      tw: '剩餘 {count} 分鐘',
      ru: 'осталось {count} мин',
    },
  },
})
