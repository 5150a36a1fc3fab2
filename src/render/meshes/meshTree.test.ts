/*
 * Fills a MeshTree with line shapes until its meshes overflow, then looks at how the pieces were
 * divided. Each test gets a table, mesh list and tree of its own from one fixture. It adds pieces
 * and finds them again through the table, since cuts and rebuilds give a piece another mesh and
 * another start. The checks compare places, vertex counts and the boxes of meshes.
 */
import { expect, test, vi } from 'vitest'
import type { Bbox } from '#geometry/base/types.ts'
import { MAX_VERTICES, Shape } from './mesh.ts'
import { MeshList, MeshTree, type Prospect } from './meshTree.ts'
import { PieceTable } from './pieces.ts'

function fixture(prospect?: Prospect) {
  const table = new PieceTable()
  const meshes = new MeshList()
  const tree = new MeshTree('line', meshes, table, () => prospect)
  const shape = new Shape()
  const add = (points: [x: number, y: number][]) => {
    const piece = table.allocate(1)
    // One shape serves all pieces, so it begins anew each time; n points give n vertices and 2(n -
    // 1) indices.
    shape.begin('line')
    points.forEach(([x, y], i) => {
      shape.vertex(x, y)
      if (i) shape.line(i - 1, i)
    })
    tree.addMesh(shape, piece)
    return piece
  }
  const boxOf = (piece: number): Bbox => meshes.get(table.mesh[piece]).bboxOf(table.start[piece], table.count[piece])
  const remove = (piece: number) => {
    // Comes before the release, as start and count still have to say which indices to remove.
    meshes.get(table.mesh[piece]).remove(table.start[piece], table.count[piece])
    table.release(piece, 1)
  }
  return { table, meshes, tree, add, boxOf, remove }
}

/**
 * Cells are 100 apart, 300 to a row: 301 lies at (4e8 + 100, 3e8 + 100). Neighbouring 32-bit
 * floats are 32 apart at 4e8, too coarse for a line of 10 by 5.
 */
const grid = (i: number): [number, number] => [4e8 + 100 * (i % 300), 3e8 + 100 * Math.floor(i / 300)]

test('full meshes are cut into halves that lie apart, and every piece keeps its place', () => {
  const { tree, add, boxOf } = fixture()
  const pieces = Array.from({ length: 90_000 }, (_, i) => {
    // 7919 shares no factor with 90,000, so each cell is met once, in scattered order.
    const [x, y] = grid((i * 7919) % 90_000)
    return {
      piece: add([
        [x, y],
        [x + 10, y + 5],
      ]),
      x,
      y,
    }
  })
  expect(tree.all.length).toBeGreaterThan(2)
  for (const mesh of tree.all) expect(mesh.vertexCount).toBeLessThanOrEqual(MAX_VERTICES)
  for (const { piece, x, y } of pieces) {
    const box = boxOf(piece)
    // Only a misplaced piece gets to the expectation, which then fails in any case and shows the
    // box beside the place.
    if (Math.abs(box.minX - x) + Math.abs(box.minY - y) + Math.abs(box.maxX - x - 10) > 1e-4)
      expect(box).toEqual({ x, y })
  }
  const size = ({ minX, minY, maxX, maxY }: Bbox) => (maxX - minX) * (maxY - minY)
  // The drawing covers about 30,000 by 30,000. Meshes that each spread over all of it would add up
  // to a multiple of that.
  const together = tree.all.reduce((sum, mesh) => sum + size(mesh.bbox), 0)
  expect(together).toBeLessThan(1.1 * 30_000 * 30_000)
})

test('what is known to come finds its regions ready: none is full before the drawing is there', () => {
  const prospect = {
    before: 0,
    share: 0,
    places: () => Array.from({ length: 900 }, (_, i) => grid(100 * i)).map(([x, y]) => ({ x, y })),
  }
  const { tree, add, boxOf, meshes } = fixture(prospect)
  const createMesh = vi.spyOn(meshes, 'createMesh')
  const pieces = Array.from({ length: 90_000 }, (_, i) => {
    // Set before the piece is added, because the tree asks for it in the midst of adding. With a
    // third drawn, some 60,000 vertices lead it to expect 180,000.
    prospect.share = (i + 1) / 90_000
    const [x, y] = grid((i * 7919) % 90_000)
    return {
      x,
      piece: add([
        [x, y],
        [x + 10, y + 5],
      ]),
    }
  })
  // One for the beginning, then one for each region.
  expect(createMesh).toHaveBeenCalledTimes(1 + tree.all.length)
  expect(tree.all.length).toBeGreaterThan(2)
  // Two vertices for each of 90,000 lines; every mesh counts one more that belongs to no piece.
  expect(tree.all.reduce((sum, mesh) => sum + mesh.vertexCount - 1, 0)).toBe(180_000)
  expect(pieces.filter(({ piece, x }) => Math.abs(boxOf(piece).minX - x) > 1e-4)).toEqual([])
  for (const { bbox } of tree.all) expect((bbox.maxX - bbox.minX) * (bbox.maxY - bbox.minY)).toBeLessThan(0.6 * 9e8)
})

test('a large drawing has larger meshes, not ever more of them', () => {
  const { tree, add, boxOf } = fixture()
  const pieces = Array.from({ length: 900 }, (_, i) => {
    const [x, y] = grid((i * 7919) % 900)
    return { x, piece: add(Array.from({ length: 2000 }, (_, k) => [x + k / 100, y + (k % 2)])) }
  })
  // Cutting stops at 16 regions. After that a full mesh gets twice the room, which is how 1.8
  // million vertices fit.
  expect(tree.all.length).toBeLessThan(20)
  expect(tree.all.reduce((sum, mesh) => sum + mesh.vertexCount - 1, 0)).toBe(900 * 2000)
  expect(pieces.filter(({ piece, x }) => Math.abs(boxOf(piece).minX - x) > 1e-4)).toEqual([])
})

test.each([
  ['far away', [1e9, 1e9], [1e9 + 1, 1e9], 1e-4],
  ['out of sight', [1e15, 0], [1e15 + 4, 0], 1e-4],
  ['without an end', [0, 0], [1e15, 0], 10],
] as const)('one entity %s does not make the others coarse, whichever comes first', (_, from, to, exact) => {
  const { add, boxOf, remove } = fixture()
  const far = () => add([[...from], [...to]])
  const near = (x: number) => ({
    x,
    piece: add([
      [x, 1],
      [x + 1, 2],
    ]),
  })
  const first = far()
  const pieces = [near(12.345678)]
  const second = far()
  pieces.push(near(0.000123))
  for (const piece of [first, second]) expect(Math.abs(boxOf(piece).maxX - to[0])).toBeLessThan(exact)
  remove(second)
  pieces.push(near(7.654321))
  // Three digits mean less than 0.0005 off, even beside a line that reaches 1e15.
  for (const { x, piece } of pieces) expect(boxOf(piece).minX).toBeCloseTo(x, 3)
})

test('gaps that removals leave are closed', () => {
  const { tree, add, remove, boxOf } = fixture()
  const pieces = Array.from({ length: 1000 }, (_, i) =>
    add([
      [i, 0],
      [i, 1],
    ]),
  )
  pieces.slice(0, 900).forEach(remove)
  // 1800 of 2000 indices are dead, more than MIN_DEAD and more than half, so the mesh is rebuilt
  // from the 100 pieces left.
  tree.tidy()
  expect(tree.all.map((mesh) => [mesh.indexCount, mesh.dead])).toEqual([[200, 0]])
  expect(boxOf(pieces[950]).minX).toBeCloseTo(950)
  expect(tree.all[0].bbox.minX).toBeCloseTo(900)
  pieces.slice(900).forEach(remove)
  // Now all 200 indices are dead: the mesh is cleared where it stands and stays in the list.
  tree.tidy()
  expect(tree.all.map((mesh) => mesh.indexCount)).toEqual([0])
})

test('crowds at one place, and pieces too large for a mesh', () => {
  const { tree, add, boxOf } = fixture()
  for (let i = 0; i < 40_000; i++)
    add([
      [5, 5],
      [5, 6],
    ])
  const long = add(Array.from({ length: 70_000 }, (_, i) => [i, i]))
  // Two halves of the crowd, shared out by count because no cut can part equal places, and a mesh
  // for the long piece alone.
  expect(tree.all.length).toBe(3)
  expect(boxOf(long).maxX).toBeCloseTo(69_999)
})
