import { feature } from '#common/feature.ts'
import { TrimCmd } from './trimCmd.ts'

export default feature({
  commands: [{ name: 'trim', keys: ['TR'], cmd: TrimCmd }],
  messages: {
    'cmd.trim': { en: 'Trim', cn: '修剪', tw: '修剪', ru: 'Обрезать' },
    'cmd.trim.A': {
      en: 'Select what to trim (Shift: extend) {A}',
      cn: '选择要修剪的对象（Shift：延伸）{A}',
      tw: '選取要修剪的物件（Shift：延伸）{A}',
      ru: 'Укажите, что обрезать (Shift: удлинить) {A}',
    },
    'cmd.trim.selectEdges': {
      en: 'Select cutting edges {A}',
      cn: '选择剪切边 {A}',
      tw: '選取切割邊 {A}',
      ru: 'Выберите режущие кромки {A}',
    },
    'cmd.trim.enterTrimModeOptions': {
      en: 'Enter the mode {A}',
      cn: '输入模式选项 {A}',
      tw: '輸入模式選項 {A}',
      ru: 'Выберите режим {A}',
    },
  },
})
