/*
 * Registers the methodDimension command with its key ZF, a tool button, an icon and its texts in
 * four languages. The command's module sits behind a dynamic import, so it loads when that import
 * is called and not together with this registration.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The name methodDimension returns in the tool's action, the icon key and the 'cmd.' message, so a
 * rename has to reach them all. The jig builds the keys ending in first, baseline and length from
 * its list of steps, so a search for a whole key does not find that use.
 */
export default feature({
  commands: [{ name: 'methodDimension', keys: ['ZF'], cmd: lazyCmd(() => import('./methodDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 8, item: { action: { cmd: 'methodDimension' } } }],
  icons: { methodDimension: 'M5 20V7h5M5 12h5M5 17h5M13 7h8M13 12h8M13 17h8' },
  messages: {
    'cmd.methodDimension': { en: 'Construction layers', cn: '做法标注', tw: '做法標註', ru: 'Состав конструкции' },
    'arch.methodDimension.first': { en: 'the construction', cn: '标注第一点', tw: '標註第一點', ru: 'конструкцию' },
    'arch.methodDimension.baseline': {
      en: 'the place of the texts',
      cn: '文字基线位置',
      tw: '文字基線位置',
      ru: 'место текста',
    },
    'arch.methodDimension.length': {
      en: 'direction and length of the text line',
      cn: '文字基线方向和长度',
      tw: '文字基線方向和長度',
      ru: 'направление и длину строки',
    },
    'arch.methodDimension.dot': { en: 'a further layer', cn: '其他标注点', tw: '其他標註點', ru: 'ещё один слой' },
    'arch.methodDimension.rows': { en: 'Layers', cn: '做法文字', tw: '做法文字', ru: 'Слои' },
    'arch.methodDimension.example': {
      en: '60 mm screed\n200 mm slab',
      cn: '60厚细石混凝土\n200厚钢筋混凝土楼板',
      tw: '60厚細石混凝土\n200厚鋼筋混凝土樓板',
      ru: 'Стяжка 60 мм\nПлита 200 мм',
    },
    'arch.methodDimension.textOnEnd': { en: 'Behind the line', cn: '文字在线端', tw: '文字在線端', ru: 'За линией' },
    'arch.methodDimension.textOnline': { en: 'On the line', cn: '文字在线上', tw: '文字在線上', ru: 'На линии' },
    'arch.methodDimension.dots': { en: 'Dots in the layers', cn: '标注圆点', tw: '標註圓點', ru: 'Точки в слоях' },
  },
})
