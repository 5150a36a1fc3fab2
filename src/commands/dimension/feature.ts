/*
 * Registers the linear and aligned dimension commands with their shortcut keys, tool entries,
 * icons and messages. The command name ties these together: tools refer to it, icons use it as
 * their key, and the title is found under 'cmd.' plus the name, so renaming a command means
 * changing all of them.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Both commands come from this one module, which is loaded only when one of them is first needed.
 * Each loader below wraps its class as a default export.
 */
const linear = () => import('./linearCmds.ts')

/**
 * The prompts for text and text angle are looked up by id in the dimension jig, so those ids must
 * stay in step with it.
 */
export default feature({
  commands: [
    {
      name: 'rotatedDimension',
      keys: ['DLI'],
      cmd: lazyCmd(async () => ({ default: (await linear()).RotatedDimensionCmd })),
    },
    {
      name: 'alignedDimension',
      keys: ['DAL'],
      cmd: lazyCmd(async () => ({ default: (await linear()).AlignedDimensionCmd })),
    },
  ],
  tools: [
    { place: 'annotate', item: { action: { cmd: 'rotatedDimension' } } },
    { place: 'annotate', item: { action: { cmd: 'alignedDimension' } } },
  ],
  icons: {
    rotatedDimension: 'M4 6v13M20 4v15M4 9h16M7.5 5.5 4 9l3.5 3.5M16.5 5.5 20 9l-3.5 3.5',
    alignedDimension: 'M3.5 12.5l6 7M14.5 3.5l6 7M5.5 15 16.5 5.5M6 10.5 5.5 15l4.5.5M12 5l4.5.5-.5 4.5',
  },
  messages: {
    'cmd.rotatedDimension': { en: 'Linear dimension', cn: '线性标注', tw: '線性標註', ru: 'Линейный размер' },
    'cmd.alignedDimension': { en: 'Aligned dimension', cn: '对齐标注', tw: '對齊標註', ru: 'Параллельный размер' },
    'cmd.leadDimension.specifyFirst': {
      en: 'origin of the first extension line',
      cn: '第一条尺寸界线原点',
      tw: '第一條尺寸界線原點',
      ru: 'начало первой выносной линии',
    },
    'cmd.dimension.extensionLineOrigin.second': {
      en: 'origin of the second extension line',
      cn: '第二条尺寸界线原点',
      tw: '第二條尺寸界線原點',
      ru: 'начало второй выносной линии',
    },
    'cmd.dimension.lineOrArc': {
      en: 'line or arc to dimension',
      cn: '要标注的直线或圆弧',
      tw: '要標註的線或弧',
      ru: 'отрезок или дугу для размера',
    },
    'cmd.dimension.dimensionLinePosition': {
      en: 'position of the dimension line',
      cn: '尺寸线位置',
      tw: '尺寸線位置',
      ru: 'положение размерной линии',
    },
    'cmd.dimension.specifyTextAngle': {
      en: 'Specify the angle of the text',
      cn: '指定标注文字的角度',
      tw: '指定標註文字的角度',
      ru: 'Укажите угол текста',
    },
    'noun.inputDimText': {
      en: 'Enter the text; <> stands for the measured value',
      cn: '输入标注文字，<> 代表测量值',
      tw: '輸入標註文字，<> 代表測量值',
      ru: 'Введите текст; <> означает измеренное значение',
    },
  },
})
