import { lastUsed } from '#commands/framework/lastUsed.ts'
import { LocalStorageKey } from '../../names.ts'

/** What a fan that can be bought is called, how large it is and what it does. */
export interface FanModel {
  modelNum: string
  length: number
  width: number
  /** m³/h. */
  airVolume: number
  /** Pa. */
  pressure: number
  /** kW. */
  power: number
}

const model = (no: number, length: number, width: number, airVolume: number, pressure: number, power: number) => ({
  ...{ modelNum: `№${no}`, length, width, airVolume, pressure, power },
})

/** The usual row of axial fans. */
export const usualFanModels: readonly FanModel[] = [
  model(2.8, 400, 400, 1800, 120, 0.18),
  model(3.5, 450, 500, 3600, 160, 0.37),
  model(4, 500, 550, 5400, 200, 0.55),
  model(5, 550, 650, 9500, 260, 1.5),
  model(6.3, 650, 800, 17_000, 340, 3),
  model(8, 800, 1000, 32_000, 450, 7.5),
]

/** Those of the user, who keeps the list himself. */
export function fanModels(): readonly FanModel[] {
  const kept = lastUsed.get<FanModel[]>(LocalStorageKey.fanSpecParam, [])
  return kept.length ? kept : usualFanModels
}
export const setFanModels = (models: readonly FanModel[]): void => lastUsed.set(LocalStorageKey.fanSpecParam, models)

export const fanModel = (modelNum: unknown): FanModel | undefined =>
  fanModels().find((one) => one.modelNum === modelNum)

/** Why a list can't be kept; nothing when it can. */
export function fanModelsFault(models: readonly FanModel[]): string | undefined {
  const names = models.map(({ modelNum }) => modelNum.trim())
  if (names.some((name) => !name)) return 'hvac.fan.noName'
  return new Set(names).size < names.length ? 'hvac.fan.sameName' : undefined
}
