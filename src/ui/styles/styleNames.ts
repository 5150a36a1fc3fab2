const ALLOWED = /^[\u4E00-\u9FA5A-Za-z0-9_\- ]+$/
const ONE_WORD = /^[\u4E00-\u9FA5A-Za-z0-9_]+$/

/** The message that says what is wrong with a name. Names are compared whatever their letters are like. */
export function nameFault(name: string, taken: readonly string[], isOneWord = false): string | undefined {
  const wanted = name.trim().toLowerCase()
  if (!wanted) return 'tips.style.noName'
  if (taken.some((one) => one.trim().toLowerCase() === wanted)) return 'styles.nameIsExist'
  if (isOneWord) return ONE_WORD.test(name.trim()) ? undefined : 'styles.oneWord'
  return ALLOWED.test(name) ? undefined : 'styles.nameLetters'
}
