import type { ParamField } from '#common/program/paramFields.ts'

/** Rows of a placed object whose values are asked for before it is placed, too. */
export const placedRows = <P>(rows: readonly ParamField<any>[], ...names: string[]): ParamField<P>[] =>
  rows.filter(({ field }) => names.includes(field))
