import RBush from 'rbush'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { expandBbox, isPointInBbox, mergeBboxArray } from '../base/bboxMath.ts'
import type { Bbox, Point } from '../base/types.ts'
import { connected } from './connected.ts'
import {
  type CurveRecord,
  getPointEdgeRelateShip,
  type GraphEdge,
  type GraphPoint,
  type PointEdgeMap,
} from './graph.ts'

/**
 * A part of the drawing that can be searched for regions alone: its box and those of the other blocks are apart, so no
 * region and no hole reaches from one into another.
 */
export class GeoBlock {
  points?: GraphPoint[]
  edges?: GraphEdge[]
  unUsedPoints?: GraphPoint[]

  constructor(
    readonly bbox: Bbox,
    readonly array: CurveRecord[],
  ) {}

  static splitBlock(records: readonly CurveRecord[]): GeoBlock[] {
    let blocks = records.map((record) => new GeoBlock(expandBbox(record.geo.bbox(), HATCH_TOL), [record]))
    for (let count = 0; blocks.length !== count; ) {
      count = blocks.length
      blocks = joinMeeting(blocks)
    }
    return blocks
  }

  static getBlockByPos(blocks: readonly GeoBlock[], point: Point): GeoBlock | undefined {
    return blocks.find(({ bbox }) => isPointInBbox(bbox, point))
  }

  /** The graph of the block's curves, built when it is first asked for. */
  getPointEdgeMap(): PointEdgeMap {
    if (!this.edges) Object.assign(this, getPointEdgeRelateShip(this.array))
    return this as PointEdgeMap
  }
}

/** Joins blocks whose boxes meet. The boxes that come out are larger and may meet again. */
function joinMeeting(blocks: readonly GeoBlock[]): GeoBlock[] {
  const tree = new RBush<Bbox & { block: GeoBlock }>().load(blocks.map((block) => ({ ...block.bbox, block })))
  return connected(blocks, ({ bbox }) => tree.search(bbox).map(({ block }) => block)).map((group) => {
    if (group.length === 1) return group[0]
    const box = mergeBboxArray(group.map(({ bbox }) => bbox))
    return new GeoBlock(
      box,
      group.flatMap(({ array }) => array),
    )
  })
}
