/*
 * Registers the arc length command under the key DAR, together with its tool, icon and texts in
 * four languages. The command class is reached through a dynamic import inside a callback, so this
 * registration has no static import of it.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The word arcDimension joins the parts: the command, the tool's action, the icon and the cmd.
 * message all use it, so a rename has to touch all four.
 */
export default feature({
  commands: [{ name: 'arcDimension', keys: ['DAR'], cmd: lazyCmd(() => import('./arcDimensionCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'arcDimension' } } }],
  icons: {
    arcDimension:
      'M6 19a8.5 8.5 0 0 1 12 0M3 13.5l3 5.5M21 13.5l-3 5.5M4 12a11.3 11.3 0 0 1 16 0M4.4 8.4 4 12l3.6-.2M19.6 8.4 20 12l-3.6-.2',
  },
  messages: {
    'cmd.arcDimension': { en: 'Arc length', cn: '弧长标注', tw: '弧長標註', ru: 'Длина дуги' },
    'step.ArcLengthDimensionCmd': { en: 'Arc length', cn: '弧长标注', tw: '弧長標註', ru: 'Длина дуги' },
    'noun.segment.arc': {
      en: 'arc or arc segment of a polyline',
      cn: '圆弧或多段线的圆弧段',
      tw: '弧或聚合線的弧段',
      ru: 'дугу или дуговой сегмент полилинии',
    },
    'cmd.dimension.arcLengthFirstPoint': {
      en: 'first point on the arc',
      cn: '圆弧上的第一个点',
      tw: '弧上的第一個點',
      ru: 'первую точку на дуге',
    },
    'cmd.dimension.arcLengthSecondPoint': {
      en: 'second point on the arc',
      cn: '圆弧上的第二个点',
      tw: '弧上的第二個點',
      ru: 'вторую точку на дуге',
    },
    'cmd.dimension.textPosition': {
      en: 'position of the text',
      cn: '文字位置',
      tw: '文字位置',
      ru: 'положение текста',
    },
    'noun.partial': { en: 'Partial', cn: '部分', tw: '部分', ru: 'Часть' },
    'noun.leader': { en: 'Leader', cn: '引线', tw: '引線', ru: 'Выноска' },
  },
})
