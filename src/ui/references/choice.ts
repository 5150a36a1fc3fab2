/** The dialog in which a drawing is chosen, or a place for a new one. */
export const CHOOSE_DRAWING = 'SELECT_EXTERNAL_DRAWING'

export interface ChosenDrawing {
  drawingId: string
  name: string
}

export interface ChosenPlace {
  projectId: string
  name: string
}

export interface ChoiceInputs {
  titleIntlId: string
  /** With a name, a place for a new drawing is asked for, and nobody has to choose one that is there. */
  name?: string
  /** Drawings that are not offered. */
  hidden?: readonly string[]
  onConfirm(chosen: ChosenDrawing | ChosenPlace): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    SELECT_EXTERNAL_DRAWING: ChoiceInputs
  }
}
