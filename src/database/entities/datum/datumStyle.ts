import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbUDO } from '#database/core/tables/udo.ts'

export const DATUM_STYLE = 'datumIdentifierStyle'

export interface DatumStyleProps {
  name: string
  current: boolean
  isStandard: boolean
  /** The frame round the letter. */
  symbolType: 'rect' | 'circle'
  /** The sign at the start of the lead. */
  startSymbolType: 'triangle' | 'line'
  /** On paper; 0 leaves it to the program. */
  fontHeight: number
}

export const standardDatumStyle: Readonly<DatumStyleProps> = Object.freeze({
  current: true,
  isStandard: true,
  name: 'standard',
  symbolType: 'rect',
  startSymbolType: 'triangle',
  fontHeight: 0,
})

/** Millimetres on paper where the style says nothing. */
const USUAL_HEIGHT = 2
export const letterHeight = ({ fontHeight }: Pick<DatumStyleProps, 'fontHeight'>): number => fontHeight || USUAL_HEIGHT

/** The named look of datum letters. */
export class DbDatumIdentifierStyle extends DbUDO {
  static override readonly typeName: string = DATUM_STYLE

  override get properties(): DatumStyleProps {
    return super.properties as DatumStyleProps
  }
}

/** A drawing without any still has the standard one to offer, which is stored nowhere. */
export function getDatumIdentifierStyleCollection(drawing: DbDrawing): DbDatumIdentifierStyle[] {
  const styles = drawing.getUdosByType(DATUM_STYLE) as DbDatumIdentifierStyle[]
  if (styles.length) return styles
  return [drawing.createTempEntity<DbDatumIdentifierStyle>(DATUM_STYLE, { properties: { ...standardDatumStyle } })]
}

export const findCurrentDatumStyle = (drawing: DbDrawing): DbDatumIdentifierStyle => {
  const styles = getDatumIdentifierStyleCollection(drawing)
  return styles.find(({ properties }) => properties.current) ?? styles[0]
}
