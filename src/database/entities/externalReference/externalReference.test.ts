/*
 * Exercises drawings shown inside another drawing: their boxes, statuses, layers, overrides and
 * previews. The first group needs no server: `openSite` gives the host a loader that builds
 * records from a small table of drawings keyed by letter, then loads the host, so referenced
 * drawings come through that loader. The second group inserts a reference through a test server
 * and opens the host again with a second client.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbExternalReferenceManager } from '#database/core/references/externalReferences.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { testDrawing } from '#testing/drawing.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import block from '../block/feature.ts'
import line from '../line/feature.ts'
import type { DbExternalReference } from './externalReference.ts'
import feature from './feature.ts'

const features = [core, line, block, feature]
/**
 * The letter is repeated to fill the 32 places of the hash, so `openSite` can read it back from
 * the third character of the id.
 */
const idOf = (letter: string) => `3:${letter.repeat(32)}`
const managerOf = (drawing: DbDrawing) => drawing.externalReferenceManager as DbExternalReferenceManager

/** Drawings by letter: lines, layers, the letters of the drawings that they refer to, and stored moves. */
interface Sited {
  lines?: object[]
  layers?: object[]
  /**
   * A letter alone refers plainly; a pair adds attributes to the reference, such as its position
   * or overrides.
   */
  refs?: (string | [string, object])[]
  moves?: Record<string, string>
}
type Site = Record<string, Sited>

/**
 * Numbers the parts of a drawing by their place in the lists, so tests can name them beforehand:
 * in drawing b the first layer ends in :1, the first line in :100 and the first reference in :200.
 */
function recordOf(letter: string, { lines = [], layers = [], refs = [] }: Site[string]): ObjectAttrs {
  const hash = letter.repeat(32)
  const id = (code: number, i: number) => ({ id: `${code}:${hash}:${i}`, parent_id: idOf(letter) })
  return {
    id: idOf(letter),
    name: letter.toUpperCase(),
    layers: layers.map((layer, i) => ({ ...id(7, i + 1), ...layer })),
    nestedEntities: [
      ...lines.map((attrs, i) => ({ ...id(4, i + 100), ...attrs })),
      ...refs.map((ref, i) => {
        const [to, more] = Array.isArray(ref) ? ref : [ref, {}]
        return { ...id(39, i + 200), extractId: idOf(to), position: { x: 0, y: 0 }, ...more }
      }),
    ],
  }
}

async function openSite(site: Site, open = 'a'): Promise<DbDrawing> {
  const drawing = testDrawing(features, { id: idOf(open) })
  // Has to be set before loading, which asks for the referenced drawings. It looks into `site` on
  // each call, so a test may change an entry and reload.
  drawing.options.getDrawingDataById = async (id) => {
    const letter = id.slice(2, 3)
    if (!site[letter]) throw new Error('gone')
    return { drawing: recordOf(letter, site[letter]), entityMatrixMap: site[letter].moves }
  }
  await drawing.loadDrawing(recordOf(open, site[open]))
  return drawing
}

const short = { x1: 0, y1: 0, x2: 10, y2: 0 }

describe('in a drawing', () => {
  test('a referenced drawing is seen, measured and picked; a missing one is nowhere', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined)
    const drawing = await openSite({
      a: { refs: [['b', { position: { x: 100, y: 0 }, sx: 2, sy: 2 }], 'f'] },
      b: { lines: [short], refs: ['a'], moves: { [`4:${'b'.repeat(32)}:100`]: '[1,0,0,1,5,0]' } },
    })
    const [shown, lost] = drawing.entities() as DbExternalReference[]
    // The stored move comes first, then scale and position: x 0 to 10 becomes 5 to 15, doubled 10
    // to 30, and with 100 added 110 to 130.
    expect(shown.bbox()).toEqual({ minX: 110, minY: 0, maxX: 130, maxY: 0 })
    expect(drawing.searchEntities({ minX: 110, minY: -1, maxX: 112, maxY: 1 })).toEqual([shown])
    expect(shown.isIntersectedWith({ x: 110, y: 1, width: 2, height: 2 })).toBe(true)
    // It lies on a locked layer, and bounds hatches all the same.
    shown.setLocked(true)
    expect(shown.getHatchGeoObject()).toHaveLength(1)
    // A reference whose drawing failed to load still has a definition, an empty one, and can be
    // asked for its entities.
    expect(lost.extract().entities()).toEqual([])
    expect(lost.changedEntitiesAttrsMap().size).toBe(0)
    expect([shown, lost].map((r) => managerOf(drawing).getStatus(r))).toEqual(['loaded', 'delate'])
    // News of an update makes the status 'wait' until the cache of the reference is renewed.
    managerOf(drawing).drawingUpdateEvent.dispatch(idOf('b'))
    expect(managerOf(drawing).getStatus(shown)).toBe('wait')
    managerOf(drawing).updateXrefCache(shown, drawing)
    expect(managerOf(drawing).getStatus(shown)).toBe('loaded')
  })

  test('drawings that refer to each other, and overlays of theirs, end somewhere', async () => {
    const drawing = await openSite({
      a: { refs: ['b'] },
      b: { refs: ['c', ['d', { isOverlaid: true }]] },
      c: { refs: ['b'] },
      d: {},
    })
    const manager = managerOf(drawing)
    // b and c refer to each other yet are listed once each; d is left out because b overlays it.
    expect([...manager.getAllrefDrawings().keys()]).toEqual([idOf('b'), idOf('c')])
    expect(manager.getAllXRefSet(drawing).size).toBe(3)
    const ids = new Set<string>()
    expect(manager.getRefDrawingIds(drawing, ids, idOf('c'))).toBe(true)
    expect(ids).toEqual(new Set(['a', 'b', 'c'].map(idOf)))
    const rows = manager.flatTreeData(manager.getExternalReferenceTreeData())
    expect(rows.map(({ name, level }) => [name, level])).toContainEqual(['C', 1])
  })

  test('layers come under the name of their drawing, once, and go with the last reference', async () => {
    const layers = [{ name: '0' }, { name: 'Walls' }, { name: 'Doors', locked: true }]
    const drawing = await openSite({ a: { layers: [{ name: '0' }], refs: ['b', 'b'] }, b: { layers } })
    const manager = managerOf(drawing)
    const names = () => drawing.layers.map(({ name, locked }) => [name, locked])
    // Two references to b bring one set of layers. Its layer 0 adds none, and Walls is locked here
    // although its record doesn't say so.
    const all = [
      ['0', false],
      ['B|Walls', true],
      ['B|Doors', true],
    ]
    expect(names()).toEqual(all)
    await manager.reloadByExtractId(idOf('b'))
    expect(names()).toEqual(all)
    const references = manager.getExternalReferences()
    // Plays a commit without a transaction: the drawing is changed first, then the flag, and the
    // event goes out last, when both already agree with it.
    const happens = (action: 'create' | 'destroy', entity: (typeof references)[number]) => {
      if (action === 'destroy') drawing.destroyEntity(entity)
      else drawing.addEntity(entity)
      entity.isDestroyed(action === 'destroy')
      drawing.events.onCompleteCommit.dispatch([{ action, type: entity.typeName, payload: entity.attrs, entity }], '')
    }
    happens('destroy', references[0])
    expect(names()).toEqual(all)
    happens('destroy', references[1])
    expect(names()).toEqual([['0', false]])
    // Undone.
    happens('create', references[1])
    expect(names()).toEqual(all)
  })

  test('a reference hides entities and colours layers of its drawing, and remembers it', async () => {
    const hash = 'b'.repeat(32)
    // The first id leaves out the hash between the colons; that of the referenced drawing is
    // filled in, as the key checked below shows.
    const overrides = [
      { id: '4::100', attrs: { visibility: false } },
      { id: `7:${hash}:1`, attrs: { color: '3' } },
    ]
    const drawing = await openSite({
      a: { refs: [['b', { changedEntitiesAttrs: overrides }]] },
      b: { lines: [short, { ...short, y1: 5, y2: 5 }], layers: [{ name: 'Walls', color: '1' }] },
    })
    const [reference] = drawing.entities() as DbExternalReference[]
    // The line at y 0 is hidden, so the box shrinks to the one at y 5.
    expect(reference.bbox()).toEqual({ minX: 0, minY: 5, maxX: 10, maxY: 5 })
    expect([...reference.changedEntitiesAttrsMap().keys()]).toContain(`4:${hash}:100`)
    const layer = drawing.layers.find(({ name }) => name === 'B|Walls')
    expect(layer?.attrs.color).toBe('3')
    const changed = managerOf(drawing).updateXrefsWhenLayerChanged({ ...layer?.attrs, color: '5' })
    expect(changed).toEqual([reference])
    const kept = (reference.attrs as { changedEntitiesAttrs?: { id: string; attrs: object }[] }).changedEntitiesAttrs
    // One entry must be left for the layer: colour 5 takes the place of 3 and isn't added beside
    // it.
    expect(kept?.filter(({ id }) => id === layer?.id)).toMatchObject([{ attrs: { color: '5' } }])
  })

  test('what a reference changes of layers outlasts reading them anew, and leaves what others inside have changed', async () => {
    const look = (letter: string, attrs: object) => ({ id: `7:${letter.repeat(32)}:1`, attrs })
    const site: Site = {
      a: { refs: [['b', { changedEntitiesAttrs: [look('b', { color: '3' }), look('c', { color: '4' })] }]] },
      b: {
        layers: [{ name: 'Walls', color: '1' }],
        refs: [['c', { changedEntitiesAttrs: [look('c', { color: '5' })] }]],
      },
      c: { layers: [{ name: 'Trees', color: '2' }] },
    }
    const drawing = await openSite(site)
    const [reference] = drawing.entities() as DbExternalReference[]
    const looks = () => drawing.layers.map(({ attrs }) => [attrs.name, attrs.color, attrs.lineType])
    // The loader reads the changed table on reload: the new line type arrives, while colours 3 and
    // 4 from the host's reference stay in force.
    site.b.layers = [{ name: 'Walls', color: '1', lineType: 'DASHED' }]
    await managerOf(drawing).reloadByExtractId(idOf('b'), true)
    expect(looks()).toEqual([
      ['B|Walls', '3', 'DASHED'],
      ['C|Trees', '4', undefined],
    ])
    // Without the host's overrides Walls falls back to its own colour 1, but Trees to 5, which the
    // reference inside b sets, and not to its own 2.
    reference.onUpdate({ ...reference.attrs, changedEntitiesAttrs: [] } as never)
    expect(looks()).toEqual([
      ['B|Walls', '1', 'DASHED'],
      ['C|Trees', '5', undefined],
    ])
  })

  test('a preview leaves out what is small beside the screen', async () => {
    const lines = Array.from({ length: 1000 }, (_, i) => ({ x1: 0, y1: i, x2: i < 2 ? 30 + i : 1, y2: i }))
    const drawing = await openSite({ a: { refs: ['b'] }, b: { lines } })
    const [reference] = drawing.entities() as DbExternalReference[]
    const simple = reference.getSimpleBlock(10)
    expect(simple.extract().attrs.name).toBe('B-t')
    expect(simple.extract().entities()).toHaveLength(1)
    // With 999 lines, one short of the 1000 from which a preview is thinned out, the reference
    // itself comes back.
    const small = await openSite({ a: { refs: ['b'] }, b: { lines: lines.slice(1) } })
    expect((small.entities()[0] as DbExternalReference).getSimpleBlock(10)).toBe(small.entities()[0])
  })
})

describe('on the server', () => {
  let server: TestServer
  let client: HeadlessClient | undefined
  beforeAll(async () => {
    server = await startTestServer()
  })
  beforeEach(() => {
    client = undefined
  })
  afterAll(async () => {
    client?.close()
    await server.close()
  })

  test('an inserted drawing loads at once, and again when the host is opened', async () => {
    const part = await server.newDrawing([{ typeName: 'line', ...short }])
    const { id } = await server.newDrawing()
    const open = () => openHeadless({ url: server.url, token: server.token, drawingId: id, features })
    client = await open()
    const t = client.transaction()
    const attrs = { extractId: part.id, position: { x: 5, y: 5 }, isXref: true }
    const reference = t.newEntity<DbExternalReference>('externalReference', attrs)
    await t.commit('externalReference', undefined, undefined, true)
    // The commit may finish before the referenced drawing is there, so this looks up to 200 times,
    // 10 ms apart, for about two seconds; after that the box check fails.
    for (let i = 0; i < 200 && !reference.referencedDrawing; i++)
      await new Promise((resolve) => setTimeout(resolve, 10))
    const box = { minX: 5, minY: 5, maxX: 15, maxY: 5 }
    expect(reference.bbox()).toEqual(box)
    client.close()
    client = await open()
    expect(client.drawing.entities().map((e) => [e.typeName, e.bbox()])).toEqual([['externalReference', box]])
  })
})
