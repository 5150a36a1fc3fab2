/*
 * Registers the datum letter and its style as custom classes, plus the palette text for the
 * letter.
 */
import { feature } from '#common/feature.ts'
import { DbDatumIdentifier } from './datumIdentifier.ts'
import { DbDatumIdentifierStyle } from './datumStyle.ts'

export default feature({
  customClasses: [DbDatumIdentifier, DbDatumIdentifierStyle],
  messages: {
    'noun.datumSymbol.datumTextContent': { en: 'Datum letter', cn: '基准字母', tw: '基準字母', ru: 'Буква базы' },
  },
})
