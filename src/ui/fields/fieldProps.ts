import type { ParamField } from '#common/program/paramFields.ts'

/**
 * What every field is given. A dialog names it with a `<label>` and the `id`, or with `label`. In a table of
 * parameters it stands as a kind of `ParamField`.
 */
export interface FieldInputs<T> {
  id?: string
  label?: string
  /** A text that can't be the value is shown as it is: objects that differ have "*Varies*". */
  value: T | string | undefined
  /** Runs once a value is chosen, or typed and taken with Enter or by leaving. */
  onChange(value: T): void
  disabled?: boolean
  /** Appears with its list open, for cells of a table that become fields with a click. */
  isOpenFirst?: boolean
  /** Of a field in a table of parameters, with the limits of numbers. */
  field?: Pick<ParamField, 'min' | 'max' | 'unit'> & {
    /** What a number is when its field is emptied; otherwise the old one comes back. */
    empty?: number
  }
}

export const isInDialog = (element: Element | null | undefined): boolean => Boolean(element?.closest('.ant-modal'))

/** Outside of dialogs the keyboard belongs to the drawing again as soon as a value is taken. */
export function backToDrawing(element: HTMLElement | null | undefined): void {
  if (!isInDialog(element)) element?.blur()
}
