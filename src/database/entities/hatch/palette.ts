/*
 * Describes the rows a property panel shows for a hatch and translates between stored attributes
 * and displayed values. Reading and writing mirror each other: angles are radians in the
 * attributes and degrees in the panel, and a solid fill has no stored pattern name but reads as
 * SOLID. Writing leaves the given attributes alone and returns just the changed ones.
 */
import { formatMessage } from '#common/program/messages.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { angleItem, lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import type { HatchAttrs } from './hatchAttrs.ts'

/**
 * The two colour rows exist only while the hatch has a gradient, so the groups depend on the
 * attributes passed in.
 */
export const hatchGroups = ({ gradient }: HatchAttrs): PropertyGroup[] => [
  {
    groupIntlId: 'noun.property.pattern',
    items: [
      { name: 'patternType', intlId: 'word.type', kind: 'string', disabled: true },
      { name: 'patternName', intlId: 'noun.property.patternName', kind: 'hatch', reload: true },
      angleItem('patternAngle', 'noun.angular', { intlParams: { upper: true } }),
      { name: 'patternScale', intlId: 'word.scale', kind: 'number' },
      ...pointItems('originPoint.x', 'originPoint.y', 'noun.property.patternOrigin'),
      { name: 'backgroundColor', intlId: 'noun.property.backgroundColor', kind: 'color' },
      ...(gradient
        ? ([
            { name: 'firstColor', intlId: 'noun.property.firstColor', kind: 'color' },
            { name: 'secondColor', intlId: 'noun.property.secondColor', kind: 'color' },
          ] as const)
        : []),
      { name: 'associative', intlId: 'noun.property.associative', kind: 'switch', reload: true },
    ],
  },
  shapeGroup([
    lengthItem('area', 'word.area', { disabled: true }),
    lengthItem('cumulativeArea', 'noun.property.cumulativeArea', { disabled: true }),
  ]),
]

/** Nothing for a property that every entity has. */
export function readHatchProperty(attrs: HatchAttrs, key: string): unknown {
  switch (key) {
    case 'patternName':
      return attrs.patternName || 'SOLID'
    case 'patternAngle':
      return toDegree(attrs.patternAngle ?? 0)
    case 'firstColor':
      // Undefined without gradient colours, the same answer as for an unknown key.
      return attrs.gradientColors?.[0]
    case 'secondColor':
      return attrs.gradientColors?.[1]
    case 'associative':
      return !!attrs.associative
    case 'patternType':
      return formatMessage(attrs.hatchPatternId ? 'noun.property.customPattern' : 'noun.property.predefinePattern')
    default:
      return undefined
  }
}

/** What setting a property changes; nothing for one that every entity has. */
export function writtenProperty(attrs: HatchAttrs, key: string, value: unknown): Partial<HatchAttrs> | undefined {
  const [first, second] = attrs.gradientColors ?? []
  switch (key) {
    case 'patternName': {
      const isSolid = value === 'SOLID'
      // Clearing the pattern id makes patternType read as predefined again. SOLID is stored as a
      // missing name plus solidFill, which the reader turns back into SOLID.
      return { hatchPatternId: null, patternName: isSolid ? undefined : String(value), solidFill: isSolid }
    }
    case 'patternAngle':
      // Input that is not a number becomes 0; 180 is stored as pi.
      return { patternAngle: toRadian(Number(value) || 0) }
    case 'firstColor':
      // The pair is stored whole, so a missing partner takes the new colour: red set on a hatch
      // without colours gives red twice.
      return { gradientColors: [String(value), second ?? String(value)] }
    case 'secondColor':
      return { gradientColors: [first ?? String(value), String(value)] }
    // Switching on yields an empty change, not undefined, so the key still counts as handled.
    case 'associative':
      // A boundary that was given up can't be found again by its name alone.
      return value === true ? {} : { associative: value as boolean }
    default:
      return undefined
  }
}
