/** The panel with the list. */
export const EXTRACTION = 'DIMENSION_EXTRACT_DIALOG'
