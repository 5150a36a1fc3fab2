/*
 * Runs the cache renderer against a real drawing and a store in memory, and checks when the kept
 * picture counts, what it holds and when it is given up. A helper builds the drawing, commits its
 * lines and opens a first window on it; further windows share the same store and drawing. The
 * tests fire drawing events or commit changes, then compare the stamp, the snapshot and the later
 * items. Since events start writing without returning a promise, those results are polled for, not
 * awaited.
 */
import { decode } from '@msgpack/msgpack'
import { expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import core from '#database/core/feature.ts'
import line from '#database/entities/line/feature.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { CacheItem } from '#render/records/record.ts'
import { GpuRenderer } from '#render/renderer.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { CacheRenderer } from './cacheRenderer.ts'
import type { PictureStore } from './pictureStore.ts'

/** Writing takes its time on a busy machine. */
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 20_000 })

/**
 * The snapshot and the later items are held apart, as the renderer expects: a full write clears
 * the items and replaces the snapshot, a followed commit only puts items.
 */
function memoryPictures() {
  const written = new Map<string, CacheItem>()
  let snapshot: Record<string, CacheItem> = {}
  let turn = Promise.resolve()
  const store: PictureStore = {
    stamp: undefined,
    readSnapshot: async () => Object.entries(snapshot),
    writeSnapshot: async (map) => {
      // Decoding the packed bytes checks what would really be read back, not the objects that were
      // handed over.
      snapshot = decode(await map.toBlob().arrayBuffer()) as typeof snapshot
    },
    items: async () => [...written.values()],
    put: async (items) => {
      for (const item of items) written.set(item.id, item)
    },
    clearItems: async () => written.clear(),
    inTurn: (work) => {
      const done = turn.then(work)
      // The caller gets the rejection through done, while the queue goes on from a caught copy, so
      // failed work doesn't block what comes next.
      turn = done.catch(() => undefined)
      return done
    },
  }
  // A function, because the variable is reassigned by every full write; a plain value would stay
  // the empty object of the start.
  return { store, written, snapshot: () => snapshot }
}

async function open(lines: number) {
  const classes = createObjectClassManager()
  for (const cls of [core, line].flatMap((f) => f.classes ?? [])) classes.registerModel(cls)
  const id = `3:${'a'.repeat(32)}`
  const server = acceptingServer()
  const options = { classes: classes as never, commitServer: server }
  const drawing = new DbDrawing({ id, lastUpdate: 'old' }, null, options)
  const t = new BatchRequestTransaction(drawing)
  const layer = t.newLayer({ name: 'walls', color: '1' }) as DbLayer
  const entities = Array.from({ length: lines }, (_, i) => t.newEntity('line', { x1: 0, y1: i, x2: 9, y2: i }))
  // Committed before any window listens, so no renderer follows this commit and the lines no
  // longer count as changed when they are written.
  await t.commit('field')
  const pictures = memoryPictures()
  const modelContainer = { addGeometryToCache: vi.fn(), pushCacheToContainer: vi.fn(), clear: vi.fn() }
  const scene = { modelContainer, getRenderOption: () => ({ width: 100, height: 100, scale: 1, precisionLevel: 1 }) }
  // There is no restsFor, so comparing it with the rest time gives false and writing never waits
  // for a quiet user. The mock of changed doesn't run its callback, so the container needs no
  // removeGeometries.
  const view = {
    scene,
    canvas: { renderer: new GpuRenderer('#000000'), backgroundColor: '#000000' },
    backgroundColor: '#000000',
    getTransform: () => new Matrix(),
    changed: vi.fn(),
    setViewTransform: vi.fn(),
  }
  const events = { cacheRenderCompleted: { dispatch: vi.fn() } }
  const editor = { enableCache: true, drawing, drawingView: view, events, readMatrix: vi.fn() }
  const newWindow = () => {
    const options = { store: pictures.store, user: 'me', pathOf: () => undefined, addressOf: (path: string) => path }
    const cache = new CacheRenderer(editor as never, id, options)
    return { cache, shown: cache.init() }
  }
  // The store has no stamp yet, so this window reads nothing and only starts to listen.
  const { cache } = newWindow()
  const commit = async (change: (t: BatchRequestTransaction) => void) => {
    const t = new BatchRequestTransaction(drawing)
    change(t)
    await t.commit('change')
  }
  // Switching between two colours makes each call a real change: the layer goes from 1 to 3, then
  // to 4.
  const recolor = (object: DbEntity | DbLayer) => (t: BatchRequestTransaction) => {
    object.updateAttrs((draft) => {
      draft.color = draft.color === '3' ? '4' : '3'
    })
    t.updateEntity(object)
  }
  return { cache, newWindow, server, drawing, entities, layer, commit, recolor, ...pictures }
}

test('only large drawings are worth a picture, but one that is kept follows the settings', async () => {
  const small = await open(999)
  small.drawing.events.onStopRender.dispatch()
  await small.cache.cache()
  expect(small.store.stamp).toBeUndefined()
  // Force passes over the minimum of 1000 entities, which 999 lines miss by one.
  await small.cache.cache(true)
  expect(Object.keys(small.snapshot())).toHaveLength(999)
  small.drawing.updateAttrs((draft) => {
    draft.systemVariable = { ...draft.systemVariable, ltscale: 7 }
  }, true)
  expect(small.cache.isExpireCache()).toBe(true)
  small.drawing.events.onSystemSettingChange.dispatch()
  await eventually(() => expect(small.cache.isExpireCache()).toBe(false))
})

test('what is committed is in the picture, also while it is being written', async () => {
  const { cache, drawing, entities, commit, recolor, written, snapshot } = await open(1000)
  drawing.events.onStopRender.dispatch()
  // The full write has begun but not ended. The update queues behind it in the store's turn, so
  // clearing the items can't wipe it out.
  await commit(recolor(entities[0]))
  await eventually(() => expect(cache.isExpireCache()).toBe(false))
  await commit((t) => t.destroyEntity(entities[1]))
  await eventually(() => expect(cache.isExpireCache()).toBe(false))
  // Following a commit leaves the snapshot as it was, so the destroyed line may still be in it;
  // the item with the same id takes precedence when both are read.
  expect(Object.keys(snapshot()).length).toBeGreaterThan(998)
  const [changed, gone] = entities.map(({ selId }) => written.get(selId))
  expect(changed?.geos[0].look?.color).toBe('3')
  // The destroyed line is no longer found in the drawing, so only its placeholder is put and
  // nothing replaces it.
  expect(gone).toMatchObject({ geos: [], status: 'expire' })
})

test('a change of a layer may show anywhere: the picture no longer counts', async () => {
  const { cache, drawing, layer, commit, recolor, store } = await open(1000)
  drawing.events.onStopRender.dispatch()
  await eventually(() => expect(cache.isExpireCache()).toBe(false))
  await commit(recolor(layer))
  expect(store.stamp).toBeUndefined()
  // Nor does one whose writing had begun before.
  const writing = cache.cache()
  // This aborts the running write, which then ends quietly without setting a stamp. The next one
  // waits for ten calm seconds, so none appears during the checks.
  await commit(recolor(layer))
  await writing
  expect(store.stamp).toBeUndefined()
})

test('a change that does not last is in no picture', async () => {
  const { cache, server, entities, commit, recolor, snapshot, written } = await open(1000)
  const [refused, givenUp] = entities
  givenUp.updateAttrs((draft) => {
    draft.color = '3'
  })
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  vi.spyOn(server, 'commit').mockImplementationOnce(async () => {
    // The picture is written while the server is still deciding, so it catches the colour that is
    // about to be refused.
    await cache.cache(true)
    throw Object.assign(new Error('No'), { status: 422 })
  })
  await commit(recolor(refused))
  const shown = snapshot()
  expect(shown[refused.selId].geos[0].look?.color).toBe('3')
  // The snapshot keeps the refused colour; the correction arrives as a later item once the change
  // has been taken back.
  await eventually(() => expect(written.get(refused.selId)?.geos[0]?.look?.color).toBe('7'))
  // It is drawn anew when the drawing is there.
  expect(shown[givenUp.selId].status).toBe('passing')
})

test('a window that opens while another one follows a commit draws everything anew', async () => {
  const { cache, newWindow, drawing, entities, commit, recolor, store } = await open(1000)
  await cache.cache()
  const second = newWindow()
  await second.shown
  expect(drawing.cacheGeoIdMap?.size).toBe(1000)
  const { lastUpdate } = store.stamp ?? {}
  await commit(recolor(entities[0]))
  await eventually(() => expect(store.stamp?.lastUpdate).not.toBe(lastUpdate))
  // The second window compares the drawing with the stamp it read at its start, not with the newer
  // one in the store, so the picture it shows counts as outdated.
  await second.cache.onLoadData(drawing.attrs)
  expect(drawing.cacheGeoIdMap).toBeUndefined()
})

test.for([
  ['is damaged', () => Promise.reject(new Error('It is damaged'))],
  ['is gone', async () => []],
  ['never answers', () => new Promise<never>(() => undefined)],
] as const)('a picture whose file %s holds nothing up and is written anew', async ([, readSnapshot]) => {
  const { cache, newWindow, drawing, store } = await open(1000)
  await cache.cache()
  store.readSnapshot = readSnapshot
  // Watched only after the first picture is written, so a call can only mean a new one.
  const write = vi.spyOn(store, 'writeSnapshot')
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  const second = newWindow()
  // The promise of the window isn't awaited, since in the last case it never settles. Nothing has
  // been read at this point, so loading drops the stamp and goes on, and the end of rendering then
  // finds no valid picture.
  await second.cache.onLoadData(drawing.attrs)
  drawing.events.onStopRender.dispatch()
  await eventually(() => expect(write).toHaveBeenCalled())
})
