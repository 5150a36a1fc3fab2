/*
 * Turns the parameters of one flight into polyline and line nodes, bare segments, single points
 * and hatch edges for a section. The constructor passes the parameters through drawable once, and
 * the geometry is computed from that result by the neighbouring modules. Methods that take a list
 * of nodes append to it and return nothing. The grip methods stand apart: they write into the
 * parameters handed to them and read nothing from the instance.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { itemsThrough, vertices } from '#geometry/polyline/items.ts'
import { cutOutline, hatchOutline } from './outline.ts'
import { panelPlace } from './joints.ts'
import { draggedFlight, inverted, withSlabTo } from './grips.ts'
import * as kinds from './kinds.ts'
import { stepCorners, topOf } from './profile.ts'
import { armrestEdges, postsToArmrest, railPosts, type Segment } from './rail.ts'
import { drawable, type FlightProps, isCutFlight, riseOf, StairKind, StairType } from './sectionProps.ts'
import { bareEnds, beamMeeting, beamOf, slabEnds, slabThickness, undersideOf } from './underside.ts'

export interface PolylineNode {
  type: typeof ObjectNameEnum.PolylinePlus
  polylineItems: PolylineItem[]
  layerId?: string
}
export interface LineNode {
  type: typeof ObjectNameEnum.Line
  start: Point
  end: Point
  layerId?: string
}
export type SectionNode = PolylineNode | LineNode

/** Edge records as hatches store them. */
export type PathGraphics = { typeName: 'line'; x1: number; y1: number; x2: number; y2: number }[][]

/**
 * The modulo joins the last point back to the first, so three points give three segments and the
 * ring must not repeat its first point. An empty ring gives no segments.
 */
export const segmentsAlong = (ring: readonly Point[]): Segment[] =>
  ring.map((point, i): Segment => [point, ring[(i + 1) % ring.length]])

/** A flight in section under the names by which commands ask for its lines. */
export class GeoSectionStaircase {
  readonly props: FlightProps

  constructor(
    props: FlightProps,
    readonly neighbours: kinds.Neighbours = {},
    readonly layerId?: string,
  ) {
    this.props = drawable(props)
  }

  private polyline(points: readonly Point[]): PolylineNode {
    return { type: ObjectNameEnum.PolylinePlus, polylineItems: itemsThrough(points), layerId: this.layerId }
  }
  private add(nodes: SectionNode[], lines: readonly Segment[]): void {
    for (const [start, end] of lines) nodes.push({ type: ObjectNameEnum.Line, start, end, layerId: this.layerId })
  }

  // ----- profile -----

  createPolyline(onlyStep = false, needSurface = false): PolylineNode {
    const { props } = this
    // A seen flight is drawn with its finish whether or not the caller asks for it.
    const finished = needSurface || props.stairsType === StairType.VISIBLE_STAIRS
    const steps = stepCorners(props, { finished })
    if (onlyStep || !isCutFlight(props)) return this.polyline(steps)
    // The outline must begin with one point for each step corner, since those are dropped by count
    // and replaced by steps, which may include the finish. With 7 corners and an outline of 12
    // points, 5 are kept. Repeating steps[0] closes the ring.
    return this.polyline([...steps, ...cutOutline(props).slice(steps.length), steps[0]])
  }
  createStepPolyline(needSurface = false, originProps: FlightProps = this.props): PolylineNode {
    return this.polyline(stepCorners(drawable(originProps), { finished: needSurface }))
  }
  updateVisibleStepPolyline(items: PolylineItem[]): void {
    const seen = itemsThrough(kinds.visibleSteps(vertices(items), this.neighbours.above))
    // Replaced in place, so whoever holds this array sees the shortened path.
    items.splice(0, items.length, ...seen)
  }

  // ----- underside -----

  getBottomLine(isDelta = false): Segment {
    const { props } = this
    const { position, stepWidth, stepHeight } = props
    const thickness = isDelta ? slabThickness(props) : props.plateThickness
    const step = Math.hypot(stepWidth, stepHeight)
    // Square to the slope and as long as the slab is thick. Rising right with steps 300 by 400 and
    // a thickness of 100, step is 500 and away is (80, -60).
    const away = { x: (riseOf(props) * stepHeight * thickness) / step, y: (-stepWidth * thickness) / step }
    const foot = { x: position.x + away.x, y: position.y + away.y }
    // Upper point first and only one step long; getBottomLineTwoPts gives the lower end first.
    return [{ x: foot.x + riseOf(props) * stepWidth, y: foot.y + stepHeight }, foot]
  }
  getBottomLineTwoPts(isDelta = false): Segment {
    return slabEnds(this.props, isDelta ? slabThickness(this.props) : undefined)
  }
  getBottomLineTwoPtsNoPlatform(isDelta = false): Segment {
    return bareEnds(this.props, isDelta ? slabThickness(this.props) : undefined)
  }
  getStairBLineWithBPanel(): Point {
    return undersideOf(this.props).at(this.props.position.x)
  }
  stairStringerIntersectPt(): Point | undefined {
    return beamMeeting(this.props)
  }
  getTopStringerBottomPt(): Point {
    // Without a beam, the upper end of the slab's underside stands in.
    return beamOf(this.props)?.foot ?? slabEnds(this.props)[1]
  }

  // ----- landings -----

  getBottomSectionPanelPos(): Point {
    // Upper left corner of the landing: with the foot at x 0, rising right and a left landing of
    // 1200, x is -1200.
    return panelPlace(this.props, 'foot')
  }
  getTopSectionPanelPos(): Point {
    return topOf(this.props)
  }
  getConnectPanelPos(): [Point, Point] {
    return [panelPlace(this.props, 'foot'), panelPlace(this.props, 'top')]
  }

  // ----- kinds -----

  addLLine(nodes: SectionNode[], items: readonly PolylineItem[]): void {
    // Needs at least one item; an empty list throws here.
    const [first, last] = [items[0].startPoint, items[items.length - 1].endPoint]
    this.add(nodes, kinds.endLines(this.props, [first, last]))
  }
  addDeltaPolyLine(nodes: SectionNode[]): void {
    nodes.push(this.polyline(kinds.deltaPath(this.props)))
  }
  createDeltaLine(nodes: SectionNode[]): void {
    // Without neighbours the line runs to the slab end; joined with nothing at the top, or with a
    // beam, it stops at the bare end.
    this.add(nodes, [kinds.deltaUnderside(this.props, this.neighbours)])
  }
  addPrefabricatedBeamLines(nodes: SectionNode[]): void {
    this.add(nodes, kinds.boardLines(this.props))
  }

  // ----- hatches -----

  /** What is cut of a flight of each kind, with the landings that it brings. */
  getLStairHatchHole(): Segment[] {
    return this.hatchHole(StairKind.L)
  }
  getDeltaStairHatchHole(): Segment[] {
    return this.hatchHole(StairKind.DELTA)
  }
  getBeamStairHatchHole(): Segment[] {
    return this.hatchHole(StairKind.BEAM)
  }
  private hatchHole(stairKind: StairKind): Segment[] {
    // The kind is set on a copy, so any flight can be asked for any kind of hatch and its own kind
    // stays.
    return segmentsAlong(hatchOutline({ ...this.props, stairKind }))
  }
  createPathGraphics(outlines: readonly (readonly Segment[])[]): PathGraphics {
    return outlines.map((outline) =>
      outline.map(([{ x: x1, y: y1 }, { x: x2, y: y2 }]) => ({ typeName: 'line', x1, y1, x2, y2 })),
    )
  }

  // ----- grips -----

  /** Changes the given parameters, from what was committed. */
  moveGeoGripPointAt(props: FlightProps, index: number, newPos: Point, committed: FlightProps): void {
    // Starting from the committed state keeps repeated moves of one drag from adding up. A refused
    // position brings the committed values back.
    Object.assign(props, draggedFlight(committed, index, newPos))
  }
  clickInvertGripPt(props: FlightProps): void {
    // Works from the current values, so each click turns the flight again.
    Object.assign(props, inverted(props))
  }
  changePlateThicknessGripPt(props: FlightProps, newPos: Point, committed: FlightProps): void {
    // Thicknesses from 35 to 500 are taken, both included; at 600 the committed slab returns.
    Object.assign(props, withSlabTo(committed, newPos) ?? committed)
  }

  // ----- rail -----

  /** Foot and head of two posts on every tread, from below. */
  getRailingAboutCuttingStair(): Segment[] {
    return railPosts(this.props)
  }
  /** The lower edge of the armrest, then the upper one. */
  getArmrestAboutCuttingStair(): Segment[] {
    return armrestEdges(this.props)
  }
  extendOriginTailingToArmrest(): Segment[] {
    return postsToArmrest(this.props)
  }
}
