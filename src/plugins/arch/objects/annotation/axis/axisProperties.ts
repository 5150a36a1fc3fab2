/*
 * Names the palette keys for a row of axis numbers and builds the group of rows that shows them.
 * The values are not handled here: `DbAxisDimension` reads and stores them under the same keys.
 * `DRAWING_RATIO` has a key but no row in this group, because the class adds that row to its
 * general group.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { CircleWriting } from './axisProps.ts'

/** Keys of the palette. */
export const AixsProperties = {
  TEXT_STYLE_ID: 'textStyleId',
  RADIUS: 'radius',
  LEADER_LINE_LENGTH_1: 'leaderLineLength1',
  LEADER_LINE_LENGTH_2: 'leaderLineLength2',
  CIRCLE_WRITING: 'circleWriting',
  TEXT_FONTSIZE_COEFFICIENT: 'textFontSizeCoefficient',
  HIDE_TEXT: 'hideText',
  DRAWING_RATIO: 'customedProps.drawingRatio',
} as const

const { NARROWED, WIDE, STANDARD, LARGE } = CircleWriting
/**
 * The values are the stored numbers of `CircleWriting`, so an entry can move in the list but must
 * keep its value.
 */
export const CIRCLE_WRITING = [
  { value: NARROWED, labelIntlId: 'arch.axis.writing.narrowed' },
  { value: WIDE, labelIntlId: 'arch.axis.writing.wide' },
  { value: STANDARD, labelIntlId: 'arch.axis.writing.standard' },
  { value: LARGE, labelIntlId: 'arch.axis.writing.large' },
]

export const DbAxisProperty = {
  // The text styles are read from the drawing at each call. Leader lengths may be 0, which
  // `withValue` accepts as well. The coefficient names three writings in `enableEdit` and leaves
  // out `WIDE`.
  getProperty(drawing: DbDrawing): PropertyGroup[] {
    const { TEXT_STYLE_ID, RADIUS, LEADER_LINE_LENGTH_1, LEADER_LINE_LENGTH_2 } = AixsProperties
    return [
      {
        groupIntlId: 'arch.axis.data',
        items: [
          {
            name: TEXT_STYLE_ID,
            intlId: 'word.textStyle',
            kind: 'select',
            options: styleOptions(drawing.textStyles),
          },
          sizeItem(RADIUS, 'arch.axis.radius'),
          lengthItem(LEADER_LINE_LENGTH_1, 'arch.axis.leadLine1', { min: 0 }),
          lengthItem(LEADER_LINE_LENGTH_2, 'arch.axis.leadLine2', { min: 0 }),
          {
            name: AixsProperties.CIRCLE_WRITING,
            intlId: 'arch.axis.circleWriting',
            kind: 'select',
            options: CIRCLE_WRITING,
            reload: true,
          },
          sizeItem(AixsProperties.TEXT_FONTSIZE_COEFFICIENT, 'arch.axis.textFontSizeCoefficient', {
            enableEdit: [NARROWED, STANDARD, LARGE].map((circleWriting) => ({ circleWriting })),
          }),
          {
            name: AixsProperties.HIDE_TEXT,
            intlId: 'arch.axis.hideAxisText',
            kind: 'select',
            options: YES_OR_NO_OPTIONS,
          },
        ],
      },
    ]
  },
} as const
