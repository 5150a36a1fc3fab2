import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { MarkJig } from './markJig.ts'

/** Draws a path of straight and round sections. A round one is given by a point on it and its end, in either order. */
export abstract class PathJig<P extends object> extends MarkJig<P> {
  protected override get enough(): number {
    return 2
  }
  protected readonly isEndFirst: boolean = false
  /** Each round section has two points; these are the places of the first ones. */
  private readonly rounds = new Set<number>()

  /** Whether the next point lies on a round section, not at its end. */
  protected get isArcNext(): boolean {
    return this.rounds.has(this.points.length - (this.isEndFirst ? 1 : 0))
  }

  protected itemsOf(points: readonly Point[]): PolylineItem[] {
    const items: PolylineItem[] = []
    let [start] = points
    for (let i = 1; i < points.length; i++) {
      const first = points[i]
      const second = this.rounds.has(i) ? points[i + 1] : undefined
      if (second) i++
      const [end, through] = second && !this.isEndFirst ? [second, first] : [first, second]
      const item = sectionBetween(start, end, through)
      if (item) items.push(item)
      start = end
    }
    return items
  }

  override onStartStage(): void {
    super.onStartStage()
    const { points, isEndFirst } = this
    if (isEndFirst && this.rounds.has(points.length - 2)) this.startPos = points.at(-2)
  }

  protected override keywordsFor(count: number): Keyword[] {
    if (!count || this.rounds.has(count) || this.rounds.has(count - 1)) return []
    const handle = () => {
      this.rounds.add(count)
      this.resetStage(count)
    }
    return [{ intlId: 'arch.path.arc', abbreviation: 'A', skipEnter: true, handle }]
  }

  /** A round section that lacks a point is dropped. */
  protected get complete(): Point[] {
    return this.rounds.has(this.points.length - 1) ? this.points.slice(0, -1) : this.points
  }
  protected override finish(): void {
    this.points = this.complete
    if (this.points.length < this.enough) this.cancel()
    else super.finish()
  }

  override stepBack(): boolean {
    this.rounds.delete(this.points.length)
    return super.stepBack()
  }
}

/** Straight, or round through a third point. Nothing between two points that are one. */
export function sectionBetween(start: Point, end: Point, through?: Point): PolylineItem | undefined {
  if (samePoint(start, end)) return undefined
  const arc = through && GeoArc.toGeo(GeoArc.getArcByThreePoint(start, through, end))
  // Three points on a line are no arc.
  return arc && Number.isFinite(arc.radius) ? arc.toPolylineItem() : new GeoLine(start, end).toPolylineItem()
}
