/*
 * Describes the values of a double-run stair for its panel: type, message, default and limits of
 * each field. The defaults come from the stair's geometry module, so panel and geometry start from
 * the same numbers. The helpers shared with other stairs build the fields, and the link works out
 * what follows when one value changes.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import {
  changedDoubleRun,
  defaultDoubleRun,
  type DoubleRunProps,
} from '../../../objects/stairs/doubleRun/geoDoubleRunStair.ts'
import { countField, lengthField, type Link, storeyField, switchField } from '../linked.ts'

const initial = defaultDoubleRun
type Key = Extract<keyof DoubleRunProps, string>

/**
 * The cast hides the real type of the property: the compiler won't notice a switch or a text
 * passed as a length.
 */
const length = (field: Key, message: string) => lengthField<DoubleRunProps>(field, message, initial[field] as number)
const count = (field: Key, message: string) => countField<DoubleRunProps>(field, message, initial[field] as number)
const toggle = (field: Key, message: string) => switchField<DoubleRunProps>(field, message, initial[field] as boolean)
/**
 * The texts belong to the arrows, so their condition is the switch upStairDirection.
 */
const word = (field: Key, message: string): ParamField<DoubleRunProps> => ({
  ...{ field, message, kind: 'text', default: initial[field] },
  when: ({ upStairDirection }) => upStairDirection,
})

/**
 * The lengths come with a minimum of 1. A min written after the spread replaces it, which lets the
 * well and the handrail have a width of 0.
 */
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

/**
 * Yields either the adjusted values or a refusal, so a caller has to tell the two apart.
 */
export const linkDoubleRun: Link<DoubleRunProps> = changedDoubleRun
