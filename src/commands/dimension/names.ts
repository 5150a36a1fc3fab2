/** The commands that place dimensions, by the types that they make. In all of them the text can be written. */
export const dimensionCommands = [
  'rotatedDimension',
  'alignedDimension',
  'angularDimension',
  'arcDimension',
  'radialDimension',
  'diametricDimension',
  'joggedDimension',
  'ordinateDimension',
  'smartDimension',
] as const
