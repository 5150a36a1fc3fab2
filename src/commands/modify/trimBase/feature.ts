import { feature } from '#common/feature.ts'

/** What trimming and extending say alike. */
export default feature({
  messages: {
    'cmd.trim.mode': { en: 'Mode', cn: '模式', tw: '模式', ru: 'Режим' },
    'cmd.trim.quick': { en: 'Quick', cn: '快速', tw: '快速', ru: 'Быстрый' },
    'cmd.trim.standard': { en: 'Standard', cn: '标准', tw: '標準', ru: 'Стандартный' },
    'noun.edge': { en: 'Edge', cn: '边', tw: '邊', ru: 'Кромка' },
    'noun.extend': { en: 'Extend', cn: '延伸', tw: '延伸', ru: 'С продолжением' },
    'noun.notExtend': { en: 'No extend', cn: '不延伸', tw: '不延伸', ru: 'Без продолжения' },
    'cmd.extend.A: B': { en: '{A} {B}', cn: '{A} {B}', tw: '{A} {B}', ru: '{A} {B}' },
    'noun.inputHiddenEdgeExtensionMode': {
      en: 'Do edges count as if they went on beyond their ends?',
      cn: '输入隐含边延伸模式',
      tw: '輸入隱含邊延伸模式',
      ru: 'Учитывать продолжение кромок за их концы?',
    },
    'noun.selectAll': { en: 'Select all', cn: '全部选择', tw: '全部選取', ru: 'Выбрать все' },
  },
})
