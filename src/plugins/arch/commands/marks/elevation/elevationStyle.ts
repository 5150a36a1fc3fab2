import {
  ELEVATION_TYPE,
  type ElevationAttrs,
  type ElevationType,
  hasTextLine,
} from '../../../objects/annotation/elevation/elevationProps.ts'

const { SOLID, BASELINE, LEAD, HOLLOW, ALIGN, TRIANGLE_SOLID, STANDARD } = ELEVATION_TYPE
const architectural: readonly string[] = [HOLLOW, SOLID, BASELINE, LEAD, ALIGN]

/** Marks have flags beside their type, by which those of other origin are told apart. */
export function styleOf(type: ElevationType) {
  const name: ElevationAttrs['name'] = architectural.includes(type) ? 'arch' : 'general'
  const flags = { solid: type === SOLID, lead: type === LEAD, baseLine: type === BASELINE }
  // Figures of several storeys stand below each other, point below point.
  const textAlign = hasTextLine({ type, ...flags } as ElevationAttrs)
  return { type, name, ...flags, textCenter: flags.solid, textAlign }
}

/** The sign of that family which is most like the present one. */
export function inFamily(name: ElevationAttrs['name'], type: ElevationType): ElevationType {
  if (name === 'arch') return type === TRIANGLE_SOLID ? SOLID : HOLLOW
  return type === SOLID ? TRIANGLE_SOLID : STANDARD
}
