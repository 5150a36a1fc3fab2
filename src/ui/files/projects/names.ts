const DIGITS = ['', '一', '二', '三', '四', '五', '六', '七', '八', '九']
const UNITS = ['', '十', '百', '千', '万', '十万', '百万', '千万', '亿']

/** Nothing stands for 0: the first of a row has no number. */
export function arabicToChinese(n: number): string {
  const figures = [...String(n)].map(Number)
  return figures.map((digit, i) => (digit ? DIGITS[digit] + UNITS[figures.length - 1 - i] : '')).join('')
}

function firstFree(names: readonly string[], nameOf: (i: number) => string): string {
  const taken = new Set(names)
  let i = 0
  while (taken.has(nameOf(i))) i++
  return nameOf(i)
}

/** A name for a new drawing that none of the others has. */
export const genTargetChineseCopyName = (nameList: readonly string[], name: string, prefix = '新建图纸'): string =>
  name && firstFree(nameList, (i) => prefix + arabicToChinese(i))

/** The same where numbers are written in figures, beginning with 1. */
export const genNumberedName = (nameList: readonly string[], prefix: string): string =>
  firstFree(nameList, (i) => `${prefix} ${i + 1}`)

/** A name for a copy; a copy of a copy has no longer name than the first. */
export function genTargetCopyName(nameList: readonly string[], name: string, prefix = '_Copy'): string {
  if (!name) return ''
  const at = name.lastIndexOf(prefix)
  const stem = at >= 0 && /^\d*$/.test(name.slice(at + prefix.length)) ? name.slice(0, at) : name
  return firstFree(nameList, (i) => `${stem}${prefix}${i || ''}`)
}
