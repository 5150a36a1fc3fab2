/*
 * Registers the drawing title: its command with the key TM, its button, its icon and its texts in
 * four languages. The command is given as a function that imports its module, so registering it
 * doesn't load the jig.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The name graphDimension ties the entries together: the tool's action, the icon and the key
 * 'cmd.graphDimension' repeat it and have to change with it. 'arch.graph.groundFloor' is more than
 * a label, since the jig takes it as the default text of a title.
 */
export default feature({
  commands: [{ name: 'graphDimension', keys: ['TM'], cmd: lazyCmd(() => import('./graphDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 8, item: { action: { cmd: 'graphDimension' } } }],
  icons: { graphDimension: 'M5 5h9M9.5 5v9M17 8h3M17 12h3M3 17h18M3 20h18' },
  messages: {
    'cmd.graphDimension': { en: 'Drawing title', cn: '图名标注', tw: '圖名標註', ru: 'Название чертежа' },
    'arch.graph.position': {
      en: 'insertion point of the title',
      cn: '图名插入点',
      tw: '圖名插入點',
      ru: 'точка вставки названия',
    },
    'arch.graph.groundFloor': {
      en: 'Ground floor plan',
      cn: '首层平面图',
      tw: '首層平面圖',
      ru: 'План первого этажа',
    },
    'arch.graph.title': { en: 'Title', cn: '图名', tw: '圖名', ru: 'Название' },
    'arch.graph.titleHeight': { en: 'Its height', cn: '图名字高', tw: '圖名字高', ru: 'Высота названия' },
    'arch.graph.scaleVisible': { en: 'With the scale', cn: '标注比例', tw: '標註比例', ru: 'С масштабом' },
    'arch.graph.scale': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'arch.graph.scaleHeight': { en: 'Its height', cn: '比例字高', tw: '比例字高', ru: 'Высота масштаба' },
    'arch.graph.underline': { en: 'Lines below', cn: '下划线', tw: '下劃線', ru: 'Линии снизу' },
    'arch.graph.traditional': {
      en: 'Thick and thin',
      cn: '传统（粗细两线）',
      tw: '傳統（粗細兩線）',
      ru: 'Толстая и тонкая',
    },
    'arch.graph.national': { en: 'One thick line', cn: '国标（一条粗线）', tw: '國標（一條粗線）', ru: 'Одна толстая' },
    'arch.graph.continuous': { en: 'Place several', cn: '连续标注', tw: '連續標註', ru: 'Несколько подряд' },
  },
})
