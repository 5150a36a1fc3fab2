import { ObjectNameEnum } from '#common/objectTypes.ts'

/** Those that commands pass over when they look for what lies under the cursor. */
const types: ReadonlySet<string> = new Set([
  ObjectNameEnum.RotatedDimension,
  ObjectNameEnum.AlignedDimension,
  ObjectNameEnum.AngularDimension,
  ObjectNameEnum.ArcLengthDimension,
  ObjectNameEnum.DiametricDimension,
  ObjectNameEnum.LeaderDimension,
  ObjectNameEnum.RadialDimension,
  ObjectNameEnum.ContinueDimension,
])

export const isDimension = (entity: { typeName: string }): boolean => types.has(entity.typeName)
