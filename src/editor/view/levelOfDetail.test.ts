/*
 * Takes one `LevelOfDetail` through a series of zooms with a host that only records which entities
 * were replaced. Each step depends on the scales that the earlier ones left behind.
 */
import { expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { PrecisionLevel } from '#database/core/objects/enums.ts'
import { LevelOfDetail } from './levelOfDetail.ts'

const entity = (typeName: string, size: number) =>
  ({
    typeName,
    display: true,
    isDestroyed: () => false,
    bbox: () => ({ minX: 0, minY: 0, maxX: size, maxY: size }),
  }) as unknown as DbEntity

test('only curves that are seen large, and much larger than they were drawn, are drawn anew', () => {
  let scale = 1
  const drawn: DbEntity[] = []
  const options = { width: 0, height: 0, precisionLevel: PrecisionLevel.high }
  const levelOfDetail: LevelOfDetail = new LevelOfDetail({
    // Reading `read.scale` sets `asked`; the face doesn't read it, so its geometry is dropped and
    // it is marked infinite.
    draw: (one) => {
      // A straight entity never asks for the scale.
      const read = levelOfDetail.watch({ ...options, scale })
      if (one.typeName === 'circle') levelOfDetail.drawn(one, read.scale)
      return { id: '' }
    },
    replace: (found) => void drawn.push(...found.keys()),
  })
  const [large, small, straight] = [entity('circle', 100), entity('circle', 1), entity('face', 100)]
  const rest = (seen: number) => {
    scale = seen
    levelOfDetail.look([{ scale, entities: [large, small, straight] }])
    levelOfDetail.run(1000)
    // Empties the list too, so each answer holds only what this look replaced.
    return drawn.splice(0)
  }
  levelOfDetail.reset(1)
  expect(rest(2)).toEqual([])
  expect(rest(10)).toEqual([large])
  expect(rest(12)).toEqual([])
  // The circle of 100 was last drawn at 10, and 10 * 2 < 30; the small one now measures 30 pixels,
  // above the limit of 24.
  expect(rest(30)).toEqual([large, small])
  expect(rest(1)).toEqual([])
})
