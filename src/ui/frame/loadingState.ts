import type { ProgressRecord } from '#editor/editor/events.ts'

/** What the page shows while a drawing opens. */
export interface LoadingState {
  /** The loading view covers the page. */
  drawing: boolean
  /** A first picture can be seen behind it. */
  pictured?: boolean
  drawingPercentage: number
  drawingName?: string
  projectName?: string
  titleIntl?: string
  /** Whether the last drawing could not be opened. */
  failed: boolean
}

export const initialLoading: LoadingState = { drawing: false, drawingPercentage: 0, failed: false }

export function nextLoading(state: LoadingState, progress: ProgressRecord, viewAllowed = true): LoadingState {
  const { percentage, drawingName, projectName, titleIntlId, isExternal } = progress
  const next: LoadingState = {
    ...state,
    drawingName: drawingName ?? state.drawingName,
    projectName: projectName ?? state.projectName,
    titleIntl: titleIntlId ?? state.titleIntl,
    pictured: progress.isPictured ?? state.pictured,
  }
  if (percentage === -2) return next
  if (percentage === -1 || percentage === 100) {
    return { ...next, drawing: false, pictured: false, failed: percentage === -1 && !isExternal }
  }
  next.drawingPercentage = percentage
  // References come in while the drawing is there already, so their loading shows at any percentage.
  if (isExternal) return { ...next, drawing: true }
  return { ...next, failed: false, drawing: state.drawing || (percentage < 10 && viewAllowed) }
}
