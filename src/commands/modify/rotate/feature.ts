/*
 * Registers the rotate command under the key RO, with its tool, icon and texts in four languages.
 * RotateJig finds its prompts and keywords by these message keys, and ScaleJig borrows
 * cmd.rotate.copy for its own keyword, so a renamed key has to be changed in both.
 */
import { feature } from '#common/feature.ts'
import { RotateCmd } from './rotateCmd.ts'

export default feature({
  commands: [{ name: 'rotate', keys: ['RO'], cmd: RotateCmd }],
  tools: [{ place: 'home.modify', order: 3, item: { action: { cmd: 'rotate' }, iconSize: 24 } }],
  icons: {
    rotate: 'M20 13.5A8.5 8.5 0 1 1 17.5 6L20 8.5M20 3.5v5h-5M10.5 11.5h2v2h-2z',
  },
  messages: {
    'cmd.rotate': { en: 'Rotate', cn: '旋转', tw: '旋轉', ru: 'Повернуть' },
    'cmd.rotate.copy': { en: 'Copy', cn: '复制', tw: '複製', ru: 'Копия' },
    'cmd.rotate.copies': { en: 'Multiple copies', cn: '连续复制', tw: '連續複製', ru: 'Несколько копий' },
    'cmd.rotate.angleOf': { en: 'rotation angle', cn: '旋转角度', tw: '旋轉角度', ru: 'угол поворота' },
    'cmd.rotate.referenceAngle': {
      en: 'angle to start from, or its first point',
      cn: '参照角或其第一点',
      tw: '參考角度或其第一點',
      ru: 'исходный угол или его первая точка',
    },
    'cmd.rotate.newAngle': { en: 'new angle', cn: '新角度', tw: '新角度', ru: 'новый угол' },
  },
})
