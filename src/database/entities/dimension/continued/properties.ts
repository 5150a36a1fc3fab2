/*
 * Offers the palette one group of three fields: the dimension style as a choice, a yes-or-no
 * linkage that is shown but disabled, and a factor entered as a linear unit.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import { dimensionStyleOptions } from '../properties.ts'

/** What the palette shows of a chain. */
export const DbAxisNetDimensionProperty = {
  // The style choices depend on the drawing passed in, so dimensionStyleOptions is asked again on
  // each call.
  getProperty(drawing: DbDrawing): PropertyGroup[] {
    return [
      {
        groupIntlId: 'noun.property.data',
        items: [
          {
            name: 'styleId',
            intlId: 'noun.dimensionStyleManager.dimensionStyle',
            kind: 'select',
            options: dimensionStyleOptions(drawing),
          },
          {
            name: 'dimensionalLinkage',
            intlId: 'noun.property.dimensionalLinkage',
            kind: 'select',
            disabled: true,
            options: YES_OR_NO_OPTIONS,
          },
          {
            name: 'primaryUnit.linear.dimlfac',
            intlId: 'noun.dimensionStyleManager.scaleFactor',
            kind: 'linear-unit',
          },
        ],
      },
    ]
  },
} as const
