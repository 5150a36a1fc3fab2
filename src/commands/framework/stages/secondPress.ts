import { JigAcquireInputMode } from '../input/vocabulary.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { pixelsInDrawing } from '../pixels.ts'
import type { BaseJig } from './baseJig.ts'

/** Where a place was given, and what the last step of the drawing was then. */
export interface PlacePress {
  at: Point
  jig: unknown
  stage: number
  /** The first point of something begins another object. */
  isFirst: boolean
  before?: object
}

/** Pixels by which a hand moves the pointer between two presses without meaning to. */
const STILL = 4

const hasMoved = (jig: BaseJig, { at }: PlacePress): boolean =>
  !jig.originMousePos || distance(at, jig.originMousePos) >= pixelsInDrawing(jig.view, STILL)

/**
 * Whether a press would make the same object once more on top of the one that the press before has made, as a double
 * click does. Where no object came of it, two presses on one place are two points.
 */
export function isSecondPress(jig: BaseJig): boolean {
  const { view, currentStage: stage, constructor, originMousePos: at } = jig
  if (jig.acquireInputMode !== JigAcquireInputMode.Point || !jig.pointer.isUseSnap || !at) return false
  const { operationHistory: history } = jig.drawing
  const before = history.actions.at(-1)
  const last = view.placePress
  const isFirst = jig.startPos === undefined
  const isSameStep = last?.jig === constructor && last.stage === stage && last.isFirst === isFirst
  if (isSameStep && !hasMoved(jig, last) && last.before !== before && !history.isLocalNext('undo')) return true
  view.placePress = { at, jig: constructor, stage, isFirst, before }
  return false
}

/** Whoever goes somewhere else, and be it to come back, wants another one. */
export function forgetPressElsewhere(jig: BaseJig): void {
  const { view } = jig
  if (view.placePress && hasMoved(jig, view.placePress)) view.placePress = undefined
}
