import type { Point } from '#geometry/base/types.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'

/** Stored as these words. */
export const ELEVATION_TYPE = {
  DOT: 'dot',
  TRIANGLE_SOLID: 'triangleSolid',
  STANDARD: 'standard',
  TRIANGLE_HOLLOW: 'triangleHollow',
  CROSS: 'cross',
  SOLID: 'solid',
  HOLLOW: 'hollow',
  BASELINE: 'baseLine',
  LEAD: 'lead',
  ALIGN: 'elevationAlign',
  UNDERLINE_TRIANGLE: 'underLineTriangle',
} as const
export type ElevationType = (typeof ELEVATION_TYPE)[keyof typeof ELEVATION_TYPE]

/** Lengths are those on paper, in the frame of the mark: its base point at the origin, its text line level. */
export interface ElevationAttrs extends SymbolDimensionAttrs {
  type: ElevationType
  /** The family of its style. */
  name: 'arch' | 'general'
  /** On the level that it names. */
  position: Point
  /** Below the level and to the left, in place of above and to the right. */
  upsideDown: boolean
  backwards: boolean
  textCenter?: boolean
  textAlign?: boolean
  solid?: boolean
  baseLine?: boolean
  lead?: boolean
  align?: boolean
  leadLineDist: number
  baseLineDist: number
  /** How far the text line reaches at least. */
  textLineDist: number
  /** Decimals. */
  fixed: number
  /** Brackets round the elevations. The names of these two are crossed, and stored so. */
  floorBracket?: boolean
  /** Brackets round the names of the storeys. */
  elevationBracket?: boolean
  /** From the line to the text, relative to its height. */
  distFactor: number
  /** By how much the symbol is larger than usual. */
  symbolScale: number
  /** What both texts show: a line for each storey, the highest one first. */
  elevationContent: string
  floorContent: string
  /** Of marks that show both in a single text, until somebody edits them. */
  wholeContent?: string | null
}

export const defaultElevation = {
  type: ELEVATION_TYPE.HOLLOW,
  name: 'arch',
  position: { x: 0, y: 0 },
  upsideDown: false,
  backwards: false,
  leadLineDist: 10,
  baseLineDist: 6,
  textLineDist: 0,
  fixed: 3,
  distFactor: 0.3,
  symbolScale: 1,
} as const

const { SOLID, DOT, CROSS, TRIANGLE_SOLID, TRIANGLE_HOLLOW } = ELEVATION_TYPE
const withoutLine: readonly string[] = [SOLID, DOT, CROSS, TRIANGLE_SOLID, TRIANGLE_HOLLOW]
/** Whether its text stands on a line, not beside the symbol. */
export const hasTextLine = ({ type, solid }: ElevationAttrs): boolean => !solid && !withoutLine.includes(type)
