/*
 * Decides whether two objects count as alike under a chosen set of options. `isAlike` looks up one
 * comparison for an option and demands that they all hold; `Other` leads on to the form and size
 * rules, which depend on the type of the object. Parameters are read through `paramsOf`, where a
 * value in `customedProps` wins over one of the same name in `attrs`. Nothing here keeps state.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { distance } from '#geometry/base/vec.ts'
import type { PillarLeg } from '../../objects/pillar/geoCornerPillar.ts'
import { ArchObjectNameEnum, ArchType } from '../../shared/names.ts'

/** What two objects may have in common. */
export const ObjectSelectOptsEnum = {
  ObjectType: 'ObjectType',
  Layer: 'Layer',
  Color: 'Color',
  LineType: 'LineType',
  Material: 'Material',
  Other: 'Other',
} as const
export type ObjectSelectOpts = keyof typeof ObjectSelectOptsEnum

type Fields = Record<string, any>

/** Parameters of objects of a building stand in their records or beside them. */
const paramsOf = ({ attrs }: Pick<DbEntity, 'attrs'>): Fields => ({ ...attrs, ...attrs.customedProps })

/**
 * Which fields count for a shape. A circle leaves out `sideNum`, so two round pillars with 5 and 6
 * sides in their records are still the same.
 */
const pillarKeys: Readonly<Record<string, readonly string[]>> = {
  rect: ['verticalSpace', 'horizontalSpace', 'material', 'height'],
  circle: ['radius', 'material', 'height'],
  polygon: ['sideNum', 'radius', 'material', 'height'],
}
const styleKeys: Readonly<Record<string, readonly string[]>> = {
  [ArchObjectNameEnum.Wall]: ['leftWidth', 'rightWidth', 'wallHeight', 'material'],
  [ArchType.DOOR_WINDOW]: ['name', 'type', 'width', 'height', 'symbolId'],
  blockReference: ['symbolId'],
}

/**
 * Strict equality, so a field that both lack counts as equal. With no keys the answer is true: a
 * type without a list in `styleKeys` is compared by its type alone.
 */
const same = (a: Fields, b: Fields, keys: readonly string[]) => keys.every((key) => a[key] === b[key])

export const isSamePillarStyle = (a: Fields, b: Fields): boolean =>
  a.shape === b.shape && same(a, b, pillarKeys[a.shape] ?? [])

const SAME_LENGTH = 1e-6
const lengthOf = ({ startPoint, endPoint }: PillarLeg) => distance(startPoint, endPoint)

/**
 * Legs are compared pairwise in their stored order, by width and length but not by place. The
 * counts are compared first, so `others[i]` exists inside `every`.
 */
export function isSameCornerPillarStyle(a: Fields, b: Fields): boolean {
  const [legs, others]: PillarLeg[][] = [a.dataArray ?? [], b.dataArray ?? []]
  return (
    a.material === b.material &&
    legs.length === others.length &&
    legs.every((leg, i) => leg.width === others[i].width && Math.abs(lengthOf(leg) - lengthOf(others[i])) < SAME_LENGTH)
  )
}

function isSameStyle(a: DbEntity, b: DbEntity): boolean {
  if (a.typeName !== b.typeName) return false
  const [own, other] = [paramsOf(a), paramsOf(b)]
  if (a.typeName === ArchObjectNameEnum.Pillar) return isSamePillarStyle(own, other)
  if (a.typeName === ArchType.CORNER_PILLAR) return isSameCornerPillarStyle(own, other)
  return same(own, other, styleKeys[a.typeName] ?? [])
}

const comparisons: Readonly<Record<ObjectSelectOpts, (a: DbEntity, b: DbEntity) => boolean>> = {
  ObjectType: (a, b) => a.typeName === b.typeName,
  Layer: (a, b) => a.attrs.layerId === b.attrs.layerId,
  Color: (a, b) => a.attrs.color === b.attrs.color,
  LineType: (a, b) => a.attrs.lineType === b.attrs.lineType,
  Material: (a, b) => paramsOf(a).material === paramsOf(b).material,
  Other: isSameStyle,
}

/**
 * With no option wanted, any two objects are alike.
 */
export const isAlike = (a: DbEntity, b: DbEntity, wanted: readonly ObjectSelectOpts[]): boolean =>
  wanted.every((option) => comparisons[option](a, b))
