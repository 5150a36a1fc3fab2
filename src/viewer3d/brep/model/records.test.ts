/*
 * Checks the records below the level of a whole loaded model: reading and writing attributes,
 * finding records in a store, turning descriptions into shapes, and the formulas of curves and
 * surfaces. Most inputs are small literals whose results can be worked out by hand. Records come
 * either straight from a store's `create` or through `createTopo`, which also links curves and
 * surfaces to their basis. The last test needs no store, since it cuts points out of plain lists.
 */
import { Matrix4, Vector3 } from 'three'
import { describe, expect, test, vi } from 'vitest'
import type { TopologyItem } from '#common/protocol/solids.ts'
import type { BSplineCurve3d, Ellipse3d, OffsetCurve3d, TopoCurve3d, TrimmedCurve3d } from './curves.ts'
import { kinds } from './kinds.ts'
import { createTopo } from './loading.ts'
import { ACCESSOR, kind, Model, READER, WRITER } from './record.ts'
import type { TVertex } from './shapes.ts'
import { DataStore } from './store.ts'
import type { CylindricalSurface, Plane, RevolutionSurface, TopoCurvedSurface } from './surfaces.ts'
import { getEdgesTriPoints, getFacesTriPoints } from './triangles.ts'

const newStore = () => new DataStore(Object.values(kinds))
const near = (actual: Vector3 | undefined, ...expected: [number, number, number]) =>
  expect(actual!.distanceTo(new Vector3(...expected))).toBeLessThan(1e-9)

describe('records', () => {
  const onChange = vi.fn()
  // `kind` puts these operations on the prototype, `onChange` included, and that is where `WRITER`
  // finds the listener. The mock is therefore shared by all samples.
  class Sample extends kind(Model, 'sample', {
    onChange,
    size: READER('size', 7),
    setSize: WRITER('size', 7),
    list: ACCESSOR<number[]>('list', []),
  }) {}

  test('read, write and tell of changes only', () => {
    const record = new Sample({ size: 0, tolerance: 0, point: { x: 1 } })
    // `READER` falls back only on null or undefined, so a stored 0 stays 0. `get` with a default
    // replaces the 0 as well, which the next line shows with `tolerance`.
    expect([record.size(), new Sample().size()]).toEqual([0, 7])
    expect([record.get('tolerance', 1), record.get('tolerance')]).toEqual([1, 0])
    // The second call finds the value already there and returns before it tells the listener, so
    // one change is recorded.
    expect(record.setSize(3).setSize(3).size()).toBe(3)
    expect(onChange.mock.calls.map(([name, value]) => [name, value])).toEqual([['size', 3]])
    // An empty default is cloned at each read, so this 1 goes into a list that nobody keeps. If
    // the default itself were handed out, both reads below would give [1].
    record.list().push(1)
    expect([record.list(), new Sample().list()]).toEqual([[], []])
    record.list([4])
    expect(record.toJSON()).toEqual({ size: 3, tolerance: 0, point: { x: 1 }, list: [4] })
  })

  test('share nothing with what they are made from', () => {
    const point = { x: 1 }
    const record = new Sample({ point })
    point.x = 2
    expect(record.get('point')).toEqual({ x: 1 })
  })

  test('find each other by their identifiers, also where a file gives one twice', () => {
    const store = newStore()
    // On a plain object, `__proto__` and `constructor` would reach inherited properties; as
    // identifiers they must behave like any other text.
    const first = store.create('tVertex', { id: '__proto__', occId: 'a' })
    const second = store.create('tVertex', { id: '__proto__' })
    expect(store.get('__proto__')).toBe(first)
    // The first record keeps the identifier. The second is found by its own `id`, which must
    // therefore differ from the one it was given.
    expect([store.get(second.id), store.get(second.cid)]).toEqual([second, second])
    expect(store.getModelByOccId('a')).toBe(first)
    expect(store.get('constructor')).toBeUndefined()
    expect(() => store.register('tVertex', () => first)).toThrow('duplicate type: tVertex')
    // Coordinates given as text come back as numbers.
    expect(store.create<TVertex>('tVertex', { pnt: { x: '1.5', y: '2', z: '0' } }).point()).toEqual({
      x: 1.5,
      y: 2,
      z: 0,
    })
  })
})

describe('descriptions', () => {
  const compound = (index: number, subShapes: number[]) => ({ index, type: 'compound', id: `c${index}`, subShapes })
  // The least that has a size: a solid that holds an edge directly, without shell, face or wire.
  // It takes up two indices, `index` for the edge and the next for the solid.
  const solid = (index: number, length: number) => [
    { index, type: 'edge', length },
    { index: index + 1, type: 'solid', subShapes: [index] },
  ]
  const topo = (shapes: TopologyItem[]) => createTopo({ curve2ds: [], curve3ds: [], surfaces: [], shapes }, newStore())

  test('the last compound with a solid of some size is the model', () => {
    // `c2` is taken first, then replaced by `c5`, although the edge in that one is shorter. `c6`
    // comes last but holds no solid, so it doesn't count.
    const shapes = [...solid(0, 5), compound(2, [1]), ...solid(3, 1), compound(5, [4]), compound(6, [])]
    expect(topo(shapes).id).toBe('c5')
    // Without any compound in the list, an empty one is made.
    expect(topo(solid(0, 5)).subShapes()).toEqual([])
  })

  test('a shape that comes too late is missing, and the log says so', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    // Shapes are converted in the order of the list, and the compound asks for index 1 before that
    // has been made.
    const shapes = [{ ...compound(0, [1]), subShapeOrients: ['i'] }, ...solid(1, 5)]
    topo(shapes)
    expect(log.mock.calls.flat()).toEqual(['orient turn out to be internal or external', '没有找到 shape 数据'])
    log.mockRestore()
  })

  test('curves and surfaces know what they are made from, in whatever order they come', () => {
    // Basis references are indices that may point further down the list. They can be resolved
    // because `createTopo` makes all the records before it links the first.
    const store = newStore()
    const circle = { type: 'circle3d', radius: 2, loc: { x: 1, y: 0, z: 0 }, vDir: { x: 0, y: 0, z: 1 } }
    createTopo(
      {
        curve2ds: [],
        curve3ds: [
          { index: 0, type: 'trimmedCurve3d', basisCurve: 2, min: 0, max: Math.PI },
          { index: 1, type: 'offsetCurve3d', basisCurve: 2, distance: 3 },
          { index: 2, ...circle, vxDir: { x: 1, y: 0, z: 0 } },
          { index: 3, type: 'trimmedCurve3d', basisCurve: 4, min: 2, max: 6 },
          { index: 4, type: 'line3d', vDir: { x: 1, y: 0, z: 0 } },
        ],
        surfaces: [
          { index: 0, type: 'offsetSurface', basisSurface: 1, distance: 3 },
          { index: 1, type: 'plane', vDir: { x: 1, y: 0, z: 0 } },
        ],
        shapes: [],
      },
      store,
    )
    const [trimmed, offset, basis] = [0, 1, 2].map((index) => store.getItem('curve3d', index) as TopoCurve3d)
    expect((trimmed as TrimmedCurve3d).getBasicCurve()).toBe(basis)
    // The circle has its centre at x = 1 and radius 2, so half a turn ends at 1 - 2 = -1.
    near(trimmed.startEnd()!.end, -1, 0, 0)
    // The offset of 3 widens the radius to 5, which gives 1 + 5 = 6 at parameter 0.
    near((offset as OffsetCurve3d).at(0).point, 6, 0, 0)
    // The line runs along x from parameter 2 to 6, with its middle at 4.
    near((store.getItem('curve3d', 3) as TopoCurve3d).curveCenter(), 4, 0, 0)
    const surface = store.getItem('surface', 0) as TopoCurvedSurface
    near(surface.direction(), 1, 0, 0)
    expect(surface.isFlat()).toBe(true)
  })
})

describe('curves and surfaces', () => {
  const store = newStore()
  const make = <T extends Model>(typeName: string, attrs: object) => store.create<T>(typeName, { ...attrs })

  test('arcs of ellipses end on them, whole ones have no ends', () => {
    const ellipse = make<Ellipse3d>('ellipse3d', {
      rx: 3,
      ry: 2,
      vDir: { x: 0, y: 0, z: 1 },
      vxDir: { x: 1, y: 0, z: 0 },
    })
    near(ellipse.startEnd(0, Math.PI / 2)!.end, 0, 2, 0)
    // After a full turn start and end would coincide, and the answer is `undefined` instead of the
    // same point twice.
    expect(ellipse.startEnd(0, 2 * Math.PI)).toBeUndefined()
    expect(ellipse.parameterOf(ellipse.at(0.7).point)).toBeCloseTo(0.7)
  })

  test('a closed spline has its seam once among its knots', () => {
    const poles = [0, 1, 2, 3, 4, 5].map((i) => ({
      x: Math.cos((i * Math.PI) / 3),
      y: Math.sin((i * Math.PI) / 3),
      z: 1,
    }))
    const knots = [0, 1, 2, 3, 4, 5, 6]
    const attrs = { degree: 3, knots, mults: knots.map(() => 1), poles, periodic: true }
    const points = make<BSplineCurve3d>('bSplineCurve3d', attrs).getKnotsPoints()
    // There are seven knots, but the last one falls on the same point as the first.
    expect(points).toHaveLength(6)
    // The poles are spread evenly about (0, 0, 1), so the mean of the six points is that centre. A
    // seam counted twice would pull it to one side.
    near(points.reduce((sum, point) => sum.add(point), new Vector3()).divideScalar(6), 0, 0, 1)
  })

  // The directions include one that isn't of unit length and one that almost coincides with z,
  // where a poorly chosen helper axis would give a cross product close to zero.
  test.each([
    { x: 0, y: 0, z: 1 },
    { x: 0, y: 0, z: -2 },
    { x: 1, y: 1, z: 0 },
    { x: 0.001, y: 0, z: 1 },
  ])('a surface turned about %o has a right-handed frame', (direction) => {
    const surface = make<RevolutionSurface>('revolutionSurface', { direction })
    for (const reversed of [false, true]) {
      const [x, y, z] = [surface.xDirection(reversed), surface.yDirection(reversed), surface.direction(reversed)]
      expect(x.length()).toBeCloseTo(1)
      // `cross` overwrites `x` with the result, so the length of `x` is tested before.
      near(x.cross(y), z.x, z.y, z.z)
    }
  })

  test('derivatives', () => {
    const frame = { vDir: { x: 0, y: 0, z: 1 }, vxDir: { x: 1, y: 0, z: 0 }, vyDir: { x: 0, y: 1, z: 0 } }
    const cylinder = make<CylindricalSurface>('cylindricalSurface', { ...frame, radius: 2, loc: { x: 5, y: 0, z: 0 } })
    const [point, d1u, d1v] = [new Vector3(), new Vector3(), new Vector3()]
    // `d1` writes into the three vectors passed to it. At a quarter turn the point is (5 + 0, 2,
    // 3), and the derivative by angle is (-2, 0, 0).
    cylinder.d1(Math.PI / 2, 3, point, d1u, d1v)
    near(point, 5, 2, 3)
    near(d1u, -2, 0, 0)
    near(cylinder.dN(0, 0, 2, 0), -2, 0, 0)
    // Height and angle don't affect each other on a cylinder, so the mixed derivative is zero.
    near(cylinder.dN(0, 0, 1, 1), 0, 0, 0)
    const plane = make<Plane>('plane', {
      vDir: { x: 1, y: 0, z: 0 },
      vyDir: { x: 0, y: 0, z: 1 },
      loc: { x: 4, y: 1, z: 1 },
    })
    // The point lies (0, 2, 5) from `loc`. No x axis is given; it follows from the other two as
    // the world's y, hence 2 along it and 5 along z. `d1` then leads back to the same point.
    const { x, y } = plane.planeParameters({ x: 4, y: 3, z: 6 })
    expect([x, y]).toEqual([2, 5])
    plane.d1(x, y, point, d1u, d1v)
    near(point, 4, 3, 6)
  })
})

test('points of edges and faces come from runs in a common list', () => {
  // `count` is a number of indices, and each run begins where the one before ended: 'closed' takes
  // 0, 1, 1, 2, 2, 0 and 'open' takes 2, 3. The pairs are segments, so shared points appear once,
  // and the closed run doesn't repeat its first.
  const data = { points: [0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0], triangles: [0, 1, 1, 2, 2, 0, 2, 3] }
  const source = {
    edges: [
      { id: 'closed', count: 6 },
      { id: 'open', count: 2 },
    ],
    edgeTriangulations: [data],
    faces: [[{ id: 'a', count: 3 }], [{ id: 'b', count: 3 }]],
    triangulations: [data, { points: data.points, triangles: [3, 2, 1] }],
  }
  const matrix = new Matrix4().makeTranslation(10, 0, 0)
  const edges = getEdgesTriPoints(source, matrix)
  expect([...edges].map(([id, points]) => [id, points.map(({ x, y }) => [x, y])])).toEqual([
    [
      'closed',
      [
        [10, 0],
        [11, 0],
        [11, 1],
      ],
    ],
    [
      'open',
      [
        [11, 1],
        [10, 1],
      ],
    ],
  ])
  // Each group of faces has a triangulation of its own and counts from its beginning. So 'b'
  // starts with index 3 of the second list, the point (0, 1, 0), which the matrix moves to x = 10.
  const faces = getFacesTriPoints(source, matrix)
  expect([faces.get('a')!.length, faces.get('b')![0].toArray()]).toEqual([3, [10, 1, 0]])
})
