/** The message that shows a word of the setting, which is stored as it is. */
export const nameOf = (word: string): string => `wsd.word.${word.trim()}`
