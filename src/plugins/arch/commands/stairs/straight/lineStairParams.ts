/*
 * Defines the fields of a straight stair and keeps their values consistent. When a value is typed,
 * `linkLineStair` returns new props in which height, step count and step height agree, or a
 * refusal, and the given props are never changed. `withCut` adds the place of the cut afterwards,
 * when an object is made from the props. The panels for drawing and for editing share the same
 * field list.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { isStepCount, ratiosAtStep, stepsIn } from '../../../objects/stairs/cut.ts'
import {
  defaultLineStair,
  GeoLineStair,
  type LineStairProps,
  runLength,
} from '../../../objects/stairs/straight/geoLineStair.ts'
import { NO_STAIR } from '../../../objects/stairs/refusal.ts'
import { countField, lengthField, type Link, storeyField, switchField } from '../linked.ts'

/** A storey of 3 m. */
const whole = { height: 3000, stepNum: 20, stepHeight: 150 }
const { width, stepWidth, landingWidth, type } = defaultLineStair
const hasLanding = ({ showLanding, ramp }: LineStairProps) => Boolean(showLanding) && !ramp

export const lineStairFields: readonly ParamField<LineStairProps>[] = [
  storeyField('type', type),
  lengthField('height', 'arch.stair.height', whole.height),
  countField('stepNum', 'arch.stair.stepNum', whole.stepNum),
  lengthField('stepHeight', 'arch.stair.stepHeight', whole.stepHeight),
  lengthField('stepWidth', 'arch.stair.stepWidth', stepWidth),
  lengthField('width', 'arch.stair.width', width),
  switchField('leftBoundary', 'arch.stair.leftBoundary'),
  switchField('rightBoundary', 'arch.stair.rightBoundary'),
  switchField('ramp', 'arch.stair.ramp'),
  { ...switchField<LineStairProps>('antiSlipStrip', 'arch.stair.antiSlipStrip'), when: ({ ramp }) => Boolean(ramp) },
  { ...switchField<LineStairProps>('showLanding', 'arch.stair.landing'), when: ({ ramp }) => !ramp },
  { ...countField<LineStairProps>('firstSteps', 'arch.stair.firstSteps', 10), when: hasLanding },
  { ...lengthField<LineStairProps>('landingWidth', 'arch.stair.landingWidth', landingWidth), when: hasLanding },
]

/** How long the stair is in the plan. */
export const wholeLength = (props: LineStairProps): number =>
  GeoLineStair.isShowMultiRunStair(props)
    ? (props.stepNum - 2) * props.stepWidth + props.landingWidth
    : Math.ceil(runLength(props) - 1e-6)

/** Both runs beside a landing have steps. */
const withSteps = (props: LineStairProps, stepNum: number): LineStairProps => {
  // Clamps the first run so that it keeps at least two steps and leaves two for the other: with 8
  // steps a first run of 10 becomes 6. Without a value the steps are halved, the odd one going to
  // the first run.
  const firstSteps = Math.max(2, Math.min(props.firstSteps ?? Math.ceil(stepNum / 2), stepNum - 2))
  return { ...props, stepNum, stepHeight: props.height / stepNum, firstSteps }
}

export const linkLineStair: Link<LineStairProps> = (props, field, value) => {
  const number = Number(value)
  // Checked before the steps are counted, so that this case gets its own message: 3000 / 1600 is
  // below two steps.
  if (field === 'stepHeight' && props.height / number < 2)
    return { refused: 'arch.lineStair.stepHeightIsTooHigh', title: 'arch.lineStair.stepHeight' }
  if (field === 'firstSteps') {
    // Each run needs at least two steps, so of 20 steps the first run may have 2 to 18.
    const isPossible = number > 1 && props.stepNum - number > 1
    return isPossible ? { ...props, firstSteps: number } : { refused: 'arch.stair.noSteps' }
  }
  // Other fields do not affect the step count and are stored as they come, switches included.
  if (field !== 'height' && field !== 'stepHeight' && field !== 'stepNum') return { ...props, [field]: value }
  const height = field === 'height' ? number : props.height
  // A typed step height is just a wish: it yields a whole count, from which `withSteps` derives
  // the real height. A new storey height is divided by the present step height.
  const stepNum = field === 'stepNum' ? number : stepsIn(height, field === 'stepHeight' ? number : props.stepHeight)
  return isStepCount(stepNum) ? withSteps({ ...props, height }, stepNum) : NO_STAIR
}

/** The plane of a storey cuts the run in its middle, unless somebody has said where. */
export function withCut(props: LineStairProps): LineStairProps {
  // Ratios that are already set win, so a cut that was moved stays where it is.
  if (props.leftCutRatio !== undefined) return props
  const { ramp, stepNum, firstSteps = stepNum, stepWidth } = props
  // Beside a landing the cut lies in the first run, so only its steps count: 10 first steps are
  // cut at step 5, and a plain stair of 20 at step 10.
  const steps = GeoLineStair.isShowMultiRunStair(props) ? firstSteps : stepNum + (ramp ? 1 : 0)
  return { ...props, ...ratiosAtStep(steps, Math.ceil(steps / 2), stepWidth) }
}
