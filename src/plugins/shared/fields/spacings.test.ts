/*
 * Checks the way from typed spacings to single widths and back to short text.
 */
import { expect, test } from 'vitest'
import { handlerDataList, pairsOf, spacingText, updateShowDataList } from './spacings.ts'

test('typed spacings become bays; what is no spacing leaves the former ones', () => {
  const bays = (text: string) => handlerDataList(updateShowDataList(text, [3000, 2]).pairs)
  expect(bays('3*3600  4200')).toEqual([3600, 3600, 3600, 4200])
  // A piece with two stars is dropped and the rest still counts, whereas one unreadable piece
  // below refuses the whole text.
  expect(bays('2*3*4 900')).toEqual([900])
  expect(bays('')).toEqual([])
  for (const wrong of ['0', '3600 x', '0*3600', '-2*900', '1.5*900', '1e9*900', '1*', '1e999'])
    expect(updateShowDataList(wrong, [3000, 2])).toEqual({ text: '2*3000', pairs: [3000, 2], isRead: false })
  expect(spacingText(pairsOf([3600, 3600, 4200, 3600]))).toBe('2*3600 4200 3600')
})
