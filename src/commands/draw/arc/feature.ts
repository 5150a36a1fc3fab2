/*
 * Registers the arc command with its key, its button, its icon and its texts in four languages.
 * The message ids must match those that the steps and keywords of the arc ask for. The braces in
 * the keyWith texts are filled in by the arc stages, so each translation has to keep the same
 * names in them.
 */
import { feature } from '#common/feature.ts'
import { DrawArcCmd } from './drawArcCmd.ts'

export default feature({
  commands: [{ name: 'drawArc', keys: ['A'], cmd: DrawArcCmd }],
  tools: [{ place: 'home.draw', order: 3, item: { action: { cmd: 'drawArc' }, iconSize: 24 } }],
  icons: {
    drawArc: 'M3 17h2v2H3zM19 17h2v2h-2zM4 17a8 10 0 0 1 16 0',
  },
  messages: {
    'cmd.drawArc': { en: 'Arc', cn: '圆弧', tw: '弧', ru: 'Дуга' },
    'cmd.arc.end': { en: 'End point', cn: '端点', tw: '端點', ru: 'Конечная точка' },
    'cmd.arc.chord': { en: 'Chord length', cn: '弦长', tw: '弦長', ru: 'Длина хорды' },
    'cmd.arc.chordOf': { en: 'length of the chord', cn: '弦长', tw: '弦長', ru: 'длина хорды' },
    'cmd.arc.startPointOf': {
      en: 'start point of the arc',
      cn: '圆弧的起点',
      tw: '弧的起點',
      ru: 'начальная точка дуги',
    },
    'keyWith.help': { en: '{key} ({help})', cn: '{key}（{help}）', tw: '{key}（{help}）', ru: '{key} ({help})' },
    'keyWith.pressSwitch': {
      en: '{key} switches the {type}',
      cn: '按 {key} 切换{type}',
      tw: '按 {key} 切換{type}',
      ru: '{key} меняет {type}',
    },
    'noun.direction': { en: 'direction', cn: '方向', tw: '方向', ru: 'направление' },
  },
})
