import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'

export const GradientType = {
  linear: 'LINEAR',
  cylinder: 'CYLINDER',
  invCylinder: 'INVCYLINDER',
  spherical: 'SPHERICAL',
  invSpherical: 'INVSPHERICAL',
  hemispherical: 'HEMISPHERICAL',
  invhemispherical: 'INVHEMISPHERICAL',
  curved: 'CURVED',
  invcurved: 'INVCURVED',
} as const
export type GradientType = (typeof GradientType)[keyof typeof GradientType]

export interface HatchAttrs extends EntityAttrs {
  /** JSON text: loops of curve records, region after region, each outer loop before its holes. */
  pathGraphics?: string
  /** "SOLID", a name from the table or that of a pattern of the drawing. */
  patternName?: string
  hatchPatternId?: string | null
  /** Radians. */
  patternAngle?: number
  patternScale?: number
  originPoint?: Point
  solidFill?: boolean
  gradient?: boolean
  gradientName?: string
  gradientColors?: string[]
  backgroundColor?: string
  /** Whether the hatch follows the entities that it was made from. */
  associative?: boolean
  /** Their identifiers: one for every curve of the first loop, then a list for every hole. */
  assocIds?: string[][]
}
