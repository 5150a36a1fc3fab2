import { expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { recordingRenderer } from '#testing/recordingRenderer.ts'
import { SystemSetting } from '../../settings/systemSetting.ts'
import { EntityScene } from '../../view/entityScene.ts'
import { FirstPicture } from './firstPicture.ts'

const drawingId = `3:${'a'.repeat(32)}`
const layerId = buildId(TypeEnum.layer, drawingId, 1)
/**
 * Each line is horizontal at a height equal to its index, so the box in view tells which lines
 * were drawn.
 */
const lineOf = (index: number, attrs = {}) => ({
  id: buildId(TypeEnum.line, drawingId, index),
  parent_id: drawingId,
  layerId,
  x1: 0,
  y1: index,
  x2: 9,
  y2: index,
  ...attrs,
})

test('lines are drawn while records come in, and stay unless they look different in the finished drawing', async () => {
  // On a busy machine a slice would end before the last line.
  using _clock = vi.spyOn(performance, 'now').mockReturnValue(0)
  const classes = createObjectClassManager()
  for (const cls of [core, line].flatMap((f) => f.classes ?? [])) classes.registerModel(cls)
  const drawing = new DbDrawing({ id: drawingId }, null, { classes: classes as never })
  const shown = new Set<unknown>()
  // The scene gets this one object for all its containers, so whichever it uses as model container
  // reports to the same set.
  const container = {
    addGeometryToCache: ({ id }: { id: unknown }) => shown.add(id),
    pushCacheToContainer: vi.fn(),
    removeGeometries: (ids: unknown[]) => {
      for (const id of ids) shown.delete(id)
    },
  }
  const canvas = {
    renderer: recordingRenderer(),
    stage: { batchCreateContainer: () => [container, container, container] },
  }
  const scene = new EntityScene(canvas as never, drawing, () => ({ width: 100, height: 100, scale: 1 }))
  let seen: Bbox = { minX: 0, minY: 0, maxX: 1, maxY: 1 }
  const view = {
    scene,
    changed: (run: () => void) => run(),
    // A getter, because zoomByModelRect replaces the box and a plain property would keep the first
    // one.
    get viewBbox() {
      return seen
    },
    zoomByModelRect: vi.fn(({ x, y, width, height }) => {
      // The rectangle's y is its upper edge: y 3 with height 1 gives minY 2 and maxY 3.
      seen = { minX: x, minY: y - height, maxX: x + width, maxY: y }
    }),
  }
  const systemSetting = new SystemSetting({ drawing, events: { systemSettingChanged: { dispatch: vi.fn() } } } as never)
  const announced = vi.fn()
  const editor = { drawing, drawingView: view, systemSetting, destroyed: false, readMatrix: vi.fn() }
  // The last argument lowers the least number of records to 3, so two records draw nothing and
  // five do.
  const picture = new FirstPicture(editor as never, drawingId, announced, 3)

  const layer = { id: layerId, parent_id: drawingId, name: 'walls', color: '1', visible: true }
  const records = [
    { id: drawingId, name: 'House' },
    layer,
    lineOf(2),
    lineOf(3),
    lineOf(4, { layerId: buildId(TypeEnum.layer, drawingId, 9) }),
  ]
  await picture.take(records.slice(0, 2))
  expect(shown.size).toBe(0)
  await picture.take(records)
  // The third line waits for its layer.
  expect(shown.size).toBe(2)
  expect(announced).toHaveBeenCalledOnce()
  expect(seen).toMatchObject({ minY: 2, maxY: 3 })

  // A colleague has moved the second line meanwhile.
  await drawing.loadDrawing({ id: drawingId, layers: [layer], nestedEntities: [records[2], lineOf(3, { x1: 5 })] })
  // Settling compares system variables of both drawings, and the sketch had its settings mounted
  // when it began, so the finished drawing needs the same before settle.
  systemSetting.mount(drawing)
  picture.settle()
  expect([...(drawing.cacheGeoIdMap ?? [])].map(([id]) => id)).toEqual([records[2].id])
  expect(shown.size).toBe(1)
})
