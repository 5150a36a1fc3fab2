/*
 * Pins how a note is cut: a title joins the first item, a line without a number joins the one
 * before, and a semicolon alone starts no new item.
 */
import { expect, test } from 'vitest'
import { splitMultiText } from './requirements.ts'

test('a note has an item for each number', () => {
  const cases: [string, string[]][] = [
    ['1. Deburr\n2. Paint black\n3. Pack', ['1. Deburr', '2. Paint black', '3. Pack']],
    ['技术要求\n1、未注圆角R0.5\n2、去毛刺；涂油', ['技术要求1、未注圆角R0.5', '2、去毛刺；涂油']],
    [
      'Technical requirements\n1. Radii 0.5\nif not given.\n2. Paint',
      ['Technical requirements 1. Radii 0.5 if not given.', '2. Paint'],
    ],
    ['One line', ['One line']],
  ]
  for (const [note, items] of cases) expect(splitMultiText(note), note).toEqual(items)
})
