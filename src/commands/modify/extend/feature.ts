/*
 * Registers the extend command with its key EX, its tool in home.modify, its icon and its texts in
 * four languages. The command goes through lazyCmd as an import function, not as a static import.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * ExtendJig names cmd.extend.A, cmd.extend.enterExtendModeOptions and noun.edge.boundary as plain
 * strings, so an id renamed here has to be renamed there too. The placeholder {A} has to stay in
 * each language.
 */
export default feature({
  commands: [{ name: 'extend', keys: ['EX'], cmd: lazyCmd(() => import('./extendCmd.ts')) }],
  tools: [{ place: 'home.modify', order: 5, item: { action: { cmd: 'extend' } } }],
  icons: {
    extend: 'M19.5 3.5v17M3 12h12.5M12 8.5l3.5 3.5-3.5 3.5',
  },
  messages: {
    'cmd.extend': { en: 'Extend', cn: '延伸', tw: '延伸', ru: 'Удлинить' },
    'cmd.extend.A': {
      en: 'Select the end to extend (Shift: trim) {A}',
      cn: '选择要延伸的一端（Shift：修剪）{A}',
      tw: '選取要延伸的一端（Shift：修剪）{A}',
      ru: 'Укажите конец, который удлинить (Shift: обрезать) {A}',
    },
    'cmd.extend.unsuitable': {
      en: 'This object can’t be extended.',
      cn: '此对象不能延伸。',
      tw: '此物件不能延伸。',
      ru: 'Этот объект нельзя удлинить.',
    },
    'cmd.extend.nothing': {
      en: 'There is nothing on the way to which it could be extended.',
      cn: '延伸方向上没有可到达的对象。',
      tw: '延伸方向上沒有可到達的物件。',
      ru: 'На пути нет ничего, до чего его можно удлинить.',
    },
    'cmd.extend.enterExtendModeOptions': {
      en: 'Extend to everything in view (quick) or to chosen edges (standard)',
      cn: '延伸到视图内的所有对象（快速），或延伸到所选边（标准）',
      tw: '延伸到檢視內的所有物件（快速），或延伸到所選邊（標準）',
      ru: 'Удлинять до всего видимого (быстрый) или до выбранных кромок (стандартный)',
    },
    'noun.edge.boundary': { en: 'boundary edges', cn: '边界边', tw: '邊界邊', ru: 'граничные кромки' },
  },
})
