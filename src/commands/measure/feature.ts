/*
 * Registers the measure command with its typed keys, its tool group, the icons and the texts in
 * four languages. A key or a tool does no more than choose a subType; the one command behind them
 * picks the jig that fits it. The parts are tied together by strings: a kind such as radius leads
 * to the text id cmd.measure.radius, and a tool's icon name has to be found among the icons. The
 * kinds are imported as a type, so the list of them is not loaded from here.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import type { MeasureKind } from './kinds.ts'

/**
 * Pairs a kind with the key typed for it, and becomes the hotkeys further down: ['radius', 'MR']
 * gives the key MR with the text cmd.measure.radius and the subType radius. The compiler rejects a
 * kind that does not exist but does not notice one left out, so a new kind has to be added here by
 * hand, and likewise among the tools, icons and messages. These keys are separate from the short
 * letters in measureKinds, which choose another kind once a result is shown.
 */
const typed: readonly (readonly [kind: MeasureKind, key: string])[] = [
  ['distance', 'DI'],
  ['radius', 'MR'],
  ['angle', 'MAN'],
  ['arcLength', 'MAL'],
  ['area', 'AA'],
  ['coordinate', 'ID'],
]

/**
 * Builds a tool from its kind. For arcLength the key becomes MeasureArcLength, as the first letter
 * is raised and the rest kept, while the text id keeps the kind as written: cmd.measure.arcLength.
 * The icon is passed separately because it does not follow from the kind; distance uses the plain
 * measure icon, which the group has too.
 */
const item = (subType: MeasureKind, icon: string) => ({
  key: `Measure${subType[0].toUpperCase()}${subType.slice(1)}`,
  icon,
  intlId: `cmd.measure.${subType}`,
  action: { cmd: 'measure', subType },
})
/**
 * This one object is placed both in home.text and on the right, so a change to its children shows
 * in both places. The order of the children is written out here and does not follow that of the
 * typed keys.
 */
const tools = {
  type: 'GROUP' as const,
  key: 'measuring',
  icon: 'measure',
  intlId: 'cmd.measure',
  children: [
    item('distance', 'measure'),
    item('radius', 'measureRadius'),
    item('angle', 'measureAngle'),
    item('arcLength', 'measureArcLength'),
    item('area', 'measureArea'),
    item('coordinate', 'measureCoordinate'),
  ],
}

/**
 * The command's module is imported through a function, so the jigs and the geometry they need are
 * loaded when that function is called, not together with this registration. MEA and DI both set
 * the subType distance. The texts under cmd.measure and a kind serve several places: the hotkeys,
 * the tools, the title of the result panel and the choices offered after a result. Renaming one of
 * these ids therefore means changing the code that puts them together from the kind, here and in
 * the measurement.
 */
export default feature({
  commands: [
    {
      name: 'measure',
      cmd: lazyCmd(() => import('./measureCmd.ts')),
      read: true,
      spec: {
        hotkey: [
          { key: 'MEA', intlId: 'cmd.measure', keyFullName: 'MEASURE', defaultProps: { subType: 'distance' } },
          ...typed.map(([subType, key]) => ({ key, intlId: `cmd.measure.${subType}`, defaultProps: { subType } })),
        ],
      },
    },
  ],
  tools: [
    { place: 'home.text', order: 5, item: tools },
    { place: 'right', order: 6, item: tools },
  ],
  icons: {
    measure: 'M3 16.5 16.5 3 21 7.5 7.5 21zM7 12.5l2 2M10 9.5l3 3M13 6.5l2 2',
    measureRadius: 'M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0zM12 12l6.5-6',
    measureAngle: 'M20 20H4L16 4M12 20a8 8 0 0 0-3-6.5',
    measureArcLength: 'M3 17a9 9 0 0 1 18 0M3 13.5V20M21 13.5V20',
    measureArea: 'M4 5h11l5 6v8H4zM8 15l6-6M12 16l4-4',
    measureCoordinate: 'M4 4v16h16M13.5 4v4M13.5 12v4M7.5 10h4M15.5 10h4',
  },
  messages: {
    'cmd.measure': { en: 'Measure', cn: '测量', tw: '測量', ru: 'Измерить' },
    'cmd.measure.help': {
      en: 'Measures without changing the drawing.',
      cn: '测量，不改变图纸。',
      tw: '測量，不變更圖紙。',
      ru: 'Измеряет, не меняя чертёж.',
    },
    'cmd.measure.distance': { en: 'Distance', cn: '距离', tw: '距離', ru: 'Расстояние' },
    'cmd.measure.radius': { en: 'Radius', cn: '半径', tw: '半徑', ru: 'Радиус' },
    'cmd.measure.angle': { en: 'Angle', cn: '角度', tw: '角度', ru: 'Угол' },
    'cmd.measure.arcLength': { en: 'Arc length', cn: '弧长', tw: '弧長', ru: 'Длина дуги' },
    'cmd.measure.area': { en: 'Area', cn: '面积', tw: '面積', ru: 'Площадь' },
    'cmd.measure.coordinate': { en: 'Coordinates', cn: '坐标', tw: '座標', ru: 'Координаты' },
    'cmd.measure.multiple': { en: 'Multiple points', cn: '多点', tw: '多點', ru: 'Несколько точек' },
    'cmd.measure.byPoints': { en: 'Points', cn: '点', tw: '點', ru: 'Точки' },
    'cmd.measure.objects': { en: 'Objects', cn: '对象', tw: '物件', ru: 'Объекты' },
    'cmd.measure.closedObject': { en: 'a closed object', cn: '闭合对象', tw: '閉合物件', ru: 'замкнутый объект' },
    'cmd.inputAnOption.Options': {
      en: 'Press Enter to measure again, or choose {Options}',
      cn: '按回车再次测量，或选择 {Options}',
      tw: '按 Enter 再次測量，或選擇 {Options}',
      ru: 'Нажмите Enter, чтобы измерить снова, или выберите {Options}',
    },
    'cmd.pressOKContinue': {
      en: 'Press OK to measure again, or choose {Options}',
      cn: '按“确定”再次测量，或选择 {Options}',
      tw: '按「確定」再次測量，或選擇 {Options}',
      ru: 'Нажмите «ОК», чтобы измерить снова, или выберите {Options}',
    },
    'noun.theXPoint': { en: 'Point {X}', cn: '第 {X} 点', tw: '第 {X} 點', ru: 'Точка {X}' },
    'noun.measure.alongX': { en: 'Along X', cn: 'X 向', tw: 'X 向', ru: 'По X' },
    'noun.measure.alongY': { en: 'Along Y', cn: 'Y 向', tw: 'Y 向', ru: 'По Y' },
    'noun.measure.vertex': { en: 'vertex of the angle', cn: '角的顶点', tw: '角的頂點', ru: 'вершина угла' },
    'noun.measure.point': { en: 'a point', cn: '点', tw: '點', ru: 'точка' },
    'noun.measure.perimeter': { en: 'Perimeter', cn: '周长', tw: '周長', ru: 'Периметр' },
    'noun.measure.totalArea': { en: 'Total area', cn: '总面积', tw: '總面積', ru: 'Общая площадь' },
    'noun.measure.totalPerimeter': { en: 'Total perimeter', cn: '总周长', tw: '總周長', ru: 'Общий периметр' },
    'noun.arcLength': { en: 'Arc length', cn: '弧长', tw: '弧長', ru: 'Длина дуги' },
    'noun.mode.add': { en: 'Add', cn: '加', tw: '加', ru: 'Прибавить' },
    'noun.mode.subtract': { en: 'Subtract', cn: '减', tw: '減', ru: 'Вычесть' },
    'help.selectForAngle': {
      en: 'a line, an arc or a circle',
      cn: '直线、圆弧或圆',
      tw: '直線、弧或圓',
      ru: 'отрезок, дугу или круг',
    },
    'help.selectArcOrPolylineArcSegment': {
      en: 'an arc, also in a polyline',
      cn: '圆弧或多段线中的圆弧段',
      tw: '弧或聚合線中的弧段',
      ru: 'дугу, в том числе в полилинии',
    },
    'help.selectedObjectNotCircleOrArc': {
      en: 'This is neither a circle nor an arc.',
      cn: '所选对象不是圆或圆弧。',
      tw: '所選物件不是圓或弧。',
      ru: 'Это не круг и не дуга.',
    },
    'help.selectedObjectNotArcOrPolylineArc': {
      en: 'There is no arc here.',
      cn: '所选对象不是圆弧。',
      tw: '所選物件不是弧。',
      ru: 'Здесь нет дуги.',
    },
    'help.selectedObjectNoAngle': {
      en: 'This has no angle.',
      cn: '所选对象没有角度。',
      tw: '所選物件沒有角度。',
      ru: 'У этого объекта нет угла.',
    },
    'help.selectedObjectNotClosed': {
      en: 'This encloses no area.',
      cn: '所选对象未闭合。',
      tw: '所選物件未閉合。',
      ru: 'Объект не замкнут.',
    },
    'help.lineIsParallel': {
      en: 'The lines are parallel.',
      cn: '两直线平行。',
      tw: '兩直線平行。',
      ru: 'Отрезки параллельны.',
    },
    'help.outlineCrossesItself': {
      en: 'The outline crosses itself. Take points back with U.',
      cn: '轮廓自相交，请用 U 放弃上一点。',
      tw: '輪廓自相交，請用 U 復原上一點。',
      ru: 'Контур пересекает сам себя. Уберите точки клавишей U.',
    },
    'help.noAreaYet': {
      en: 'These points enclose no area yet.',
      cn: '这些点尚未围成面积。',
      tw: '這些點尚未圍成面積。',
      ru: 'Эти точки пока не ограничивают площадь.',
    },
  },
})
