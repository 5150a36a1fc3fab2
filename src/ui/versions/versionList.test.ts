/*
 * Checks the order of versions, the proposed name and the Chinese numerals, with plain objects in
 * place of server records.
 */
import { expect, test } from 'vitest'
import { AUTOMATIC_BACKUP } from '#common/protocol/versions.ts'
import { nextVersionName, numberToChinese, sortVersions } from './versionList.ts'

const saved = (...names: string[]) => names.map((name) => ({ name, type: '' }))
/**
 * upTo(3) gives versions named “1”, “2” and “3”.
 */
const upTo = (count: number) => saved(...Array.from({ length: count }, (_, i) => String(i + 1)))
/**
 * Nameless and of the automatic type, so they must not use up the limit: 49 saved ones beside
 * these ten still give “50”.
 */
const automatic = Array.from({ length: 10 }, () => ({ type: AUTOMATIC_BACKUP }))

test('nameless versions stand first, then names, then the numbers from the largest', () => {
  const all = [{ name: '3' }, { name: 'Tender' }, { name: '1' }, {}, { name: '12' }]
  expect(sortVersions(all).map(({ name }) => name)).toEqual([undefined, 'Tender', '12', '3', '1'])
})

test.each([
  { of: 'the first', all: [], next: '1' },
  { of: 'one beside automatic ones', all: [...upTo(49), ...automatic], next: '50' },
  { of: 'one after a deletion', all: saved('1', '3'), next: '4' },
  { of: 'one at the limit', all: upTo(50), next: undefined },
])('the name for $of', ({ all, next }) => {
  expect(nextVersionName(all)).toBe(next)
})

test.each([
  [0, '零'],
  [1, '一'],
  [10, '十'],
  [15, '十五'],
  [20, '二十'],
  [50, '五十'],
  [105, '一百零五'],
  [1010, '一千零一十'],
  [10_000, '一万'],
  [100_005, '十万零五'],
  [200_000, '二十万'],
  [100_000_001, '一亿零一'],
  [120_030_000, '一亿二千零三万'],
  [-1, ''],
  [1_000_000_000, ''],
])('%d is read %s', (value, text) => {
  expect(numberToChinese(value)).toBe(text)
  // Values out of range give an empty text in every language, so they are left out here.
  if (text) expect(numberToChinese(value, 'en')).toBe(String(value))
})
