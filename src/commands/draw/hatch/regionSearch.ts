import RBush from 'rbush'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { HATCH_TOL } from '#common/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { isUnbounded } from '#database/core/enums.ts'
import { GENERATE_CONTOUR_ENTITY_LIMIT } from '#database/entities/hatch/hatch.ts'
import { countBboxMaxLength, expandBbox, isIntersected } from '#geometry/bboxMath.ts'
import { GeoLine } from '#geometry/line.ts'
import { GeoBlock } from '#geometry/region/block.ts'
import {
  type CurveRecord,
  getPointEdgeRelateShip,
  type GraphEdge,
  type PointEdgeMap,
  transSimplyGeometry,
} from '#geometry/region/graph.ts'
import { GeoHatch, type RegionPick } from '#geometry/region/hatch.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import type { SimpleCurve } from '#geometry/region/track.ts'
import type { Bbox, Point } from '#geometry/types.ts'
import { distance, midPoint } from '#geometry/vec.ts'

/** A closed region with everything inside it that is left out. */
export interface FoundPath {
  region: RegionPick
  /** The outer loop and one for each hole, as a hatch keeps them. */
  loops: EdgeRecord[][]
  /** For every curve of every loop the entity that it comes from. */
  ids: string[][]
}

export interface SearchedView {
  readonly drawing: DbDrawing
  readonly viewBbox: Bbox
  getEntitiesInScreen(): DbEntity[]
}

/** An opening wider than this part of the view is no gap that somebody has overlooked. */
const WIDEST_GAP = 0.1
/** From here on its two sides are seen apart. */
const WIDE_GAP = 0.02

type WithText = DbEntity & { getNormalString(): string }
const isEmptyText = (entity: DbEntity) =>
  entity.typeName === ObjectNameEnum.MultiText && !(entity as WithText).getNormalString().trim()

/** Whether an entity can bound a region in the present view. */
export const boundsInView = (entity: DbEntity, viewBox: Bbox): boolean =>
  entity.display &&
  (isUnbounded(entity.typeName) || isIntersected(entity.bbox(), viewBox)) &&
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

/**
 * Finds the region round a point among what the view shows. Parts of the drawing that lie apart are searched apart, and
 * what was found out about them is kept until the view or the drawing changes.
 */
export class RegionSearch {
  /** The part at the last point holds more than can be searched while somebody waits. */
  tooManyModels = false
  private blocks?: GeoBlock[]

  constructor(private readonly view: SearchedView) {}

  forget(): void {
    this.blocks = undefined
  }

  private get modelBlock(): GeoBlock[] {
    if (!this.blocks) {
      const { viewBbox } = this.view
      const seen = this.view.getEntitiesInScreen().filter((entity) => boundsInView(entity, viewBbox))
      const isTooMuch = seen.length > GENERATE_CONTOUR_ENTITY_LIMIT
      const records = isTooMuch ? [] : seen.flatMap((entity) => entity.getHatchGeoObject(viewBbox))
      this.tooManyModels = isTooMuch || records.length > GENERATE_CONTOUR_ENTITY_LIMIT
      this.blocks = this.tooManyModels ? [] : GeoBlock.splitBlock(records)
    }
    return this.blocks
  }

  /** The curves of a part in simple pieces; of long polylines only what is in view. */
  private piecesOf(block: GeoBlock): CurveRecord<SimpleCurve>[] {
    const { viewBbox, drawing } = this.view
    const isPolyline = (id: string) => drawing.getObject(id)?.typeName === ObjectNameEnum.PolylinePlus
    return transSimplyGeometry(block.array).filter(
      ({ id, geo }) => isIntersected(geo.bbox(), viewBbox) || !isPolyline(id),
    )
  }

  private getPointEdgeRef(point: Point): (PointEdgeMap & { pieces?: CurveRecord[] }) | undefined {
    const block = GeoBlock.getBlockByPos(this.modelBlock, point)
    if (!block) return undefined
    if (!block.edges) {
      const pieces = this.piecesOf(block)
      this.tooManyModels = pieces.length > GENERATE_CONTOUR_ENTITY_LIMIT
      if (this.tooManyModels) return undefined
      Object.assign(block, getPointEdgeRelateShip(pieces))
    }
    return block as PointEdgeMap
  }

  getHatchPath(point: Point): FoundPath | undefined {
    const region = GeoHatch.searchContourByPos(this.getPointEdgeRef(point), point, this.view.viewBbox)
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
    const { viewBbox } = this.view
    const block = GeoBlock.getBlockByPos(this.modelBlock, point)
    const ends = this.getPointEdgeRef(point)?.unUsedPoints
    if (!block || !ends?.length) return []
    const pieces = this.piecesOf(block)
    const joints = bridgeEnds(ends, pieces, WIDEST_GAP * countBboxMaxLength(viewBbox))
    const records = [...pieces, ...joints.map((geo) => ({ id: JOINT, geo }))]
    const region = GeoHatch.searchContourByPos(getPointEdgeRelateShip(records), point, viewBbox)
    const gaps = region?.graph.filter(({ modelId }) => modelId === JOINT) ?? []
    const isWide = ({ start, end }: GraphEdge) => distance(start, end) > WIDE_GAP * countBboxMaxLength(viewBbox)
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
