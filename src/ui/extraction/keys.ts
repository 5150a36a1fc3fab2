/** The panel with the list. */
export const EXTRACTION = 'DIMENSION_EXTRACT_DIALOG'
export const EXPORT = 'EXPORT_EXCEL_DIALOG'
export const TEMPLATES = 'DIMENSION_EXTRACT_SETTING_DIALOG'
