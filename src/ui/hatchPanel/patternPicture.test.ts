import { expect, test } from 'vitest'
import { fitted, patternPath } from './patternPicture.ts'

const strokes = (path: string) => path.split('M').length - 1

test.each([
  // Each dot is 10.7 beside the one below it, of 41.3 and 17.9: all come together again only after kilometres.
  {
    of: 'dots as if by chance',
    lines: [
      [37.5, 0, 0, 10.71, 17.93, 0, -41.37],
      [7.5, 0, 0, 31.19, 23.57, 0, -51.11, 0, -55.23],
    ],
    least: 50,
    most: 2500,
  },
  { of: 'lines a metre apart', lines: [[0, 0, 0, 0, 1000]], least: 2, most: 8 },
  { of: 'lines a hundredth apart', lines: [[0, 0, 0, 0, 0.01]], least: 2, most: 8 },
])('the picture of $of shows a pattern', ({ lines, least, most }) => {
  const count = strokes(patternPath(fitted(lines)))
  expect(count).toBeGreaterThanOrEqual(least)
  expect(count).toBeLessThanOrEqual(most)
})
