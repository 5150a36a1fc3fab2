const ALLOWED = /^[\u4E00-\u9FA5A-Za-z0-9_\- ]+$/

/** The message that says what is wrong with a name. Names are compared whatever their letters are like. */
export function nameFault(name: string, taken: readonly string[]): string | undefined {
  const wanted = name.trim().toLowerCase()
  if (!wanted) return 'tips.style.noName'
  if (taken.some((one) => one.trim().toLowerCase() === wanted)) return 'styles.nameIsExist'
  return ALLOWED.test(name) ? undefined : 'styles.nameLetters'
}
