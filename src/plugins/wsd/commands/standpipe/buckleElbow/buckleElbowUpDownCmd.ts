/*
 * Asks for a joint, a side of the pipe and a height, then moves that side to the height. The jig
 * resolves the two clicks into a Part, both to check the answers and again in onEnd to act on
 * them. The command then splits the pipe at the joint if need be, lifts the part, and calls riseTo
 * at both of its ends, all in one transaction. Heights have to be read before the split, since the
 * split changes the pipe.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { between, positionOn } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { riseTo } from '#plugins/shared/pipes/drawing/rising.ts'
import { pipesAt, waterPipes } from '../../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../../objects/pipe/waterPipe.ts'

interface Answers {
  /** On a pipe, or where pipes meet. */
  place: Point
  /** On the part that gets another height. */
  part: Point
  /** Metres. */
  height: number
}

const REACH = 8

/** A pipe from one of its places on. */
interface Part {
  pipe: DbWaterPipe
  joint: Point
  isTowardsEnd: boolean
}

class BuckleElbowUpDownJig extends AskJig<Answers> {
  /**
   * Nearest pipe within REACH pixels, or undefined when there is none. The reach is converted to
   * drawing units, so it feels the same at each zoom.
   */
  private at(point: Point): DbWaterPipe | undefined {
    const away = ({ axis }: DbWaterPipe) => axis.getNearest(point).minDist
    return pipesAt(point, this.drawing, pixelsInDrawing(this.view, REACH)).sort((a, b) => away(a) - away(b))[0]
  }
  /** Where the clicked pipe is met, or one of its ends close by. */
  private jointAt(place: Point): Point | undefined {
    const pipe = this.at(place)
    const reach = pixelsInDrawing(this.view, REACH)
    // An end within reach wins over the exact spot, so a click beside a joint doesn't cut off a
    // tiny stub.
    return pipe?.getPoints().find((end) => distance(end, place) <= reach) ?? pipe?.axis.getNearest(place).snapPos
  }
  /**
   * The two clicks may hit different pipes where several meet: the first gives only the joint, the
   * second decides which pipe changes. That pipe must pass within JOINT of the joint.
   */
  partOf({ place, part }: Partial<Answers>): Part | undefined {
    const joint = place && this.jointAt(place)
    const pipe = part && this.at(part)
    if (!joint || !pipe || pipe.axis.getNearest(joint).minDist > JOINT) return undefined
    const [from, to] = [joint, part].map((point) => positionOn(pipe.axis, point))
    // Equal positions don't tell which side is meant. On a pipe from x 100 to 900, a joint at 500
    // and a click at 200 give the side towards the start.
    return Math.abs(from - to) < 1e-9 ? undefined : { pipe, joint, isTowardsEnd: to > from }
  }
  private heightOf(answers: Partial<Answers>): number | undefined {
    const found = this.partOf(answers)
    // Rounded to six decimals, so that 2.9999999999 is proposed as 3 and a typed 3 counts as the
    // same height in the strict comparison below.
    return found && Math.round(found.pipe.heightAt(found.joint) * 1e6) / 1e6
  }

  readonly questions: readonly Question<Answers>[] = [
    {
      key: 'place',
      kind: 'point',
      ask: 'arch.buckleElbowUpDown.selectPos',
      refuse: (place) => (this.jointAt(place) ? undefined : 'arch.buckleElbowUpDown.noPipe'),
    },
    {
      key: 'part',
      kind: 'point',
      ask: 'arch.buckleElbowUpDown.selectPipe',
      refuse: (part, { place }) => (this.partOf({ place, part }) ? undefined : 'arch.buckleElbowUpDown.noPipe'),
    },
    {
      key: 'height',
      kind: 'number',
      ask: 'arch.buckleElbowUpDown.inputElevation',
      proposal: (answers) => this.heightOf(answers),
      refuse: (height, answers) =>
        height === this.heightOf(answers) ? 'arch.buckleElbowUpDown.sameElevation' : undefined,
    },
  ]
}

/** Leads a pipe up or down at one of its places and on from there at another height. */
export default class BuckleElbowUpDownCmd extends BaseCmd<Answers> {
  /**
   * With declare, only the type is narrowed; a plain field could reset the inherited value.
   */
  declare jig?: BuckleElbowUpDownJig

  override initJig(attrs: this['attrs']) {
    return new BuckleElbowUpDownJig(attrs)
  }
  override onEnd(answers?: Answers): void {
    const part = answers && this.jig?.partOf(answers)
    if (!part) return
    const drawingRotate = this.view.coordinate.currentRotate
    void commitChanges(this, 'BuckleElbowUpDownCmd', [part.pipe], (transaction) => {
      const { pipe, joint, isTowardsEnd } = part
      const { type: system, drawingRatio } = pipe.customedProps
      const far = isTowardsEnd ? pipe.end : pipe.start
      // Taken before raise changes the pipe. With 3 at the joint, 2.8 at the far end and 1.5
      // typed, the far end goes to 1.3.
      const farHeight = pipe.heightAt(far) + answers.height - pipe.heightAt(joint)
      raise(part, answers.height, transaction)
      const rising = { system, drawingRatio, drawingRotate }
      riseTo({ ...rising, point: joint, height: answers.height }, transaction, waterPipes)
      riseTo({ ...rising, point: far, height: farHeight }, transaction, waterPipes)
    })
  }
}

/** The slope of the part stays. */
function raise({ pipe, joint, isTowardsEnd }: Part, height: number, transaction: BatchRequestTransaction): void {
  const { axis, start, end } = pipe
  const lift = height - pipe.heightAt(joint)
  // The part is the whole pipe when the joint is the end it starts from. Then nothing is split and
  // the pipe itself is raised.
  const isWhole = samePoint(joint, isTowardsEnd ? start : end, JOINT)
  // Cloned before any cut, so both pieces start from the full pipe. The original keeps the side
  // that stays.
  const raised = isWhole ? pipe : (pipe.clone() as DbWaterPipe)
  const [from, to] = isTowardsEnd ? [joint, end] : [start, joint]
  if (!isWhole) {
    raised.keepStretch(from, to)
    raised.setByGeoLine(between(axis, from, to))
    raised.setDevices([])
    const [keptFrom, keptTo] = isTowardsEnd ? [start, joint] : [joint, end]
    pipe.keepStretch(keptFrom, keptTo)
    pipe.setByGeoLine(between(axis, keptFrom, keptTo))
  }
  // The same lift at both ends is what keeps the slope.
  raised.write({ startElevation: raised.elevation + lift, endElevation: raised.endElevation + lift })
  transaction.updateEntity(pipe)
  if (!isWhole) transaction.newEntityByDbModel(raised)
}
