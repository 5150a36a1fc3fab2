import { disciplineNamed } from '#common/disciplines.ts'
import { Major } from '#database/library/symbolLibrary.ts'

/** The library of the discipline that started a command. */
export const majorOf = (subType = ''): Major =>
  disciplineNamed(subType)?.library ?? (Object.hasOwn(Major, subType) ? (subType as Major) : Major.arch)
