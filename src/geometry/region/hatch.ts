import RBush from 'rbush'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { bboxContain, expandBbox, isPointInBbox } from '../base/bboxMath.ts'
import { isPointInPoly, signedArea } from '../polygon/polygonMath.ts'
import type { Bbox, Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'
import { calHatchSplitEdge, edgeToGeo, type GraphEdge, type GraphPoint } from './edge.ts'
import { type CurveRecord, getPointEdgeRelateShip, type PointEdgeMap } from './graph.ts'
import { isEnclose, isInOutline, ptIsInEnclose } from './inside.ts'
import { type EdgeRecord, edgeRecord } from './record.ts'
import { areaBlocksOf, type Contour, type ContourRecord, findAreaBlocks, type GeoHatchAreaBlock } from './search.ts'
import { middleOf, type SimpleCurve } from './track.ts'

/** All closed regions of some curves. */
export interface ContourMap {
  /** The smallest regions, by rising area. */
  minConInfo: ContourRecord[]
  /** The outer boundary of everything that hangs together, by rising area: the last one surrounds the most. */
  maxConInfo: ContourRecord[]
  /** For the `index` of every region those of the outer boundaries inside it, its holes. */
  treeInfo: Map<number, number[]>
}

/** The region around a point; its holes are the numbers of their outlines. */
export interface RegionPick {
  graph: Contour
  holes: number[]
  conInfo: ContourRecord[]
}

/** Finds closed regions among curves, for hatches, rooms and boundaries. It keeps nothing between calls. */
export class GeoHatch {
  static readonly isPointInPoly = isPointInPoly
  static readonly isEnclose = isEnclose
  static readonly getOneConPointsArea = signedArea
  static readonly edgeToGeo = edgeToGeo
  static readonly calHatchSplitEdge = calHatchSplitEdge

  getPointEdgeRelateShip(records: readonly CurveRecord[]): PointEdgeMap {
    return getPointEdgeRelateShip(records)
  }

  getContours(records: readonly CurveRecord[]): ContourMap {
    const { points, edges } = getPointEdgeRelateShip(records)
    const { minContours: minConInfo, maxContours: maxConInfo } = getContoursMap(points, edges)
    return { minConInfo, maxConInfo, treeInfo: getTree(minConInfo, maxConInfo) }
  }

  /** The smallest of the regions that hold the point. */
  getHatch(point: Point, regions: readonly ContourRecord[]): ContourRecord | undefined {
    return GeoHatch.SortContourByArea(regions.filter((region) => ptIsInEnclose(point, region)))[0]
  }

  static SortContourByArea<T extends { area: number }>(contours: readonly T[]): T[] {
    return [...contours].sort((a, b) => a.area - b.area)
  }

  /** Whether the second outline, which doesn't cross the first, lies inside it. */
  static contoursContain(outer: ContourRecord, inner: ContourRecord): boolean {
    // A pillar may touch the wall, from which rounding then parts it or not.
    if (!bboxContain(expandBbox(outer.bbox, HATCH_TOL), inner.bbox) || outer.area <= inner.area) return false
    const long = inner.graph.reduce((longest, edge) => (reach(edge) > reach(longest) ? edge : longest))
    return !outer.graph.some((edge) => edge.id === long.id) && isInOutline(outer.graph, middleOf(long.splitgeo))
  }

  /** The smallest region that holds the point; by default only those count that can be seen whole. */
  static searchContourByBlock(
    point: Point,
    blocks: readonly GeoHatchAreaBlock[],
    viewBox?: Bbox,
    removeOutOfView = true,
  ): ContourRecord | undefined {
    const regions = blocks.filter((block) => isPointInBbox(block.bbox, point)).flatMap((block) => block.blockContour)
    const seen = viewBox && removeOutOfView ? regions.filter((r) => bboxContain(viewBox, r.bbox)) : regions
    return new GeoHatch().getHatch(point, seen)
  }

  /** Asked on every move of the pointer: what was found out about a map is kept with it. */
  static searchContourByPos(
    map: Pick<PointEdgeMap, 'edges'> | null | undefined,
    point: Point,
    viewBox?: Bbox,
    removeOutOfView?: boolean,
  ): RegionPick | undefined {
    const blocks = map ? areaBlocksOf(map.edges) : []
    const region = GeoHatch.searchContourByBlock(point, blocks, viewBox, removeOutOfView)
    if (!region) return undefined
    const inside = blocks.map((b) => b.findLargestContour()).filter((o) => GeoHatch.contoursContain(region, o))
    const conInfo: ContourRecord[] = []
    for (const outline of inside.sort((a, b) => widthOf(b) - widthOf(a))) {
      if (conInfo.some((hole) => GeoHatch.contoursContain(hole, outline))) continue
      conInfo.push({ ...outline, index: conInfo.length })
    }
    return { graph: region.graph, holes: conInfo.map(({ index }) => index), conInfo }
  }

  /** The loops of a hatch as entity records: the outer one, then one for every hole. */
  static graphToEntityEdge(
    graph: Contour,
    holes: readonly number[],
    conInfo: readonly ContourRecord[],
  ): EdgeRecord[][] {
    const inner = holes.flatMap((index) => conInfo.find((hole) => hole.index === index) ?? [])
    if (inner.length < holes.length) console.error('something error')
    return [graph, ...inner.map((hole) => hole.graph)].map((loop) => loop.map(({ splitgeo }) => edgeRecord(splitgeo)))
  }
}

export interface GraphContours {
  minContours: ContourRecord[]
  maxContours: ContourRecord[]
}

/** The regions of a graph, and the outer boundary of everything that hangs together. */
export function getContoursMap(_points: readonly GraphPoint[], edges: readonly GraphEdge[]): GraphContours {
  const found: GraphContours = { minContours: [], maxContours: [] }
  for (const block of findAreaBlocks(edges)) addIntoMap(block, found)
  return { minContours: numbered(found.minContours), maxContours: numbered(found.maxContours) }
}

function addIntoMap(block: GeoHatchAreaBlock, { minContours, maxContours }: GraphContours): void {
  for (const region of block.blockContour) minContours.push(region)
  maxContours.push(block.findLargestContour())
}

/** The outer boundaries alone, each of which is a region too. */
export function getMaxContoursMap(points: readonly GraphPoint[], edges: readonly GraphEdge[]): GraphContours {
  const { maxContours } = getContoursMap(points, edges)
  return { minContours: maxContours, maxContours }
}

const numbered = (contours: readonly ContourRecord[]): ContourRecord[] =>
  GeoHatch.SortContourByArea(contours).map((contour, index) => ({ ...contour, index }))

const widthOf = ({ bbox }: ContourRecord) => bbox.maxX - bbox.minX
const reach = ({ start, end }: GraphEdge) => distance(start, end)

/** Every outer boundary is a hole of the smallest region around it. */
export function getTree(regions: readonly ContourRecord[], outlines: readonly ContourRecord[]): Map<number, number[]> {
  const holes = new Map(regions.map(({ index }): [number, number[]] => [index, []]))
  const boxes = new RBush<Bbox & { region: ContourRecord }>()
  boxes.load(regions.map((region) => ({ ...region.bbox, region })))
  for (const outline of outlines) {
    const near = GeoHatch.SortContourByArea(boxes.search(outline.bbox).map(({ region }) => region))
    const owner = near.find((region) => GeoHatch.contoursContain(region, outline))
    if (owner) holes.get(owner.index)!.push(outline.index)
  }
  return holes
}

/** A region with its holes as the loops of a hatch, and as curves. */
export interface FoundRegion {
  contours: EdgeRecord[][]
  contoursSplitGeo: SimpleCurve[][]
}

/** Every closed region of every group of curves. */
export function getAllModelsHatch(groups: readonly (readonly CurveRecord[])[]): FoundRegion[] {
  return groups.flatMap((records) => {
    const { minConInfo, maxConInfo, treeInfo } = new GeoHatch().getContours(records)
    return minConInfo.map(({ index, graph }) => {
      const loops = [graph, ...treeInfo.get(index)!.map((hole) => maxConInfo[hole].graph)]
      const contoursSplitGeo = loops.map((loop) => loop.map((edge) => edge.splitgeo))
      return { contours: contoursSplitGeo.map((loop) => loop.map(edgeRecord)), contoursSplitGeo }
    })
  })
}
