/*
 * Runs EntityScene on a DbDrawing, with containers that only keep sets of geometry ids, so that
 * tests can read off what would be on the canvas. open() builds the scene, marks are handed to it
 * through its onAdd, onUpdate, onDestroy and onRerender calls, and shownIn() counts the result.
 * The second group replaces the clock so that long work stops after one step, and calls
 * progressiveRender() by hand in place of the frames.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { EntityRenderer } from '#database/core/objects/renderer.ts'
import type { DrawingCanvas, GeometryId, GpuContainer } from '#render/canvas.ts'
import { recordingRenderer } from '#testing/recordingRenderer.ts'
import { EntityScene, getRenderPrecisionLevel } from './entityScene.ts'

/**
 * Both the drawing's id and the parent of its marks: getParentContainer puts normal entities with
 * this parent into the model container.
 */
const drawingId = `3:${'a'.repeat(32)}`

class DbMark extends DbEntity {
  static override readonly typeName = 'mark'
  override draw(renderer: EntityRenderer) {
    if (this.attrs.broken) throw new Error('broken record')
    return renderer.drawPoint({ x: 0, y: 0 }, this.color)
  }
}

/** A container that remembers what it shows and how often it was asked to remove. */
class ContainerDouble {
  readonly shown = new Set<GeometryId>()
  /**
   * Drawn but not yet pushed. hasGeometry counts these too, as the scene asks it to avoid drawing
   * an entity twice, while `shown` grows only with a push.
   */
  private queued: GeometryId[] = []
  removals = 0
  readonly moved: GeometryId[] = []
  addGeometryToCache({ id }: { id: GeometryId }) {
    this.queued.push(id)
  }
  pushCacheToContainer() {
    for (const id of this.queued.splice(0)) this.shown.add(id)
  }
  hasGeometry(id: GeometryId | undefined) {
    return id !== undefined && (this.shown.has(id) || this.queued.includes(id))
  }
  removeGeometries(ids: Iterable<GeometryId>) {
    this.removals++
    for (const id of ids) this.shown.delete(id)
  }
  readonly orders = new Map<GeometryId, number>()
  setGeometryOrders(orders: [GeometryId, number][]) {
    for (const [id, order] of orders) this.orders.set(id, order)
  }
  moveGeometries(ids: GeometryId[]) {
    this.moved.push(...ids)
    // An empty answer says that no id was left behind, so the scene draws none of them anew.
    return []
  }
  clear() {
    this.shown.clear()
  }
}

function open() {
  const classes = createObjectClassManager()
  classes.registerModel(DbMark)
  const drawing = new DbDrawing({ id: drawingId }, null, { classes: classes as never })
  const canvas = {
    renderer: recordingRenderer(),
    stage: { batchCreateContainer: (num: number) => Array.from({ length: num }, () => new ContainerDouble()) },
  } as unknown as DrawingCanvas
  const scene = new EntityScene(canvas, drawing, () => ({ width: 100, height: 100, scale: 1 }))
  const make = (attrs = {}, status: 'createNormalEntity' | 'createPreviewEntity' = 'createNormalEntity') =>
    drawing[status]('mark', { parent_id: drawingId, ...attrs })
  const shownIn = (container: GpuContainer) => (container as unknown as ContainerDouble).shown.size
  return { drawing, scene, make, shownIn }
}

describe('entities on the canvas', () => {
  test('a mixed list is removed from every container that shows some of it, with one call each', () => {
    const { scene, make, shownIn } = open()
    const marks = Array.from({ length: 100 }, () => make())
    const preview = make({}, 'createPreviewEntity')
    scene.onAddEntity([...marks, preview])
    expect([shownIn(scene.container), shownIn(scene.previewContainer)]).toEqual([100, 1])
    // The list starts with the preview, so a container chosen by the first entity would miss the
    // 100 others. The scene groups the ids by container first, hence the single removal.
    scene.onDestroyEntity([preview, ...marks])
    expect([shownIn(scene.container), shownIn(scene.previewContainer)]).toEqual([0, 0])
    expect((scene.container as unknown as ContainerDouble).removals).toBe(1)
  })

  test('what was drawn before it had a number takes its place once the number has come', () => {
    const { drawing, scene, make } = open()
    const marks = [make(), make()]
    scene.onAddEntity(marks)
    const { orders } = scene.container as unknown as ContainerDouble
    // The last part of the id becomes the order, 7 and 8 here; sortIn passes it on for geometry
    // that is already shown.
    for (const [i, mark] of marks.entries()) mark.setId(`1:${'a'.repeat(32)}:${7 + i}`)
    scene.sortIn([...marks, drawing])
    expect(marks.map(({ geoId }) => orders.get(geoId as GeometryId))).toEqual([7, 8])
  })

  test('a preview that becomes part of the drawing leaves no copy behind', () => {
    const { scene, make, shownIn } = open()
    const mark = make({}, 'createPreviewEntity')
    scene.onAddEntity(mark)
    // The geometry still lies in the preview container though the status now points to the model;
    // findContainer searches the others when the expected one has nothing.
    mark.status = 'normal'
    scene.onUpdateEntity(mark)
    expect([shownIn(scene.container), shownIn(scene.previewContainer)]).toEqual([1, 0])
  })

  test('what was only moved keeps its geometry, unless that shows the new place already', () => {
    const { scene, make } = open()
    const [still, early] = [1, 2].map((n) => make({ id: `4:${'a'.repeat(32)}:${n}` }))
    scene.onAddEntity([still, early])
    const { geoId } = still
    // A command redraws what it is changing, and commits it later.
    early.updateAttrs((draft) => {
      draft.x = 1
    })
    scene.onUpdateEntity(early)
    const before = early.geoId
    // The attributes are back, but the geometry was drawn while they were changed. Moving it by
    // the offset would shift it twice, so the scene draws it again.
    early.setAttrsToOrigin()
    scene.onUpdateEntity([still, early], undefined, { x: 1, y: 0 })
    expect(still.geoId).toBe(geoId)
    expect((scene.container as unknown as ContainerDouble).moved).toEqual([geoId])
    expect(early.geoId).not.toBe(before)
  })

  test('a hidden entity is not drawn until it is shown', () => {
    const { scene, make, shownIn } = open()
    const mark = make({ visibility: false })
    scene.onAddEntity(mark)
    expect(shownIn(scene.container)).toBe(0)
    mark.updateAttrs((draft) => {
      draft.visibility = true
    })
    scene.onUpdateEntity(mark)
    expect(shownIn(scene.container)).toBe(1)
  })

  test('what helps with a selected entity shows until it is let go, also through changes and cleared previews', () => {
    const { drawing, scene, make, shownIn } = open()
    const mark = make() as DbMark
    const helpers = vi.fn(() => [make({}, 'createPreviewEntity')])
    mark.createAssistantEntityIfSelected = helpers
    scene.onAddEntity(mark)
    const shown = () => shownIn(scene.previewContainer)
    drawing.selectSet.onChange.addEventListener(() => scene.assistants.followSelection())
    drawing.selectSet.addEntity(mark)
    expect(shown()).toBe(1)
    mark.replaceAttrs({ ...mark.attrs, color: '1' })
    scene.onUpdateEntity(mark)
    expect([shown(), helpers.mock.calls.length]).toEqual([1, 2])
    // Clearing empties the whole container, helpers included; they return because clearPreview
    // ends with assistants.showAgain().
    scene.clearPreview('preview')
    expect(shown()).toBe(1)
    drawing.selectSet.reset()
    expect(shown()).toBe(0)
  })
})

describe('drawing everything', () => {
  // Every look at the clock finds a slice used up.
  beforeEach(() => {
    let now = 0
    // Each call adds a second, far beyond the 30 ms of a late slice, so its loop ends after the
    // first step of 16.
    vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000))
    vi.spyOn(console, 'error').mockImplementation(() => undefined)
  })
  afterEach(() => vi.restoreAllMocks())

  test('goes on from frame to frame, and a broken record hides nothing but itself', () => {
    const { drawing, scene, make, shownIn } = open()
    const [ended, failed] = [vi.fn(), vi.fn()]
    scene.renderCompleted.addEventListener(ended)
    drawing.events.drawingRenderError.addEventListener(failed)
    const marks = Array.from({ length: 1000 }, (_, i) => make({ broken: i === 3 }))
    scene.onRerenderEntity(marks)
    // Slices of 400: the first has the broken mark and shows 399, the next brings 799, and the
    // last 200 make 999. onRerenderEntity runs the first slice itself.
    expect([shownIn(scene.container), scene.isRendering]).toEqual([399, true])
    scene.progressiveRender()
    expect(shownIn(scene.container)).toBe(799)
    expect(ended).not.toHaveBeenCalled()
    scene.progressiveRender()
    expect([shownIn(scene.container), scene.isRendering]).toEqual([999, false])
    expect(ended).toHaveBeenCalledTimes(1)
    expect(failed).toHaveBeenCalledTimes(1)
  })

  test('a large change goes on as well; what is erased meanwhile stays away, and what is marked comes marked', () => {
    const { scene, make, shownIn } = open()
    const marks = Array.from({ length: 1000 }, () => make())
    scene.onAddEntity(marks)
    expect(scene.isRendering).toBe(true)
    expect(shownIn(scene.container)).toBeLessThan(500)
    // The last two are still waiting in the queue. The erased one is not taken out of it:
    // createGeometry skips it because isDestroyed() is true by then.
    const [erased, marked] = marks.slice(-2)
    erased.isDestroyed(true)
    scene.onDestroyEntity(erased)
    const colored = vi.fn()
    scene.container.setGeometryColor = colored
    scene.showSelected(marked)
    // There is nothing to colour yet; the look is remembered and applied after the slice that
    // draws the mark.
    expect(colored).not.toHaveBeenCalled()
    // At 16 entities a slice the work takes 63 slices; the limit keeps a scene that never finishes
    // from hanging the test.
    for (let i = 0; i < 1000 && scene.isRendering; i++) scene.progressiveRender()
    expect([shownIn(scene.container), scene.isRendering]).toEqual([999, false])
    expect(colored).toHaveBeenCalledWith(marked.geoId, expect.anything())
  })

  test('a new request takes the place of a running one', () => {
    const { scene, make, shownIn } = open()
    const marks = Array.from({ length: 1000 }, () => make())
    scene.onRerenderEntity(marks)
    // The first call has drawn 400 marks, which the second clears away before its own 100 fit into
    // one slice.
    scene.onRerenderEntity(marks.slice(900))
    expect([shownIn(scene.container), scene.isRendering]).toEqual([100, false])
  })
})

// Limits are exclusive: 199 is below 200 and gets level 0, 200 falls to the next. 100_000 is below
// none of them and takes the fallback, 4.
test.each([
  [199, 0],
  [200, 1],
  [9999, 2],
  [10_000, 3],
  [99_999, 3],
  [100_000, 4],
])('curves among %i entities are drawn at precision level %i', (count, level) => {
  expect(getRenderPrecisionLevel(count)).toBe(level)
})
