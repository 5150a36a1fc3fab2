import { feature } from '#common/feature.ts'
import { DbDatumIdentifier } from './datumIdentifier.ts'
import { DbDatumIdentifierStyle } from './datumStyle.ts'

export default feature({
  customClasses: [DbDatumIdentifier, DbDatumIdentifierStyle],
  messages: {
    'noun.property.style': { en: 'Style', cn: '样式', tw: '樣式', ru: 'Стиль' },
    'noun.datumSymbol.datumTextContent': { en: 'Datum letter', cn: '基准字母', tw: '基準字母', ru: 'Буква базы' },
  },
})
