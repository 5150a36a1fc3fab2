/*
 * Registers the datum command with its key, button, icon and texts, and leaves its module to be
 * imported through lazyCmd.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Some of these texts serve code outside the datum command: the roughness jig asks its first
 * question with noun.datumSymbol.pointOrLineOrArc. The word that switches the lead builds its key
 * from the value of DatumLeadTypeEnum, so the endings straight and brokenLine have to agree with
 * those values.
 */
export default feature({
  commands: [{ name: 'datumIdentifier', keys: ['DATUM'], cmd: lazyCmd(() => import('./datumIdentifierCmd.ts')) }],
  tools: [{ place: 'annotate', order: 21, item: { action: { cmd: 'datumIdentifier' } } }],
  icons: { datumIdentifier: 'M7 3h10v10H7zM12 13v4M8 21h8l-4-4.500zM10 10.500l2-5 2 5M10.800 9h2.400' },
  messages: {
    'cmd.datumIdentifier': { en: 'Datum letter', cn: '基准符号', tw: '基準符號', ru: 'Обозначение базы' },
    'cmd.datumIdentifier.letter': {
      en: 'Enter the letter of the datum',
      cn: '输入基准字母',
      tw: '輸入基準字母',
      ru: 'Введите букву базы',
    },
    'noun.datumSymbol.pointOrLineOrArc': {
      en: 'a line, arc or circle, or a point',
      cn: '点、直线或圆弧',
      tw: '點、直線或弧',
      ru: 'отрезок, дугу, окружность или точку',
    },
    'noun.datumSymbol.lead': { en: 'Lead', cn: '引线', tw: '引線', ru: 'Линия-выноска' },
    'noun.datumSymbol.straight': { en: 'Straight', cn: '直线', tw: '直線', ru: 'Прямая' },
    'noun.datumSymbol.brokenLine': { en: 'Broken', cn: '折线', tw: '折線', ru: 'Ломаная' },
    'noun.datumSymbol.start': { en: 'Start', cn: '起点', tw: '起點', ru: 'Начало' },
    'noun.datumSymbol.startOfStyle': { en: 'Sign of the style', cn: '按样式', tw: '依樣式', ru: 'Знак из стиля' },
    'noun.datumSymbol.arrow': { en: 'Arrow', cn: '箭头', tw: '箭頭', ru: 'Стрелка' },
  },
})
