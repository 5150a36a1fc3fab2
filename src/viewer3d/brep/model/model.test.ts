/*
 * Loads sample solids, or bodies built on the spot, and questions the records that come out about
 * outlines, neighbours, kinds of edges and positions. A description goes from a sample maker or
 * `solidModel` into `loadBrepModel`; the checks then read the solid, its faces and the adjoin
 * store. Several tests alter the description between making and loading it. What reaches the
 * console is collected in `faults` and counts as a result. Each successful load also replaces the
 * current store, a state that outlasts the single test.
 */
import { Matrix4, Quaternion, type Vector3 } from 'three'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { bore, circle, place, push, rectangle, standing, turn, vec, type Body } from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { sampleModels } from '#server/sample/solids/index.ts'
import type { ShapeItem, SolidModel } from '#common/protocol/solids.ts'
import { getAdjoinStore, getDataStore } from './current.ts'
import type { TFace } from './face.ts'
import { type BrepModel, loadBrepModel } from './loading.ts'
import { merageCollinearEdge } from './mergedEdges.ts'
import { getOf, TEdge, type TSolid } from './shapes.ts'

let faults: unknown[][] = []
// The spies look `faults` up when they are called, so their messages land in the list of the
// running test. Without the reset, checks on its exact contents would also see what earlier tests
// logged.
beforeEach(() => {
  faults = []
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockImplementation((...t) => faults.push(t))
})
afterEach(() => vi.restoreAllMocks())

const load = ({ topology, triangulations }: SolidModel) => loadBrepModel(topology, triangulations)
const loadBody = (body: Body, matrix?: Matrix4) =>
  load(solidModel('Model', [{ name: 'Body', body: matrix ? place(body, matrix) : body }]))
const solidOf = ({ compound }: BrepModel) => compound.getMaxSolid() as TSolid
/**
 * For unit vectors, a dot product above 0.999 allows about 2.6 degrees between them. The first
 * plane that fits is taken, so on a stepped body it may be either level.
 */
const facing = (model: BrepModel, direction: Vector3): TFace =>
  solidOf(model)
    .getAllPlane()
    .find((face) => face.direction().dot(direction) > 0.999)!
/**
 * A missing point leaves `undefined` to compare, which `toBeLessThan` rejects, so it can't pass as
 * near.
 */
const near = (actual: { x: number; y: number; z: number } | undefined, x: number, y: number, z: number) => {
  expect(actual && Math.hypot(actual.x - x, actual.y - y, actual.z - z)).toBeLessThan(1e-6)
}

const up = vec(0, 0, 1)
/**
 * The circle has radius 8 about the origin, and `standing` moves it to (30, 25). Tests below count
 * on that centre and on the height of 10.
 */
const plate = () => bore(push(rectangle(0, 0, 80, 50), 10), circle(0, 0, 8), 10, standing(vec(30, 25)))

test.each(Object.entries(sampleModels))('%s is a whole model', (_name, make) => {
  const source = make()
  const { compound, store, adjoin } = load(source)
  expect(faults).toEqual([])
  expect(compound.get('name')).toBe(source.name)
  expect(getDataStore()).toBe(store)
  for (const solid of compound.getAllSolid()) {
    const box = solid.bBox3().expandByScalar(1e-6)
    for (const face of solid.getFaces()) {
      // Neighbours are listed by wire, hence `flat`. Bordering is mutual: a face missing from its
      // neighbour's list means that `fill` linked one side only.
      const neighbours = adjoin.getAdjoinFaces(face)?.flat() ?? []
      for (const id of neighbours) expect(adjoin.getAdjoinFaces(id)!.flat()).toContain(face.id)
      // Triangles run counter-clockwise when they are seen from outside.
      const [a, b, c] = face.get<Vector3[]>('points')
      const outwards = b.clone().sub(a).cross(c.clone().sub(a)).normalize()
      // On a curved wall the centre of a triangle lies slightly off the surface, and the normal
      // there may differ from the flat triangle's. The limit of 0.99 leaves about 8 degrees for
      // that.
      const middle = a.clone().add(b).add(c).divideScalar(3)
      expect(face.normalAt(middle).dot(outwards)).toBeGreaterThan(0.99)
      expect(box.containsPoint(a)).toBe(true)
    }
    for (const edge of solid.getEdges()) {
      expect(adjoin.getEdgeDirection(edge)).toBeDefined()
      const { start, end } = edge.ends()!
      // `min` has to belong to the start and `max` to the end; on an open edge, limits in the
      // wrong order fail here even if the curve itself is right.
      const { curve3d, min, max } = edge.get3DEdge()!
      near(curve3d.at(min).point, start.x, start.y, start.z)
      near(curve3d.at(max).point, end.x, end.y, end.z)
    }
  }
})

describe('several models', () => {
  test('stay open side by side, each with its own numbers', () => {
    const box = loadBody(push(rectangle(0, 0, 40, 30), 20))
    const top = facing(box, up)
    const other = loadBody(plate())
    // Twelve edges of the block, and three more that the bore adds.
    expect(other.store.getAllOf(TEdge)).toHaveLength(15)
    expect(getAdjoinStore()).toBe(other.adjoin)
    // By now the current store is that of the plate, so the older face must find its vertices and
    // neighbours through its own `store`.
    expect(top.vertices().boundarys).toHaveLength(4)
    expect(top.store.adjoin.getAdjoinFaces(top)!.map((faces) => faces.length)).toEqual([4])
    near(top.getCenter(), 20, 15, 20)
  })

  test('one that is refused leaves the last in force, a gap is only reported', () => {
    const box = loadBody(push(rectangle(0, 0, 40, 30), 20))
    const source = sampleModels.Box()
    // Plain objects inherit a property of this name, so a careless lookup of kinds would find
    // something. The error arises while records are made, before `setCurrentStore` is reached.
    source.topology.surfaces[2].type = 'constructor'
    expect(() => load(source)).toThrow('unknown type: constructor')
    expect(getDataStore()).toBe(box.store)

    const gap = sampleModels.Box()
    // Items carry their own `index`, so removing the first one doesn't shift the references to the
    // others: one edge of twelve loses its curve and eleven keep a direction.
    gap.topology.curve3ds.shift()
    const model = load(gap)
    expect(faults.flat()).toEqual(['没有找到 curve3d 数据'])
    const edges = solidOf(model).getEdges()
    expect(edges.filter((edge) => model.adjoin.getEdgeDirection(edge))).toHaveLength(11)
    expect(edges.every((edge) => edge.curveCenter())).toBe(true)
  })

  test('an edge goes by what is left of its description', () => {
    const source = sampleModels.Box()
    const [first, second, third, ...others] = source.topology.shapes.filter(({ type }) => type === 'edge')
    const curveOf = (edge: ShapeItem) =>
      source.topology.curve3ds.find(({ index }) => index === edge.geometry![0].curve3d)!
    // A spline without poles has nothing to compute a point from.
    Object.assign(curveOf(first), { type: 'bSplineCurve3d', degree: 3, knots: [0, 1], mults: [4, 4], poles: [] })
    // No shape has this index, so one of the edge's two vertices can't be found.
    second.subShapes![1] = 9999
    delete curveOf(third).vDir
    // The first and third edges can't go by their curves any more. The vertex to be lost must
    // therefore not be one of theirs, or they would have too little left.
    const needed = [first, third].flatMap(({ subShapes }) => subShapes)
    const lost = source.topology.shapes.find(({ type, index }) => type === 'vertex' && !needed.includes(index))!
    delete lost.pnt
    const atLost = others.filter(({ subShapes }) => subShapes!.includes(lost.index))
    const { store } = load(source)
    const told = faults.length
    // The message comes from the `catch` around `edgeDirection`: two edges throw there, and
    // loading goes on with the next one.
    expect(faults.filter(([text]) => String(text).includes('damaged'))).toHaveLength(2)
    expect(atLost.length).toBeGreaterThan(0)
    for (const { id, length } of [first, second, third, ...atLost]) {
      const edge = store.ensure<TEdge>(id!)
      const { start, end } = edge.startEnd()!
      expect(start.distanceTo(end)).toBeCloseTo(length as number, 9)
      near(edge.curveCenter(), ...(start.add(end).divideScalar(2).toArray() as [number, number, number]))
    }
    // Asking for ends and centres afterwards must not log anything new.
    expect(faults).toHaveLength(told)
  })

  test('a description can be loaded again', () => {
    const source = sampleModels.PlateWithHole()
    // The comparison needs a deep copy; a second reference would change along with the source and
    // match it regardless.
    const before = structuredClone(source)
    load(source)
    expect(source).toEqual(before)
    expect(solidOf(load(source)).getFaces()).toHaveLength(7)
  })

  test('are found when all their edges are closed', () => {
    const ball = turn([{ from: vec(0, -5), to: vec(0, 5), arc: { center: vec(0, 0), axis: up, angle: Math.PI } }])
    for (const body of [ball, push(circle(0, 0, 5), 20)]) {
      const model = loadBody(body)
      // With the stored length gone from every edge, the compound must still list its one solid.
      for (const edge of solidOf(model).getEdges()) edge.set('length', undefined)
      expect(model.compound.getAllSolid()).toHaveLength(1)
    }
  })
})

describe('faces and edges', () => {
  test('the rim of a hole is sharp, the foot of a pin hollow', () => {
    const rim = loadBody(plate())
    const wall = solidOf(rim).getAllCylinder()[0]
    expect(rim.adjoin.getFaceDirection(wall)).toBe('concave')
    const pin = load(sampleModels.Fitting())
    const kindsOf = (model: BrepModel, edges: TEdge[]) => edges.map((edge) => model.adjoin.getEdgeDirection(edge)!.type)
    const { holes } = facing(rim, up).getEdge()
    // The wall of the hole is concave as a face, yet the edge where it meets the top is convex.
    // The two kinds are judged separately.
    expect(holes.flatMap((edges) => kindsOf(rim, edges))).toEqual(['convex'])
    expect(kindsOf(pin, getOf(pin.compound, TEdge))).toContain('concave')
    near(wall.getCenter(), 30, 25, 5)
    near(holes[0][0].curveCenter(), 30, 25, 10)
  })

  test('a wall whose surface has no formula is judged by its triangles', () => {
    const source = sampleModels.PlateWithHole()
    // Only the type is changed, while the triangulation still describes the round wall. The rim
    // must come out as for a cylinder: convex, with an angle of 270 degrees.
    source.topology.surfaces.find(({ type }) => type === 'cylindricalSurface')!.type = 'linearExtrusionSurface'
    const model = load(source)
    const [[rim]] = facing(model, up).getEdge().holes
    const { type, angle } = model.adjoin.getEdgeDirection(rim)!
    expect(type).toBe('convex')
    expect(angle).toBeCloseTo(1.5 * Math.PI)
  })

  test('sides in one line have one corner less; closed outlines stay as they are', () => {
    const outline = rectangle(0, 0, 40, 30)
    const [first, ...others] = outline
    const middle = vec(15, 0)
    // The outline now begins and ends at (15, 0), so one straight side consists of its first and
    // last pieces.
    const split = [{ from: middle, to: first.to }, ...others, { from: first.from, to: middle }]
    // `negate` changes a vector in place, and `up` is shared by all tests, hence the clone.
    const base = facing(loadBody(push(split, 20)), up.clone().negate())
    expect(base.getEdge().boundarys).toHaveLength(5)
    expect(base.vertices().boundarys).toHaveLength(4)
    // The pieces of 25 and 15 add up to 40 again. A side joined across the start of the wire moves
    // to the end of the list, so the order isn't compared.
    expect(merageCollinearEdge(base.getEdge().boundarys).map(({ length }) => length)).toEqual(
      expect.arrayContaining([40, 30, 40, 30]),
    )
    expect(base.points().boundarys).toHaveLength(5)

    const rim = facing(loadBody(plate()), up).getEdge().holes[0]
    // A single closed edge is both first and last in its wire and isn't joined to itself. Its
    // length is 2π · 8.
    expect(merageCollinearEdge(rim)).toMatchObject([{ type: 'circle', length: 16 * Math.PI }])
  })

  test('arcs are joined about one centre only', () => {
    // A quarter of a circle of radius 5 about (x, y), beginning at the angle `turned`.
    const quarter = (x: number, y: number, turned: number) => {
      const from = vec(x + 5 * Math.cos(turned), y + 5 * Math.sin(turned))
      const to = vec(x + 5 * Math.cos(turned + Math.PI / 2), y + 5 * Math.sin(turned + Math.PI / 2))
      return { from, to, arc: { center: vec(x, y), axis: up, angle: Math.PI / 2 } }
    }
    // Swapping the ends alone would describe the other three quarters of the circle, so the axis
    // is turned round as well.
    const backwards = ({ from, to, arc }: ReturnType<typeof quarter>) => ({
      from: to,
      to: from,
      arc: { ...arc, axis: arc.axis.clone().negate() },
    })
    // A half circle in two pieces, which swings back in a quarter of the same radius.
    const outline = [quarter(0, 0, 0), quarter(0, 0, Math.PI / 2), backwards(quarter(-10, 0, Math.PI * 1.5))]
    // The arcs run (5, 0), (0, 5), (-5, 0), (-10, -5), and this line closes the outline. The first
    // two share a centre and become one; the third has the same radius but another centre and
    // stays apart.
    outline.push({ from: vec(-10, -5), to: vec(5, 0) } as never)
    const top = facing(loadBody(push(outline, 3)), up)
    expect(
      merageCollinearEdge(top.getEdge().boundarys)
        .map(({ type }) => type)
        .sort(),
    ).toEqual(['circle', 'circle', 'line'])
  })

  test.each([
    ['an identifier of its own', false],
    ['that of an edge', true],
  ])('the outer wire comes first, whatever the description begins with; it has %s', (_, isShared) => {
    const source = sampleModels.PlateWithHole()
    const face = source.topology.shapes.find((shape) => shape.type === 'face' && shape.subShapes!.length > 1)!
    // The normals are listed by wire too, so both lists are reversed together to keep the pairs.
    for (const list of [face.subShapes!, face.normals!]) list.reverse()
    if (isShared) {
      // The wire and the face's reference to it change together. As the identifier is now given
      // twice, it no longer tells the wire from the edge.
      const wire = source.topology.shapes.find(({ id }) => id === face.outerWire)!
      wire.id = face.outerWire = source.topology.shapes.find(({ type }) => type === 'edge')!.id
    }
    const { store, adjoin } = load(source)
    const turned = store.ensure<TFace>(face.id!)
    expect(turned.getEdge().boundarys).toHaveLength(4)
    expect(adjoin.getAdjoinFaces(turned)!.map((faces) => faces.length)).toEqual([4, 1])
    // Two normals for each edge: four sides give 8, the rim gives 2.
    expect(turned.normals().map((normals) => normals.length)).toEqual([8, 2])
  })

  test('frames of faces are right-handed, however the body stands', () => {
    const body = push(rectangle(0, 0, 40, 30), 20)
    const axes = [vec(1, 0), vec(0, 1), up, vec(1, 2, 3).normalize(), vec(1, 1).normalize()]
    for (const axis of axes) {
      for (const angle of [0, Math.PI / 2, Math.PI, 2.5]) {
        const matrix = new Matrix4().makeRotationAxis(axis, angle).setPosition(1000, -2000, 300)
        for (const face of solidOf(loadBody(body, matrix)).getFaces()) {
          // The face puts `w` first, while the constructor of `Quaternion` takes it last. A
          // quaternion and its negative mean the same rotation; the one with `w` not below zero is
          // expected.
          const [w, x, y, z] = face.getFaceQuaternion()!
          expect(w).toBeGreaterThanOrEqual(0)
          const turnedBy = (axis: Vector3) => axis.clone().applyQuaternion(new Quaternion(x, y, z, w))
          // A rotation can't mirror, so if it carries all three axes onto those of the face, the
          // frame is right-handed.
          expect(turnedBy(up).distanceTo(face.direction())).toBeLessThan(1e-6)
          expect(turnedBy(vec(1, 0)).distanceTo(face.xDirection())).toBeLessThan(1e-6)
          expect(turnedBy(vec(0, 1)).distanceTo(face.yDirection())).toBeLessThan(1e-6)
        }
      }
    }
  })

  test('a body that is placed again has its points where it stands', () => {
    const body = push(rectangle(0, 0, 4, 3), 2)
    // A point (x, y, z) goes to (x + 100, -z, y). The block of 4 by 3 by 2 then spans 100 to 104
    // in x, -2 to 0 in y and 0 to 3 in z.
    const matrix = new Matrix4().makeRotationX(Math.PI / 2).setPosition(100, 0, 0)
    const original = { name: 'First', body }
    const { compound } = load(solidModel('Two', [original, { name: 'Second', repeats: original, matrix }]))
    const second = compound.getAllSolid()[1]
    expect(second.bBox()).toMatchObject({ xMin: 100, xMax: 104, yMin: -2, zMax: 3 })
    for (const edge of second.getEdges())
      near(edge.points()[0], ...(edge.ends()!.start.toArray() as [number, number, number]))
  })
})
