/*
 * Makes the break command known to the editor, with its shortcut, its button, its icon and its
 * texts in four languages. BreakJig asks for the prompts and the hint by their keys, so a key that
 * is renamed here has to be renamed there too.
 */
import { feature } from '#common/feature.ts'
import { BreakCmd } from './breakCmd.ts'

export default feature({
  commands: [{ name: 'break', keys: ['BR'], cmd: BreakCmd }],
  tools: [{ place: 'home.modify', order: 13, item: { action: { cmd: 'break' } } }],
  icons: {
    break: 'M3 12h5.5M15.5 12H21M10.5 7l-2 10M15.5 7l-2 10',
  },
  messages: {
    'cmd.break': { en: 'Break', cn: '打断', tw: '切斷', ru: 'Разорвать' },
    'cmd.break.first': { en: 'first break point', cn: '第一个打断点', tw: '第一個切斷點', ru: 'первая точка разрыва' },
    'cmd.break.second': {
      en: 'second break point',
      cn: '第二个打断点',
      tw: '第二個切斷點',
      ru: 'вторая точка разрыва',
    },
    'cmd.break.firstPoint': { en: 'First point', cn: '第一点', tw: '第一點', ru: 'Первая точка' },
    'cmd.break.impossible': {
      en: 'These points don’t divide the object.',
      cn: '无法在这些点处打断对象。',
      tw: '無法在這些點處切斷物件。',
      ru: 'В этих точках объект не разорвать.',
    },
  },
})
