import { ObjectNameEnum } from '#common/objectTypes.ts'

/** One item of the inspection list, as it is shown and written into workbooks. */
export interface ExtractRow {
  /** Of the entity that the row describes. */
  id: string
  /** Place in the list; a row that follows its partner has the partner's. */
  index: number
  /** The dimension to which a tolerance frame belongs. */
  parterID: string
  /** Message identifier of the kind. */
  type: string
  measurement: string
  upper: string
  lower: string
  specification: string
  upperLimit: string
  lowerLimit: string
  /** What a balloon in the drawing says already. */
  originNum: string
  checked?: boolean
}

const kinds: Readonly<Record<string, string>> = {
  [ObjectNameEnum.AlignedDimension]: 'aligned',
  [ObjectNameEnum.RotatedDimension]: 'rotated',
  [ObjectNameEnum.RadialDimension]: 'radial',
  [ObjectNameEnum.JoggedDimension]: 'radial',
  [ObjectNameEnum.DiametricDimension]: 'diametric',
  [ObjectNameEnum.ArcLengthDimension]: 'arc',
  [ObjectNameEnum.AngularDimension]: 'angular',
  [ObjectNameEnum.PointAngularDimension]: 'angular',
  [ObjectNameEnum.MultiText]: 'multiText',
  [ObjectNameEnum.Annotation]: 'multiText',
  [ObjectNameEnum.LeaderDimension]: 'leader',
  [ObjectNameEnum.MLeader]: 'leader',
  [ObjectNameEnum.FeatureControlFrame]: 'fcf',
  [ObjectNameEnum.SurfaceRoughness]: 'roughness',
}

/** The message that names the kind of row for a type of entity. */
export const dimensionType = (typeName: string): string => `noun.dimensionExtract.${kinds[typeName] ?? 'aligned'}`

export const isAngle = (typeName: string): boolean => kinds[typeName] === 'angular'

export const textRow = (id: string, typeName: string, specification: string): ExtractRow => ({
  id,
  index: 0,
  parterID: '',
  type: dimensionType(typeName),
  measurement: '',
  upper: '',
  lower: '',
  specification,
  upperLimit: '',
  lowerLimit: '',
  originNum: '',
})

/** Puts tolerance frames behind their dimensions and numbers the places; a frame has that of its dimension. */
export function indexCalc(rows: readonly ExtractRow[]): ExtractRow[] {
  const ids = new Set(rows.map(({ id }) => id))
  const isFrame = ({ id, parterID }: ExtractRow) => parterID !== id && ids.has(parterID)
  const framesOf = new Map<string, ExtractRow[]>()
  for (const row of rows) if (isFrame(row)) framesOf.set(row.parterID, [...(framesOf.get(row.parterID) ?? []), row])
  const list: ExtractRow[] = []
  for (const row of rows) {
    if (isFrame(row)) continue
    const index = list.length
    list.push({ ...row, parterID: '', index })
    for (const frame of framesOf.get(row.id) ?? []) list.push({ ...frame, index })
  }
  return list
}

/** What the balloons say: a frame has the number of its dimension, and no number is left out. */
export function numbersOf(rows: readonly ExtractRow[], start = 1): ReadonlyMap<string, number> {
  const numbers = new Map<string, number>()
  let next = start
  for (const { id, parterID } of rows) {
    const shared = parterID ? numbers.get(parterID) : undefined
    numbers.set(id, shared ?? next++)
  }
  return numbers
}
