import { feature } from '#common/feature.ts'
import { ExtendCmd } from './extendCmd.ts'

export default feature({
  commands: [{ name: 'extend', keys: ['EX'], cmd: ExtendCmd }],
  messages: {
    'cmd.extend': { en: 'Extend', cn: '延伸', tw: '延伸', ru: 'Удлинить' },
    'cmd.extend.A': {
      en: 'Select the end to extend (Shift: trim) {A}',
      cn: '选择要延伸的一端（Shift：修剪）{A}',
      tw: '選取要延伸的一端（Shift：修剪）{A}',
      ru: 'Укажите конец, который удлинить (Shift: обрезать) {A}',
    },
    'cmd.extend.selectBoundaries': {
      en: 'Select boundary edges {A}',
      cn: '选择边界边 {A}',
      tw: '選取邊界邊 {A}',
      ru: 'Выберите граничные кромки {A}',
    },
  },
})
