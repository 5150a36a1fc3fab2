/*
 * Registers the pointingIndexDimension command with its key ZX, a tool button, an icon and its
 * texts in four languages. The command's module is imported lazily, and the jig behind it looks up
 * its prompts and the names of the frames among these messages.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Two groups of keys are put together at run time. The jig adds its step to
 * 'arch.pointingIndexDimension.', with frameStart and frameRange when there is a frame and start
 * when there is none. It adds the member names of FrameTypeEnum to 'arch.index.frame.', so a new
 * kind of frame needs a message here under exactly that name.
 */
export default feature({
  commands: [
    { name: 'pointingIndexDimension', keys: ['ZX'], cmd: lazyCmd(() => import('./pointingIndexDimensionCmd.ts')) },
  ],
  tools: [{ place: 'left.arch', order: 7, item: { action: { cmd: 'pointingIndexDimension' } } }],
  icons: {
    pointingIndexDimension:
      'M10 17a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0zM9 14.5 13 8h1M21 8a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0zM14 8h7',
  },
  messages: {
    'cmd.pointingIndexDimension': { en: 'Detail index', cn: '指向索引', tw: '指向索引', ru: 'Ссылка на узел' },
    'arch.pointingIndexDimension.start': { en: 'the detail', cn: '索引点', tw: '索引點', ru: 'узел' },
    'arch.pointingIndexDimension.frameStart': {
      en: 'the middle of the frame, or a corner',
      cn: '索引框中心或角点',
      tw: '索引框中心或角點',
      ru: 'середину или угол рамки',
    },
    'arch.pointingIndexDimension.frameRange': {
      en: 'the extent of the frame',
      cn: '索引框范围',
      tw: '索引框範圍',
      ru: 'размер рамки',
    },
    'arch.pointingIndexDimension.turn': {
      en: 'where the leader turns',
      cn: '引线转折点',
      tw: '引線轉折點',
      ru: 'излом выноски',
    },
    'arch.pointingIndexDimension.end': {
      en: 'the side of the circle',
      cn: '索引号位置',
      tw: '索引號位置',
      ru: 'сторону кружка',
    },
    'arch.index.frame': { en: 'Frame', cn: '索引框', tw: '索引框', ru: 'Рамка' },
    'arch.index.frame.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'arch.index.frame.circle': { en: 'Circle', cn: '圆形', tw: '圓形', ru: 'Круг' },
    'arch.index.frame.rectangle': { en: 'Rectangle', cn: '矩形', tw: '矩形', ru: 'Прямоугольник' },
    'arch.index.frame.rounded': { en: 'Rounded', cn: '圆角矩形', tw: '圓角矩形', ru: 'Со скруглением' },
    'arch.index.frameWidth': { en: 'Its line width', cn: '框线宽度', tw: '框線寬度', ru: 'Ширина линии' },
    'arch.index.frameChamfer': { en: 'Corner radius', cn: '圆角半径', tw: '圓角半徑', ru: 'Радиус углов' },
  },
})
