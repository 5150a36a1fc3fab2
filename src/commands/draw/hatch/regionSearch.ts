import RBush from 'rbush'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GENERATE_CONTOUR_ENTITY_LIMIT } from '#database/entities/hatch/hatch.ts'
import { bboIntersect, countBboxMaxLength, expandBbox, isIntersected, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoBlock } from '#geometry/region/block.ts'
import {
  type CurveRecord,
  getPointEdgeRelateShip,
  type GraphEdge,
  transSimplyGeometry,
} from '#geometry/region/graph.ts'
import { GeoHatch, type RegionPick } from '#geometry/region/hatch.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import type { SimpleCurve } from '#geometry/region/track.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'

/** A closed region with everything inside it that is left out. */
export interface FoundPath {
  region: RegionPick
  /** The outer loop and one for each hole, as a hatch keeps them. */
  loops: EdgeRecord[][]
  /** For every curve of every loop the entity that it comes from. */
  ids: string[][]
}

export interface SearchedView {
  readonly viewBbox: Bbox
  getEntitiesInScreen(): DbEntity[]
}

/** An opening wider than this part of the view is no gap that somebody has overlooked. */
const WIDEST_GAP = 0.1
/** A drawing of loose ends has no boundary with a gap. */
const MOST_ENDS = 1000
/** From here on its two sides are seen apart. */
const WIDE_GAP = 0.02

type WithText = DbEntity & { getNormalString(): string }
const isEmptyText = (entity: DbEntity) =>
  entity.typeName === ObjectNameEnum.MultiText && !(entity as WithText).getNormalString().trim()

/** Whether an entity can bound a region in a part of the drawing. */
export const boundsInView = (entity: DbEntity, box: Bbox): boolean =>
  entity.display &&
  (entity.isUnbounded || isIntersected(entity.bbox(), box)) &&
  // Letters that nobody sees keep nothing free.
  !isEmptyText(entity)

/** Neighbouring pieces of one line of the outer loop become one again. */
export function mergeSplitLines({ loops, ids }: Pick<FoundPath, 'loops' | 'ids'>): Pick<FoundPath, 'loops' | 'ids'> {
  const [outer = [], ...holes] = loops
  const [outerIds = [], ...holeIds] = ids
  if (!outerIds.length) return { loops, ids }
  const merged: EdgeRecord[] = []
  const mergedIds: string[] = []
  outer.forEach((edge, i) => {
    const last = merged.at(-1)
    if (last && mergedIds.at(-1) === outerIds[i] && goesOn(last, edge))
      merged[merged.length - 1] = { ...last, x2: edge.x2, y2: edge.y2 }
    else {
      merged.push(edge)
      mergedIds.push(outerIds[i])
    }
  })
  return { loops: [merged, ...holes], ids: [mergedIds, ...holeIds] }
}

function goesOn(a: EdgeRecord, b: EdgeRecord): boolean {
  if (a.typeName !== ObjectNameEnum.Line || b.typeName !== ObjectNameEnum.Line) return false
  const [first, second] = [a, b].map(({ x1, y1, x2, y2 }) => ({ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } }))
  return GeoLine.isCollinear(first, second)
}

/** Parts of the view, from the surroundings of the point to all of it. */
const SHARES = [1 / 8, 1 / 3, 1] as const

/** A part of the view with the curves that reach into it: a region that lies inside is bounded by no others. */
interface SearchedPart {
  share: number
  box: Bbox
  /** Points near enough to the middle to be searched here. */
  core: Bbox
  /** Absent when there are more curves than can be searched while somebody waits. */
  blocks?: GeoBlock[]
}

/**
 * Finds the region round a point among what the view shows. What was found out about a part of it is kept until the view
 * or the drawing changes.
 */
export class RegionSearch {
  /** The last search gave up because of all that is in the view. */
  tooManyModels = false
  private parts: SearchedPart[] = []

  constructor(private readonly view: SearchedView) {}

  forget(): void {
    this.parts = []
  }

  private partAt(point: Point, share: number): SearchedPart {
    const known = this.parts.find((part) => part.share === share && isPointInBbox(part.core, point))
    if (known) return known
    const { viewBbox } = this.view
    const reach = (share * countBboxMaxLength(viewBbox)) / 2
    const square = (size: number) => expandBbox({ minX: point.x, minY: point.y, maxX: point.x, maxY: point.y }, size)
    const box = share < 1 ? bboIntersect(square(reach), viewBbox) : viewBbox
    const pieces = this.piecesIn(box)
    const blocks = pieces.length > GENERATE_CONTOUR_ENTITY_LIMIT ? undefined : GeoBlock.splitBlock(pieces)
    const part = { share, box, core: share < 1 ? square(reach / 2) : viewBbox, blocks }
    this.parts.push(part)
    return part
  }

  private piecesIn(box: Bbox): CurveRecord<SimpleCurve>[] {
    const { viewBbox } = this.view
    const seen = this.view.getEntitiesInScreen().filter((entity) => boundsInView(entity, box))
    const records = seen.flatMap((entity) => entity.getHatchGeoObject(viewBbox))
    return transSimplyGeometry(records).filter(({ geo }) => isIntersected(geo.bbox(), box))
  }

  /** The first answer that a part of the view gives. */
  private inParts<T>(point: Point, look: (block: GeoBlock, box: Bbox) => T | undefined): T | undefined {
    this.tooManyModels = false
    for (const share of SHARES) {
      const { blocks, box } = this.partAt(point, share)
      this.tooManyModels = !blocks
      if (!blocks) return undefined
      const block = GeoBlock.getBlockByPos(blocks, point)
      const found = block && look(block, box)
      if (found) return found
    }
    return undefined
  }

  getHatchPath(point: Point): FoundPath | undefined {
    const region = this.inParts(point, (block, box) => GeoHatch.searchContourByPos(block.getPointEdgeMap(), point, box))
    if (!region) return undefined
    const { graph, holes, conInfo } = region
    const ids = [graph, ...conInfo.map((hole) => hole.graph)].map((loop) => loop.map(({ modelId }) => modelId))
    return { region, ...mergeSplitLines({ loops: GeoHatch.graphToEntityEdge(graph, holes, conInfo), ids }) }
  }

  /**
   * Where the boundary round a point is open: every loose end is joined to what lies nearest, and the joints that a
   * region then needs are its gaps.
   */
  findGaps(point: Point): Point[] {
    const size = countBboxMaxLength(this.view.viewBbox)
    const region = this.inParts(point, (block, box) => {
      const ends = block.getPointEdgeMap().unUsedPoints.filter((end) => isPointInBbox(box, end))
      if (!ends.length || ends.length > MOST_ENDS) return undefined
      const joints = bridgeEnds(ends, block.array, WIDEST_GAP * size).map((geo) => ({ id: JOINT, geo }))
      return GeoHatch.searchContourByPos(getPointEdgeRelateShip([...block.array, ...joints]), point, box)
    })
    const gaps = region?.graph.filter(({ modelId }) => modelId === JOINT) ?? []
    const isWide = ({ start, end }: GraphEdge) => distance(start, end) > WIDE_GAP * size
    return gaps.flatMap((gap) => (isWide(gap) ? [gap.start, gap.end] : [midPoint(gap.start, gap.end)]))
  }
}

const JOINT = 'joint'

/** From each loose end the shortest way to another curve. */
function bridgeEnds(ends: readonly Point[], pieces: readonly CurveRecord[], widest: number): GeoLine[] {
  const tree = new RBush<Bbox & { geo: CurveRecord['geo'] }>()
  tree.load(pieces.map(({ geo }) => ({ ...geo.bbox(), geo })))
  return ends.flatMap((end) => {
    const box = expandBbox({ minX: end.x, minY: end.y, maxX: end.x, maxY: end.y }, widest)
    const near = tree.search(box).map(({ geo }) => geo)
    const own = near.filter((geo) => geo.getNearest(end).minDist <= HATCH_TOL)
    const isOnOwn = (p: Point) => own.some((geo) => geo.getNearest(p).minDist <= HATCH_TOL)
    const feet = near.flatMap((geo) => {
      const { snapPos } = geo.getNearest(end)
      const away = distance(end, snapPos)
      return away > HATCH_TOL && away <= widest && !isOnOwn(midPoint(end, snapPos)) ? [{ snapPos, away }] : []
    })
    const [nearest] = feet.sort((a, b) => a.away - b.away)
    return nearest ? [new GeoLine(end, nearest.snapPos)] : []
  })
}
