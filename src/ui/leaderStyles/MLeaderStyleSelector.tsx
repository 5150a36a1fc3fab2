/*
 * Hands the shared StyleSelector what it needs for multileader styles: the drawing's list of them
 * and the function that makes one current.
 */
import type { DbMLeaderStyle } from '#database/entities/mleader/style.ts'
import { makeMLeaderStyleCurrent } from '#database/styles/mleaderStyles.ts'
import { StyleSelector } from '../styles/StyleSelector.tsx'

export default function MLeaderStyleSelector() {
  return (
    <StyleSelector
      label="noun.mLeaderStyle"
      styleKey="getMlLeaderStyleIdKey"
      stylesOf={(drawing) => drawing.mLeaderStyles as DbMLeaderStyle[]}
      setCurrent={makeMLeaderStyleCurrent}
    />
  )
}
