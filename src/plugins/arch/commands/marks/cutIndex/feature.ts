/*
 * Registers the section index command: its keys PQ, its button on the left bar, its icon and its
 * texts in four languages. The command's name ties these together, since the button refers to it
 * in `action.cmd`, the icon is keyed by it, and its title is the message `cmd.` plus that name.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The import stays inside a function, so the command's module loads when that function is called,
 * not when this feature is registered.
 */
export default feature({
  commands: [{ name: 'cutIndexDimension', keys: ['PQ'], cmd: lazyCmd(() => import('./cutIndexDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 7, item: { action: { cmd: 'cutIndexDimension' } } }],
  icons: { cutIndexDimension: 'M3 20h6M6 20V8h8M21 8a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0zM14 8h7' },
  messages: {
    'cmd.cutIndexDimension': { en: 'Section index', cn: '剖切索引', tw: '剖切索引', ru: 'Ссылка на разрез' },
    'arch.cutIndexDimension.start': {
      en: 'where the section is taken',
      cn: '剖切位置',
      tw: '剖切位置',
      ru: 'место разреза',
    },
    'arch.cutIndexDimension.turn': {
      en: 'where the leader turns',
      cn: '引线转折点',
      tw: '引線轉折點',
      ru: 'излом выноски',
    },
    'arch.cutIndexDimension.end': {
      en: 'the side of the circle',
      cn: '索引号位置',
      tw: '索引號位置',
      ru: 'сторону кружка',
    },
    'arch.cutIndexDimension.bar': {
      en: 'the place of the section bar',
      cn: '剖切位置线位置',
      tw: '剖切位置線位置',
      ru: 'место черты разреза',
    },
    'arch.index.number': { en: 'Number', cn: '索引编号', tw: '索引編號', ru: 'Номер' },
    'arch.index.sheet': { en: 'On sheet', cn: '索引图号', tw: '索引圖號', ru: 'На листе' },
    'arch.index.onExtension': {
      en: 'Texts behind the circle',
      cn: '文字在延长线上',
      tw: '文字在延長線上',
      ru: 'Тексты за кружком',
    },
    'arch.index.moreTurns': { en: 'Two turns', cn: '两个转折点', tw: '兩個轉折點', ru: 'Два излома' },
    'arch.index.moreBars': { en: 'Several bars', cn: '多条剖切线', tw: '多條剖切線', ru: 'Несколько черт' },
  },
})
