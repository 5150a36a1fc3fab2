import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'breakLineDimension', keys: ['ZDX'], cmd: lazyCmd(() => import('./breakLineDimensionCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 7, item: { action: { cmd: 'breakLineDimension' } } }],
  icons: { breakLineDimension: 'M2 12h7l2-5 3 10 2-5h6' },
  messages: {
    'cmd.breakLineDimension': { en: 'Break line', cn: '折断线', tw: '折斷線', ru: 'Линия обрыва' },
    'arch.breakLine.breakLineStart': {
      en: 'the start of the break line',
      cn: '折断线起点',
      tw: '折斷線起點',
      ru: 'начало линии обрыва',
    },
    'arch.breakLine.breakLineEnd': {
      en: 'the end of the break line',
      cn: '折断线终点',
      tw: '折斷線終點',
      ru: 'конец линии обрыва',
    },
    'arch.breakLine.saveArea': {
      en: 'the area that is kept',
      cn: '保留区域',
      tw: '保留區域',
      ru: 'сохраняемую область',
    },
    'arch.polyline.asBreakBoundary': {
      en: 'a closed shape',
      cn: '作为折断边界的封闭图形',
      tw: '作為折斷邊界的封閉圖形',
      ru: 'замкнутый контур',
    },
    'arch.breakLine.type': { en: 'Kind', cn: '折断形式', tw: '折斷形式', ru: 'Вид' },
    'arch.breakLine.SINGLEBREAK': { en: 'Single', cn: '单折断', tw: '單折斷', ru: 'Одинарная' },
    'arch.breakLine.DOUBLEBREAK': { en: 'Double', cn: '双折断', tw: '雙折斷', ru: 'Двойная' },
    'arch.breakLine.RECTBREAK': { en: 'With an area', cn: '矩形折断', tw: '矩形折斷', ru: 'С областью' },
    'arch.breakLine.MULTIPLEBREAK': { en: 'Around a shape', cn: '多边折断', tw: '多邊折斷', ru: 'По контуру' },
    'arch.breakLine.autoCutting': { en: 'Automatic', cn: '自动切割', tw: '自動切割', ru: 'Автоматически' },
    'arch.breakLine.cuttingWays': { en: 'What is hidden', cn: '切割方式', tw: '切割方式', ru: 'Что скрыть' },
    'arch.breakLine.cuttingInner': { en: 'Inside', cn: '切割内部', tw: '切割內部', ru: 'Внутри' },
    'arch.breakLine.cuttingOuter': { en: 'Outside', cn: '切割外部', tw: '切割外部', ru: 'Снаружи' },
    'arch.breakLine.breakNum': { en: 'Breaks', cn: '折断数目', tw: '折斷數目', ru: 'Изломов' },
    'arch.breakLine.headLength': { en: 'Beyond the ends', cn: '出头长度', tw: '出頭長度', ru: 'За концы' },
    'arch.breakLine.doubleWidth': { en: 'Between the lines', cn: '双线间距', tw: '雙線間距', ru: 'Между линиями' },
  },
})
