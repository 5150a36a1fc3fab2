export const APPROVAL_PANEL = 'APPROVAL_PANEL'
export const START_APPROVAL = 'START_APPROVE'

export interface StartInputs {
  /** The dialog that comes back when the user changes his mind. */
  origin?: 'newHistory'
  /** The version that is kept with the approval. */
  commit: { name: string; description: string }
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    START_APPROVE: StartInputs
  }
}
