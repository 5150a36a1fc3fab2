import { feature } from '#common/feature.ts'
import { ScaleCmd } from './scaleCmd.ts'

export default feature({
  commands: [{ name: 'scale', keys: ['SC'], cmd: ScaleCmd }],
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
