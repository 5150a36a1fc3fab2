/*
 * Compares `readLargeJson` with `JSON.parse` on small texts cut into tiny pieces, so that nesting,
 * quoting and misplaced commas all meet a boundary. Broken texts have to end in a `SyntaxError`,
 * whether the scan or the parser finds the fault. The last two tests cover the limits and the
 * pauses.
 */
import { expect, test } from 'vitest'
import { readLargeJson, TooMuch } from './largeJson.ts'

/**
 * With 19 and 32 signs both reach the size of 10 used below, so each is read by a nested call. Put
 * into a template, the whole array becomes its two texts joined by a comma.
 */
const long = ['[1,2,3,4,5,6,7,8,9]', '{"a":1,"b":"2","c":[3],"d":null}']

test.each([
  '[]',
  ' [ {"a":[1,2,{"b":"],[}"}]} , "\\\\", "\\"[", 5 ] ',
  `[${long},"x",${long[1]} , ${long[0]}]`,
  `{"first":1,"a b" : ${long[0]},"\\"}":${long[1]} , "x":{"y":${long[0]}},"last":2}`,
  `{"twice":${long[0]},"twice":1, "more":"0123456789"}`,
  `[${' '.repeat(30)}]`,
  `[[[${long}]],[[${long}]]]`,
  '"0123456789012345678901234567890123456789"',
])('%s is read in pieces as in one go', async (text) => {
  expect(await readLargeJson(text, JSON.parse, 10)).toEqual(JSON.parse(text))
})

test.each([
  `[${long[0]}`,
  `[${long[0]}]]`,
  `[${long[0]},]`,
  `[,${long[0]}]`,
  `[1 ${long[0]}]`,
  `[${long[0]} 1]`,
  `[${long[0]},,1]`,
  `[0,1,2,3,4,5,6,7,8,9,]`,
  `[${long[0]}}`,
  `{${long[0]}}`,
  `{"a":1 "b":${long[0]}}`,
  `{"a":1,"__proto__":${long[1]}}`,
  `{"constructor":${long[1]}}`,
  `[${long[0]}] 1`,
  `["${long[0]}]`,
  `${'['.repeat(2000)}${']'.repeat(2000)}`,
])('%s is refused', async (text) => {
  await expect(readLargeJson(text, JSON.parse, 10)).rejects.toThrow(SyntaxError)
})

test('what would fill the memory is refused before any of it is made', async () => {
  // Commas are what is counted: the accepted text has 4 parts, 4 commas in all and 2 in its
  // record, which means three fields. The commas within its string don't count.
  const most = { parts: 4, values: 6, fields: 2 }
  const read = (text: string) => readLargeJson(text, JSON.parse, 4, most)
  expect(await read('[[],[],{"a":1,"b":"[,,,,]","c":3}]')).toHaveLength(3)
  for (const text of ['[[],[],[],[]          ]', '[1,2,3,4,5,6,7,8      ]', '{"a":1,"b":2,"c":3,"d":4}'])
    await expect(read(text)).rejects.toThrow(TooMuch)
})

test('others are served while it is read', async () => {
  let turns = 0
  let timer = setImmediate(function count() {
    turns += 1
    timer = setImmediate(count)
  })
  // 3,000,004 signs, which is more than twenty pieces of the default size.
  const text = `[${'[],'.repeat(1_000_000)}[]]`
  expect(await readLargeJson(text)).toHaveLength(1_000_001)
  clearImmediate(timer)
  expect(turns).toBeGreaterThan(2)
})
