/*
 * Registers the dragging of grips as an internal command, with no keys and no tool button,
 * together with its two texts.
 */
import { feature } from '#common/feature.ts'
import { MoveVertexCmd } from './moveVertexCmd.ts'

export default feature({
  commands: [{ name: 'moveVertex', internal: true, cmd: MoveVertexCmd }],
  messages: {
    'cmd.moveVertex': { en: 'Move grip', cn: '移动夹点', tw: '移動掣點', ru: 'Переместить ручку' },
    'cmd.moveVertex.specify': {
      en: 'Specify the new place',
      cn: '指定新位置',
      tw: '指定新位置',
      ru: 'Укажите новое место',
    },
  },
})
