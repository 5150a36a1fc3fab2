import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { itemsThrough, lineItem } from '#geometry/polyline/items.ts'
import { GeoBlock } from '#geometry/region/block.ts'
import { GeoHatch } from '#geometry/region/hatch.ts'
import { mergeHatchConLines } from '#geometry/region/merge.ts'
import type { Contour } from '#geometry/region/search.ts'
import { type SimpleCurve, trackOf } from '#geometry/region/track.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'

/** A closed outline: that of a region, or of a hole in it. */
export interface Outline {
  /** Equal for the same outline, whichever side of it was pointed at. */
  key: string
  dataArray: PolylineItem[]
}

/** How many straight sides stand for an elliptical arc, which polylines don't have. */
const SIDES = 36

const isBoundary = (entity: DbEntity): boolean => entity.display && !entity.isDestroyed()

/** The closed regions among some entities. What is far from the pointer is never looked at. */
export class Regions {
  private readonly blocks: readonly GeoBlock[]

  constructor(entities: readonly DbEntity[], view: Bbox) {
    const records = entities.filter(isBoundary).flatMap((entity) => entity.getHatchGeoObject(view))
    this.blocks = GeoBlock.splitBlock(records)
  }

  /**
   * The smallest region around the point, followed by its holes. None when a spline bounds it, which no polyline can
   * follow.
   */
  at(point: Point): Outline[] {
    const block = GeoBlock.getBlockByPos(this.blocks, point)
    const region = block && GeoHatch.searchContourByPos(block.getPointEdgeMap(), point, undefined, false)
    if (!block || !region || hasSpline(region.graph)) return []
    const number = this.blocks.indexOf(block)
    return [region.graph, ...region.conInfo.map(({ graph }) => graph).filter((graph) => !hasSpline(graph))].map(
      (graph) => ({
        key: `${number}:${graph
          .map(({ id }) => id)
          .sort((a, b) => a - b)
          .join()}`,
        dataArray: getPolylineDataArray(graph),
      }),
    )
  }
}

const hasSpline = (graph: Contour) => graph.some(({ typeName }) => typeName === ObjectNameEnum.Spline)

/** Pieces into which crossings have cut one line or arc become one item again. */
export const getPolylineDataArray = (graph: Contour): PolylineItem[] =>
  mergeHatchConLines(graph.map(({ splitgeo }) => splitgeo)).flatMap(itemsOf)

function itemsOf(geo: SimpleCurve): PolylineItem[] {
  if (geo instanceof GeoLine) return [lineItem({ ...geo.p1 }, { ...geo.p2 })]
  if (geo instanceof GeoArc) return [geo.toPolylineItem()]
  const track = trackOf(geo)
  const { from, to } = track
  const middle = (from + to) / 2
  if (geo instanceof GeoCircle) return [track.part(from, middle), track.part(middle, to)].flatMap(itemsOf)
  return itemsThrough(Array.from({ length: SIDES + 1 }, (_, i) => track.pointAt(from + ((to - from) * i) / SIDES)))
}
