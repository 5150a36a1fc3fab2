/*
 * Registers the print and region export commands with their keys, tools, icons and messages, and
 * listens for export requests. The region command only dispatches a record; the listener mounted
 * here picks it up and hands it to saveRegion with the editor. The command modules load through
 * dynamic imports, and the record's type is imported as a type only, so it doesn't pull the
 * command in early.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import type { RegionExport } from './exportRegionPdfCmd.ts'
import { saveRegion } from './saveRegion.ts'

/**
 * The event hands over an unknown value, so the record is recognised by its fileType alone. An
 * undefined record simply doesn't match. The text must stay equal to the one the region command
 * writes.
 */
const isRegion = (record: unknown): record is RegionExport =>
  (record as RegionExport | undefined)?.fileType === 'pdfRegion'

export default feature({
  mount(editor) {
    // The result of adding the listener is passed on to whoever mounts the feature.
    return editor.events.downloadPdfDwgDxfEvent.addEventListener((record: unknown) => {
      // Records with another fileType are left alone, so other listeners of the same event can
      // deal with them.
      if (isRegion(record)) saveRegion(editor, record)
    })
  },
  commands: [
    { name: 'print', keys: ['PRINT', 'PLOT'], cmd: lazyCmd(() => import('./printCmd.ts')), read: true },
    {
      name: 'exportRegionPDF',
      keys: ['EPDF'],
      cmd: lazyCmd(() => import('./exportRegionPdfCmd.ts')),
      later: () => import('./regionPdf.ts'),
      read: true,
    },
  ],
  tools: [
    { place: 'menu', item: { action: { cmd: 'print' } } },
    { place: 'menu', item: { action: { cmd: 'exportRegionPDF' }, part: 'download' } },
    { place: 'layout', order: 26, item: { action: { cmd: 'print' }, iconSize: 24 } },
  ],
  icons: {
    print: 'M7 8.5v-5h10v5M7 17H3.5V8.5h17V17H17M7 14h10v6.5H7z',
    exportRegionPDF: 'M4 8V4h4M16 4h4v4M20 13v-2M4 16v4h4M12 11v9M8.5 16.5 12 20l3.5-3.5M16 20h4v-4',
  },
  messages: {
    'cmd.print': { en: 'Print', cn: '打印', tw: '列印', ru: 'Печать' },
    'cmd.exportRegionPDF': {
      en: 'Save a region as PDF',
      cn: '区域导出 PDF',
      tw: '區域匯出 PDF',
      ru: 'Сохранить область в PDF',
    },
    'cmd.region.exportRegion': {
      en: 'the first corner of the region',
      cn: '导出区域的第一个角点',
      tw: '匯出區域的第一個角點',
      ru: 'первый угол области',
    },
    'cmd.rect.lengthOf': {
      en: 'Enter the length of the window',
      cn: '输入矩形长度',
      tw: '輸入矩形長度',
      ru: 'Введите длину рамки',
    },
    'cmd.rect.widthOf': {
      en: 'Enter the width of the window',
      cn: '输入矩形宽度',
      tw: '輸入矩形寬度',
      ru: 'Введите ширину рамки',
    },
    'noun.specifyOtherCornerPoint': {
      en: 'Specify the opposite corner',
      cn: '指定另一个角点',
      tw: '指定另一個角點',
      ru: 'Укажите противоположный угол',
    },
    'noun.dimension': { en: 'Dimensions', cn: '尺寸', tw: '尺寸', ru: 'Размеры' },
    'noun.print.selectFrameExportedOr': {
      en: 'Select the title blocks to print or',
      cn: '选择要打印的图框或',
      tw: '選取要列印的圖框或',
      ru: 'Выберите форматы для печати или',
    },
    'noun.print.wholeDrawing': { en: 'Whole drawing', cn: '整张图纸', tw: '整張圖紙', ru: 'Весь чертёж' },
    'noun.print.sheetSize': {
      en: 'Enter the sheet size',
      cn: '输入图纸尺寸',
      tw: '輸入圖紙尺寸',
      ru: 'Введите формат листа',
    },
    'tips.print.failed': {
      en: 'The pages could not be made.',
      cn: '无法生成页面。',
      tw: '無法產生頁面。',
      ru: 'Не удалось создать страницы.',
    },
  },
})
