/** How large a septic tank has to be, after the rules of the trade, and the list of the buildings that share one. */

export interface TankValues {
  /** Persons served. */
  m: number
  /** The share of them who use it. */
  bf: number
  /** Sewage of a person a day, in litres, and how many hours it stays. */
  qw: number
  tw: number
  /** Sludge of a person a day, in litres, and how many days until it is removed. */
  qn: number
  tn: number
  /** Water in fresh and in thickened sludge, in percent. */
  bx: number
  bn: number
  /** What is left of the sludge after fermentation. */
  Ms: number
}

/** Cubic metres with three decimals. */
export interface TankVolumes {
  sewageVolume3: string
  sludgeVolume3: string
  totalVolume3: string
}

export interface TankRow extends TankValues, TankVolumes {
  buildingName: string
}

export const defaultTank: TankValues = { m: 100, bf: 0.7, qw: 150, tw: 12, qn: 0.7, tn: 90, bx: 95, bn: 90, Ms: 0.8 }
export const MERGED = '合并'
const NONE: TankVolumes = { sewageVolume3: '-', sludgeVolume3: '-', totalVolume3: '-' }

const volumes = (sewage: number, sludge: number, total = sewage + sludge): TankVolumes => ({
  sewageVolume3: sewage.toFixed(3),
  sludgeVolume3: sludge.toFixed(3),
  totalVolume3: total.toFixed(3),
})

export function tankVolumes({ m, bf, qw, tw, qn, tn, bx, bn, Ms }: TankValues): TankVolumes {
  const sewage = ((m * bf * qw * tw) / (24 * 1000)).toFixed(3)
  const sludge = ((m * bf * qn * tn * (1 - bx * 0.01) * Ms * 1.2) / ((1 - bn * 0.01) * 1000)).toFixed(3)
  return volumes(Number(sewage), Number(sludge))
}

// ----- the list: buildings in their order, and one row for all of them at the end -----

const mergedRow = (): TankRow => ({ ...defaultTank, ...NONE, buildingName: MERGED })
const buildingsOf = (rows: readonly TankRow[]) => rows.filter(({ buildingName }) => buildingName !== MERGED)

export function addTank(rows: readonly TankRow[], values: TankValues): TankRow[] {
  const buildings = buildingsOf(rows)
  const last = Number(/\d+/.exec(buildings.at(-1)?.buildingName ?? '')?.[0] ?? 0)
  const row = { ...values, ...tankVolumes(values), buildingName: `${last + 1}#` }
  return [...buildings, row, mergedRow()]
}

/** The row for all of them stays. */
export function deleteTank(rows: readonly TankRow[], buildingName: string | undefined): TankRow[] {
  if (!buildingName || buildingName === MERGED) return [...rows]
  return [...buildingsOf(rows).filter((row) => row.buildingName !== buildingName), mergedRow()]
}

/** The sum of all is open again, as after every other change of the list. */
export const modifyTank = (rows: readonly TankRow[], buildingName: string, values: TankValues): TankRow[] => [
  ...buildingsOf(rows).map((row) =>
    row.buildingName === buildingName ? { ...row, ...values, ...tankVolumes(values) } : row,
  ),
  mergedRow(),
]

export function calculateTanks(rows: readonly TankRow[]): TankRow[] {
  const buildings = buildingsOf(rows)
  const sum = (key: keyof TankVolumes) => buildings.reduce((total, row) => total + Number(row[key]), 0)
  return [...buildings, { ...mergedRow(), ...volumes(sum('sewageVolume3'), sum('sludgeVolume3')) }]
}

/** What is drawn for a row. One tank for all buildings is called after all of them. */
export function placedTank(rows: readonly TankRow[], buildingName: string): TankRow | undefined {
  const chosen = rows.find((row) => row.buildingName === buildingName)
  if (chosen?.buildingName !== MERGED) return chosen
  const names = buildingsOf(rows).map((row) => row.buildingName)
  return names.length ? { ...chosen, ...calculateTanks(rows).at(-1), buildingName: names.join('+') } : undefined
}
