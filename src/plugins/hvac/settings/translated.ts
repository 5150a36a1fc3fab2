import { hvacKeyToIntlId, PipeMaterialEnum } from '../names.ts'

const options = (words: readonly string[]) => words.map((value) => ({ value, message: hvacKeyToIntlId(value) }))

/** For a field that asks for one of the words. */
export const hvacOptions = (words: readonly string[] | Readonly<Record<string, string>>) =>
  options(Array.isArray(words) ? words : Object.values(words))

export const pipeMaterialOptions = hvacOptions(PipeMaterialEnum)
