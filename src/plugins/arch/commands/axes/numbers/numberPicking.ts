/*
 * Finds which axis numbers a point or a selection area hits. Both queries go through one getter
 * that turns the numberings into flat circles in drawing coordinates, so picking follows their
 * current state with nothing to refresh. The opacity test handed to the constructor decides
 * whether shown or hidden numbers can be hit. The answer names numbering, side and place, and the
 * place is an index that holds as long as the row keeps its bubbles.
 */
import type { SelectionArea } from '#commands/selection/selectionArea.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, drawnRadius, type Side, sides } from '../../../objects/annotation/axis/bubbles.ts'

/** A number at one end of an axis. */
export interface NumberAt {
  numbering: DbAxisDimension
  side: Side
  place: number
}

interface Disc extends NumberAt {
  centre: Point
  radius: number
}

const discsOf = (
  numbering: DbAxisDimension,
  props: AxisDimensionProps,
  isMeant: (opacity: number) => boolean,
): Disc[] =>
  sides.flatMap((side) =>
    bubblesOf(props, side).flatMap(({ from, disc }, place) =>
      isMeant(from.opacity ?? 0)
        ? { numbering, side, place, centre: numbering.toDrawing(disc.position), radius: drawnRadius(props) }
        : [],
    ),
  )

/** Bubbles are picked anywhere inside their circles, not only on the line. */
export class NumberPicking {
  constructor(
    private readonly numberings: () => readonly [DbAxisDimension, AxisDimensionProps][],
    private readonly isMeant: (opacity: number) => boolean,
  ) {}

  private get discs(): Disc[] {
    return this.numberings().flatMap(([numbering, props]) => discsOf(numbering, props, this.isMeant))
  }

  /**
   * The rim counts as a hit. Where circles overlap, the first in the order of numberings, sides
   * and places wins.
   */
  at(point: Point): NumberAt | undefined {
    return this.discs.find(({ centre, radius }) => distance(centre, point) <= radius)
  }

  in({ polygon, mode }: Pick<SelectionArea, 'polygon' | 'mode'>): NumberAt[] {
    const edges = polygon.map((point, i) => [point, polygon[(i + 1) % polygon.length]] as const)
    return this.discs.filter(({ centre, radius }) => {
      // Touching is not cutting: a circle of radius 400 whose centre lies 400 inside the window
      // still counts as enclosed.
      const isCut = edges.some(([a, b]) => distanceToSegment(a, b, centre) < radius)
      return mode === 'intersect' ? isCut || pointInPolygon(centre, polygon) : !isCut && pointInPolygon(centre, polygon)
    })
  }
}
