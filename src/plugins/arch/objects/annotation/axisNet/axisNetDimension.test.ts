/*
 * Builds chains of dimensions along the x axis and checks the entity made of them, then the
 * placing of texts that have no room. The placing is tried on copies of the items, so one entity
 * serves several runs. Each dimension line lies at y 20, which is what tells a text above from one
 * below.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import shared from '../../../shared/feature.ts'
import { DbAxisNetDimension } from './axisNetDimension.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Slicing off the first x makes `xs[i]` the one before `x`: [0, 50, 100] gives 0 to 50 and 50 to
 * 100.
 */
const chain = (xs: number[]): ChainItem[] =>
  xs.slice(1).map((x, i) => ({ linePoint1: p(xs[i], 0), linePoint2: p(x, 0), dimLinePoint: p(x, 20) }))

/** Figures are 5 wide, so "4" has no room in its distance. */
function make(xs: number[]) {
  const drawing = dimensionDrawing({ arrow: { first: 'oblique', second: 'oblique' } }, [shared, feature])
  return drawing.createNormalEntity<DbAxisNetDimension>('AxisNetDimension', {
    customType: 'continueDimension',
    customedProps: { alignedDimensions: chain(xs) },
  })
}

test('it is a chain of its own kind, on the layer of axis numbers', () => {
  const dimension = make([0, 50, 100])
  expect([dimension.attrs.customType, dimension.layer?.name]).toEqual(['AxisNetDimension', 'VCH_AXIS_DIM'])
  const free = dimension.explodeModel()
  const { selId } = dimension.drawing.dimensionStyles[0]
  expect(free.map(({ typeName, attrs }) => [typeName, attrs.styleId])).toEqual([
    ...Array(2).fill(['alignedDimension', selId]),
    ...Array(3).fill(['point', undefined]),
  ])
})

test('texts without room go below the chain where that is wanted, every second one of neighbours', () => {
  const dimension = make([0, 100, 104, 108, 112, 200])
  const placed = (markingType?: 'UP_ADJUST' | 'DOWN_ADJUST', of = dimension) => {
    // The old point at y 1 would count as below, so an undefined result shows that it was removed.
    const items = of.items.map((item) => ({ ...item, textPt: p(1, 1) }))
    DbAxisNetDimension.updateDimensionsTextPt(items, dimension.drawing, dimension, markingType)
    return items.map(({ textPt }) => (textPt ? textPt.y < 20 : undefined))
  }
  // The middles of the 4s are at 102, 106 and 110. The outer two are 8 apart, more than 5 × 1.1 =
  // 5.5, so both fit below.
  expect(placed('DOWN_ADJUST')).toEqual([undefined, true, undefined, true, undefined])
  // The third "2" would stand right behind the first.
  expect(placed('DOWN_ADJUST', make([0, 100, 102, 104, 106, 200]))).toEqual([
    undefined,
    true,
    undefined,
    undefined,
    undefined,
  ])
  expect(placed('UP_ADJUST')).toEqual(Array(5).fill(undefined))
  expect(dimension.items.every(({ textPt }) => !textPt)).toBe(true)
})
