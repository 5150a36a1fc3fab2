import { pipeMaterials } from './defaults.ts'
import { PipelineKind } from './kinds.ts'

/** The message that shows a word of the setting, which is stored as it is. */
export const nameOf = (word: string): string => `wsd.word.${word.trim()}`

/** For a field that asks for a system. */
export const systemOptions = Object.values(PipelineKind).map((value) => ({ value, message: nameOf(value) }))
/** The same for the palette. */
export const systemLabels = systemOptions.map(({ value, message }) => ({ value, labelIntlId: message }))

export const materialOptions = pipeMaterials.map((value) => ({ value, message: nameOf(value) }))
