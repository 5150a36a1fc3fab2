/*
 * Collects the points of a straight or round axis, previews it and submits a finished record, then
 * starts again for the next one. The points of earlier stages are kept in a list, and the point
 * under the pointer completes them to an axis, both for the preview and for the check before a
 * stage may end. That check has to come first, since the stage's end relies on having a point and
 * a possible axis.
 */
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ConstraintSnapEnum } from '#commands/snap/kinds.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, rotateAbout, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, isArc } from '#plugins/shared/joints/axis.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { axisRecord } from '../axisRecord.ts'

export interface SingleAxisParams {
  type: 'line' | 'arc'
  isOutgoing: boolean
  OutgoingLength: number
}

const prompts = {
  line: ['noun.point.startPos', 'noun.point.endPos'],
  arc: ['cmd.arc.startPointOf', 'cmd.arc.endPointOf', 'cmd.arc.secondPointOf'],
}

/** Longer by `length` at both ends. Of an arc that is the chord of what is added. */
export function lengthened(axis: Axis, length: number): Axis {
  if (!isArc(axis)) {
    const way = unit(sub(axis.end, axis.start))
    return new GeoLine(along(axis.start, way, -length), along(axis.end, way, length))
  }
  const { start, end, radius, isSweep } = axis
  const center = axis.center()
  // A chord c spans an angle of 2·asin(c / 2r): with radius 1000 and length 1000 that is 60° at
  // each end. The limit of 1 keeps asin defined for a length beyond the diameter. The sign follows
  // the sweep, so that the start moves backwards along the arc and the end forwards.
  const turn = 2 * Math.asin(Math.min(1, length / 2 / radius)) * (isSweep ? 1 : -1)
  const total = (axis.getLength() + 2 * Math.abs(turn) * radius) / radius
  // More than a whole turn would be none.
  if (total >= 2 * Math.PI) return axis
  const [first, last] = [rotateAbout(center, start, turn), rotateAbout(center, end, -turn)]
  // The flag for the larger arc comes from the new total, as the added ends can take an arc past
  // half a turn.
  return new GeoArc(first, last, radius, total > Math.PI, isSweep)
}

/** One axis after another, each a step of its own. */
export class SingleAxisJig extends ParamsJig<SingleAxisParams, Placed> {
  readonly fields: readonly ParamField<SingleAxisParams>[] = [
    {
      field: 'type',
      message: 'arch.axis.form',
      kind: 'select',
      default: 'line',
      options: [
        { value: 'line', message: 'arch.axis.line' },
        { value: 'arc', message: 'arch.axis.arc' },
      ],
    },
    { field: 'isOutgoing', message: 'arch.axis.isOutgoing', kind: 'switch', default: true },
    {
      field: 'OutgoingLength',
      message: 'arch.axis.OutgoingLength',
      kind: 'number',
      default: 1500,
      min: 0,
      unit: 'mm',
      when: ({ isOutgoing }) => isOutgoing,
    },
  ]
  private points: Point[] = []
  private drawn?: SingleAxisParams['type']

  override onStartStage(stage: number): void {
    const { type } = this.params
    this.drawn = type
    this.startPos = stage === 1 ? this.points[0] : undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    if (stage === 2) this.view.snapUtil.disableSnapOptions?.([ConstraintSnapEnum.ortho])
    this.setMessage(this.text('cmd.specify.A', { A: this.text(prompts[type][stage]) }))
  }

  /**
   * Nothing when the points make no axis. An arc has its two ends picked first and a point between
   * them last, so until the second end is known its chord is shown as a line.
   */
  private axisTo(point: Point): Axis | undefined {
    const [start, end] = this.points
    if (!start || samePoint(start, point)) return undefined
    if (this.params.type === 'line' || !end) return new GeoLine(start, point)
    const arc = GeoArc.toGeo(GeoArc.getArcByThreePoint(start, point, end))
    // Points that give no finite radius make no arc, and neither does a last point on the end.
    return Number.isFinite(arc.radius) && !samePoint(end, point) ? arc : undefined
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const axis = point && this.axisTo(point)
    const look = { color: DEFAULT_COLOR.previewColor, lineType: 'DASHED' }
    this.setPreviewEntity('axis', axis && { ...axisRecord(axis), ...look })
  }

  protected override onParamsChanged(changes: Partial<SingleAxisParams>): void {
    // Lines take two points and arcs three, so points picked for one form don't fit the other and
    // the axis starts over. Other parameters leave the points alone.
    if (this.isRunning && this.drawn && this.params.type !== this.drawn) {
      this.points = []
      this.setPreviewEntity('axis')
      this.resetStage(0)
    } else super.onParamsChanged(changes)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = source === 'click' || this.values.typed ? this.acquirePoint()?.point : undefined
    // Any point will do as the first. Later ones must make an axis with those before, which
    // refuses a second click on the start.
    const isPossible = !!point && (!stage || !!this.axisTo(point))
    if (point && !isPossible) this.setHint(this.text('tips.draw.impossible'))
    return isPossible
  }

  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    const { type, isOutgoing, OutgoingLength } = this.params
    // The last prompt marks the last point: stage 1 for a line, stage 2 for an arc.
    if (stage < prompts[type].length - 1) {
      this.points.push(point)
      return
    }
    const axis = this.axisTo(point) as Axis
    // The extra length is added here and is not part of the preview. With 1500, a line from x 0 to
    // 6000 is submitted as one from -1500 to 7500.
    void this.submit(axisRecord(isOutgoing ? lengthened(axis, OutgoingLength) : axis))
    // The points must be gone before stage 0 begins, or the next axis would start from the old
    // ones.
    this.points = []
    this.setPreviewEntity('axis')
    this.resetStage(0)
  }
}
