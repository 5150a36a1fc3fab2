import { feature } from '#common/feature.ts'
import { WELL_SYMBOLS } from './useSymbolChooser.ts'

/** Symbols to choose from, beside the panel that asks. */
export default feature({ panels: { [WELL_SYMBOLS]: () => import('./WellSymbols.tsx') } })
