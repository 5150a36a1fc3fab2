/*
 * Declares the align command under the key AL, puts its button among the modify tools of the home
 * tab, and supplies the icon and the prompts in four languages. The button runs the command
 * through its name.
 */
import { feature } from '#common/feature.ts'
import { AlignCmd } from './alignCmd.ts'

/**
 * The name 'align' stands both in the command and in the tool's action, so a new name has to go
 * into both.
 */
export default feature({
  commands: [{ name: 'align', keys: ['AL'], cmd: AlignCmd }],
  tools: [{ place: 'home.modify', order: 15, item: { action: { cmd: 'align' } } }],
  icons: {
    align: 'M4 4v16M7.5 6.5h12v4h-12zM7.5 13.5h7v4h-7z',
  },
  messages: {
    'cmd.align': { en: 'Align', cn: '对齐', tw: '對齊', ru: 'Выровнять' },
    'cmd.align.firstSource': {
      en: 'first source point',
      cn: '第一个源点',
      tw: '第一個來源點',
      ru: 'первая исходная точка',
    },
    'cmd.align.firstTarget': {
      en: 'first destination point',
      cn: '第一个目标点',
      tw: '第一個目標點',
      ru: 'первая целевая точка',
    },
    'cmd.align.secondSource': {
      en: 'second source point',
      cn: '第二个源点',
      tw: '第二個來源點',
      ru: 'вторая исходная точка',
    },
    'cmd.align.secondTarget': {
      en: 'second destination point',
      cn: '第二个目标点',
      tw: '第二個目標點',
      ru: 'вторая целевая точка',
    },
    'cmd.align.fit': {
      en: 'Scale the objects so that both points fit?',
      cn: '是否基于对齐点缩放对象？',
      tw: '是否根據對齊點調整物件比例？',
      ru: 'Масштабировать объекты по точкам выравнивания?',
    },
  },
})
