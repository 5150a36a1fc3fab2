/*
 * Checks the style comparisons on hand-made records that hold little more than the fields being
 * compared. A row gives a title, a result worked out while the table is built, and the boolean it
 * must equal.
 */
import { expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isAlike, isSameCornerPillarStyle, isSamePillarStyle } from './alike.ts'

const round = { shape: 'circle', radius: 200, material: 'RC', height: 3000 }
/**
 * The leg lies along the x axis, and `x` shifts both its ends. So `leg(500, 0.1)` is as long as
 * `leg(500)`, save for what rounding does to 500.1 - 0.1.
 */
const leg = (length: number, x = 0) => ({ startPoint: { x, y: 0 }, endPoint: { x: x + length, y: 0 }, width: 200 })
const wall = (wallHeight: number) =>
  ({ typeName: 'wall', attrs: { customedProps: { material: 'RC', wallHeight } } }) as unknown as DbEntity

test.each<[string, boolean, boolean]>([
  ['round pillars of other places and side counts', isSamePillarStyle(round, { ...round, sideNum: 5, x: 9 }), true],
  ['round pillars of other heights', isSamePillarStyle(round, { ...round, height: 2800 }), false],
  ['a round and a square one', isSamePillarStyle(round, { ...round, shape: 'rect' }), false],
  [
    'legs that differ by rounding',
    isSameCornerPillarStyle({ dataArray: [leg(500)] }, { dataArray: [leg(500, 0.1)] }),
    true,
  ],
  ['walls of other heights', isAlike(wall(3000), wall(2800), ['Other']), false],
  ['legs of other lengths', isSameCornerPillarStyle({ dataArray: [leg(500)] }, { dataArray: [leg(501)] }), false],
])('%s', (_name, result, expected) => expect(result).toBe(expected))
