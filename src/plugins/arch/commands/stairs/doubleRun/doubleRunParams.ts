import type { ParamField } from '#common/program/paramFields.ts'
import { isStepCount, stepsIn } from '../../../objects/stairs/cut.ts'
import {
  defaultDoubleRun,
  type DoubleRunProps,
  ratiosByStep,
  withBench,
  withPlatform,
  withStepSum,
} from '../../../objects/stairs/doubleRun/geoDoubleRunStair.ts'
import { countField, lengthField, type Link, NO_STAIR, storeyField, switchField } from '../linked.ts'

const initial = defaultDoubleRun
type Key = Extract<keyof DoubleRunProps, string>

const length = (field: Key, message: string) => lengthField<DoubleRunProps>(field, message, initial[field] as number)
const count = (field: Key, message: string) => countField<DoubleRunProps>(field, message, initial[field] as number)
const toggle = (field: Key, message: string) => switchField<DoubleRunProps>(field, message, initial[field] as boolean)
const word = (field: Key, message: string): ParamField<DoubleRunProps> => ({
  ...{ field, message, kind: 'text', default: initial[field] },
  when: ({ upStairDirection }) => upStairDirection,
})

export const doubleRunFields: readonly ParamField<DoubleRunProps>[] = [
  storeyField('storeyType', initial.storeyType),
  length('stairHeight', 'arch.stair.height'),
  count('stepSum', 'arch.stair.stepNum'),
  count('oneRunStepNum', 'arch.stair.firstRun'),
  count('twoRunStepNum', 'arch.stair.secondRun'),
  length('stepHeight', 'arch.stair.stepHeight'),
  length('stepWidth', 'arch.stair.stepWidth'),
  count('numberOfCuttingSteps', 'arch.stair.cutStep'),
  length('ladderRoomWidth', 'arch.stair.wellRoom'),
  length('benchWidth', 'arch.stair.width'),
  { ...length('wellWidth', 'arch.stair.well'), min: 0 },
  toggle('upStairPosition', 'arch.stair.upOnRight'),
  toggle('isOrNoStairLanding', 'arch.stair.landing'),
  length('platformWidth', 'arch.stair.landingWidth'),
  { ...length('handrailWidth', 'arch.stair.handrailWidth'), min: 0 },
  toggle('outerHandrail', 'arch.stair.outerHandrail'),
  toggle('upStairDirection', 'arch.stair.arrows'),
  word('upText', 'arch.stair.upText'),
  word('downText', 'arch.stair.downText'),
]

/** The line of cut lies at its step again. */
const withCut = (props: DoubleRunProps): DoubleRunProps => ({ ...props, ...ratiosByStep(props) })

/** Both runs share the steps and the stairwell. */
export const linkDoubleRun: Link<DoubleRunProps> = (props, field, value) => {
  const number = Number(value)
  const { stepSum, stairHeight, numberOfCuttingSteps } = props
  switch (field) {
    case 'stairHeight':
      return { ...props, stairHeight: number, stepHeight: number / stepSum }
    case 'stepSum':
    case 'stepHeight': {
      const next = withStepSum(props, field === 'stepSum' ? number : stepsIn(stairHeight, number))
      if (!next || next.oneRunStepNum < 2) return NO_STAIR
      return withCut({ ...next, numberOfCuttingSteps: Math.min(numberOfCuttingSteps, next.stepSum - 1) })
    }
    case 'oneRunStepNum':
    case 'twoRunStepNum': {
      const [own, other] = [number, stepSum - number]
      if (!isStepCount(own) || !isStepCount(other)) return { refused: 'arch.stair.noSteps' }
      const [oneRunStepNum, twoRunStepNum] = field === 'oneRunStepNum' ? [own, other] : [other, own]
      return withCut({ ...props, oneRunStepNum, twoRunStepNum })
    }
    case 'numberOfCuttingSteps':
      return number < stepSum ? withCut({ ...props, numberOfCuttingSteps: number }) : { refused: 'arch.stair.noSteps' }
    case 'stepWidth':
      return withCut({ ...props, stepWidth: number })
    case 'benchWidth':
      return withBench(props, number) ?? { refused: 'noun.dRunStair.noAllowBenchWidth' }
    case 'wellWidth':
      return withBench(props, (props.ladderRoomWidth - number) / 2) ?? { refused: 'noun.dRunStair.noAllowBenchWidth' }
    case 'ladderRoomWidth':
      return (
        withBench({ ...props, ladderRoomWidth: number }, props.benchWidth) ?? {
          refused: 'noun.dRunStair.noAllowBenchWidth',
        }
      )
    case 'platformWidth':
      return withPlatform(props, number)
    default:
      return { ...props, [field]: value }
  }
}
