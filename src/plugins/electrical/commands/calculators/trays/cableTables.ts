/** Diameters of cables as makers give them, to be checked against those that are really laid. */

export const calculateTypeEnum = { DLDL: 'DLDL', KZDL: 'KZDL', RDDL: 'RDDL' } as const
export type CalculateType = keyof typeof calculateTypeEnum

/** Power cables: with one core, of which several may lie together; or with several. */
export const DLDL_cableModelEnum = { A: 'A', B: 'B' } as const
export type CableModel = keyof typeof DLDL_cableModelEnum | ''

export interface CableItem {
  /** Millimetres. "<8" is at most that. */
  diameter?: number | string
  /** Square millimetres. */
  area?: number
  model?: string
}
export interface CableOrgRow {
  /** Cross-section, or what the cables are for. */
  CSR: string
  /** Of the columns; in the first row. */
  label?: readonly string[]
  data: readonly CableItem[]
}

const oneCore: readonly (readonly [string, number])[] = [
  ...([
    ['2.5', 6],
    ['4', 6.5],
    ['6', 7],
    ['10', 8],
    ['16', 9],
    ['25', 10.7],
    ['35', 11.8],
    ['50', 13.2],
  ] as const),
  ...([
    ['70', 15.1],
    ['95', 17],
    ['120', 18.7],
    ['150', 20.8],
    ['185', 23],
    ['240', 25.8],
    ['300', 28.4],
  ] as const),
]
const TOGETHER = 5

/** With three and four cores, and with thinner ones beside them: 3+1, 3+2, 4+1. */
const coreLayouts = ['3', '4', '3+1', '3+2', '4+1']
const severalCores: readonly (readonly [string, ...(number | undefined)[]])[] = [
  ['2.5', 12, 12.9],
  ['4', 13, 14, 13.8, 14.6, 15],
  ['6', 14.1, 15.3, 15, 16, 16.4],
  ['10', 16.7, 18.3, 17.6, 18.9, 19.6],
  ['16', 18.9, 20.7, 20, 21.3, 22.2],
  ['25', 22.7, 25, 23.6, 25.3, 26.9],
  ['35', 25, 27.6, 26, 27.6, 29.6],
  ['50', 26.6, 30.5, 29.6, 32, 34.5],
  ['70', 30.5, 35, 33.6, 36.6, 39.5],
  ['95', 34, 39.5, 38.6, 42, 45],
  ['120', 38, 43.6, 42, 46, 49.6],
  ['150', 42, 48.6, 45.8, 50, 54.6],
  ['185', 46.5, 53.6, 51.4, 56, 61],
  ['240', 52, 60, 57.4, 62.5, 68],
]
/** Steel tape and the sheath below it. */
const armoured = (diameter: number): number => Math.round((diameter + (diameter < 30 ? 3.5 : 4.6)) * 10) / 10

/** How wide a bundle of round cores is, in cores. */
const bundles = { 2: 2, 4: 2.41, 5: 2.7, 7: 3, 10: 4, 14: 4.41, 19: 5, 24: 6, 30: 6.41, 37: 7 }
const controlCores: readonly (readonly [string, number])[] = [
  ...([
    ['0.75', 2.2],
    ['1', 2.4],
    ['1.5', 2.8],
    ['2.5', 3.4],
    ['4', 3.9],
    ['6', 4.4],
  ] as const),
]
const SHEATH = 3

const cables = (...entries: [model: string, diameter: number | string][]): CableItem[] =>
  entries.map(([model, diameter]) => ({ model, diameter }))

const lowVoltage: readonly CableOrgRow[] = [
  { CSR: '双绞线', data: cables(['Cat 5e', 5.2], ['Cat 6', 6.1], ['Cat 6A', 7.5], ['Cat 7', 8]) },
  { CSR: '大对数电缆', data: cables(['25×2×0.5', 12.5], ['50×2×0.5', 17], ['100×2×0.5', 23], ['200×2×0.5', 31]) },
  { CSR: '同轴电缆', data: [...cables(['75-5', 7], ['75-7', 10.1], ['75-9', 12.4]), { diameter: undefined }] },
  { CSR: '光缆', data: cables(['4', '<6'], ['12', '<8'], ['24', '<10'], ['48', '<14']) },
  { CSR: '信号线', data: cables(['2×1.0', 6.8], ['2×1.5', 7.6], ['4×1.0', 8], ['4×1.5', 9]) },
]

export function cableOrgData(type: CalculateType, model: CableModel): readonly CableOrgRow[] {
  if (type === calculateTypeEnum.RDDL) return lowVoltage
  if (type === calculateTypeEnum.KZDL)
    return controlCores.map(([CSR, core]) => ({
      CSR,
      label: Object.keys(bundles),
      data: Object.values(bundles).map((across) => ({ diameter: Math.round((core * across + SHEATH) * 10) / 10 })),
    }))
  if (model === DLDL_cableModelEnum.A)
    return oneCore.map(([CSR, diameter]) => ({
      CSR,
      data: Array.from({ length: TOGETHER }, (_, i) => ({ diameter: Math.round(diameter * (i + 1) * 10) / 10 })),
    }))
  return severalCores.map(([CSR, ...diameters]) => ({
    CSR,
    label: coreLayouts.flatMap(() => ['YJV', 'YJV22']),
    data: coreLayouts.flatMap((_, i) => {
      const diameter = diameters[i]
      return [{ diameter }, { diameter: diameter && armoured(diameter) }]
    }),
  }))
}

/** Of power cables with several cores: what stands above each two columns. */
export const coreGroups: readonly string[] = coreLayouts

/** Cross-sections of standard trays, and their width and height. */
export const bridgeAreaSpecMap: Readonly<Record<string, string>> = {
  2500: '50x50',
  5000: '100x50',
  7500: '150x50',
  10000: '100x100',
  15000: '150x100',
  20000: '200x100',
  30000: '300x100',
  40000: '400x100',
  45000: '300x150',
  60000: '400x150',
  75000: '500x150',
  90000: '600x150',
  120000: '600x200',
  160000: '800x200',
  200000: '1000x200',
}
