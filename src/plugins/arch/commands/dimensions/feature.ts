/*
 * Registers nine commands for dimensions, together with their shortcut keys, toolbar entries,
 * icons and messages. The code behind a command is imported on demand, so loading this table
 * doesn't load the jigs and commands themselves. The name of a command ties the parts together:
 * the toolbar entry, the icon and the message with "cmd." in front all repeat it.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The import type exists for the compiler only and loads nothing; it limits the name to what the
 * module exports, so a renamed class shows up as a type error here. The module is wrapped because
 * the loader is given an object with a default export, while these modules export their commands
 * by name. The cast drops the type of the single class, so the compiler doesn't check that an
 * export really is a command.
 */
const pointWise = (name: keyof typeof import('./pointWiseCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./pointWiseCmds.ts'))[name] as never }))
/**
 * Commands on whole chains, loaded by the same scheme. All three share one module, so the first of
 * them to be used brings in the code of the others too.
 */
const chain = (name: keyof typeof import('./chainCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./chainCmds.ts'))[name] as never }))
/**
 * The radius and diameter commands, which share a module in the same way.
 */
const major = (name: keyof typeof import('./majorDimensionCmds.ts')) =>
  lazyCmd(async () => ({ default: (await import('./majorDimensionCmds.ts'))[name] as never }))
/**
 * Every tool gets the same place and order, so only their position in the list below tells them
 * apart. The constant type keeps the place as a literal instead of widening it to a string.
 */
const tool = (cmd: string) => ({ place: 'left.arch', order: 6, item: { action: { cmd } } }) as const

/**
 * A new command needs an entry in each of the sections: commands, tools, icons and messages in
 * four languages. The names in tools are plain strings, so a misspelt one isn't caught where it is
 * written. The messages that start with "arch." are prompts and hints; "arch.sizeDimension.select"
 * is what the jig for picking chains shows when it gets no prompts of its own.
 */
export default feature({
  commands: [
    { name: 'pointWiseDimension', keys: ['ZD'], cmd: pointWise('PointWiseDimensionCmd') },
    {
      ...{ name: 'addPointWiseDimension', keys: ['ZDA'], cmd: pointWise('AddPointWiseDimensionCmd') },
      spec: { edits: ['AxisNetDimension'] },
    },
    { name: 'selfAdjust', keys: ['ZSA'], cmd: pointWise('SelfAdjustCmd') },
    { name: 'sizeSelfAdjustment', keys: ['ZST'], cmd: pointWise('SizeSelfAdjustmentCmd') },
    { name: 'equationAnnotation', keys: ['DZB'], cmd: chain('EquationAnnotationCmd') },
    { name: 'cancelDimension', keys: ['QXB'], cmd: chain('CancelDimensionCmd') },
    { name: 'connectDimension', keys: ['LJB'], cmd: chain('ConnectDimensionCmd') },
    { name: 'majorRadialDimension', keys: ['BJB'], cmd: major('MajorRadialDimensionCmd') },
    { name: 'majorDiametricDimension', keys: ['ZJB'], cmd: major('MajorDiametricDimensionCmd') },
  ],
  tools: [
    ...['pointWiseDimension', 'addPointWiseDimension', 'majorRadialDimension', 'majorDiametricDimension'].map(tool),
    ...['cancelDimension', 'connectDimension', 'equationAnnotation', 'sizeSelfAdjustment', 'selfAdjust'].map(tool),
  ],
  icons: {
    pointWiseDimension: 'M3 8h18M5 5v14M12 5v14M19 5v14M3.5 9.5l3-3M10.5 9.5l3-3M17.5 9.5l3-3',
    addPointWiseDimension: 'M3 8h10M5 5v14M12 5v14M18 12v8M14 16h8',
    selfAdjust: 'M4 16h16M8 12V5M5.5 7.5 8 5l2.5 2.5M16 5v7M13.5 9.5 16 12l2.5-2.5',
    sizeSelfAdjustment: 'M3 16h18M5 13v6M12 13v6M19 13v6M7 9h3M14 5h3M15.5 11V8',
    equationAnnotation: 'M3 16h18M5 13v6M19 13v6M8 6h8M8 9h8',
    cancelDimension: 'M3 16h18M5 13v6M19 13v6M9 4l6 6M15 4l-6 6',
    connectDimension: 'M3 16h7M14 16h7M5 13v6M19 13v6M10 16l2-4 2 4',
    majorRadialDimension: 'M20 12a8 8 0 1 1-16 0 8 8 0 0 1 16 0zM12 12l5.6-5.6M17.6 9.5V6.4h-3.1',
    majorDiametricDimension:
      'M20 12a8 8 0 1 1-16 0 8 8 0 0 1 16 0zM6.4 17.6 17.6 6.4M17.6 9.5V6.4h-3.1M6.4 14.5v3.1h3.1',
  },
  messages: {
    'cmd.pointWiseDimension': {
      en: 'Dimensions point by point',
      cn: '逐点标注',
      tw: '逐點標註',
      ru: 'Размеры по точкам',
    },
    'cmd.addPointWiseDimension': {
      en: 'Add points to dimensions',
      cn: '增补标注',
      tw: '增補標註',
      ru: 'Добавить точки размеров',
    },
    'cmd.selfAdjust': {
      en: 'Rule for narrow dimension texts',
      cn: '尺寸自调方式',
      tw: '尺寸自調方式',
      ru: 'Правило узких размеров',
    },
    'cmd.sizeSelfAdjustment': {
      en: 'Arrange dimension texts',
      cn: '尺寸自调',
      tw: '尺寸自調',
      ru: 'Разместить тексты размеров',
    },
    'cmd.equationAnnotation': {
      en: 'Equal dimensions as one',
      cn: '等式标注',
      tw: '等式標註',
      ru: 'Равные размеры вместе',
    },
    'cmd.cancelDimension': { en: 'Take a dimension out', cn: '取消尺寸', tw: '取消尺寸', ru: 'Убрать размер' },
    'cmd.connectDimension': { en: 'Connect dimensions', cn: '连接尺寸', tw: '連接尺寸', ru: 'Соединить размеры' },
    'cmd.majorRadialDimension': {
      en: 'Radius of the discipline',
      cn: '半径标注（专业）',
      tw: '半徑標註（專業）',
      ru: 'Радиус (раздел)',
    },
    'cmd.majorDiametricDimension': {
      en: 'Diameter of the discipline',
      cn: '直径标注（专业）',
      tw: '直徑標註（專業）',
      ru: 'Диаметр (раздел)',
    },
    'arch.sizeDimension.select': {
      en: 'Select a chain of dimensions',
      cn: '选择逐点标注',
      tw: '選擇逐點標註',
      ru: 'Выберите цепочку размеров',
    },
    'arch.chain.selectSecond': {
      en: 'Select the chain to connect',
      cn: '选择要连接的标注',
      tw: '選擇要連接的標註',
      ru: 'Выберите вторую цепочку',
    },
    'arch.chain.notInLine': {
      en: 'Only chains on one line that don’t overlap can be connected',
      cn: '只能连接共线且不重叠的标注',
      tw: '只能連接共線且不重疊的標註',
      ru: 'Соединяются только цепочки на одной линии без наложений',
    },
  },
})
