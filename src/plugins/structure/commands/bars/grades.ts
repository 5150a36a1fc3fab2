/** Grades of steel and concrete, and the bars that are made. Lengths in millimetres, strengths in N/mm². */

export const ReinforcementGrade = {
  HPB300: 'HPB300',
  HRB335: 'HRB335',
  HRB400: 'HRB400',
  HPB500: 'HPB500',
  CRB550: 'CRB550',
  CRB600H: 'CRB600H',
  HTRB600: 'HTRB600',
  HTRB630: 'HTRB630',
  HRB635: 'HRB635',
} as const
export type ReinforcementGrade = keyof typeof ReinforcementGrade

/** The sign in a label, which the font of steel signs shows, and the design strength of a stirrup. */
const steels: Readonly<Record<string, { sign: string; fyv?: number }>> = {
  HPB300: { sign: '\uE530', fyv: 270 },
  HRB335: { sign: '\uE531', fyv: 300 },
  HRB400: { sign: '\uE532', fyv: 360 },
  HPB500: { sign: '\uE533', fyv: 435 },
  CRB550: { sign: '\uE539', fyv: 360 },
  CRB600H: { sign: '\uE53A', fyv: 415 },
  HTRB600: { sign: '\uE53B', fyv: 435 },
  HTRB630: { sign: '\uE53C' },
  HRB635: { sign: '\uE53E' },
}
const own = <T>(table: Readonly<Record<string, T>>, key: string): T | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined

export const getSymbolByType = (grade: string): string => own(steels, grade)?.sign ?? ''
export const getFyvByReinforcementGrade = (grade: string): number | undefined => own(steels, grade)?.fyv

const compressiveStrengths = {
  C15: 7.2,
  C20: 9.6,
  C25: 11.9,
  C30: 14.3,
  C35: 16.7,
  C40: 19.1,
  C45: 21.1,
  C50: 23.1,
  C55: 25.3,
  C60: 27.5,
  C65: 29.7,
  C70: 31.8,
  C75: 33.8,
  C80: 35.9,
} as const
export type ConcreteGrade = keyof typeof compressiveStrengths
export const concreteGrades = Object.keys(compressiveStrengths) as ConcreteGrade[]
export const ConcreteGrade = Object.fromEntries(concreteGrades.map((grade) => [grade, grade])) as {
  readonly [K in ConcreteGrade]: K
}

export const getFcByConcreteGrade = (grade: string): number | undefined => own<number>(compressiveStrengths, grade)

export const barDiameters = [6, 8, 10, 12, 14, 16, 18, 20, 22, 25, 28, 32, 36, 40, 50] as const

const barArea = (diameter: number): number => Math.round((Math.PI * diameter * diameter * 10) / 4) / 10

/** The area of one bar by its diameter as it is written. */
export const diameterAreaRecord: Readonly<Record<string, number>> = Object.fromEntries(
  barDiameters.map((diameter) => [String(diameter), barArea(diameter)]),
)

/** The thinnest bar that is thick enough; none when even the thickest isn't. */
export const getDiameterByArea = (area: number): number | undefined =>
  barDiameters.find((diameter) => barArea(diameter) >= area)

export interface StirrupChoice {
  caliber: number
  dist: number
  /** Area of the bar for each millimetre of the column's height. */
  ratio: number
}

/** Every diameter at every spacing, the weakest first. Both texts are numbers with blanks between them. */
export function getRatioBydiameterAndDist(diameters: string, spacings: string): StirrupChoice[] {
  const choices = diameters.split(' ').flatMap((diameter) =>
    spacings.split(' ').map((spacing) => {
      const [caliber, dist] = [Number(diameter), Number(spacing)]
      // Lists are typed by the user, who may ask for a bar that isn't in the table.
      return { caliber, dist, ratio: (diameterAreaRecord[diameter] ?? barArea(caliber)) / dist }
    }),
  )
  return choices.filter(({ ratio, dist }) => ratio > 0 && dist > 0).sort((a, b) => a.ratio - b.ratio)
}
