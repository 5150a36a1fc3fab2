/** How letters behave at the end of a line. */
export type CharacterKind = 'word' | 'wide' | 'blank' | 'hanging' | 'punctuation' | 'break'

const WIDE =
  /[\u1100-\u11ff\u2e80-\u303f\u3040-\u9fff\ua960-\ua97f\uac00-\ud7ff\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef]/
/** These never begin a line; plain ones move with the word before them. */
const HANGING = /[、。，．；：！？）〕］｝〉》」』】’”…·]/
/** A line may end after these. */
const BREAKS = /[-/\\|]/
const PUNCTUATION = /[\p{P}\p{S}]/u

export function kindOf(character: string): CharacterKind {
  if (character === '\n') return 'break'
  if (/\s/.test(character) || character === '') return 'blank'
  if (HANGING.test(character)) return 'hanging'
  if (isWide(character)) return 'wide'
  return PUNCTUATION.test(character) ? 'punctuation' : 'word'
}

/** Chinese and its neighbours, which big fonts draw. */
export const isWide = (character: string): boolean =>
  character >= '\u1100' && (WIDE.test(character) || character.length > 1)

export const isBreakSymbol = (character: string): boolean => BREAKS.test(character)
