/** What the panel tells the command. */
export const FilesBatchProcessingParamEventType = {
  Close: 0,
  SelectTargetBlock: 1,
  SelectReplaceRegion: 2,
  SelectTablesToDelete: 3,
  SelectTablesToInsert: 4,
  SelectTextBlock: 5,
  SelectMatchTextBlock: 6,
} as const
export type FilesBatchProcessingParamEventType =
  (typeof FilesBatchProcessingParamEventType)[keyof typeof FilesBatchProcessingParamEventType]

export type BatchStep = Exclude<FilesBatchProcessingParamEventType, 0>

/** In the order of the panel, each with its message. */
export const batchSteps: readonly (readonly [BatchStep, string])[] = [
  [FilesBatchProcessingParamEventType.SelectTargetBlock, 'cmd.filesBatchProcessing.targetBlock'],
  [FilesBatchProcessingParamEventType.SelectReplaceRegion, 'cmd.filesBatchProcessing.replaceRegion'],
  [FilesBatchProcessingParamEventType.SelectTablesToDelete, 'cmd.filesBatchProcessing.tablesToDelete'],
  [FilesBatchProcessingParamEventType.SelectTablesToInsert, 'cmd.filesBatchProcessing.tablesToInsert'],
  [FilesBatchProcessingParamEventType.SelectTextBlock, 'cmd.filesBatchProcessing.textBlock'],
  [FilesBatchProcessingParamEventType.SelectMatchTextBlock, 'cmd.filesBatchProcessing.matchTextBlock'],
]

export const BATCH_PANEL = 'FILES_BATCH_PROCESSING_PANEL'

/** What the panel shows: the step that is asked for, and the names of what was chosen in the others. */
export interface BatchChoice {
  asked?: BatchStep
  chosen: Partial<Record<BatchStep, string>>
}
