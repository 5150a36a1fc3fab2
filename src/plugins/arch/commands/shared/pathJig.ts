import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { MarkJig } from './markJig.ts'

/** Draws a path of straight and round sections. A round one is given by a point on it and its end. */
export abstract class PathJig<P extends object> extends MarkJig<P> {
  protected override get enough(): number {
    return 2
  }
  /** Places of the points that lie on a round section, not at its end. */
  private readonly through = new Set<number>()

  protected get isArcNext(): boolean {
    return this.through.has(this.points.length)
  }

  protected itemsOf(points: readonly Point[]): PolylineItem[] {
    const items: PolylineItem[] = []
    for (let i = 1, from = 0; i < points.length; i++) {
      if (this.through.has(i) && i < points.length - 1) continue
      const item = sectionBetween(points[from], points[i], i - from > 1 ? points[i - 1] : undefined)
      if (item) items.push(item)
      from = i
    }
    return items
  }

  protected override keywordsFor(count: number): Keyword[] {
    if (!count || this.through.has(count) || this.through.has(count - 1)) return []
    const handle = () => {
      this.through.add(count)
      this.resetStage(count)
    }
    return [{ intlId: 'arch.path.arc', abbreviation: 'A', skipEnter: true, handle }]
  }

  /** A round section without its end is dropped. */
  protected get complete(): Point[] {
    return this.through.has(this.points.length - 1) ? this.points.slice(0, -1) : this.points
  }
  protected override finish(): void {
    this.points = this.complete
    if (this.points.length < this.enough) this.cancel()
    else super.finish()
  }

  override stepBack(): boolean {
    this.through.delete(this.points.length)
    return super.stepBack()
  }
}

function sectionBetween(start: Point, end: Point, through?: Point): PolylineItem | undefined {
  if (samePoint(start, end)) return undefined
  const arc = through && GeoArc.toGeo(GeoArc.getArcByThreePoint(start, through, end))
  // Three points on a line are no arc.
  return arc && Number.isFinite(arc.radius) ? arc.toPolylineItem() : new GeoLine(start, end).toPolylineItem()
}
