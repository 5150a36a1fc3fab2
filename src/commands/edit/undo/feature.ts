import { feature } from '#common/feature.ts'
import { RedoCmd, UndoCmd } from './undoCmd.ts'

export default feature({
  commands: [
    { name: 'undo', keys: ['U'], cmd: UndoCmd },
    { name: 'redo', keys: ['REDO'], cmd: RedoCmd },
  ],
  messages: {
    'cmd.redo': { en: 'Redo', cn: '重做', tw: '重做', ru: 'Вернуть' },
  },
})
