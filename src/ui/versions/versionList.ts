import type { Language } from '#common/program/messages.ts'
import { AUTOMATIC_BACKUP, type VersionRecord } from '#common/protocol/versions.ts'

/** Saved versions that a drawing may have. */
export const MOST_VERSIONS = 50

const isNumber = (name: string) => /^\d+$/.test(name)

/** Nameless ones, then named ones as they come, then the numbered ones from the newest. */
export function sortVersions<V extends Pick<VersionRecord, 'name'>>(versions: readonly V[]): V[] {
  const numbered = versions.filter(({ name }) => name && isNumber(name))
  return [
    ...versions.filter(({ name }) => !name),
    ...versions.filter(({ name }) => name && !isNumber(name)),
    ...numbered.sort((a, b) => Number(b.name) - Number(a.name)),
  ]
}

/** The name that is proposed: one more than there are versions, or the next that is free. Nothing at the limit. */
export function nextVersionName(all: readonly Pick<VersionRecord, 'name' | 'type'>[]): string | undefined {
  const saved = all.filter(({ type }) => type !== AUTOMATIC_BACKUP)
  if (saved.length >= MOST_VERSIONS) return undefined
  const names = new Set(saved.map(({ name }) => name))
  let next = saved.length + 1
  while (names.has(String(next))) next++
  return String(next)
}

const DIGITS = '零一二三四五六七八九'
const PLACES = ['', '十', '百', '千']
const GROUPS = ['', '万', '亿']

/** A whole number in Chinese numerals; other languages keep the digits. */
export function numberToChinese(value: number, language: Language = 'cn'): string {
  if (!Number.isInteger(value) || value < 0 || value > 999_999_999) return ''
  if (language !== 'cn' && language !== 'tw') return String(value)
  const digits = String(value)
  let written = ''
  let hasGap = false
  let isGroupRead = false
  for (let i = 0; i < digits.length; i++) {
    const place = digits.length - 1 - i
    const digit = Number(digits[i])
    if (digit) {
      if (hasGap) written += DIGITS[0]
      written += DIGITS[digit] + PLACES[place % 4]
      isGroupRead = true
    }
    hasGap = !digit
    if (place % 4) continue
    if (isGroupRead) written += GROUPS[place / 4]
    isGroupRead = false
  }
  if (language === 'tw') written = written.replaceAll('万', '萬').replaceAll('亿', '億')
  return written.replace(/^一十/, '十') || DIGITS[0]
}
