/*
 * Registers the angular dimension command with its key, its tool among the annotations, its icon
 * and its messages in four languages. The command class comes through a dynamic import, so its
 * module is not loaded together with this registration.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The name `angularDimension` ties command, tool, icon and the `cmd.angularDimension` message
 * together, so it has to change in all of them at once. The `cmd.dimension` and `noun` keys are
 * the prompts that the steps in `angular.ts` ask with.
 */
export default feature({
  commands: [{ name: 'angularDimension', keys: ['DAN'], cmd: lazyCmd(() => import('./angularDimensionCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'angularDimension' } } }],
  icons: { angularDimension: 'M17 4 4 19h17M9.5 12.5a9 9 0 0 1 3.5 6.5M9 16.2l.5-3.7 3.4 1.4M11 16.8l2 2.2 1.8-2.5' },
  messages: {
    'cmd.angularDimension': { en: 'Angular dimension', cn: '角度标注', tw: '角度標註', ru: 'Угловой размер' },
    'cmd.dimension.arcCircleOrLine': {
      en: 'arc, circle or line',
      cn: '圆弧、圆或直线',
      tw: '弧、圓或線',
      ru: 'дугу, круг или отрезок',
    },
    'cmd.dimension.vertex': { en: 'vertex of the angle', cn: '角的顶点', tw: '角的頂點', ru: 'вершину угла' },
    'cmd.dimension.specifyVertex': {
      en: 'specify vertex',
      cn: '指定顶点',
      tw: '指定頂點',
      ru: 'указать вершину',
    },
    'noun.line.second': { en: 'second line', cn: '第二条直线', tw: '第二條線', ru: 'второй отрезок' },
    'noun.point.angularFirst': {
      en: 'first end point of the angle',
      cn: '角的第一个端点',
      tw: '角的第一個端點',
      ru: 'первую точку угла',
    },
    'noun.point.angularSecond': {
      en: 'second end point of the angle',
      cn: '角的第二个端点',
      tw: '角的第二個端點',
      ru: 'вторую точку угла',
    },
    'noun.quadrant': { en: 'Quadrant', cn: '象限', tw: '象限', ru: 'Квадрант' },
    'cmd.dimension.quadrant': {
      en: 'quadrant of the angle',
      cn: '角的象限点',
      tw: '角的象限點',
      ru: 'квадрант угла',
    },
  },
})
