/*
 * Two round trips through the record writer and reader. The first sends a group with many kinds of
 * geometry, a block and letters through msgpack and compares what both sides would draw. The
 * second checks which picture addresses get into a record and which of them make it foreign.
 * Blocks and letters travel beside the record, so the reader gets them before the record is read.
 */
import { decode, encode } from '@msgpack/msgpack'
import { expect, test } from 'vitest'
import type { RenderGeometry } from '#database/core/renderer.ts'
import type { GlyphShape } from './canvas.ts'
import type { GpuGeometry } from './geometry/gpuGeometry.ts'
import type { ImageGeometry } from './geometry/imageGeometry.ts'
import { partsOf } from './parts.ts'
import { type GeometryRecord, RecordReader, RecordWriter } from './records.ts'
import { GpuRenderer } from './renderer.ts'

/**
 * At 4e6 neighbouring 32-bit floats are 0.25 apart, so a row of those would turn 4000000.1 into
 * 4000000. The odd tenth shows whether coordinates keep their full 64 bits.
 */
const square = [
  { x: 0, y: 0 },
  { x: 4e6 + 0.1, y: 0 },
  { x: 4e6, y: 7 },
]
const style = { color: '3', opacity: 20, lineWeightValue: 2 }
const dashes = { name: 'DASHED', patternLength: 3, shapeItems: [{ dashLength: 2 }, { dashLength: -1 }] }
const letter: GlyphShape = { advance: 0.6, areas: [{ points: square, holes: [] }] }

/** Everything but the numbers of geometries, which are new. */
const looksOf = (geometry: RenderGeometry) =>
  JSON.parse(JSON.stringify(partsOf(geometry as GpuGeometry), (key, value) => (key === 'id' ? undefined : value)))

test('every kind of geometry comes back from a file as it was', () => {
  const renderer = new GpuRenderer('#000000')
  // The content has to be set under its name before a block refers to it, as the writer takes it
  // from the block.
  renderer.setExtract('door', [renderer.drawPoints(square, style), renderer.drawPoint(square[1], '1', 4)])
  const block = renderer.newBlockGeometry(
    'door',
    { sx: 2, sy: -1, position: { x: 5, y: 6 }, rotate: 30 },
    [renderer.drawPoints(square, { color: '2' })],
    square,
  )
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
      block,
    ],
    { rotate: 1, translate: { x: 1, y: 2 } },
    { x: 0, y: 50, width: 50, height: 50 },
  )
  const writer = new RecordWriter({
    glyphs: { getGlyph: () => letter },
    pathOf: () => undefined,
    isOwn: (name) => name === 'door',
  })
  const written = writer.geometryToObject(all)
  // The only block is "door", which the host calls its own, and there is no picture, so nothing
  // makes the group foreign.
  expect(written.isForeign).toBe(false)
  // Both maps are spread into lists of pairs, which the loops below take apart again. Fields that
  // are undefined are left out instead of being written as nil.
  const file = encode(
    { ...written, blocks: [...writer.blocks], letters: [...writer.letters] },
    { ignoreUndefined: true },
  )
  const { record, blocks, letters } = decode(file) as {
    record: GeometryRecord
    blocks: [string, GeometryRecord[]][]
    letters: [string, GlyphShape][]
  }
  const reader = new RecordReader((path) => path)
  for (const [name, content] of blocks) reader.addBlock(name, content)
  for (const [key, shape] of letters) reader.addLetter(key, shape)
  expect(looksOf(reader.objectToGeometry(record))).toEqual(looksOf(all))
  // "AA" holds the same character twice in the same font, so its shape is written once.
  expect(letters).toHaveLength(1)
  // The font here names neither bold nor italic, just like the run that was written, so both lead
  // to the same key.
  expect(reader.getGlyph('A', { fontFamily: 'pen' })).toEqual(letter)
})

test('a picture is known by its path, never by an address that opens the session', () => {
  const renderer = new GpuRenderer('#000000')
  const address = 'https://server/file?path=plan.png&token=secret'
  const draw = (sourceHref: string) =>
    renderer.drawImage('md5', { position: square[0], width: 3, height: 2, sourceHref })
  const pathOf = (href: string) => (href === address ? 'plan.png' : undefined)
  const writer = new RecordWriter({ glyphs: undefined, pathOf, isOwn: () => true })
  const { record, isForeign } = writer.geometryToObject(draw(address))
  expect([isForeign, JSON.stringify(record).includes('secret')]).toEqual([false, false])
  const back = new RecordReader((path) => `/now/${path}`).objectToGeometry(record) as ImageGeometry
  expect(back.source).toMatchObject({ sourceId: 'md5', sourceHref: '/now/plan.png' })
  // The host has no path for this address: the record is foreign and keeps no address at all.
  const unknown = writer.geometryToObject(draw('https://elsewhere/?token=secret'))
  expect([unknown.isForeign, JSON.stringify(unknown.record).includes('secret')]).toEqual([true, false])
})
