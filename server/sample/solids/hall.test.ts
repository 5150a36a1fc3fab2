/*
 * Checks that the sample hall lists 400 parts and that the tiles of each precision together show
 * every one of them exactly once.
 */
import { expect, test } from 'vitest'
import { unpackModel } from '#common/protocol/packedModels.ts'
import type { TileContent } from '#common/protocol/tiles.ts'
import { sampleHall } from './hall.ts'

test('each of 400 parts is in one coarse and in one fine tile', () => {
  const { content, tiles } = sampleHall()
  const parts = content.structure.subShapes?.flatMap(({ subShapes = [] }) => subShapes.map(({ id }) => id)) ?? []
  expect(parts).toHaveLength(400)
  for (const precision of ['hall-1', 'hall-2']) {
    const shown = Object.keys(tiles)
      .filter((name) => name.startsWith(precision))
      .flatMap((name) => Object.values(unpackModel<TileContent>(tiles[name]).forms).flatMap((form) => form.parts))
    // Sorted lists are compared, not sets, so a part shown twice fails too.
    expect(shown.sort()).toEqual([...parts].sort())
  }
})
