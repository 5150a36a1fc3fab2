import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'wsd.valve.place': {
      en: 'Click the pipe where the valve belongs',
      cn: '在管线上指定阀门位置',
      tw: '在管線上指定閥門位置',
      ru: 'Укажите на трубе место арматуры',
    },
    'wsd.valve.noSymbol': {
      en: 'Choose a symbol first',
      cn: '请先选择图例',
      tw: '請先選擇圖例',
      ru: 'Сначала выберите обозначение',
    },
    'wsd.valve.size': { en: 'Size', cn: '大小', tw: '大小', ru: 'Размер' },
    'wsd.valve.replace': { en: 'Replace', cn: '替换', tw: '替換', ru: 'Заменить' },
    'wsd.valve.insert': { en: 'Insert', cn: '插入', tw: '插入', ru: 'Вставить' },
    'wsd.valve.selectValves': {
      en: 'Select the valves to be replaced',
      cn: '选择需要替换的阀门',
      tw: '選擇需要替換的閥門',
      ru: 'Выберите заменяемую арматуру',
    },
    'wsd.valve.reference': { en: 'By example', cn: '参照阀门', tw: '參照閥門', ru: 'По образцу' },
    'wsd.valve.selectReferentialValve': {
      en: 'Select a valve like those to be replaced',
      cn: '选择参照阀门',
      tw: '選擇參照閥門',
      ru: 'Выберите образец заменяемой арматуры',
    },
    'wsd.valve.allAlike': { en: 'All like it', cn: '全部相同阀门', tw: '全部相同閥門', ru: 'Вся такая же' },
  },
})
