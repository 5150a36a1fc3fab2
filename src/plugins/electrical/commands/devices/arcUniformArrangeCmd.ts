/*
 * Spreads devices along an arc given by its two ends and a point on it, either by number or by
 * distance. The base jig collects the points and calls the arrangement both for the preview and
 * for the final result; the base command then creates the devices and joins them. Positions are
 * measured as lengths along the arc, and the wires are cut from the same arc, so they follow its
 * curve. Unlike the base jig, this one ends after a single shape.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { between, directionOf } from '#plugins/shared/joints/axis.ts'
import { placeAt, placesByCount, placesByInterval } from '#plugins/shared/placing/arranging.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { ArrangeCmd, ArrangeJig, type Arrangement } from './arrangeJig.ts'
import { arcOutline, arcThrough } from './onArc.ts'
import { type SymbolParams, symbolField, wireFields, type WireParams } from './deviceFields.ts'

/** How many there are, or how far from each other they stand. */
const ByCount = 1
/**
 * These values are also the endings of the message keys for the two options,
 * archElectrical.arcUniform.1 and .2, so a changed number needs a changed key.
 */
const ByInterval = 2

interface Params extends SymbolParams, WireParams {
  arrangement: typeof ByCount | typeof ByInterval
  count: number
  interval: number
  /**
   * Carries no unit, unlike the interval; the panel labels it as edge against spacing. It is
   * passed on as the margin in both ways of arranging.
   */
  distanceToEdges: number
  /** Degrees, against the arc. */
  rotate: number
  autoConnect: boolean
}

class ArcUniformArrangeJig extends ArrangeJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    symbolField,
    { field: 'rotate', message: 'word.rotation', kind: 'number', default: 0, unit: '°' },
    {
      ...{ field: 'arrangement', message: 'archElectrical.arcUniform.arrangement', kind: 'select', default: ByCount },
      options: [ByCount, ByInterval].map((value) => ({ value, message: `archElectrical.arcUniform.${value}` })),
    },
    {
      ...{ field: 'count', message: 'word.count', kind: 'number', default: 5, min: 0, step: 1 },
      // Count and interval have opposite conditions, so exactly one of them applies at a time.
      when: ({ arrangement }) => arrangement === ByCount,
    },
    {
      ...{ field: 'interval', message: 'word.distance', kind: 'number', default: 3000, min: 0 },
      ...{ unit: 'mm', when: ({ arrangement }) => arrangement !== ByCount },
    },
    {
      ...{ field: 'distanceToEdges', message: 'archElectrical.rectArrange.distanceToEdges', kind: 'number' },
      ...{ default: 0.5, min: 0, step: 0.1 },
    },
    { field: 'autoConnect', message: 'archElectrical.device.connect', kind: 'switch', default: true },
    ...wireFields<Params>(({ autoConnect }) => autoConnect),
  ]

  /**
   * The base jig counts the pending point too: with two points stored, the third is the last and
   * must yield at least one device.
   */
  protected get enough(): number {
    return 3
  }
  /**
   * The count is that of the points already taken: 0 asks for the start, 1 for the end, 2 for the
   * point on the arc.
   */
  protected promptFor(count: number): string {
    return ['noun.device.startPos', 'noun.device.endPos', 'noun.device.posInArc'][count]
  }

  protected arrange(points: readonly Point[]): Arrangement {
    // The base jig asks for a preview from two points on, but two ends do not yet determine an
    // arc.
    if (points.length < 3) return { devices: [], lines: [] }
    const { arrangement, count, interval, distanceToEdges: margin, rotate, autoConnect } = this.params
    const axis = arcThrough(points)
    const way = axis.getLength()
    const places = arrangement === ByCount ? placesByCount(way, count, margin) : placesByInterval(way, interval, margin)
    const devices = places.map((from) => {
      const { point, travel } = placeAt(axis, from)
      // The rotation is relative to the direction of travel at each place: a setting of 30 where
      // the arc runs at 90 degrees gives 120.
      return this.device(point, rotate + toDegree(directionOf(travel)))
    })
    return {
      devices,
      lines: autoConnect ? [devices.map((_, i) => i)] : [],
      // Follows the arc between two devices instead of leaving the piece to the default.
      pieceBetween: (from, to) => between(axis, from, to).toPolylineItem(),
    }
  }
  protected override outline(points: readonly Point[]): Placed[] {
    return arcOutline(points)
  }
  /**
   * Replaces the behaviour of the base class, which clears the points and submits so that another
   * shape can follow.
   */
  protected override finish(arrangement: Arrangement): void {
    this.end(arrangement)
  }
}

export default class ArcUniformArrangeCmd extends ArrangeCmd {
  protected readonly label = 'ArcUniformArrangeCmd'

  override initJig(attrs: this['attrs']) {
    return new ArcUniformArrangeJig(attrs)
  }
}
