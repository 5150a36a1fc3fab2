import { figuresOf, plainNumber } from '#common/page/typing.ts'

/** Elevations above the ground floor, and those above the sea. */
export interface Heights {
  /** Above the ground floor. */
  elevation: string
  absoluteElevation: string
  /** Each follows the other one. */
  autoConvertAbso: boolean
  /** How high the ground floor lies. */
  conversionRelationship: string
  fixed: number
}

const numberIn = (text: string): number => Number(plainNumber(text)) || 0
/** Never a zero with a sign, nor one more digit than both numbers have. */
export const written = (value: number, fixed: number): string =>
  (Math.round(value * 10 ** fixed) / 10 ** fixed + 0).toFixed(fixed)

/** What one of them makes of the others. Nothing for other fields. */
export function linkHeights(known: Heights, field: string, value: unknown): Partial<Heights> | undefined {
  const { fixed } = known
  const [elevation, absolute, base] = [known.elevation, known.absoluteElevation, known.conversionRelationship].map(
    numberIn,
  )
  const above = (height: number, from = base) => written(height + from, fixed)
  const follows = known.autoConvertAbso
  switch (field) {
    case 'elevation':
      return { elevation: value as string, ...(follows && { absoluteElevation: above(numberIn(value as string)) }) }
    case 'absoluteElevation': {
      const absoluteElevation = figuresOf(value as string)
      return { absoluteElevation, ...(follows && { elevation: written(numberIn(absoluteElevation) - base, fixed) }) }
    }
    case 'conversionRelationship': {
      const conversionRelationship = figuresOf(value as string)
      return {
        conversionRelationship,
        ...(follows && { absoluteElevation: above(elevation, numberIn(conversionRelationship)) }),
      }
    }
    case 'autoConvertAbso': {
      const conversionRelationship = value ? written(absolute - elevation, fixed) : '0'
      return {
        autoConvertAbso: value as boolean,
        conversionRelationship,
        ...(value === true && { absoluteElevation: written(absolute, fixed) }),
      }
    }
    default:
      return undefined
  }
}
