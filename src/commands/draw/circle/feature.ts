/*
 * Registers the circle command with its shortcut, its button, its icon and its texts. The stages
 * refer to the texts by key: the short ones name the ways in the list of keywords, while those
 * such as 'cmd.circle.centerOf' say what a step asks for. The words for radius and diameter as
 * keywords are not among them, as the stages take these from the general 'word.' keys.
 */
import { feature } from '#common/feature.ts'
import { DrawCircleCmd } from './drawCircleCmd.ts'

/**
 * The button refers to the command by its name, so the two strings have to stay equal. A new way
 * of drawing needs a keyword text here and one for each new question, in all four languages. Both
 * tangent ways share the texts for the first and second object, so a change to those shows in
 * both.
 */
export default feature({
  commands: [{ name: 'drawCircle', keys: ['C'], cmd: DrawCircleCmd }],
  tools: [{ place: 'home.draw', order: 4, item: { action: { cmd: 'drawCircle' }, iconSize: 24 } }],
  icons: {
    drawCircle: 'M20.5 12a8.5 8.5 0 1 1-17 0 8.5 8.5 0 0 1 17 0zM11 11h2v2h-2z',
  },
  messages: {
    'cmd.drawCircle': { en: 'Circle', cn: '圆', tw: '圓', ru: 'Круг' },
    'cmd.circle.center': { en: 'Center', cn: '圆心', tw: '中心點', ru: 'Центр' },
    'cmd.circle.twoPoints': { en: 'Two points', cn: '两点', tw: '兩點', ru: 'Две точки' },
    'cmd.circle.threePoints': { en: 'Three points', cn: '三点', tw: '三點', ru: 'Три точки' },
    'cmd.circle.ttr': {
      en: 'Tangents and radius',
      cn: '切点、切点、半径',
      tw: '相切、相切、半徑',
      ru: 'Касательные и радиус',
    },
    'cmd.circle.ttt': { en: 'Three tangents', cn: '三个切点', tw: '三個切點', ru: 'Три касательные' },
    'cmd.circle.centerOf': { en: 'center of the circle', cn: '圆的圆心', tw: '圓的中心點', ru: 'центр круга' },
    'cmd.circle.radiusOf': { en: 'radius of the circle', cn: '圆的半径', tw: '圓的半徑', ru: 'радиус круга' },
    'cmd.circle.diameterOf': { en: 'diameter of the circle', cn: '圆的直径', tw: '圓的直徑', ru: 'диаметр круга' },
    'cmd.circle.firstEnd': {
      en: 'first end of the diameter',
      cn: '直径的第一个端点',
      tw: '直徑的第一端點',
      ru: 'первый конец диаметра',
    },
    'cmd.circle.secondEnd': {
      en: 'second end of the diameter',
      cn: '直径的第二个端点',
      tw: '直徑的第二端點',
      ru: 'второй конец диаметра',
    },
    'cmd.circle.firstPoint': {
      en: 'first point on the circle',
      cn: '圆上的第一个点',
      tw: '圓上的第一點',
      ru: 'первая точка круга',
    },
    'cmd.circle.secondPoint': {
      en: 'second point on the circle',
      cn: '圆上的第二个点',
      tw: '圓上的第二點',
      ru: 'вторая точка круга',
    },
    'cmd.circle.thirdPoint': {
      en: 'third point on the circle',
      cn: '圆上的第三个点',
      tw: '圓上的第三點',
      ru: 'третья точка круга',
    },
    'cmd.circle.firstTangentOfCircle': {
      en: 'first line or circle to touch',
      cn: '与圆相切的第一个对象',
      tw: '與圓相切的第一個物件',
      ru: 'первый касательный объект',
    },
    'cmd.circle.secondTangentOfCircle': {
      en: 'second line or circle to touch',
      cn: '与圆相切的第二个对象',
      tw: '與圓相切的第二個物件',
      ru: 'второй касательный объект',
    },
    'cmd.circle.thirdTangentOfCircle': {
      en: 'third line or circle to touch',
      cn: '与圆相切的第三个对象',
      tw: '與圓相切的第三個物件',
      ru: 'третий касательный объект',
    },
  },
})
