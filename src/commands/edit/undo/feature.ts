import { feature } from '#common/feature.ts'
import { RedoCmd, UndoCmd } from './undoCmd.ts'

export default feature({
  commands: [
    { name: 'undo', keys: ['U'], cmd: UndoCmd },
    { name: 'redo', keys: ['REDO'], cmd: RedoCmd },
  ],
  tools: [
    { place: 'header', order: 1, item: { key: 'Undo', icon: 'undo', intlId: 'cmd.undo', action: 'undo' } },
    { place: 'header', order: 2, item: { key: 'Redo', icon: 'redo', intlId: 'cmd.redo', action: 'redo' } },
  ],
  icons: {
    undo: 'M8 4.5 3.5 9 8 13.5M3.5 9H14a5.5 5.5 0 0 1 0 11H9',
    redo: 'M16 4.5 20.5 9 16 13.5M20.5 9H10a5.5 5.5 0 0 0 0 11h5',
  },
  // A running command may take its own last step back.
  actions: { undo: (editor) => void editor.undo(), redo: (editor) => void editor.redo() },
  messages: {
    // Before the name of the step, when it is done.
    'menu.undo': { en: 'Undo', cn: '撤销', tw: '復原', ru: 'Отменить' },
    'menu.redo': { en: 'Redo', cn: '重做', tw: '重做', ru: 'Вернуть' },
    'cmd.redo': { en: 'Redo', cn: '重做', tw: '重做', ru: 'Вернуть' },
  },
})
