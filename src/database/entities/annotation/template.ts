/** Attribute texts may hold variables: <%=name=%>. */
const VARIABLE = /<%=\s*([^%=]*?)\s*=%>/g

export const formatVar = (name: string): string => `<%=${name}=%>`

/** The name of the first variable in a text. */
export const getVariableByFormat = (format: string | undefined): string | undefined =>
  new RegExp(VARIABLE.source).exec(format ?? '')?.[1]

/** The text with its variables filled in; those without a value leave nothing. People write "Scale" for "scale". */
export const parseFormat = (format: string, values: Readonly<Record<string, unknown>> = {}): string =>
  format.replace(VARIABLE, (_, written: string) => {
    const name = Object.hasOwn(values, written) ? written : written.toLowerCase()
    return Object.hasOwn(values, name) ? String(values[name] ?? '') : ''
  })
