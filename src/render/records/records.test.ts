/*
 * Sends geometries through the whole round trip: a writer makes items, msgpack encodes and decodes
 * them, and a new reader builds geometries again. What comes back is compared leaf by leaf,
 * without ids. Further tests look at single rules of that trip, such as dissolved groups, the
 * colour of the background and the paths of pictures. The last one checks how a matrix is split
 * into parts.
 */
import { decode, encode } from '@msgpack/msgpack'
import { expect, test } from 'vitest'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { GlyphShape } from '../canvas.ts'
import type { GpuGeometry } from '../geometry/gpuGeometry.ts'
import type { ImageGeometry } from '../geometry/imageGeometry.ts'
import { partsOf } from '../meshes/parts.ts'
import { GpuRenderer } from '../renderer.ts'
import { RecordReader } from './reader.ts'
import type { CacheItem, SixNumbers } from './record.ts'
import { compressContainer, decompose, maskToClip } from './transforms.ts'
import { RecordWriter, type WriterHost } from './writer.ts'

/**
 * The large coordinate needs double precision: near 4e6 a 32-bit float has steps of 0.25, so
 * 4000000.1 would come back as 4000000.
 */
const square = [
  { x: 0, y: 0 },
  { x: 4e6 + 0.1, y: 0 },
  { x: 4e6, y: 7 },
]
const style = { color: '3', opacity: 20, lineWeightValue: 2 }
const dashes = { name: 'DASHED', patternLength: 3, shapeItems: [{ dashLength: 2 }, { dashLength: -1 }] }
const letter: GlyphShape = { advance: 0.6, areas: [{ points: square, holes: [] }] }

const renderer = new GpuRenderer('#000000')
const entity = { id: '1', order: 5, bbox: () => ({ minX: 0, minY: 0, maxX: 1, maxY: 1 }) as never }
/**
 * Unless a test says otherwise, no picture has a known path and every block belongs to the
 * drawing.
 */
const newWriter = (host: Partial<WriterHost> = {}) =>
  new RecordWriter({
    glyphs: { getGlyph: () => letter },
    background: '#000000',
    pathOf: () => undefined,
    isOwn: () => true,
    ...host,
  })

/** As it comes back from a file on a later visit. */
function visitAgain(items: CacheItem[], background = '#ffffff') {
  const reader = new RecordReader({ background, addressOf: (path) => `/now/${path}` })
  // Without `ignoreUndefined`, fields that are undefined would be written as nil and read as null.
  const read = decode(encode(items, { ignoreUndefined: true })) as CacheItem[]
  // The filter also does the loading: `addShared` stores blocks and letters as it passes them, and
  // what it answers false for is the entity.
  const [item] = read.filter((one) => !reader.addShared(one))
  return { reader, geometry: reader.objectToGeometry(item) as GpuGeometry }
}

/** Everything but the numbers of geometries, which are new. */
const looksOf = (geometry: RenderGeometry) =>
  JSON.parse(JSON.stringify(partsOf(geometry as GpuGeometry), (key, value) => (key === 'id' ? undefined : value)))

test('every kind of geometry comes back from a file as it was', () => {
  renderer.setExtract('door', [renderer.drawPoints(square, style), renderer.drawPoint(square[1], '1', 4)])
  const block = renderer.newBlockGeometry(
    'door',
    { sx: 2, sy: -1, position: { x: 5, y: 6 }, rotate: 30 },
    [renderer.drawPoints(square, { color: '2' })],
    square,
  )
  // Puts the kinds of leaves next to a block that is used twice, the second time turned by a
  // quarter, doubled in size and moved by (7, 8). The group around them adds a transform, a mask
  // and an outline.
  const all = renderer.drawSubGeometries(
    [
      renderer.drawPoints(square, { ...style, lineType: dashes, lineTypeScale: 3 }),
      renderer.drawPolyline(
        [{ type: 'line', startPoint: square[0], endPoint: square[2], startWidth: 1, endWidth: 2 }],
        style,
      ),
      renderer.drawXLine(square[0], { x: 1, y: 0 }, '1', 100),
      renderer.drawMeshPoints(square, { type: 'LINEAR', colors: ['#ff0000', '#00ff00'] }, { displayInTopLevel: true }),
      renderer.drawHatchPattern(
        {
          patterns: [{ angle: 1, base: square[0], offset: { x: 0, y: 3 }, dashes: [1, -1] }],
          loops: [square],
        } as never,
        style,
      ),
      renderer.drawLetters(
        [{ text: 'AA', fontFamily: 'pen', size: 2, matrix: { a: 1, b: 0, c: 0, d: 1, tx: 3, ty: 4 } }],
        style,
      ),
      renderer.drawSubGeometries([block, renderer.transformGeometry(block, new Matrix(0, 2, -2, 0, 7, 8))]),
    ],
    { rotate: 1, translate: { x: 1, y: 2 } },
    { x: 0, y: 50, width: 50, height: 50 },
    square,
  )
  const writer = newWriter()
  const item = writer.geometryToObject(entity, all)
  // With every block owned and no picture drawn, nothing marks the item as "passing".
  expect(item.status).toBeUndefined()
  const shared = writer.takeShared()
  // The text has two equal letters and the block stands in two places, yet each is shared once.
  // The letter comes first because the text is visited before the block.
  expect(shared.map(({ id }) => id)).toEqual(['letter A pen', 'block door'])
  const { reader, geometry } = visitAgain([...shared, item])
  expect(looksOf(geometry)).toEqual(looksOf(all))
  expect(reader.getGlyph('A', { fontFamily: 'pen' })).toEqual(letter)
})

test('groups that only group are not kept, and what remains is the entity itself', () => {
  const line = () => renderer.drawPoints(square, style)
  const group = (...parts: RenderGeometry[]) => renderer.drawSubGeometries(parts)
  const shiftOf = (geometry: RenderGeometry) => {
    const { geos } = newWriter().geometryToObject(entity, geometry)
    // Index 4 is tx, so each record is reduced to its kind and its shift in x.
    return geos.map(({ type, transform }) => [type, transform?.[4]])
  }
  // A group without parts is replaced by nothing, which leaves an item with no records.
  expect(shiftOf(group())).toEqual([])
  expect(shiftOf(group(group(line())))).toEqual([['line', undefined]])
  const moved = renderer.transformGeometry(line(), new Matrix().translate(10, 0))
  const still = renderer.transformGeometry(line(), new Matrix())
  const turned = renderer.drawSubGeometries([line()], { translate: { x: 3, y: 0 } })
  // Both plain groups vanish. The line moved by 10 keeps its shift, the identity matrix leaves no
  // transform behind, and the group moved by 3 stays, since dropping it would lose the shift.
  expect(shiftOf(group(moved, group(still, turned)))).toEqual([
    ['line', 10],
    ['line', undefined],
    ['container', 3],
  ])
  const { geometry } = visitAgain([newWriter().geometryToObject(entity, group(line(), group(line(), line())))])
  // One line beside a nested group of two becomes three parts at the same level.
  expect(geometry.geometries).toHaveLength(3)
  expect(visitAgain([newWriter().geometryToObject(entity, group())]).geometry).toBeUndefined()

  // What was moved before it is moved as part of a whole, with its border.
  const doubled: SixNumbers = [2, 0, 0, 2, 0, 0]
  const border = { points: square, holes: [] }
  const [whole] = compressContainer(
    [{ type: 'container', children: [{ type: 'line', transform: [1, 0, 0, 1, 5, 0], mask: border }] }],
    doubled,
  )
  // The shift of 5 is doubled to 10, because the record's own transform is applied before the
  // inherited one.
  expect(whole.transform).toEqual([2, 0, 0, 2, 10, 0])
  // The border follows the inherited matrix alone: (4e6, 7) is doubled without the shift of 5
  // being added.
  expect(whole.mask?.points[2]).toEqual({ x: 8e6, y: 14 })
  // A hole that is empty cuts nothing out.
  expect(maskToClip({ points: square, holes: [[], square] })?.rings).toHaveLength(2)
})

test('what covers things in the colour of the background follows it', () => {
  const item = newWriter().geometryToObject(entity, renderer.drawMeshPoints(square, '#000000', { fixColor: true }))
  expect(looksOf(visitAgain([item], '#123456').geometry)[0].leaf).toMatchObject({ color: '#123456', fixColor: true })
})

test('a picture is known by its path, never by an address that opens the session', () => {
  const address = 'https://server/file?path=plan.png&token=secret'
  const draw = (sourceHref: string) =>
    renderer.drawImage('md5', { position: square[0], width: 3, height: 2, sourceHref })
  // The host knows the path of one address and answers undefined for others.
  const writer = newWriter({ pathOf: (href) => (href === address ? 'plan.png' : undefined) })
  const item = writer.geometryToObject(entity, draw(address))
  expect([item.status, JSON.stringify(item).includes('secret')]).toEqual([undefined, false])
  const { source } = visitAgain([item]).geometry as ImageGeometry
  // The path is joined to an address by the reading host, so the result differs from the address
  // that was drawn.
  expect(source).toMatchObject({ sourceId: 'md5', sourceHref: '/now/plan.png' })
  const unknown = writer.geometryToObject(entity, draw('https://elsewhere/?token=secret'))
  // Without a path the record keeps no address at all, and the item is marked "passing" so that
  // the entity is drawn again.
  expect([unknown.status, JSON.stringify(unknown).includes('secret')]).toEqual(['passing', false])
})

// Turning after scaling gives a rotation and no skew. The sheared matrix has c = 1 and d = 1,
// which gives a skew of a quarter of pi in x and no rotation.
test.for([
  ['turned', new Matrix().scale(2, 3).rotate(0.5).translate(7, 8), 0.5, [0, 0]],
  ['sheared', new Matrix(1, 0, 1, 1), 0, [Math.PI / 4, 0]],
] as const)('a %s matrix in parts', ([, matrix, rotation, [x, y]]) => {
  const zero = { x: 0, y: 0 }
  // The rotation of 9 is there to be overwritten; the pivot is read and has to stay.
  const parts = decompose({ position: zero, scale: zero, skew: zero, pivot: { x: 1, y: 0 }, rotation: 9 }, matrix)
  expect(parts.rotation).toBeCloseTo(rotation)
  expect(parts.skew.x).toBeCloseTo(x)
  expect(parts.skew.y).toBeCloseTo(y)
  // The pivot lies where the matrix puts it.
  const { tx, ty, a, b } = matrix
  expect(parts.position).toEqual({ x: tx + a, y: ty + b })
})
