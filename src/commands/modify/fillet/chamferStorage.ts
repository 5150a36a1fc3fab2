import { readLocal, writeLocal } from '#common/page/storage.ts'

const KEY = 'ChamferStorage'

/** How corners are made. */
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

/** The settings that the commands share and the browser keeps from one time to the next. */
export class ChamferStorage implements ChamferSettings {
  private static shared?: ChamferStorage

  static get instance(): ChamferStorage {
    ChamferStorage.shared ??= new ChamferStorage()
    return ChamferStorage.shared
  }

  firstChamferDistance: number
  firstChamferAngleDistance: number
  secondChamferDistance: number
  firstChamferAngle?: number
  filletRadius: number
  trim: boolean

  private constructor() {
    const stored = readLocal<Partial<ChamferSettings> | null>(KEY, null) ?? {}
    const number = <D extends number | undefined>(value: unknown, fallback: D) =>
      typeof value === 'number' ? value : fallback
    this.firstChamferDistance = number(stored.firstChamferDistance, 20)
    this.firstChamferAngleDistance = number(stored.firstChamferAngleDistance, 0)
    this.secondChamferDistance = number(stored.secondChamferDistance, 20)
    this.firstChamferAngle = number(stored.firstChamferAngle, undefined)
    this.filletRadius = number(stored.filletRadius, 0)
    this.trim = stored.trim !== false
  }

  save(): void {
    writeLocal(KEY, this)
  }

  /** Drops what was not saved, and takes over what another window has saved. */
  reset(): void {
    ChamferStorage.shared = new ChamferStorage()
  }
}
