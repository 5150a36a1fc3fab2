/*
 * Registers two commands with their keys, buttons, icons and texts: one draws a spline, the other
 * replaces an existing spline by a polyline. The second has its button among the modifying tools,
 * not the drawing ones, since it works on what is already in the drawing.
 */
import { feature } from '#common/feature.ts'
import { DrawSplineCmd } from './drawSplineCmd.ts'
import { splineToPolylineCmd } from './splineToPolylineCmd.ts'

/**
 * Without a sub-type of its own, a call of drawSpline gets bp from defaultProps; the tests show
 * that this asks for fit points, while cv asks for control points. The ids ending in Chord,
 * SqrtChord and Uniform keep their capitals: SqrtChord is also spelled so in the
 * knotParameterization of a finished spline. In the longer prompts {value} is a slot to be filled,
 * and the brackets are the same mark that ShapeChildStage puts into its message when there are
 * keywords.
 */
export default feature({
  commands: [
    { name: 'drawSpline', keys: ['SPL'], cmd: DrawSplineCmd, spec: { defaultProps: { subType: 'bp' } } },
    { name: 'splineToPolyline', keys: ['SPP'], cmd: splineToPolylineCmd },
  ],
  tools: [
    { place: 'home.draw', order: 8, item: { action: { cmd: 'drawSpline' } } },
    { place: 'home.modify', order: 31, item: { action: { cmd: 'splineToPolyline' } } },
  ],
  icons: {
    drawSpline: 'M3 17h2v2H3zM19 5h2v2h-2zM5 18c8 1 3-13 14-12',
    splineToPolyline: 'M4 8c4-6 8 6 16 0M12 10.5v3.5M10 12l2 2 2-2M4 20l5-3.5 5 3 6-3',
  },
  messages: {
    'cmd.drawSpline': { en: 'Spline', cn: '样条曲线', tw: '雲形線', ru: 'Сплайн' },
    'cmd.splineToPolyline': {
      en: 'Spline to polyline',
      cn: '样条曲线转多段线',
      tw: '雲形線轉聚合線',
      ru: 'Сплайн в полилинию',
    },
    'cmd.toPolyline.selectASpline': {
      en: 'Select a spline',
      cn: '选择一条样条曲线',
      tw: '選取一條雲形線',
      ru: 'Выберите сплайн',
    },
    'cmd.spline.method': { en: 'Method', cn: '方式', tw: '方式', ru: 'Способ' },
    'cmd.spline.knots': { en: 'Knots', cn: '节点', tw: '節點', ru: 'Узлы' },
    'cmd.spline.degree': { en: 'Degree', cn: '阶数', tw: '階數', ru: 'Порядок' },
    'cmd.spline.degreeOf': {
      en: 'degree of the spline',
      cn: '样条曲线的阶数',
      tw: '雲形線的階數',
      ru: 'порядок сплайна',
    },
    'cmd.spline.fit': { en: 'Fit points', cn: '拟合点', tw: '擬合點', ru: 'Определяющие точки' },
    'cmd.spline.control': { en: 'Control points', cn: '控制点', tw: '控制點', ru: 'Управляющие вершины' },
    'cmd.spline.enterMethod': {
      en: 'How is the spline given?',
      cn: '输入样条曲线创建方式',
      tw: '輸入雲形線建立方式',
      ru: 'Укажите способ построения',
    },
    'cmd.spline.enterKnot': {
      en: 'How are the knots spaced?',
      cn: '输入节点参数化',
      tw: '輸入節點參數化',
      ru: 'Укажите расстановку узлов',
    },
    'cmd.spline.enterMethods': {
      en: 'Enter how the spline is given [] <{value}>',
      cn: '输入样条曲线创建方式 [] <{value}>',
      tw: '輸入雲形線建立方式 [] <{value}>',
      ru: 'Укажите способ построения [] <{value}>',
    },
    'cmd.spline.enterKnots': {
      en: 'Enter how the knots are spaced [] <{value}>',
      cn: '输入节点参数化 [] <{value}>',
      tw: '輸入節點參數化 [] <{value}>',
      ru: 'Укажите расстановку узлов [] <{value}>',
    },
    'cmd.spline.Chord': { en: 'Chord', cn: '弦', tw: '弦', ru: 'Хорда' },
    'cmd.spline.SqrtChord': { en: 'Square root', cn: '平方根', tw: '平方根', ru: 'Корень' },
    'cmd.spline.Uniform': { en: 'Uniform', cn: '统一', tw: '均勻', ru: 'Равномерно' },
  },
})
