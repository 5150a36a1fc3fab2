/*
 * Draws one area table object with two outlines and a formula over them, then two line patterns
 * with symbols from the library. The outlines and polylines are built just for their `dataArray`,
 * which goes into the objects; they aren't drawn themselves. All coordinates are offsets from one
 * corner, so the group moves as a whole.
 */
import { symbolIdOf } from '../../../library/systemLibrary.ts'
import { outline, polyline } from '../../records.ts'
import { layerOf, object, part, SCALE } from '../objects.ts'

/** Outlines from which areas are counted, and symbols that repeat along a line. */

const [left, bottom] = [19_000, 12_500]

export default part({
  layers: ['ARCH_AREA_TABLE', 'SYMBOL'],
  draw(pen) {
    const flat = outline([
      [left, bottom],
      [left + 6000, bottom],
      [left + 6000, bottom + 4500],
      [left, bottom + 4500],
    ])
    // Shares part of the right edge of the flat, at `left + 6000`, without overlapping it.
    const balcony = outline([
      [left + 6000, bottom + 1000],
      [left + 8000, bottom + 1000],
      [left + 8000, bottom + 4000],
      [left + 6000, bottom + 4000],
    ])
    // `ALCName` has to match a `name` in `areaLines`. With the factors below, 6 × 4.5 = 27 m² of
    // flat and half of 2 × 3 = 6 m² of balcony make 30 m².
    const item = (ALCName: string, factor: number) => ({ ALCName, symbol: 'x', factor, nextFormulaItemSymbol: '+' })
    pen.draw(
      layerOf('ARCH_AREA_TABLE'),
      object('areaLine', {
        areaLines: [
          { name: 'Flat', dataArray: flat.dataArray },
          { name: 'Balcony', dataArray: balcony.dataArray },
        ],
        showName: true,
        tableIds: [],
        customFormulas: [
          {
            tagName: 'Storey',
            formulas: [{ id: '0', name: 'Living area', detail: [item('Flat', 1), item('Balcony', 0.5)] }],
          },
        ],
        drawingRatio: SCALE,
      }),
    )
    const symbolId = (name: string) => symbolIdOf('arch', '二维图库/维莫拉图库/线图案', name)
    const insulation = polyline([
      [left + 10_000, bottom],
      [left + 14_000, bottom, 1500],
      [left + 15_500, bottom + 1500],
      [left + 15_500, bottom + 4500],
    ])
    const hedge = polyline([
      [left + 10_000, bottom + 3000],
      [left + 14_000, bottom + 3000],
    ])
    pen.draw(
      layerOf('SYMBOL'),
      object('linePattern', { dataArray: insulation.dataArray, symbolId: symbolId('保温层'), patternWidth: 300 }),
      object('linePattern', { dataArray: hedge.dataArray, symbolId: symbolId('绿篱'), patternWidth: 250 }),
    )
  },
})
