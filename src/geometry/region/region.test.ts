/*
 * Checks the search for closed regions, and the helpers around it, against figures that can be
 * worked out by hand. Small drawings are built from lines, boxes and arcs, turned into records and
 * searched, and the areas, holes or loops that come back are compared. Larger plans come from
 * seeded random numbers: there the regions, less their holes, have to fill a known area, and the
 * seed in the message tells which plan failed. The later tests take the inside test, merging,
 * splitting and grouping of curves one by one.
 */
import { describe, expect, test } from 'vitest'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { randoms } from '#testing/randoms.ts'
import { GeoArc } from '../arc/arc.ts'
import { GeoCircle } from '../arc/circle.ts'
import type { GeoCurve } from '../curve/curve.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoLine } from '../line/line.ts'
import { polygonArea } from '../polygon/polygonMath.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Point } from '../base/types.ts'
import { add, distance, rotateVector } from '../base/vec.ts'
import { GeoBlock } from './block.ts'
import { getArcRadiusMap } from './coincident.ts'
import {
  type CrossingGroup,
  lineAndContoursIntersetion,
  setInterPtMap,
} from '../../forPlugins/geometry/region/crossings.ts'
import type { CurveRecord } from './graph.ts'
import { type ContourMap, GeoHatch, getAllModelsHatch } from './hatch.ts'
import { getDiffPaths, mergeHatchConLines } from './merge.ts'
import { findClosestPoint, getSplineContours, splitPointRefBlock } from '../../forPlugins/geometry/region/parts.ts'
import { getSplitSpline } from '../../forPlugins/geometry/region/splitSpline.ts'
import { middleOf, trackOf } from './track.ts'

const at = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number) => new GeoLine(at(x1, y1), at(x2, y2))
/**
 * The corners run from the lower left one along the bottom; without a height it is a square.
 */
const box = (x: number, y: number, width: number, height = width) =>
  GeoPolyline.fromPoints([at(x, y), at(x + width, y), at(x + width, y + height), at(x, y + height)], true)
/** Every curve is an entity of its own, named by its place. */
const records = (...curves: GeoCurve[]): CurveRecord[] => curves.map((geo, i) => ({ id: `${i}`, geo }))
/**
 * Three decimals, so that areas with a share of pi can be compared by `toEqual`.
 */
const rounded = (values: number[]) => values.map((value) => Math.round(value * 1e3) / 1e3)
const areas = (contours: { area: number }[]) => rounded(contours.map(({ area }) => area))

/**
 * One instance serves all tests, as a search leaves nothing behind in it.
 */
const search = new GeoHatch()
/**
 * The areas of the holes in the smallest region around the point. The numbers in `treeInfo` can be
 * used as positions in `maxConInfo`, since outlines are numbered in the order in which they are
 * listed. A point outside every region makes this throw.
 */
const holesAt = ({ minConInfo, maxConInfo, treeInfo }: ContourMap, p: Point) =>
  areas(treeInfo.get(search.getHatch(p, minConInfo)!.index)!.map((index) => maxConInfo[index]))

describe('regions of a drawing', () => {
  // Both lists stand by rising area, and a region counts with its holes: the room of 16 around a
  // pillar of 1 stays 16. The common wall at x = 1 parts 4 × 4 into 4 and 12. Of the round
  // pillars, the circle is cut into four quarters of π / 4 and the ellipse, with its area of 2π,
  // into two halves of π. The arc in the corner leaves 1 - π / 4 outside it, and the rest of the
  // 16 within.
  test.each([
    { of: 'rooms with a common wall', curves: [box(0, 0, 4), line(1, 0, 1, 4)], regions: [4, 12], outer: [16] },
    {
      of: 'walls that overlap, one of them drawn twice',
      curves: [
        line(0, 0, 3, 0),
        line(2, 0, 4, 0),
        line(4, 0, 4, 4),
        line(4, 4, 0, 4),
        line(0, 4, 0, 0),
        line(0, 0, 0, 4),
      ],
      regions: [16],
      outer: [16],
    },
    { of: 'a wall that ends inside the room', curves: [box(0, 0, 4), line(2, 0, 2, 3)], regions: [16], outer: [16] },
    {
      of: 'a room beside a line that leaves the earth',
      curves: [box(0, 0, 4), line(5, 0, 1e99, 1e99)],
      regions: [16],
      outer: [16],
    },
    {
      of: 'a pillar joined to the wall by a single line',
      curves: [box(0, 0, 4), box(1, 1, 1), line(2, 2, 4, 2)],
      regions: [1, 16],
      outer: [1, 16],
    },
    {
      of: 'pillars within each other, each joined to the next by a single line',
      curves: [box(0, 0, 10), box(2, 2, 6), box(4, 4, 1), line(0, 3, 2, 3), line(4, 4, 2, 4)],
      regions: [1, 36, 100],
      outer: [1, 36, 100],
    },
    {
      of: 'round pillars on their centre lines',
      curves: [
        line(0, 5, 20, 5),
        line(2, 0, 2, 10),
        new GeoCircle(2, 5, 1),
        new GeoEllipse(10, 5, 2, 1, 0),
        line(15, 0, 15, 10),
      ],
      regions: [...Array(4).fill(Math.PI / 4), Math.PI, Math.PI],
      outer: [Math.PI, 2 * Math.PI],
    },
    {
      of: 'a circle that touches the wall',
      curves: [box(0, 0, 4), new GeoCircle(1, 2, 1)],
      regions: [Math.PI, 16],
      outer: [Math.PI, 16],
    },
    {
      of: 'a rounded corner',
      curves: [box(0, 0, 4), new GeoArc(at(1, 0), at(0, 1), 1, false, true)],
      regions: [1 - Math.PI / 4, 15 + Math.PI / 4],
      outer: [16],
    },
    { of: 'nothing closed', curves: [line(0, 0, 4, 0), line(4, 0, 4, 4), line(4, 4, 0, 0.1)], regions: [], outer: [] },
  ])('$of', ({ curves, regions, outer }) => {
    const found = search.getContours(records(...curves))
    // The order is compared too, so this also checks that the regions come by rising area.
    expect(areas(found.minConInfo)).toEqual(rounded(regions))
    expect(areas(found.maxConInfo)).toEqual(rounded(outer))
  })

  test('an island belongs to the pillar around it, not to the room', () => {
    const found = search.getContours(records(box(0, 0, 10), box(1, 1, 4), box(2, 2, 1), box(7, 7, 2)))
    // The room of 100 holds the pillars of 16 and 4. The island of 1 lies in the room as well, but
    // the pillar of 16 is the smaller region around it and takes it as a hole.
    expect(holesAt(found, at(6, 6))).toEqual([4, 16])
    expect(holesAt(found, at(1.5, 1.5))).toEqual([1])
    expect(holesAt(found, at(2.5, 2.5))).toEqual([])
    // One unit to the right of the room, where no region holds the point.
    expect(search.getHatch(at(11, 5), found.minConInfo)).toBeUndefined()
  })

  test('open ends are told, since they are where a boundary has its gap', () => {
    const { unUsedPoints } = search.getPointEdgeRelateShip(
      records(line(0, 0, 4, 0), line(4, 0, 4, 4), line(4, 4, 0, 0.1)),
    )
    // The three lines meet at (4, 0) and (4, 4); the 0.1 between the first start and the last end
    // is too wide to be closed. The order of the two ends is left open, and the length below rules
    // out further ones.
    expect(unUsedPoints.map(({ x, y }) => [x, y])).toEqual(
      expect.arrayContaining([
        [0, 0],
        [0, 0.1],
      ]),
    )
    expect(unUsedPoints).toHaveLength(2)
  })

  test('edges follow each other, each with its entity', () => {
    const { minConInfo } = search.getContours(records(line(0, 0, 4, 0), line(0, 4, 4, 0), line(0, 4, 0, 0)))
    const [{ graph }] = minConInfo
    // The end of each edge is the start of the next, and the last one leads back to the first.
    expect(graph.map((edge) => edge.end)).toEqual([1, 2, 0].map((next) => graph[next].start))
    expect(graph.map((edge) => edge.modelId).sort()).toEqual(['0', '1', '2'])
    // The second line was drawn from (0, 4) to (4, 0). Its record runs the other way, because the
    // loop goes round in one direction.
    expect(GeoHatch.graphToEntityEdge(graph, [], [])[0]).toContainEqual({
      typeName: 'line',
      x1: 4,
      y1: 0,
      x2: 0,
      y2: 4,
    })
  })

  test('rooms with gaps within the tolerance, overlapping walls, pillars and rounded corners fill their building', () => {
    for (let seed = 1; seed <= 60; seed++) {
      const random = randoms(seed * 104_729)
      // Two plans in three lie at the origin; every third is moved by 4e6 along both axes, where
      // coordinates have fewer digits left for the small gaps.
      const far = seed % 3 ? 0 : 4e6
      // Each call shifts the point anew, so ends that should meet miss each other by up to 6e-4
      // along an axis.
      const near = (x: number, y: number) => at(far + x + random(-3e-4, 3e-4), y - far + random(-3e-4, 3e-4))
      // Neighbouring grid lines are 4000 apart, give or take 1800, so a room measures at least
      // 2200 either way.
      const steps = () => Array.from({ length: 5 }, (_, i) => i * 4000 + random(-900, 900))
      const [xs, ys] = [steps(), steps()]
      const curves: GeoCurve[] = []
      const wall = (x1: number, y1: number, x2: number, y2: number) => {
        const along = (t: number) => near(x1 + (x2 - x1) * t, y1 + (y2 - y1) * t)
        // Half of the walls are one line and a tiny second piece at its end. The others come in
        // three pieces: s = 0.3 and t = 0.6 give 0 to 0.3 and 0.4 to 1, and the third, from 0.27
        // to 0.46, bridges the gap and overlaps both.
        const [s, t] = random() < 0.5 ? [1, 0] : [random(0.1, 0.5), random(0.5, 0.9)]
        curves.push(new GeoLine(along(0), along(s)), new GeoLine(along(1 - t), along(1)))
        if (s < 1) curves.push(new GeoLine(along(s * 0.9), along(1 - t * 0.9)))
      }
      // How many regions the plan has to give, counted while it is drawn.
      let count = 0
      xs.forEach((x, i) => {
        ys.forEach((y, j) => {
          if (j) wall(x, ys[j - 1], x, y)
          if (i) wall(xs[i - 1], y, x, y)
          // A room is finished by its upper right corner, so the first row and column of corners
          // have none.
          if (!i || !j) return
          const radius = random(10, 400)
          const [left, bottom] = [xs[i - 1], ys[j - 1]]
          const kind = Math.floor(random(0, 3))
          // The centre is 1000 from both walls and the radius at most 400, so the pillar stands
          // free and becomes a hole of the room.
          if (kind === 1) curves.push(new GeoCircle(far + left + 1000, bottom - far + 1000, radius))
          if (kind === 2)
            curves.push(new GeoArc(near(left + radius, bottom), near(left, bottom + radius), radius, false, true))
          // A pillar is a region of its own beside the room, and a rounded corner cuts the room in
          // two: either way there are two regions.
          count += kind ? 2 : 1
        })
      })
      const { minConInfo, maxConInfo, treeInfo } = search.getContours(records(...curves))
      // Outlines that lie in some region. The building's own outline lies in none and is missing
      // here.
      const holes = [...treeInfo.values()].flat().map((index) => maxConInfo[index])
      const sum = (list: { area: number }[]) => list.reduce((total, { area }) => total + area, 0)
      expect(minConInfo, `seed ${seed}`).toHaveLength(count)
      // A pillar counts twice in the sum, by itself and within its room, so taking away the holes
      // once leaves the area of the building. A ratio is compared since the area runs to hundreds
      // of millions; it may be off by 5e-7.
      expect((sum(minConInfo) - sum(holes)) / ((xs[4] - xs[0]) * (ys[4] - ys[0]))).toBeCloseTo(1, 6)
    }
  }, 30_000)

  test('the region picked in a room has the area that the plan gives it, however the building lies', () => {
    for (let seed = 1; seed <= 24; seed++) {
      const random = randoms(seed * 15_485_863)
      // Every third plan is turned by some angle; the others stay parallel to the axes.
      const turn = seed % 3 ? 0 : random(0, 6)
      // Odd seeds put the building far from the origin, where rounding is coarsest.
      const origin = seed % 2 ? at(5e8, -5e8) : at(0, 0)
      const place = (x: number, y: number) => add(origin, rotateVector(at(x, y), turn))
      const curves: GeoCurve[] = []
      const picks: { point: Point; area: number; holes: number }[] = []
      const wall = (x1: number, y1: number, x2: number, y2: number) =>
        curves.push(new GeoLine(place(x1, y1), place(x2, y2)))
      for (let i = 0; i < 12; i++) {
        const [width, height, door, size] = [
          random(3000, 4800),
          random(3000, 4800),
          random(700, 1000),
          random(200, 500),
        ]
        // Four rooms to a row, 5000 apart. An offset of up to 200 and a side of up to 4800 stay
        // within that, so each room keeps to its own place.
        const [left, bottom] = [(i % 4) * 5000 + random(0, 200), Math.floor(i / 4) * 5000 + random(0, 200)]
        const [right, top, hinge] = [left + width, bottom + height, left + 300]
        // The wall stops at the door, whose threshold, leaf and swing are lines of their own.
        wall(left, bottom, hinge, bottom)
        wall(hinge + door, bottom, right, bottom)
        wall(hinge, bottom, hinge + door, bottom)
        wall(hinge, bottom, hinge, bottom + door)
        // A quarter circle around the hinge, from the far end of the threshold to the tip of the
        // leaf. With both of them it closes the region that the door sweeps.
        curves.push(new GeoArc(place(hinge + door, bottom), place(hinge, bottom + door), door, false, false))
        wall(right, top, right, bottom)
        wall(left, top, right, top)
        wall(left, top, left, bottom)
        const swing = (Math.PI * door ** 2) / 4
        // A third of the door's width along both axes is about 0.47 of it away from the hinge,
        // well inside the quarter circle.
        picks.push({ point: place(hinge + door / 3, bottom + door / 3), area: swing, holes: 0 })
        // It touches the wall.
        const pillar = place(right - size, bottom + 2000)
        // The half axis towards the right wall is `size` for both shapes, so both touch it; the
        // ellipse has to turn with the building for that.
        const isRound = random() < 0.7
        curves.push(
          isRound ? new GeoCircle(pillar.x, pillar.y, size) : new GeoEllipse(pillar.x, pillar.y, size, size / 2, turn),
        )
        const area = Math.PI * size * (isRound ? size : size / 2)
        picks.push({ point: pillar, area, holes: 0 })
        // The swing hangs together with the walls, so the room's outline runs round it, while the
        // pillar counts as the one hole. A room of 4000 × 4000 with a door of 800 and a round
        // pillar of 300 keeps 16,000,000 - 502,655 - 282,743 = 15,214,602.
        picks.push({ point: place(left + 50, top - 50), area: width * height - swing - area, holes: 1 })
      }
      const blocks = GeoBlock.splitBlock(records(...curves))
      for (const { point, area, holes } of picks) {
        // Goes the way of a pick by the pointer: first the block around the position, then the
        // regions in that block alone.
        const map = GeoBlock.getBlockByPos(blocks, point)?.getPointEdgeMap()
        const { graph, conInfo } = GeoHatch.searchContourByPos(map, point)!
        // The area is measured again from the drawn curves instead of taken from the region, so a
        // piece that is turned round or bulges the wrong way shows up. The last point of a piece
        // is left out, as the next piece starts there.
        const drawn = graph.flatMap(({ splitgeo }) => {
          const track = trackOf(splitgeo)
          return Array.from({ length: 400 }, (_, i) => track.pointAt(track.from + ((track.to - track.from) * i) / 400))
        })
        expect(conInfo, `seed ${seed}`).toHaveLength(holes)
        const net = polygonArea(drawn) - conInfo.reduce((sum, hole) => sum + hole.area, 0)
        // Allows 0.05 %. The 400 chords in place of a whole circle lose about 0.004 %.
        expect(net / area, `seed ${seed}`).toBeCloseTo(1, 3)
      }
    }
  }, 30_000)

  test('whatever curves cross a square, its regions fill it', () => {
    for (let seed = 1; seed <= 60; seed++) {
      const random = randoms(seed * 7919)
      const anywhere = () => at(random(-20, 120), random(-20, 120))
      // A pair rather than a point, to be spread into the constructors and `at`.
      const middle = (): [number, number] => [random(0, 100), random(0, 100)]
      const kinds = [
        () => new GeoLine(anywhere(), anywhere()),
        () => new GeoArc(anywhere(), anywhere(), random(50, 150), random() < 0.5, random() < 0.5),
        () => new GeoCircle(...middle(), random(5, 60)),
        () => new GeoEllipse(...middle(), random(5, 60), random(5, 60), random(0, 3)),
        () => new GeoSpline('fitPoint', [anywhere(), anywhere(), anywhere(), anywhere()]),
      ]
      // Only the last two of the twelve curves may be splines.
      const curves = Array.from({ length: 12 }, (_, i) => kinds[Math.floor(random(0, i < 10 ? 4 : 5))]())
      const { minConInfo, maxConInfo, treeInfo } = search.getContours(records(box(0, 0, 100), ...curves))
      // Curves reach beyond the square and may close regions out there. Its sides are edges
      // themselves, so no region lies across them, and the box of a region tells on which side it
      // is.
      const inside = minConInfo.filter(
        ({ bbox }) => bbox.minX > -0.01 && bbox.minY > -0.01 && bbox.maxX < 100.01 && bbox.maxY < 100.01,
      )
      const holes = inside.flatMap(({ index }) => treeInfo.get(index)!).map((index) => maxConInfo[index])
      const sum = (list: { area: number }[]) => list.reduce((total, { area }) => total + area, 0)
      // 100 × 100, however the curves cut it; what floats free in a region counts there and by
      // itself, hence the holes are taken off.
      expect(sum(inside) - sum(holes), `seed ${seed}`).toBeCloseTo(10_000, 1)
      // The curve rebuilt from an edge has to bulge like the piece that the edge carries;
      // comparing their middles shows a wrong side or the wrong one of two arcs.
      for (const edge of inside.flatMap(({ graph }) => graph))
        expect(distance(middleOf(GeoHatch.edgeToGeo(edge)), middleOf(edge.splitgeo))).toBeLessThan(HATCH_TOL)
      // No spot in the square may be left without a region.
      for (let i = 0; i < 20; i++) expect(search.getHatch(at(...middle()), minConInfo)).toBeDefined()
    }
  }, 30_000)
})

describe('picking the region around a point', () => {
  // A room of 20 × 10 with a pillar of 6 × 3, an island inside that pillar and a second pillar of
  // 2 × 2; the last box stands far off and forms a block of its own.
  const curves = records(box(0, 0, 20, 10), box(2, 2, 6, 3), box(3, 3, 1), box(12, 2, 2), box(100, 0, 5))
  const blocks = GeoBlock.splitBlock(curves)
  // Gives the first `x1` of each loop, enough to tell the loops apart by where they lie. When
  // `wholeOnly` is left out, the default of the search holds and regions that are partly out of
  // view don't count.
  const pick = (p: Point, view = { minX: -1, minY: -1, maxX: 30, maxY: 30 }, wholeOnly?: boolean) => {
    const found = GeoHatch.searchContourByPos(GeoBlock.getBlockByPos(blocks, p)?.getPointEdgeMap(), p, view, wholeOnly)
    return found && GeoHatch.graphToEntityEdge(found.graph, found.holes, found.conInfo).map((loop) => loop[0].x1)
  }

  test('the outline and its holes by falling width, without what lies in a hole', () => {
    expect(blocks).toHaveLength(2)
    const room = pick(at(10, 5))!
    // The outline and two pillars; the island is dropped because it lies in a hole already taken.
    expect(room).toHaveLength(3)
    // The pillar from x = 2 to 8 is the wider one and comes before that from 12 to 14.
    expect(room[1]).toBeLessThan(10)
    expect(room[2]).toBeGreaterThan(10)
    // Between the two blocks, and below, above the room.
    expect(pick(at(50, 5))).toBeUndefined()
    expect(pick(at(18, 50))).toBeUndefined()
  })

  test('a region that is partly out of view counts only when it is asked for', () => {
    // The view starts at x = 5 and so cuts off the left part of the room.
    const view = { minX: 5, minY: 0, maxX: 30, maxY: 10 }
    expect(pick(at(10, 5), view)).toBeUndefined()
    expect(pick(at(10, 5), view, false)).toHaveLength(3)
  })
})

test('inside tests hold at the height of corners, on chords and for curves drawn in any direction', () => {
  // Both arcs start at (0, -2) and bulge to opposite sides, so one has to be turned round to make
  // the circle of radius 2. The lines of the diamond are drawn in mixed directions as well.
  const half = [new GeoArc(at(0, -2), at(0, 2), 2, false, false), new GeoArc(at(0, -2), at(0, 2), 2, false, true)]
  const diamond = [line(0, -2, 2, 0), line(0, 2, 2, 0), line(0, 2, -2, 0), line(0, -2, -2, 0)]
  for (const outline of [half, diamond]) {
    const block = [new GeoCircle(0, 0, 0.5)]
    expect(GeoHatch.isEnclose(block, outline)).toBe(true)
    expect(GeoHatch.isEnclose(outline, block)).toBe(false)
    // The line leaves through (2, 0). It is tested stretch by stretch: the middle at x = 0.5 lies
    // inside, that at x = 2.5 doesn't.
    expect(GeoHatch.isEnclose([line(-1, 0, 3, 0)], outline)).toBe(false)
    // Sides that coincide are allowed, unless the test is strict as in the next line.
    expect(GeoHatch.isEnclose(outline, outline)).toBe(true)
    expect(GeoHatch.isEnclose(outline, outline, undefined, undefined, true)).toBe(false)
    expect(GeoHatch.isEnclose(block, outline, undefined, undefined, true)).toBe(true)
  }
})

test('what curves have in common, however each is cut in pieces', () => {
  const quarter = (a: Point, b: Point) => new GeoArc(a, b, 1, false, false)
  const quarters = [quarter(at(1, 0), at(0, 1)), quarter(at(0, 1), at(-1, 0)), quarter(at(-1, 0), at(0, -1))]
  const closed = [...quarters, quarter(at(0, -1), at(1, 0))]
  // The quarters grow into a half and then three quarters of a circle; the fourth ends where the
  // first began, which makes a circle instead of an arc. Its centre is calculated, hence
  // `closeTo`.
  expect(mergeHatchConLines(closed)).toEqual([{ cx: expect.closeTo(0), cy: expect.closeTo(0), radius: 1 }])
  // A square that begins in the middle of its lower side. Its first and last pieces become one
  // only by the merge across the start, which leaves four of the five.
  const halves = [line(2, 0, 4, 0), line(4, 0, 4, 4), line(4, 4, 0, 4), line(0, 4, 0, 0), line(0, 0, 2, 0)]
  expect(mergeHatchConLines(halves)).toHaveLength(4)
  expect(getDiffPaths([box(0, 0, 4)], halves).paths).toEqual([])
  // The lower and left sides run along those of the smaller square but are longer, so they count
  // as different too.
  expect(getDiffPaths([box(0, 0, 5)], halves, true).paths).toHaveLength(4)
})

test('every region with its holes as loops of records', () => {
  const found = getAllModelsHatch([records(box(0, 0, 10), new GeoCircle(5, 5, 1))])
  // By rising area the circle comes first, as a region without holes; then the room, with the same
  // circle as its second loop.
  expect(found.map(({ contours }) => contours.map((loop) => loop.map(({ typeName }) => typeName)))).toEqual([
    [['circle']],
    [['line', 'line', 'line', 'line'], ['circle']],
  ])
  expect(found[0].contours[0][0]).toEqual({ typeName: 'circle', cx: 5, cy: 5, radius: 1 })
})

test('an arc of an old drawing that has no direction gets one', () => {
  // The cast gets the missing direction past the type check, as stored data may lack it.
  const arc = new GeoArc(at(2, 0), at(0, 0), 1, false, undefined as unknown as boolean)
  const [{ contours }] = getAllModelsHatch([records(arc, line(0, 0, 2, 0))])
  const [record] = contours[0].filter(({ typeName }) => typeName === 'arc')
  // The record still starts at (2, 0), and `isSweep` has become a real `false` rather than
  // `undefined`.
  expect([record.start.x, record.isSweep]).toEqual([2, false])
})

test('a spline is split where the cutters cross it', () => {
  const spline = new GeoSpline('fitPoint', [at(0, 0), at(4, 2), at(8, 0), at(12, 2)])
  // The cutters stand on the fit points (4, 2) and (8, 0), so the middle piece runs from x = 4 to
  // 8. The spline itself is in the list and must not cut itself.
  const pieces = getSplitSpline([line(4, 1, 4, 3), line(8, -1, 8, 1), spline], spline)
  expect(pieces).toHaveLength(3)
  expect(pieces[1].pts[0].x).toBeCloseTo(4)
  expect(pieces[1].pts.at(-1)!.x).toBeCloseTo(8)
  // A single crossing is expected to give no pieces at all.
  expect(getSplitSpline([line(4, 1, 4, 3)], spline)).toEqual([])
})

test('the parts of a graph: what hangs together, closed splines and the end of an edge nearest to a position', () => {
  const leaf = new GeoSpline('fitPoint', [at(30, 0), at(31, 1), at(30, 2)], 3, [], [], true)
  const slanted = GeoPolyline.fromPoints([at(10, 0), at(20, 0), at(20, 4), at(11, 4)], true)
  const { points, edges } = search.getPointEdgeRelateShip(records(box(0, 0, 4), slanted, leaf))
  // The closed spline makes a group of 1, and each of the four-sided shapes one of 4.
  expect(
    splitPointRefBlock(points, edges)
      .map((group) => group.length)
      .sort(),
  ).toEqual([1, 4, 4])
  const index = new Map(edges.map(({ id }, i) => [id, i]))
  // The right wall at x = 4 is nearest, 1 away. Its lower end is 1.9 below the height of the
  // position and its upper end 2.1 above, so the lower one wins.
  expect(findClosestPoint(points, edges, index, at(3, 1.9))).toMatchObject(at(4, 0))
  // As near to the lower wall as to the upper one, whose end is nearer.
  expect(findClosestPoint(points, edges, index, at(13, 2))).toMatchObject(at(11, 4))
  const rest = getSplineContours(points, edges)
  // Taking out the closed spline leaves the corners and sides of the two shapes, four of each
  // apiece.
  expect([rest.splineContours.length, rest.points.length, rest.edges.length]).toEqual([1, 8, 8])
})

test('where a test line meets an outline: at a corner with both ways on, in passing with none', () => {
  const testLine = line(2, 0, 2, 10)
  const diamond = [line(2, 1, 4, 3), line(4, 3, 2, 5), line(2, 5, 0, 3), line(0, 3, 2, 1)]
  // The test line starts at the centre of the circle and goes through the lower and upper corners
  // of the diamond.
  const { interPt, isInEllipse } = lineAndContoursIntersetion(testLine, [...diamond, new GeoCircle(2, 0, 1)])
  expect(isInEllipse).toBe(true)
  const groups = new Map<string, CrossingGroup>()
  // Each corner is met by two sides. Entries for the same place gather in one group, which then
  // lists the far ends of both sides.
  for (const [i, p] of interPt.points.entries()) setInterPtMap(p, [interPt.nextPoints[i]], groups, true)
  expect([...groups.values()]).toEqual([
    { point: at(2, 1), nextPoints: [at(4, 3), at(0, 3)] },
    { point: at(2, 5), nextPoints: [at(4, 3), at(0, 3)] },
  ])
  // A crossing without a next point, passed with `false`, opens no group.
  setInterPtMap(at(9, 9), [null], groups, false)
  expect(groups.size).toBe(2)
})

test('arcs by radius, the longer ones first', () => {
  const arc = (radius: number) => new GeoArc(at(0, 0), at(1, 0), radius, false, false)
  const curves = [line(0, 0, 1, 0), arc(2), arc(3), arc(2.0001)]
  // Lengths with the places of their curves in `curves`. The figures are made up: the arcs share
  // one chord, but the last is given as the longest.
  const byLength = new Map([
    [1, [0, 1, 2]],
    [5, [3]],
  ])
  // With two decimals, 2 and 2.0001 fall under the same key, where the arc of length 5 comes
  // before that of length 1. The line at place 0 has no radius and is left out.
  expect(getArcRadiusMap(byLength, curves, 2)).toEqual(
    new Map([
      ['2.00', [3, 1]],
      ['3.00', [2]],
    ]),
  )
})
