export const REFERENCE_LIST = 'EXTERNAL_REFERENCE_LIST'
export const INSERT_REFERENCE = 'INSERT_EXTERNAL_REFERENCE'
export const VERSION_CHOICE = 'DRAWING_VERSION_LIST'
export const COMPARE_BAR = 'xref-comparison'
export const UPDATE_TIPS = 'xref-updates'

/** What a colleague has announced. */
export interface UpdateStatus {
  latestVersionDrawingId: string
  currentVersionDrawingId: string
}

export interface InsertInputs {
  drawingId: string
  name: string
  /** The lost drawing whose references it replaces. */
  replaces?: string
}

export interface VersionChoiceInputs {
  /** What is shown now: the drawing, or one of its versions. */
  drawingId: string
  source: string
  onConfirm(chosen: { drawingId: string; isCompared: boolean }): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    INSERT_EXTERNAL_REFERENCE: InsertInputs
    DRAWING_VERSION_LIST: VersionChoiceInputs
    'xref-updates': { status?: UpdateStatus }
  }
}
