/*
 * Registers the scale command under the key SC, with its tool, icon and texts. ScaleJig looks its
 * three prompts up by these keys, but the text of its copy keyword is registered by the rotate
 * feature.
 */
import { feature } from '#common/feature.ts'
import { ScaleCmd } from './scaleCmd.ts'

export default feature({
  commands: [{ name: 'scale', keys: ['SC'], cmd: ScaleCmd }],
  tools: [{ place: 'home.modify', order: 8, item: { action: { cmd: 'scale' } } }],
  icons: {
    scale: 'M3.5 12.5h8v8h-8zM3.5 8.5v-5h7M20.5 13.5v7h-5M14 10l6.5-6.5M15 3.5h5.5V9',
  },
  messages: {
    'cmd.scale': { en: 'Scale', cn: '缩放', tw: '比例', ru: 'Масштаб' },
    'cmd.scale.factorOf': { en: 'scale factor', cn: '比例因子', tw: '比例係數', ru: 'масштабный коэффициент' },
    'cmd.scale.referenceLength': {
      en: 'length as it is, or its first point',
      cn: '参照长度或其第一点',
      tw: '參考長度或其第一點',
      ru: 'исходная длина или её первая точка',
    },
    'cmd.scale.newLength': { en: 'new length', cn: '新长度', tw: '新長度', ru: 'новая длина' },
  },
})
