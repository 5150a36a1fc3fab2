/*
 * Stores what the bundle jig yields: one new pipe for each row per segment. onEnd first looks up
 * the pipe that each row drew last, then moves its end to the new corner and adds the next pipe,
 * all in one transaction. The jig's rows carry the line before them, which is the only link to
 * pipes already in the drawing.
 */
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { cross, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { SAME_WAY } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { BasePipeCmd } from '#plugins/shared/pipes/drawing/basePipeCmd.ts'
import type { PipeSegment } from '#plugins/shared/pipes/drawing/basePipeJig.ts'
import { riseTo } from '#plugins/shared/pipes/drawing/rising.ts'
import { pipesAt } from '#plugins/shared/pipes/drawing/searching.ts'
import type { DbCondensatePipe } from '../../../objects/pipes/condensatePipe.ts'
import type { CondensatePipeProps } from '../../../objects/pipes/props.ts'
import { hvacPipes } from '../../../objects/pipes/searching.ts'
import { pipeLayerId } from '../../../settings/pipelineSetting.ts'
import { BundleJig, type BundleProps, type BundleRow } from './bundleJig.ts'

/** Every click stores a segment of all rows, each joined to the one before it. */
export default class MultiPipeDrawCmd extends BasePipeCmd<BundleProps> {
  protected readonly label = 'MultiPipeDrawCmd'
  protected readonly kind = hvacPipes

  override initJig(attrs: this['attrs']) {
    return new BundleJig(attrs)
  }
  /**
   * Used for a row that brings no layer of its own; the layer then follows from the pipe's kind.
   */
  protected looksOf({ type }: CondensatePipeProps, transaction: BatchRequestTransaction) {
    return { layerId: pipeLayerId(type, transaction) }
  }

  /** Of the row before, which ends at the corner from now on. */
  private pipeBefore({ props, before }: BundleRow): DbCondensatePipe | undefined {
    if (!before) return undefined
    const way = unit(sub(before.end, before.start))
    // Several pipes can meet at a corner, so the kind, an end at that point and the direction must
    // all agree. The cross product of two unit vectors is the sine of their angle, near 0 for
    // parallel pipes whichever way they were drawn.
    return pipesAt(before.end, this.drawing, hvacPipes).find(
      ({ start, end, customedProps }) =>
        customedProps.type === props.type &&
        [start, end].some((point) => samePoint(point, before.end, JOINT)) &&
        Math.abs(cross(way, unit(sub(end, start)))) < SAME_WAY,
    )
  }

  override onEnd(segment?: PipeSegment<BundleProps>): Promise<unknown> | undefined {
    if (!segment) return undefined
    const { drawing, view, kind } = this
    const { rows } = segment.props
    // Keeps a gap for a row without an earlier pipe, so that joined[i] belongs to rows[i]; models
    // leaves the gaps out.
    const joined = rows.map((row) => this.pipeBefore(row))
    const models = joined.flatMap((pipe) => pipe ?? [])
    return commitChanges(this, this.label, models, (transaction) => {
      for (const [i, { props, layerId, before }] of rows.entries()) {
        const { points, type: system, elevation, drawingRatio } = props
        const pipe = joined[i]
        if (pipe && before) {
          // Only the end at the old corner moves. A pipe from 100, 200 to 900, 200 whose row now
          // turns at 800, 200 keeps its start and ends there.
          const isEnd = samePoint(pipe.end, before.end, JOINT)
          pipe.setByGeoLine(isEnd ? new GeoLine(pipe.start, points[0]) : new GeoLine(points[0], pipe.end))
          transaction.updateEntity(pipe)
        }
        const rising = { system, height: elevation, drawingRatio, drawingRotate: view.coordinate.currentRotate }
        for (const point of points) riseTo({ ...rising, point }, transaction, kind)
        transaction.newEntity(kind.pipeType, {
          ...newEntityAttrs(drawing),
          ...(layerId ? { layerId } : this.looksOf(props, transaction)),
          ...{ position: { x: 0, y: 0 }, customedProps: props },
        })
      }
    })
  }
}
