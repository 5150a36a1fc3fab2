/*
 * Checks which region ViewZoom chooses, once for a drawing with hidden content and once for empty
 * ones. The hosts are plain objects holding just the members these paths use, hence the casts.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { visibleBox } from './camera.ts'
import { ViewZoom, type ZoomHost } from './viewZoom.ts'

test.each([true, false])(
  'only what is shown decides what an opened drawing looks like (far lines left out: %s)',
  (smallest) => {
    const drawing = testDrawing([core, line])
    // The first layer is shown, the second frozen, the third switched off.
    const layers = [{}, { frozen: true }, { visible: false }].map((state, i) =>
      drawing.createLayer({ id: `7:${'0'.repeat(32)}:${i + 1}`, name: `${i}`, ...state }, true),
    )
    // The lines span x from 0 to 50, 100 to 150 and 200 to 250, so only the first may count.
    const lines = layers.map(({ selId: layerId }, i) =>
      drawing.createNormalEntity('line', {
        layerId,
        parent_id: drawing.id,
        x1: 100 * i,
        y1: 0,
        x2: 100 * i + 50,
        y2: 50,
      }),
    )
    drawing.addEntity(lines)
    const canvasSize = { width: 1000, height: 1000 }
    let shown = new Matrix()
    // The sheet has no active viewport, so the fitted matrix arrives in setViewTransform, where it
    // is caught.
    const host = {
      ...{ drawing, canvasSize, sheet: {}, scene: { screenSized: new Set() } },
      setViewTransform: (matrix: MatrixRecord) => {
        shown = Matrix.create(matrix)
      },
    }
    new ViewZoom(host as unknown as ZoomHost).zoomExtent(undefined, smallest)
    const { minX, maxX } = visibleBox(shown, canvasSize)
    expect((minX + maxX) / 2).toBeCloseTo(25)
    // The shown line is 50 wide, which leaves little room for a margin; including the second line
    // would need at least 150.
    expect(maxX - minX).toBeLessThan(60)
  },
)

test.each([
  { drawingRatio: 1, width: 297 },
  { drawingRatio: 100, width: 29_700 },
  { drawingRatio: 100, activeLayout: {}, width: 297 },
])('an empty drawing shows what fits on a sheet at its scale, an empty layout its paper: %o', ({ width, ...state }) => {
  const { drawingRatio, activeLayout } = state
  const drawing = { systemVariable: { drawingRatio }, activeLayout }
  const host = { drawing, canvasSize: { width: 297, height: 210 } } as unknown as ZoomHost
  // Ratio 100 gives 29700 by 21000. With a layout the ratio is ignored, and the box is 297 by 210
  // again.
  expect(new ViewZoom(host).getDefaultViewBbox()).toEqual({ minX: 0, minY: 0, maxX: width, maxY: (width * 210) / 297 })
})
