/** The record with what was typed as numbers; what is missing or empty stays. */
export function asNumbers<R extends object>(record: R, keys: readonly (keyof R)[]): R {
  const typed = keys.filter((key) => typeof record[key] === 'string' && record[key] !== '')
  return typed.length ? { ...record, ...Object.fromEntries(typed.map((key) => [key, Number(record[key])])) } : record
}
