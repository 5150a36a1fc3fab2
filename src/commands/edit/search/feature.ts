/*
 * Registers the command that finds and replaces text, with its shortcut, its icon and its texts in
 * four languages. The same command has a button in two places, each with an order of its own.
 */
import { feature } from '#common/feature.ts'
import { TextSearchCmd } from './textSearchCmd.ts'

/**
 * The letters in braces are slots for values: {C} is the number of hits, {A} the position of the
 * current one and {B} the total. Each translation has to keep them, though their order in the
 * sentence is free.
 */
export default feature({
  commands: [{ name: 'textSearch', keys: ['FI'], cmd: TextSearchCmd, read: true }],
  tools: [
    { place: 'home.text', order: 6, item: { action: { cmd: 'textSearch' } } },
    { place: 'annotate.text', order: 5, item: { action: { cmd: 'textSearch' } } },
  ],
  icons: {
    textSearch: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0zM15.5 15.5 20.5 20.5',
  },
  messages: {
    'cmd.textSearch': { en: 'Find and replace', cn: '查找替换', tw: '尋找取代', ru: 'Найти и заменить' },
    'cmd.textSearch.find': { en: 'Text to find', cn: '输入要查找的文字', tw: '輸入要尋找的文字', ru: 'Искомый текст' },
    'cmd.textSearch.notFound': { en: 'Not found', cn: '未找到', tw: '找不到', ru: 'Не найдено' },
    'cmd.textSearch.replaceBy': {
      en: '{C} found. Replace by, or Enter to look only',
      cn: '找到 {C} 处。输入替换文字，或按回车仅查看',
      tw: '找到 {C} 處。輸入取代文字，或按 Enter 僅檢視',
      ru: 'Найдено: {C}. Заменить на, или Enter только для просмотра',
    },
    'cmd.textSearch.hit': {
      en: '{A} of {B}',
      cn: '第 {A} 处，共 {B} 处',
      tw: '第 {A} 處，共 {B} 處',
      ru: '{A} из {B}',
    },
    'cmd.textSearch.all': { en: 'All the rest', cn: '其余全部', tw: '其餘全部', ru: 'Все остальные' },
    'cmd.textSearch.next': { en: 'Next', cn: '下一处', tw: '下一處', ru: 'Далее' },
  },
})
