import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'

/** Rows of the property palette that many classes show alike. */

type More = Partial<Omit<PropertyItem, 'name' | 'intlId'>>

export const lengthItem = (name: string, intlId: string, more?: More): PropertyItem => ({
  name,
  intlId,
  kind: 'linear-unit',
  ...more,
})

/** Limits of what has to have a size. */
export const aboveZero = { min: Number.MIN_VALUE } as const
export const sizeItem = (name: string, intlId: string, more?: More): PropertyItem =>
  lengthItem(name, intlId, { ...aboveZero, ...more })

/** In degrees. */
export const angleItem = (name: string, intlId: string, more?: More): PropertyItem => ({
  name,
  intlId,
  kind: 'angle-unit',
  ...more,
})

/** Two rows under one label, which names the coordinate. */
export const pointItems = (x: string, y: string, intlId: string, more?: More): PropertyItem[] => [
  lengthItem(x, intlId, { ...more, intlParams: { c: 'X' } }),
  lengthItem(y, intlId, { ...more, intlParams: { c: 'Y' } }),
]

/** The styles of a drawing, to choose one by its name. */
export const styleOptions = (styles: readonly DbObject[]): { value: string; label: string }[] =>
  styles.map((style) => ({ value: style.selId, label: style.attrs.name }))

export const shapeGroup = (items: PropertyItem[]): PropertyGroup => ({
  groupIntlId: 'noun.property.geometricShapes',
  items,
})
