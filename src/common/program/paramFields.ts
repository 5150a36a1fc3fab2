/** A value that a panel asks for. A table of these is a whole panel. */
export interface ParamField<P = Record<string, any>> {
  field: Extract<keyof P, string>
  /** Message identifier of the label. */
  message: string
  /**
   * "number", "text", "select" and "switch" are there. Any other kind is a component that a feature registers among its
   * panels as "field." and the kind.
   */
  kind: string
  default: unknown
  /** Whether the field says anything beside the other values; one without this is always shown. */
  when?(params: P): boolean
  /** Of a number. */
  min?: number
  max?: number
  step?: number
  /** Stands inside the field, as "mm" or "°". */
  unit?: string
  /**
   * Of a "symbol": the library it comes from, and the folder below which all of them lie. The first one is chosen when
   * nobody has chosen yet, unless `picksFirst` is false; `begins` names the folder inside that is open until then.
   */
  library?: { major: string; folder?: string; name?: string; begins?: string; picksFirst?: boolean }
  /** Of a text that is chosen from a list which the user keeps: where it is kept. `options` are what he begins with. */
  keptAs?: string
  /** Of a select; without a message or a label, which is shown as it stands, the value itself is shown. */
  options?: readonly { value: string | number; message?: string; label?: string }[]
}

export const defaultParams = <P>(fields: readonly ParamField<P>[]): P =>
  Object.fromEntries(fields.map((field) => [field.field, field.default])) as P

/** What a panel shows for these values: fields without one begin with what is usual. */
export const shownParams = <V extends object>(fields: readonly ParamField<any>[], values?: V): V => ({
  ...defaultParams<V>(fields),
  ...values!,
})
