/** What can be bought. Capacities and power are in kilowatts. */
export interface UnitModel {
  type: string
  coldEquivalent: number
  heating: number
  power: number
  /** Width, depth and height in millimetres. */
  size: string
  /** Kilograms. */
  weight: number
}

type Row = readonly [cooling: number, heating: number, power: number, size: string, weight: number]

/** They are called after their capacity, and the smallest comes first. */
const models = (series: string, rows: readonly Row[]): readonly UnitModel[] =>
  rows.map(([coldEquivalent, heating, power, size, weight]) => ({
    ...{ type: `${series}-${Math.round(coldEquivalent * 10)}`, coldEquivalent, heating, power, size, weight },
  }))

export const outdoorUnitsData = models('VO', [
  [8, 9, 2.2, '950×360×840', 62],
  [12.5, 14, 3.4, '950×360×1340', 92],
  [16, 18, 4.5, '950×360×1340', 98],
  [22.4, 25, 5.6, '990×790×1640', 205],
  [28, 31.5, 7.3, '990×790×1640', 215],
  [33.5, 37.5, 9.1, '1340×790×1640', 270],
  [45, 50, 12.4, '1340×790×1640', 300],
  [56, 63, 16.2, '1340×790×1640', 330],
])

/** By the name of their symbol. */
export const indoorUnitsDatas: Readonly<Record<string, readonly UnitModel[]>> = {
  四面出风室内机: models('VC', [
    [2.8, 3.2, 0.04, '840×840×230', 21],
    [3.6, 4, 0.04, '840×840×230', 21],
    [5.6, 6.3, 0.06, '840×840×230', 23],
    [7.1, 8, 0.08, '840×840×230', 23],
    [11.2, 12.5, 0.12, '840×840×300', 27],
    [14, 16, 0.15, '840×840×300', 28],
  ]),
  风管式室内机: models('VD', [
    [2.2, 2.5, 0.05, '700×450×200', 17],
    [2.8, 3.2, 0.05, '700×450×200', 17],
    [4.5, 5, 0.08, '920×450×200', 21],
    [7.1, 8, 0.12, '1140×450×210', 26],
    [11.2, 12.5, 0.21, '1200×650×270', 38],
  ]),
  壁挂式室内机: models('VW', [
    [2.2, 2.5, 0.03, '900×210×290', 11],
    [2.8, 3.2, 0.03, '900×210×290', 11],
    [3.6, 4, 0.04, '900×210×290', 12],
    [5.6, 6.3, 0.05, '1080×230×330', 15],
  ]),
  落地式室内机: models('VF', [
    [2.8, 3.2, 0.04, '1000×220×600', 24],
    [4.5, 5, 0.05, '1200×220×600', 28],
    [7.1, 8, 0.09, '1400×220×600', 33],
  ]),
}

/** Those to choose from; none for a symbol of somebody's own. */
export function modelsOf(isIndoor: boolean, unitName: string): readonly UnitModel[] {
  if (!isIndoor) return outdoorUnitsData
  return Object.hasOwn(indoorUnitsDatas, unitName) ? indoorUnitsDatas[unitName] : []
}

/** The smallest outdoor unit that serves so much. */
export const outdoorModelFor = (kilowatts: number): UnitModel | undefined =>
  outdoorUnitsData.find(({ coldEquivalent }) => coldEquivalent >= kilowatts - 1e-6)
