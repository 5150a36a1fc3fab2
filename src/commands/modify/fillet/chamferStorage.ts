import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/storage.ts'

const KEY = 'ChamferStorage'

/** How corners are made, kept from one time to the next. */
export interface ChamferSettings {
  firstChamferDistance: number
  firstChamferAngleDistance: number
  secondChamferDistance: number
  /** Radians, from the first line. While there is one, chamfers are made by a length and an angle. */
  firstChamferAngle?: number
  filletRadius: number
  /** Whether the picked curves are cut or extended to the corner. */
  trim: boolean
}

export const ChamferStorage = {
  read(storage: TextStorage = localTexts): ChamferSettings {
    const stored = readLocal<Partial<ChamferSettings> | null>(KEY, null, storage) ?? {}
    const number = <D extends number | undefined>(value: unknown, fallback: D) =>
      typeof value === 'number' ? value : fallback
    return {
      firstChamferDistance: number(stored.firstChamferDistance, 20),
      firstChamferAngleDistance: number(stored.firstChamferAngleDistance, 0),
      secondChamferDistance: number(stored.secondChamferDistance, 20),
      firstChamferAngle: number(stored.firstChamferAngle, undefined),
      filletRadius: number(stored.filletRadius, 0),
      trim: stored.trim !== false,
    }
  },
  save(settings: ChamferSettings, storage: TextStorage = localTexts): void {
    writeLocal(KEY, settings, storage)
  },
}
