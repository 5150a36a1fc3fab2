/*
 * Checks the rules behind the print dialog without a drawing or a canvas: how pens restyle
 * objects, how clicks choose pens, how settings survive being stored as a record, and how a turned
 * view shapes the printed range. Stub objects and partial records stand in for real ones.
 */
import { describe, expect, test } from 'vitest'
import { defaultPens } from '#common/protocol/printing.ts'
import { hasWindow } from '#commands/print/printWindow.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { defaultParams, draftOf, paramsOf, recordOf, unitsPerMm } from './pageSetting.ts'
import { rangeRect } from './pages.ts'
import { clickPen, colorMapOf, mixPlotStyles, restyleOf } from './pens.ts'

describe('pens', () => {
  const of = (color: string) => ({ color }) as DbEntity
  const [first, ...others] = defaultPens()
  // Weight code 14 picks the 14th entry of the weight list, and screen 50 turns an opacity of 0
  // into 100 - 100 * 50 / 100 = 50.
  const pens = colorMapOf({ plot_styles: [{ ...first, color: '7', lineweight: 14, screen: 50 }, ...others] })

  test('everything in an object is drawn with the pen of its colour, also where that is no palette colour', () => {
    const changed = { color: '7', lineWeight: 60, opacity: 50 }
    // The pen is looked up by the colour of the object, 1, not by the 3 of the part being drawn.
    expect(restyleOf(of('1'), pens)?.({ color: '3' })).toMatchObject(changed)
    expect(restyleOf(of('#ff0000'), pens)?.({ color: '#ff0000', opacity: 0 })).toMatchObject(changed)
    expect(restyleOf(of('2'), pens)?.({ color: '2', lineWeight: 13 })).toMatchObject({ color: '2', lineWeight: 13 })
    expect(restyleOf(of('ByLayer'), pens)).toBeUndefined()
  })

  test('without a table only a fixed white turns grey', () => {
    expect(restyleOf(of('255'), undefined)?.({ color: '255' })).toEqual({ color: '8' })
    expect(restyleOf(of('1'), undefined)).toBeUndefined()
  })

  test('clicks choose one, a row or several; what they share is shown', () => {
    const five = clickPen({ chosen: new Set(), anchor: 0 }, 5, {})
    // The range runs from the anchor 5 down to 2, and the anchor stays, so the next shift click
    // starts from 5 again.
    const back = clickPen(five, 2, { shift: true })
    expect([...back.chosen, back.anchor]).toEqual([2, 3, 4, 5, 5])
    expect([...clickPen(back, 8, { shift: true }).chosen]).toEqual([5, 6, 7, 8])
    // Control takes out a pen that was chosen, and moves the anchor there all the same.
    expect(clickPen(back, 3, { control: true })).toEqual({ chosen: new Set([2, 4, 5]), anchor: 3 })
    const mixed = mixPlotStyles([first, { ...first, screen: 50 }])
    expect([mixed.screen, mixed.linetype]).toEqual([undefined, 31])
  })
})

describe('page settings', () => {
  test('come back as they were kept', () => {
    const params = {
      ...defaultParams,
      fullOfDrawings: false,
      scale: '1:50',
      isLandscape: false,
      drawingSize: 'A1+1/4',
      DPI: 200,
    }
    // 200 dpi stands twice in the list of resolutions; it is stored as the first of the two codes
    // and reads back as 200.
    expect(paramsOf(recordOf(params, {}))).toEqual(params)
    const fitted = paramsOf(recordOf(defaultParams, {}))
    expect([fitted.fullOfDrawings, unitsPerMm(fitted)]).toEqual([true, undefined])
    // A custom scale is stored with scale code 0, just like a fitted region; `plotStandardScale`
    // being false tells them apart. 75 / 2 gives the 37.5.
    const custom = { ...params, scale: 'custom', scaleNumber: 2, scaleUnit: 75 }
    expect(unitsPerMm(paramsOf(recordOf(custom, {})))).toBe(37.5)
  })

  test('bring the window that was printed with them, and none of another one', () => {
    const plotArea = { min: { x: 100, y: 50 }, max: { x: 400, y: 250 } }
    const windowOf = (printRegion: 'window' | 'extents', place: object) =>
      draftOf(recordOf({ ...defaultParams, printRegion }, place)).windowSize
    // A window starts at its top left corner, so y is the 250 of `max`.
    expect(windowOf('window', { plotArea })).toEqual({ x: 100, y: 250, width: 300, height: 200 })
    expect([windowOf('window', {}), windowOf('extents', { plotArea })].map(hasWindow)).toEqual([false, false])
  })

  test('from elsewhere may hold anything', () => {
    const found = paramsOf({ name: 'old', plotType: 'kDisplay', plotScaleType: 99, plotPaperSize: 'B5' })
    expect(found).toMatchObject({ printRegion: 'display', scale: 'custom', drawingSize: 'A3' })
    expect(recordOf(found, {}).plotType).toBe('kExtents')
    // Code 7 lies past the end of the list and falls back to 300.
    const dpi = [undefined, 0, 4, 7].map((quality = 0) => paramsOf({ shadeViewportOptions: { quality } }).DPI)
    expect(dpi).toEqual([0, 0, 200, 300])
  })
})

test('in a turned view the range lies upright on the screen', () => {
  const { x, y, width, height } = rangeRect([{ minX: 0, minY: 0, maxX: 10, maxY: 4 }], Math.PI / 2)
  // Rounding removes the traces of sine and cosine, and adding 0 turns -0 into 0, which `toEqual`
  // tells apart.
  expect([x, y, width, height].map((n) => Math.round(n * 1e6) / 1e6 + 0)).toEqual([0, 0, 4, 10])
})
