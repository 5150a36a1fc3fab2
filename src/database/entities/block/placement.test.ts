/*
 * Mirrors a placed block in two ways, through matrices as when it is nested in another block and
 * directly on the placement's numbers, and expects the same result for lines that are upright,
 * level and slanted.
 */
import { expect, test } from 'vitest'
import { mirroring } from '../base/motions.ts'
import { combined, mirroredPlacement, type Placement, placementMatrix, placementOf } from './placement.ts'

const p = (x: number, y: number) => ({ x, y })

test.each<[string, Placement]>([
  ['as it was drawn', { position: p(300, 200), sx: 900, sy: 900, rotate: 0 }],
  ['turned', { position: p(300, 200), sx: 900, sy: 900, rotate: 120 }],
  ['mirrored before', { position: p(300, 200), sx: -900, sy: 900, rotate: 30 }],
  ['turned over upside down', { position: p(300, 200), sx: 900, sy: -900, rotate: 30 }],
])(
  'the mirror image of a block %s is placed alike, whether it is mirrored itself or within another block',
  (_, placed) => {
    for (const [a, b] of [
      [p(1000, 0), p(1000, 500)],
      [p(0, 700), p(500, 700)],
      [p(0, 0), p(500, 300)],
    ]) {
      // The block's own `sy` decides which of two equal answers comes back: `mirroredPlacement`
      // keeps its sign, so this one must too.
      const inside = placementOf(combined(mirroring(a, b), placementMatrix(placed)), placed.sy)
      const own = mirroredPlacement(placed, a, b)
      // Whole turns are taken off: 350 and -10 degrees differ by 360, which gives 1 - 1 = 0.
      const turn = (inside.rotate - own.rotate) / 360
      // Adding 0 turns -0 into 0, which `toEqual` tells apart.
      expect([inside.sx, inside.sy, turn - Math.round(turn)].map((one) => Math.round(one * 1e6) / 1e6 + 0)).toEqual([
        own.sx,
        own.sy,
        0,
      ])
      expect(inside.position.x).toBeCloseTo(own.position.x)
      expect(inside.position.y).toBeCloseTo(own.position.y)
    }
  },
)
