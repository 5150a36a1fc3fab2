/*
 * Feeds small hand-written OBJ, STL and GLB files to the parsers, with coordinates too large for
 * 32-bit floats to hold exactly. The results must keep their exact form near the origin, and the
 * place object must tell how far they were moved. A place that is passed on to a second file keeps
 * both in one frame.
 */
import { Box3, type Group, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { type FilePlace, parseGlb, parseObj, parseStl } from './meshFiles.ts'

/** Millimetres, as surveyors measure. */
const FAR = 450_000_000

/**
 * The third corner rises along two axes at once, so the box measures the given size in all three
 * directions.
 */
const corners = (x: number, size: number) => [
  [x, FAR, 0],
  [x + size, FAR, 0],
  [x, FAR + size, size],
]

const obj = (x = FAR) =>
  new Blob([
    `${corners(x, 7)
      .map((corner) => `v ${corner.join(' ')}`)
      .join('\n')}\nf 1 2 3\n`,
  ])

const stl = () => {
  const loop = corners(FAR, 640).map((corner) => `vertex ${corner.join(' ')}`)
  return new Blob([`solid a\nfacet normal 0 0 1\nouter loop\n${loop.join('\n')}\nendloop\nendfacet\nendsolid a\n`])
}

/** A triangle of 0.007 m on a node that stands far away. */
function glb(): ArrayBuffer {
  // Metres here, whereas the parsed model is expected to measure 7.
  const points = new Float32Array([0, 0, 0, 0.007, 0, 0, 0, 0.007, -0.007])
  const json = {
    asset: { version: '2.0' },
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0, translation: [FAR / 1000, 0, -FAR / 1000] }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
    accessors: [
      { bufferView: 0, componentType: 5126, count: 3, type: 'VEC3', min: [0, 0, -0.007], max: [0.007, 0.007, 0] },
    ],
    bufferViews: [{ buffer: 0, byteLength: 36 }],
    buffers: [{ byteLength: 36 }],
  }
  const text = new TextEncoder().encode(JSON.stringify(json))
  const length = Math.ceil(text.length / 4) * 4
  // The 28 bytes are the file header of 12 and two chunk headers of 8. Filling with 32, a space,
  // pads the JSON up to a multiple of four.
  const file = new Uint8Array(28 + length + 36).fill(32)
  const view = new DataView(file.buffer)
  const words = [0x46546c67, 2, file.length, length, 0x4e4f534a]
  for (const [i, word] of words.entries()) view.setUint32(4 * i, word, true)
  // Five words of four bytes come before the text.
  file.set(text, 20)
  view.setUint32(20 + length, 36, true)
  view.setUint32(24 + length, 0x004e4942, true)
  file.set(new Uint8Array(points.buffer), 28 + length)
  return file.buffer
}

function boxOf(group: Group) {
  group.updateMatrixWorld(true)
  const box = new Box3().setFromObject(group, true)
  return { size: box.getSize(new Vector3()).toArray().map(Math.round), far: box.getCenter(new Vector3()).length() }
}

test.each([
  ['OBJ', 7, () => parseObj(obj())],
  ['STL', 640, () => parseStl(stl())],
  ['GLB', 7, () => parseGlb(glb())],
])('%s: a model that stands far away keeps its form, near the origin', async (_, size, parse) => {
  const box = boxOf(await parse())
  expect(box.size).toEqual([size, size, size])
  expect(box.far).toBeLessThan(1000)
})

/** A column of 250 in a building of 40 m. */
const column = (x: number) => [
  [x, 0, 0],
  [x + 250, 0, 0],
  [x, 40_000, 3000],
]

test.each([
  [
    'OBJ',
    parseObj,
    (x: number) =>
      `${column(x)
        .map((point) => `v ${point.join(' ')}`)
        .join('\n')}\nf 1 2 3\n`,
  ],
  [
    'STL',
    parseStl,
    (x: number) =>
      `solid\nfacet normal 0 0 1\nouter loop\n${column(x)
        .map((point) => `vertex ${point.join(' ')}`)
        .join('\n')}\nendloop\nendfacet\nendsolid\n`,
  ],
])(
  '%s: a building that stands outside of its site keeps its measures, and tells where it stands',
  async (_, parse, text) => {
    // Near 37,000,001 floats are 4 apart and near 4,000,000,001 they are 256 apart, so unshifted
    // widths would come out as 252 and 256 instead of 250.
    for (const x of [37_000_001, 4_000_000_001]) {
      const place: FilePlace = {}
      const box = new Box3().setFromObject(await parse(new Blob([text(x)]), place))
      expect(box.max.x - box.min.x).toBe(250)
      expect(box.min.add(place.origin!).toArray()).toEqual([x, 0, 0])
    }
  },
)

test('files that are read together keep their distance', async () => {
  const place: FilePlace = {}
  // The first file is read to its end before the second begins, so the second finds the origin
  // already set. With an origin each, the 50 between them would be lost.
  const [first, second] = [await parseObj(obj(), place), await parseObj(obj(FAR + 50), place)]
  const [a, b] = [first, second].map((group) => new Box3().setFromObject(group).min.x)
  expect(b - a).toBeCloseTo(50, 3)
})
