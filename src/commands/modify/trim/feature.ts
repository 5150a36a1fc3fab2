/*
 * Registers the trim command under the key TR, with its tool, icon and texts for picking, for the
 * choice of mode and for the cutting edges.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The command's module is imported only through the function given to lazyCmd, so registering it
 * does not load the trimming code. A static import of that module here would undo this. The {A} in
 * the prompt is a placeholder and has to stay in each language.
 */
export default feature({
  commands: [{ name: 'trim', keys: ['TR'], cmd: lazyCmd(() => import('./trimCmd.ts')) }],
  tools: [{ place: 'home.modify', order: 4, item: { action: { cmd: 'trim' } } }],
  icons: {
    trim: 'M13 3.5v17M3 12h10M16 12h1.5M20.5 12h.5',
  },
  messages: {
    'cmd.trim': { en: 'Trim', cn: '修剪', tw: '修剪', ru: 'Обрезать' },
    'cmd.trim.A': {
      en: 'Select what to trim (Shift: extend) {A}',
      cn: '选择要修剪的对象（Shift：延伸）{A}',
      tw: '選取要修剪的物件（Shift：延伸）{A}',
      ru: 'Укажите, что обрезать (Shift: удлинить) {A}',
    },
    'cmd.trim.enterTrimModeOptions': {
      en: 'Trim at everything in view (quick) or at chosen edges (standard)',
      cn: '在视图内的所有对象处修剪（快速），或在所选边处修剪（标准）',
      tw: '在檢視內的所有物件處修剪（快速），或在所選邊處修剪（標準）',
      ru: 'Обрезать по всему видимому (быстрый) или по выбранным кромкам (стандартный)',
    },
    'noun.edge.cutting': { en: 'cutting edges', cn: '剪切边', tw: '切割邊', ru: 'режущие кромки' },
  },
})
