/*
 * Registers the move command with its key, its tool button, its icon and the texts that MoveJig
 * shows.
 */
import { feature } from '#common/feature.ts'
import { MoveCmd } from './moveCmd.ts'

/**
 * 'cmd.move.displacement' serves twice in the prompt for the base point: as the label of option D
 * and as the proposal for an empty Enter.
 */
export default feature({
  commands: [{ name: 'move', keys: ['M'], cmd: MoveCmd }],
  tools: [{ place: 'home.modify', order: 1, item: { action: { cmd: 'move' }, iconSize: 24 } }],
  icons: {
    move: 'M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3',
  },
  messages: {
    'cmd.move': { en: 'Move', cn: '移动', tw: '移動', ru: 'Переместить' },
    'cmd.move.displacement': { en: 'Displacement', cn: '位移', tw: '位移', ru: 'Смещение' },
    'cmd.move.specifiesDisplacement': {
      en: 'Specify the displacement',
      cn: '指定位移',
      tw: '指定位移',
      ru: 'Укажите смещение',
    },
    'tips.useFirstPointAsDisplacement': {
      en: 'use the first point as displacement',
      cn: '使用第一点作为位移',
      tw: '使用第一點作為位移',
      ru: 'использовать первую точку как смещение',
    },
  },
})
