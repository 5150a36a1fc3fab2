import { Major } from '#database/library/symbolLibrary.ts'

/** Commands name some disciplines otherwise than the library does. */
const others: Readonly<Record<string, Major>> = {
  havc: Major.hvac,
  electrical: Major.electric,
  'arch-electrical': Major.electric,
}

/** The library of the discipline that started a command. */
export const majorOf = (subType = ''): Major =>
  others[subType] ?? (Object.hasOwn(Major, subType) ? (subType as Major) : Major.arch)
