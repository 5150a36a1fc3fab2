/*
 * Registers the axis net command with its shortcut, panel, toolbar entry, icon and texts in four
 * languages. The command and the panel are given as functions around import(), so their modules
 * load when those are called. The parts find each other by plain strings, which have to match
 * across files.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The name drawAxis ties together the command, the tool and the icon, and DRAW_AXIS is the
 * panelKey of AxisJig. Labels of the spacings are looked up as 'arch.axis.' plus the field name,
 * so renaming lineAxisUp in the params means renaming its message too. AxisJig builds the keys of
 * its three prompts in the same way, so a search for the whole key won't find that use.
 */
export default feature({
  commands: [{ name: 'drawAxis', keys: ['AXN'], cmd: modelCmd(() => import('./drawAxisCmd.ts')) }],
  panels: { DRAW_AXIS: () => import('../../../panels/axes/AxisNetPanel.tsx') },
  tools: [{ place: 'left.arch', order: 0, leads: true, item: { action: { cmd: 'drawAxis' } } }],
  icons: { drawAxis: 'M12 9.5V21M16 6a4 4 0 1 1-8 0 4 4 0 0 1 8 0zM5 15h4M15 15h4' },
  messages: {
    'cmd.drawAxis': { en: 'Axis net', cn: '绘制轴网', tw: '繪製軸網', ru: 'Сетка осей' },
    'arch.axis.kind': { en: 'Net', cn: '轴网形式', tw: '軸網形式', ru: 'Сетка' },
    'arch.axis.lineAxis': { en: 'Straight', cn: '直线轴网', tw: '直線軸網', ru: 'Прямая' },
    'arch.axis.arcAxis': { en: 'Round', cn: '弧线轴网', tw: '弧線軸網', ru: 'Круговая' },
    'arch.axis.lineAxisUp': { en: 'Bays above', cn: '上开间', tw: '上開間', ru: 'Пролёты сверху' },
    'arch.axis.lineAxisDown': { en: 'Bays below', cn: '下开间', tw: '下開間', ru: 'Пролёты снизу' },
    'arch.axis.lineAxisLeft': { en: 'Depths left', cn: '左进深', tw: '左進深', ru: 'Шаги слева' },
    'arch.axis.lineAxisRight': { en: 'Depths right', cn: '右进深', tw: '右進深', ru: 'Шаги справа' },
    'arch.axis.lineAxisAngle': { en: 'Angle between', cn: '轴网夹角', tw: '軸網夾角', ru: 'Угол между осями' },
    'arch.axis.arcAxisAngles': { en: 'Angles of bays', cn: '圆心角', tw: '圓心角', ru: 'Углы пролётов' },
    'arch.axis.arcAxisInDeep': { en: 'Depths', cn: '进深', tw: '進深', ru: 'Шаги' },
    'arch.axis.arcAxisRadius': { en: 'Inner radius', cn: '内弧半径', tw: '內弧半徑', ru: 'Внутренний радиус' },
    'arch.axis.arcAxisAngle': { en: 'Angle at start', cn: '起始角', tw: '起始角', ru: 'Начальный угол' },
    'arch.axis.arcAxisIsSweep': { en: 'Clockwise', cn: '顺时针', tw: '順時針', ru: 'По часовой стрелке' },
    'arch.axis.typeSpacings': {
      en: 'Type the widths of the bays first',
      cn: '请先输入开间或进深尺寸',
      tw: '請先輸入開間或進深尺寸',
      ru: 'Сначала введите размеры пролётов',
    },
    'arch.axis.specifyInsertionPoint': {
      en: 'Specify the base point of the net',
      cn: '指定轴网插入点',
      tw: '指定軸網插入點',
      ru: 'Укажите базовую точку сетки',
    },
    'arch.axis.specifyingUnidirectionalAxisLength': {
      en: 'Specify the length of the axes',
      cn: '指定单向轴线长度',
      tw: '指定單向軸線長度',
      ru: 'Укажите длину осей',
    },
  },
})
