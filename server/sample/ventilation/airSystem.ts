/** The air system of the sample. */
export const SYSTEM = '送风'
export const layerOf = (part: string) => `DUCT-${SYSTEM}-${part}`
export const DUCTS = `DUCT-${SYSTEM}管`
/** Metres. */
export const LEVEL = 3
