import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'leadDimension', keys: ['YC'], cmd: lazyCmd(() => import('./leadDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 8, item: { action: { cmd: 'leadDimension' } } }],
  icons: { leadDimension: 'M3 20l6-10h12M3 20l1.2-4.2M3 20l3.4-2.8M12 6h7' },
  messages: {
    'cmd.leadDimension': { en: 'Leader with texts', cn: '引出标注', tw: '引出標註', ru: 'Выноска с текстом' },
    'arch.leadDimension.specifyFirstPoint': {
      en: 'what the texts explain',
      cn: '标注第一点',
      tw: '標註第一點',
      ru: 'точку выноски',
    },
    'arch.leadDimension.specifyLeadlinePosition': {
      en: 'where the leader bends',
      cn: '引线位置',
      tw: '引線位置',
      ru: 'место излома',
    },
    'arch.leadDimension.specifyTextBaselinePosition': {
      en: 'the end of the line of texts',
      cn: '文字基线位置',
      tw: '文字基線位置',
      ru: 'конец линии текста',
    },
    'arch.leadDimension.specifyOtherPoints': {
      en: 'a further place',
      cn: '其他标注点',
      tw: '其他標註點',
      ru: 'ещё одну точку',
    },
    'arch.lead.fixedAngle': { en: 'Fixed angle', cn: '固定角度', tw: '固定角度', ru: 'Постоянный угол' },
    'arch.lead.angle': { en: 'Angle', cn: '引线角度', tw: '引線角度', ru: 'Угол' },
    'arch.lead.others': { en: 'Further leaders', cn: '多点引线', tw: '多點引線', ru: 'Другие выноски' },
    'arch.lead.meeting': { en: 'Meet at the texts', cn: '共点', tw: '共點', ru: 'Сходятся у текста' },
    'arch.lead.parallel': { en: 'Parallel', cn: '引线平行', tw: '引線平行', ru: 'Параллельны' },
    'arch.lead.collinear': { en: 'On one line', cn: '引线共线', tw: '引線共線', ru: 'На одной линии' },
    'arch.lead.sameLength': { en: 'Equally long', cn: '引线等长', tw: '引線等長', ru: 'Одной длины' },
  },
})
