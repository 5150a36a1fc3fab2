/** The first of these values that isn't above zero, so that nothing can be divided by it. */
export const notPositive = <R extends object, K extends Extract<keyof R, string>>(
  record: R,
  fields: readonly K[],
): K | undefined => fields.find((field) => !(Number(record[field]) > 0))
