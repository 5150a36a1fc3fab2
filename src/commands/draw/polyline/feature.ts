/*
 * Registers the polyline command with its key, its tool button, its icon and its texts in four
 * languages.
 */
import { feature } from '#common/feature.ts'
import { DrawPolylineCmd } from './drawPolylineCmd.ts'

/**
 * The name drawPolyline ties the entries together: the tool's action and the icon use it as it is,
 * and the title's message id puts "cmd." before it. The stages ask for their prompts and keywords
 * by the cmd.polyline and cmd.arc ids given here, so an id can only be renamed together with its
 * uses there. Prompts such as "length of the line" begin in lower case because they are set into a
 * longer sentence, while the keyword names stand by themselves and begin with a capital.
 */
export default feature({
  commands: [{ name: 'drawPolyline', keys: ['PL'], cmd: DrawPolylineCmd }],
  tools: [{ place: 'home.draw', order: 2, item: { action: { cmd: 'drawPolyline' }, iconSize: 24 } }],
  icons: {
    drawPolyline: 'M3 18h2v2H3zM19 4h2v2h-2zM4.5 18 8.5 7l6 8.5L19.5 6',
  },
  messages: {
    'cmd.drawPolyline': { en: 'Polyline', cn: '多段线', tw: '聚合線', ru: 'Полилиния' },
    'cmd.polyline.arc': { en: 'Arc', cn: '圆弧', tw: '圓弧', ru: 'Дуга' },
    'cmd.polyline.line': { en: 'Line', cn: '直线', tw: '直線', ru: 'Линейный' },
    'cmd.polyline.length': { en: 'length of the line', cn: '直线长度', tw: '直線長度', ru: 'длина линии' },
    'cmd.polyline.halfWidth': { en: 'Halfwidth', cn: '半宽', tw: '半寬', ru: 'Полуширина' },
    'cmd.polyline.startWidth': { en: 'starting width', cn: '起点宽度', tw: '起點寬度', ru: 'начальная ширина' },
    'cmd.polyline.endWidth': { en: 'ending width', cn: '端点宽度', tw: '端點寬度', ru: 'конечная ширина' },
    'cmd.polyline.center': { en: 'Center', cn: '圆心', tw: '中心點', ru: 'Центр' },
    'cmd.polyline.secondPoint': { en: 'Second point', cn: '第二个点', tw: '第二點', ru: 'Вторая точка' },
    'cmd.arc.secondPointOf': {
      en: 'second point of the arc',
      cn: '圆弧的第二个点',
      tw: '弧的第二點',
      ru: 'вторая точка дуги',
    },
    'cmd.arc.endPointOf': { en: 'end point of the arc', cn: '圆弧的端点', tw: '弧的端點', ru: 'конечная точка дуги' },
    'cmd.arc.centerOf': { en: 'center of the arc', cn: '圆弧的圆心', tw: '弧的中心點', ru: 'центр дуги' },
    'cmd.arc.radiusOf': { en: 'radius of the arc', cn: '圆弧的半径', tw: '弧的半徑', ru: 'радиус дуги' },
    'cmd.arc.includedAngle': { en: 'included angle', cn: '包含角', tw: '夾角', ru: 'центральный угол' },
    'cmd.arc.directionOf': {
      en: 'tangent direction at the start of the arc',
      cn: '圆弧起点的切线方向',
      tw: '弧起點的切線方向',
      ru: 'касательная в начале дуги',
    },
  },
})
