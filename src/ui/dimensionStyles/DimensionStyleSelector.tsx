/*
 * Binds the shared style selector to dimension styles: it supplies the label, the key, the
 * drawing's list of styles and the function that makes one current.
 */
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import { setCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { StyleSelector } from '../styles/StyleSelector.tsx'

export default function DimensionStyleSelector() {
  return (
    <StyleSelector
      label="noun.dimensionStyle"
      styleKey="getDimStyleIdKey"
      stylesOf={(drawing) => drawing.dimensionStyles as DbDimensionStyle[]}
      setCurrent={setCurrentDimensionStyle}
    />
  )
}
