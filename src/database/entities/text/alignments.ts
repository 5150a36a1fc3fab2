/*
 * Combines three columns with three rows into nine alignment options, and finds the option that
 * belongs to a stored pair of alignment and vertical mode.
 */
import type { Alignment } from './delta.ts'
import { VerticalMode } from './layoutTypes.ts'

export interface AlignmentOption {
  value: string
  labelIntlId: string
  alignment: Alignment
  verticalMode: VerticalMode
}

/**
 * The first word goes into the value and the label, the second is what gets stored: 'right' with
 * 'Up' gives 'rightUp' with 'end' and the top mode.
 */
const columns = [
  ['left', 'start'],
  ['middle', 'middle'],
  ['right', 'end'],
] as const
const rows = [
  ['Up', VerticalMode.top],
  ['Middle', VerticalMode.middle],
  ['Down', VerticalMode.bottom],
] as const

/** The nine places of a text's position in its box, as the property palette offers them. */
export const alignmentOptions: readonly AlignmentOption[] = rows.flatMap(([row, verticalMode]) =>
  columns.map(([column, alignment]) => ({
    value: column + row,
    labelIntlId: `noun.textAlignment.${column}${row}`,
    alignment,
    verticalMode,
  })),
)

/**
 * Both parts must match exactly, so an undefined alignment finds nothing.
 */
export const alignmentOptionOf = (
  alignment: Alignment | undefined,
  verticalMode: number,
): AlignmentOption | undefined =>
  alignmentOptions.find((option) => option.alignment === alignment && option.verticalMode === verticalMode)
