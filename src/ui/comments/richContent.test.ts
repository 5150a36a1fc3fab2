/*
 * Checks how a stored text is read into items, how a mention is written with today's name, and how
 * a member is found by letters or by Chinese sound.
 */
import { expect, test } from 'vitest'
import { isNamed } from './memberNames.ts'
import { ALL_USERS, convertRichContent, type Member, mentionOfAll, richContentToString } from './richContent.ts'

/**
 * A member without a name can't be mentioned, and "me" is the writer, so the mention of everybody
 * holds just "a,b".
 */
const members: Member[] = [
  { id: 'a', displayName: 'Ann' },
  { id: 'b', displayName: 'Anna' },
  { id: 'c', displayName: '' },
  { id: 'me', displayName: 'Me' },
]

test.each([
  ['["too narrow",{"type":"@","name":"Ann","id":"a"}]', ['too narrow', { type: '@', name: 'Ann', id: 'a' }]],
  ['[{"type":"voice","duration":{"toString":1,"valueOf":1}}]', [{ type: 'voice', duration: {} }]],
  ['[1]', ['[1]']],
  ['[{"type":"script"}]', ['[{"type":"script"}]']],
  ['[see the wall]', ['[see the wall]']],
  ['', []],
  ['ask @Me, please', ['ask ', { type: '@', name: 'Me', id: 'me' }, ', please']],
  ['@所有人 look', [{ type: '@', name: '所有人', id: 'a,b' }, ' look']],
  [
    '@Anna',
    [
      { type: '@', name: 'Ann', id: 'a' },
      { type: '@', name: 'Anna', id: 'b' },
    ],
  ],
])('reads %s', (content, expected) => {
  expect(convertRichContent(content, members, 'me')).toEqual(expected)
})

test('a mention shows the name that somebody has today', () => {
  const text = (name: string, id: string) => richContentToString({ type: '@', name, id }, members, 'everybody')
  // No member has the id "x", so the stored name stays.
  expect([text('Old', 'a'), text('Gone', 'x'), text(ALL_USERS, 'a,b')]).toEqual(['@Ann', '@Gone', '@everybody'])
  expect(mentionOfAll(members, 'me').id).toBe('a,b')
})

test.each([
  ['Ann Lee', 'lee'],
  ['张三丰', 'zsf'],
  ['長江', 'chang'],
  ['Ann', ''],
])('%s is found by "%s"', (name, search) => {
  expect(isNamed(name, search)).toBe(true)
  // One letter more must spoil the match, even for the empty search, which finds everybody.
  expect(isNamed(name, `${search}x`)).toBe(false)
})
