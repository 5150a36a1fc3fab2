/*
 * Checks drawing objects whose block content is generated from parameters, along with plain blocks
 * and the references that show them. Three small custom classes supply content as lists of
 * records, and a plug-in feature registers them next to the built-in ones. The first group of
 * tests works on an in-memory drawing that is made anew for each test. The second group shares one
 * server, opens clients on a new drawing per test, commits through transactions and compares what
 * the clients end up with. Expected sizes follow from the table's formula, so a change to the
 * default measures or to the chair offsets changes many numbers below.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { feature } from '#common/feature.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import annotation from '../annotation/feature.ts'
import circle from '../circle/feature.ts'
import line from '../line/feature.ts'
import { createDbExtractInTransaction } from './create.ts'
import { DbCustomBlockEntity } from './customBlockEntity.ts'
import type { DbExtract } from './definition.ts'
import { ConnectRelationshipUtil } from './connectedCopies.ts'
import block from './feature.ts'
import type { DbBlockReference } from './reference.ts'

// The example of docs/parametric-objects.md.
interface TableProps {
  width: number
  depth: number
  seats: number
}

/** Top and chairs of a table, seen from above. The chairs stand along both sides. */
function tableRecords({ width, depth, seats }: TableProps): TemplateRecord[] {
  const side = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: 'line', x1, y1, x2, y2 })
  const top = [side(0, 0, width, 0), side(width, 0, width, depth), side(width, depth, 0, depth), side(0, depth, 0, 0)]
  // Chairs stand in pairs, one per side, so the width is divided by the number of pairs: 4 seats
  // on 1600 give a pitch of 800 and centres at 400 and 1200. An odd seat count rounds up and
  // leaves the last chair alone on the lower side.
  const pitch = width / Math.ceil(seats / 2)
  const chairs = Array.from({ length: seats }, (_, i) => {
    const cx = pitch * (Math.floor(i / 2) + 0.5)
    // Even indexes go below the top and odd ones above it. With radius 150 the chairs reach 350
    // past both edges, so a depth of 800 measures 1500 overall.
    return { typeName: 'circle', cx, cy: i % 2 ? depth + 200 : -200, radius: 150 }
  })
  return [...top, ...chairs]
}

/**
 * Supplies only records in the table's own frame; position, rotation and scale stay in the
 * attributes and are applied to the generated block as a whole.
 */
class DbTableSet extends DbCustomBlockEntity<TableProps> {
  static override readonly typeName = 'tableSet'
  static override readonly defaultProps = { width: 1600, depth: 800, seats: 4 }

  override buildTemplateEntitiesAttributes(props: TableProps) {
    return tableRecords(props)
  }
  override getRelativeGripPoints() {
    const { width, depth } = this.customedProps
    // The order matters: moveGripPointsAt takes index 0 as the origin and the other one as the far
    // corner that sets the size.
    return [
      { x: 0, y: 0 },
      { x: width, y: depth },
    ]
  }
  override moveGripPointsAt(index: number, newPos: Point) {
    if (index === 0) return super.moveGripPointsAt(index, newPos)
    // The new place comes in drawing coordinates, while width and depth are measured along the
    // table's own axes, so a rotated table needs the conversion first.
    const { x, y } = this.toOwnFrame(newPos)
    this.updateCustomedProps((props) => {
      // Dragging the corner past the origin would give a negative size; 400 is the smallest that
      // either measure can get.
      props.width = Math.max(400, x)
      props.depth = Math.max(400, y)
    })
  }
}

interface RopeProps {
  points: Point[]
  label: { at: Point }
  tied?: string[]
}

/**
 * Unlike the table, its geometry lies in the parameters themselves, so movements have to rewrite
 * those points while position, rotate and sx stay neutral.
 */
class DbRope extends DbCustomBlockEntity<RopeProps> {
  static override readonly typeName = 'rope'
  /**
   * Paths below customedProps that hold points; the brackets stand for every item of an array. A
   * point left out here would stay behind when the rope moves.
   */
  static override readonly points = ['points[]', 'label.at']
  /**
   * Names the parameter that holds ids of other entities, so that copying can point them at the
   * copies. With 'drop', an id whose entity isn't copied along is removed from the list.
   */
  static override readonly refs = [{ path: 'customedProps.tied[]', lone: 'drop' as const }]

  override buildTemplateEntitiesAttributes({ points: [a, b] }: RopeProps) {
    return [{ typeName: 'line', x1: a.x, y1: a.y, x2: b.x, y2: b.y }]
  }
}

class DbPeg extends DbCustomBlockEntity {
  static override readonly typeName = 'peg'
  /**
   * The records name no layer, so the generated content can be kept when the peg changes to
   * another one.
   */
  protected override get isAlikeOnLayers() {
    return true
  }
  override buildTemplateEntitiesAttributes() {
    return [{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }]
  }
}

/**
 * Both the in-memory drawing and the clients get this list; a type that isn't registered through
 * it is handled as in the 'spaceship' test.
 */
const furniture = feature({ customClasses: [DbTableSet, DbRope, DbPeg] })
const features = [core, line, circle, annotation, block, furniture]
/**
 * Rounded because rotation leaves small floating point remainders.
 */
const size = (entity: DbEntity) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return [maxX - minX, maxY - minY].map(Math.round)
}

test.each([
  { seats: 2, chairs: [800] },
  { seats: 4, chairs: [400, 1200] },
])('$seats chairs on two sides', ({ seats, chairs }) => {
  const records = tableRecords({ width: 1600, depth: 800, seats })
  const found = records.filter(({ typeName }) => typeName === 'circle').map(({ cx }) => cx)
  // The two chairs of a pair share their cx, so the set reduces them to one value per pair.
  expect([...new Set(found)]).toEqual(chairs)
})

describe('in a drawing', () => {
  let drawing: DbDrawing
  beforeEach(() => {
    drawing = testDrawing(features)
  })
  const table = (attrs: object = {}) => drawing.createNormalEntity<DbTableSet>('tableSet', attrs)

  test('content follows the parameters, drawn, measured and picked', () => {
    const set = table({ position: { x: 1000, y: 0 }, rotate: 90 })
    expect(size(set)).toEqual([1500, 1600])
    // At 90 degrees the table's own (x, y) lands on (1000 - y, x), so this small box lies across
    // the edge with y = 0.
    expect(set.isIntersectedWith({ x: 990, y: 810, width: 20, height: 20 })).toBe(true)
    // In the table's frame this place is x = 2400, y = 1000. The overall depth becomes 1000 + 700,
    // which is the 1700 expected next.
    set.moveGripPointsAt(1, { x: 0, y: 2400 })
    expect(size(set)).toEqual([1700, 2400])
    const renderer = recordingRenderer()
    set.draw(renderer, renderOptions)
    // One call per generated entity: four sides and four chairs.
    expect(renderer.ops().filter((op) => op === 'drawPoints')).toHaveLength(8)
    expect(set.getGripPoints().map(({ x, y }) => [x, y].map(Math.round))).toEqual([
      [1000, 0],
      [0, 2400],
    ])
  })

  test('a copy generates a block of its own, unless it is to share it', () => {
    const set = table()
    const own = set.extract()
    expect(set.attrs.extractId).toBe(own.selId)
    expect(set.clone().extract()).not.toBe(own)
    const sharing = set.clone({ retainExtractId: true })
    expect(sharing.extract()).toBe(own)
    // Sharing ends with the first change of parameters: the copy gets content of its own, and the
    // original keeps its width of 1600.
    sharing.updateCustomedProps((props) => void (props.width = 5000))
    expect([sharing, set].map((one) => one.extract().bbox().maxX)).toEqual([5000, 1600])
    expect(size(set.clone())).toEqual(size(set))
  })

  test('mirroring, output scale and taking apart', () => {
    const set = table({ rotate: 30 })
    set.mirror({ x: 0, y: 0 }, { x: 1, y: 0 })
    // Mirroring on the x axis turns 30 degrees into -30 with y flipped, which is the same as 150
    // degrees with x flipped.
    expect(set.attrs).toMatchObject({ rotate: 150, sx: -1, sy: 1 })
    set.drawingRatioChange(50)
    expect(set.attrs).toMatchObject({ sx: -0.5, sy: 0.5, customedProps: { drawingRatio: 50 } })
    const parts = set.explodeModel()
    expect(parts.map(({ typeName }) => typeName)).toEqual([...Array(4).fill('line'), ...Array(4).fill('circle')])
    // The sides come first, so index 4 is the first chair, with its radius of 150 halved by the
    // scale.
    expect(parts[4].attrs.radius).toBeCloseTo(75)
  })

  test('points that stand in the parameters follow every movement, and lone copies lose their neighbours', () => {
    const attrs = {
      customedProps: {
        points: [
          { x: 0, y: 0 },
          { x: 1000, y: 0 },
        ],
        label: { at: { x: 500, y: 100 } },
      },
    }
    const rope = drawing.createNormalEntity<DbRope>('rope', attrs)
    const places = () =>
      [...rope.customedProps.points, rope.customedProps.label.at].map(({ x, y }) => [x, y].map(Math.round))
    // The method takes radians, whereas the rotate attribute is in degrees. Followed through the
    // four steps, the label goes from (500, 100) to (900, -500), (900, 500), (800, 1000) and at
    // last (1200, 1000).
    rope.rotate(Math.PI / 2, { x: 1000, y: 0 })
    rope.translate({ x: 0, y: 1000 })
    rope.scale({ x: 1000, y: 0 }, 2)
    rope.mirror({ x: 1000, y: 0 }, { x: 1000, y: 1 })
    expect(places()).toEqual([
      [1000, 0],
      [1000, 2000],
      [1200, 1000],
    ])
    expect(size(rope)).toEqual([0, 2000])
    // Only the end at (1000, 2000) is caught and moves by 500; the other end and the label stay.
    rope.updateStretchModel(rope.getSelectPoints({ x: 0, y: 2100, width: 2000, height: 200 }), { x: 500, y: 0 })
    rope.drawingRatioChange(50)
    expect(places()).toEqual([
      [1000, 0],
      [1500, 2000],
      [1200, 1000],
    ])
    expect(rope.attrs).toMatchObject({
      position: { x: 0, y: 0 },
      sx: 1,
      rotate: 0,
      customedProps: { drawingRatio: 50 },
    })

    const other = drawing.createNormalEntity<DbRope>('rope', attrs)
    rope.updateCustomedProps((props) => void (props.tied = [other.selId]))
    other.updateCustomedProps((props) => void (props.tied = [rope.selId]))
    const copier = new ConnectRelationshipUtil(drawing)
    // Copied together, the two ropes must refer to each other's copies and not to the originals.
    const [first, second] = copier.copyEntities([rope, other]).entities as DbRope[]
    expect([first, second].map((copy) => copy.customedProps.tied)).toEqual([[second.selId], [first.selId]])
    expect((copier.copyEntities([rope]).entities[0] as DbRope).customedProps.tied).toEqual([])
  })

  test('without its plug-in an object stays as it was stored', () => {
    const content = drawing.createExtract<DbExtract>({
      anonymous: true,
      nestedEntities: [{ typeName: 'line', x1: 0, y1: 0, x2: 7, y2: 0 }],
    })
    const record = { customType: 'spaceship', customedProps: { crew: 3 }, extractId: content.selId }
    const unknown = drawing.createNormalEntity<DbCustomBlockEntity>('customBlockEntity', record)
    unknown.updateCustomedProps((props) => {
      props.crew = 4
    })
    // No class can generate content for 'spaceship', so changed parameters must not mark the
    // stored block as outdated.
    expect(unknown.needUpdateAnonymous).toBe(false)
    expect(size(unknown)).toEqual([7, 0])
    const copy = unknown.clone()
    expect(copy.extract()).not.toBe(content)
    expect(size(copy)).toEqual([7, 0])
  })
})

describe('on the server', () => {
  let server: TestServer
  const open: HeadlessClient[] = []
  beforeAll(async () => {
    server = await startTestServer()
  })
  afterAll(async () => {
    // Clients are closed before the server they are connected to.
    for (const client of open) client.close()
    await server.close()
  })
  const client = async (drawingId: string) => {
    const made = await openHeadless({ url: server.url, token: server.token, drawingId, features })
    open.push(made)
    return made
  }
  const until = async (condition: () => boolean) => {
    // Changes reach other clients asynchronously, so this polls for about three seconds; the check
    // afterwards makes a timeout fail the test.
    for (let i = 0; i < 300 && !condition(); i++) await new Promise((resolve) => setTimeout(resolve, 10))
    expect(condition()).toBe(true)
  }
  const shown = (drawing: DbDrawing) =>
    drawing.entities().map((entity) => [entity.typeName, entity.selId, ...size(entity)])

  test('an object, its changes and its deletion are the same for everybody', async () => {
    const { id } = await server.newDrawing()
    const [a, b] = [await client(id), await client(id)]
    const same = () => until(() => JSON.stringify(shown(a.drawing)) === JSON.stringify(shown(b.drawing)))
    const commit = async (fill: (t: BatchRequestTransaction) => void) => {
      const t = a.transaction()
      fill(t)
      await t.commit('table', undefined, undefined, true)
    }

    // Assigned inside the callback, which the type checker can't follow, hence the exclamation
    // mark.
    let set!: DbTableSet
    await commit((t) => {
      set = t.newEntity<DbTableSet>('tableSet', { position: { x: 0, y: 0 } })
    })
    await same()
    expect(shown(b.drawing)).toEqual([['tableSet', set.id, 1600, 1500]])

    set.updateCustomedProps((props) => {
      props.seats = 6
      props.width = 2000
    })
    // Changing parameters only marks the content as outdated; the commit brings it up to date and
    // clears the mark.
    expect(set.needUpdateAnonymous).toBe(true)
    await commit((t) => t.updateEntity(set))
    expect(set.needUpdateAnonymous).toBe(false)
    // Four sides and six chairs.
    expect(set.extract().entities()).toHaveLength(10)
    await same()
    const theirs = b.drawing.entities()[0] as DbTableSet
    expect(theirs.extract().entities()).toHaveLength(10)
    expect(theirs.needUpdateAnonymous).toBe(false)

    await a.undo()
    expect(size(set)).toEqual([1600, 1500])
    expect(set.extract().entities()).toHaveLength(8)
    await same()
    await a.redo()
    await same()
    const fresh = await client(id)
    expect(shown(fresh.drawing)).toEqual(shown(a.drawing))
    // Regenerating, undoing and redoing must not leave superseded blocks behind in the stored
    // drawing.
    expect(fresh.drawing.extracts).toHaveLength(1)

    // A command may go on changing what it has queued.
    await commit((t) => {
      // Queued before its change on purpose: the content has to match the parameters at commit
      // time, four sides and two chairs for both tables.
      t.updateEntity(set)
      set.updateCustomedProps((props) => {
        props.seats = 2
      })
      const other = t.newEntity<DbTableSet>('tableSet', { position: { x: 9000, y: 0 } })
      other.updateCustomedProps((props) => {
        props.seats = 2
      })
    })
    expect(a.drawing.extracts.map((e) => (e as DbExtract).entities().length)).toEqual([6, 6])
    await same()

    await commit((t) => t.destroyEntity(set))
    await same()
    // The deleted table takes its generated block with it, and the one left belongs to the other
    // table.
    expect((await client(id)).drawing.extracts).toHaveLength(1)
    await a.undo()
    await same()
    expect(shown(b.drawing)).toContainEqual(['tableSet', set.id, 2000, 1500])
  })

  test('content that is alike on all layers is kept on a new one, unless it still names the old one', async () => {
    const { drawing, transaction } = await client((await server.newDrawing()).id)
    const first = transaction()
    const [here, there] = ['here', 'there'].map((name) => first.newLayer({ name }) as DbObject)
    const peg = first.newEntity<DbPeg>('peg', { layerId: here.selId })
    await first.commit('draw', undefined, undefined, true)
    const content = () => peg.extract().entities()
    const change = async (entity: DbEntity, layer: DbObject) => {
      const t = transaction()
      entity.replaceAttrs({ ...entity.attrs, layerId: layer.selId })
      t.updateEntity(entity)
      await t.commit('layer', undefined, undefined, true)
    }
    // Hides the imported line feature within this test.
    const [line] = content()
    await change(peg, there)
    expect(content()).toEqual([line])
    // Now the content itself names the layer 'there', so moving the peg away from it has to
    // generate a new line, which lies on the zero layer again.
    await change(line, there)
    await change(peg, here)
    expect(content()).not.toContain(line)
    expect(content().map((one) => one.layer)).toEqual([drawing.zeroLayer])
  })

  test('a block with a nested block and fields comes back as it was', async () => {
    const { id } = await server.newDrawing()
    const a = await client(id)
    const { drawing } = a
    const t = a.transaction()
    const make = (name: string, nestedEntities: object[]) => {
      const made = t.newExtractByModel(drawing.createExtract<DbExtract>({ name, nestedEntities }))
      // Added before the commit, since door refers to leaf, and the reference to door, within the
      // same transaction.
      drawing.addExtract(made)
      return made
    }
    const leaf = make('leaf', [{ typeName: 'line', x1: 0, y1: 0, x2: 100, y2: 0 }])
    // An annotation with a direction counts as a field, and 0 is a direction too. The reference
    // fills it through edit, under the field's name.
    const text = { typeName: 'annotation', name: 'tag', format: '', direction: 0, position: { x: 0, y: 0 } }
    const door = make('door', [{ typeName: 'blockReference', extractId: leaf.selId, rotate: 90 }, text])
    const reference = t.newEntity<DbBlockReference>('blockReference', {
      extractId: door.selId,
      position: { x: 500, y: 0 },
      sx: -1,
      edit: { tag: 'D1' },
      boundary: [
        { x: 400, y: -10 },
        { x: 600, y: -10 },
        { x: 600, y: 50 },
        { x: 400, y: 50 },
      ],
    })
    reference.moveGripPointsAt(1, { x: 1, y: 1 })
    await t.commit('insert', undefined, undefined, true)
    const look = (d: DbDrawing) => {
      const [one] = d.entities() as DbBlockReference[]
      return [
        one.attrs,
        one.bbox(),
        one.entities().map((e) => [e.typeName, e.bbox()]),
        d.extracts.map((e) => e.attrs.name),
      ]
    }
    const fresh = await client(id)
    // The round trip through JSON reduces both sides to plain data, where -0 and 0 are the same.
    expect(JSON.parse(JSON.stringify(look(fresh.drawing)))).toEqual(JSON.parse(JSON.stringify(look(drawing))))
    // One line in leaf, and the nested reference and the text in door.
    expect(fresh.drawing.extracts.flatMap((e) => (e as DbExtract).entities())).toHaveLength(3)
  })

  test('entities become a block and its reference, which shows them where they were', async () => {
    const { id } = await server.newDrawing()
    const a = await client(id)
    const { drawing } = a
    const first = a.transaction()
    const attrs = { x1: 100, y1: 50, x2: 400, y2: 50 }
    first.newEntity('line', attrs)
    first.newEntity('annotation', { name: 'tag', format: 'D1', direction: 0, position: { x: 120, y: 60 } })
    first.newEntity('tableSet', { position: { x: 100, y: 50 }, rotate: 90 })
    await first.commit('draw', undefined, undefined, true)
    const before = drawing.entities().map((e) => e.bbox())

    const t = a.transaction()
    // The scale of 2 must not be visible: the content has to be stored so that the reference shows
    // the entities at their former size and place.
    const options = { blockName: 'room', basePoint: { x: 100, y: 50 }, entities: drawing.entities(), sx: 2, sy: 2 }
    drawing.addExtract(createDbExtractInTransaction(t, options, drawing).extract)
    await t.commit('block', undefined, undefined, true)
    const fresh = await client(id)
    for (const d of [drawing, fresh.drawing]) {
      const [reference, ...others] = d.entities() as DbBlockReference[]
      expect(others).toEqual([])
      // The text's format has moved into the reference as the value of the field 'tag'.
      expect(reference.attrs.edit).toEqual({ tag: 'D1' })
      const shown = reference.entities().map((e) => e.bbox())
      expect(shown[0]).toEqual(before[0])
      // The rotated table alone sets this size, as the line and the text lie within its bounds.
      expect(size(reference)).toEqual([1500, 1600])
    }
    await a.undo()
    // One undo takes back the whole conversion, with the entities in their former order.
    expect(drawing.entities().map((e) => e.typeName)).toEqual(['line', 'annotation', 'tableSet'])
  })
})
