/*
 * Registers the fillet and chamfer commands with their keys F and CHA, their tools in home.modify,
 * their icons and their texts in four languages. Both commands run the same jig, so the prompts
 * and errors of the fillet stand under cmd.chamfer too. The command classes are imported directly,
 * so loading this module also loads the jig and what it needs.
 */
import { feature } from '#common/feature.ts'
import { ChamferCmd, FilletCmd } from './filletCmd.ts'

/**
 * ChamferJig puts some ids together from cmd.chamfer and the name of a setting, such as
 * filletRadius or firstChamferAngle. Those ids have to match the keys of ChamferSettings, and a
 * search for the full id will not find where they are used. The same words serve in the question
 * for a value and in the list of current values, so they have to fit both. The jig fills in {A}
 * and {radius}, so each language has to keep them: with a radius of 40, the English text becomes
 * No radius of 40 fits here.
 */
export default feature({
  commands: [
    { name: 'fillet', keys: ['F'], cmd: FilletCmd },
    { name: 'chamfer', keys: ['CHA'], cmd: ChamferCmd },
  ],
  tools: [
    { place: 'home.modify', order: 7, item: { action: { cmd: 'fillet' } } },
    { place: 'home.modify', order: 12, item: { action: { cmd: 'chamfer' } } },
  ],
  icons: {
    fillet: 'M4.5 20.5V14a9.5 9.5 0 0 1 9.5-9.5h6.5M4.5 9.5V9M4.5 4.5h.5M9.5 4.5H10',
    chamfer: 'M4.5 20.5v-7l9-9h7M4.5 9.5V9M4.5 4.5h.5M9.5 4.5H10',
  },
  messages: {
    'cmd.fillet': { en: 'Fillet', cn: '圆角', tw: '圓角', ru: 'Сопряжение' },
    'cmd.chamfer': { en: 'Chamfer', cn: '倒角', tw: '倒角', ru: 'Фаска' },
    'cmd.chamfer.selectFirst': {
      en: 'Select the first object {A}',
      cn: '选择第一个对象 {A}',
      tw: '選取第一個物件 {A}',
      ru: 'Выберите первый объект {A}',
    },
    'cmd.chamfer.selectSecond': {
      en: 'Select the second object {A}',
      cn: '选择第二个对象 {A}',
      tw: '選取第二個物件 {A}',
      ru: 'Выберите второй объект {A}',
    },
    'cmd.chamfer.selectPolyline': {
      en: 'Select an outline {A}',
      cn: '选择多段线 {A}',
      tw: '選取聚合線 {A}',
      ru: 'Выберите полилинию {A}',
    },
    'cmd.chamfer.polyline': { en: 'Polyline', cn: '多段线', tw: '聚合線', ru: 'Полилиния' },
    'cmd.chamfer.twoObjects': { en: 'Two objects', cn: '两个对象', tw: '兩個物件', ru: 'Два объекта' },
    'cmd.chamfer.radius': { en: 'Radius', cn: '半径', tw: '半徑', ru: 'Радиус' },
    'cmd.chamfer.distance': { en: 'Distance', cn: '距离', tw: '距離', ru: 'Длина' },
    'cmd.chamfer.angle': { en: 'Angle', cn: '角度', tw: '角度', ru: 'Угол' },
    'cmd.chamfer.trim': { en: 'Trim', cn: '修剪', tw: '修剪', ru: 'Обрезка' },
    'cmd.chamfer.multiple': { en: 'Multiple', cn: '多个', tw: '多個', ru: 'Несколько' },
    'cmd.chamfer.trimAsk': {
      en: 'Cut or extend the objects to the corner? {A}',
      cn: '是否将对象修剪到角？{A}',
      tw: '是否將物件修剪到角？{A}',
      ru: 'Обрезать объекты до угла? {A}',
    },
    'cmd.chamfer.filletRadius': { en: 'radius', cn: '圆角半径', tw: '圓角半徑', ru: 'радиус' },
    'cmd.chamfer.firstChamferDistance': {
      en: 'first distance',
      cn: '第一倒角距离',
      tw: '第一倒角距離',
      ru: 'первая длина',
    },
    'cmd.chamfer.secondChamferDistance': {
      en: 'second distance',
      cn: '第二倒角距离',
      tw: '第二倒角距離',
      ru: 'вторая длина',
    },
    'cmd.chamfer.firstChamferAngleDistance': {
      en: 'length on the first line',
      cn: '第一条直线的倒角长度',
      tw: '第一條線的倒角長度',
      ru: 'длина на первой линии',
    },
    'cmd.chamfer.firstChamferAngle': {
      en: 'angle from the first line',
      cn: '第一条直线的倒角角度',
      tw: '第一條線的倒角角度',
      ru: 'угол от первой линии',
    },
    'cmd.chamfer.thereIsNoValidFilletWithARadiusOfX': {
      en: 'No radius of {radius} fits here.',
      cn: '没有半径为 {radius} 的有效圆角。',
      tw: '沒有半徑為 {radius} 的有效圓角。',
      ru: 'Сопряжение радиусом {radius} невозможно.',
    },
    'cmd.chamfer.tooLong': {
      en: 'The distances are too long for these objects.',
      cn: '倒角距离对这些对象来说太大。',
      tw: '倒角距離對這些物件來說太大。',
      ru: 'Длины фаски слишком велики для этих объектов.',
    },
    'cmd.chamfer.theFilletRadiusIsTooBig': {
      en: 'The radius is too large.',
      cn: '圆角半径太大。',
      tw: '圓角半徑太大。',
      ru: 'Радиус слишком велик.',
    },
  },
})
