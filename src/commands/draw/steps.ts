import { normalizeDegrees } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import type { AcquiredAngle } from '../framework/input/valueInput.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import { InputMode } from '../framework/input/vocabulary.ts'

/** One answer that a way of drawing needs. */
export interface Step<T> {
  /** Message of what is asked for. */
  ask: string
  /** What pointer and keyboard say now. */
  read(jig: BaseJig): T | undefined
  /** Where the rubber band begins, of the answers before; the last point when it isn't said, none for `null`. */
  from?: ((...answers: any[]) => Point) | null
  /** The field at the cursor that takes typing first. */
  field?: InputMode
  /** What an empty Enter takes. */
  proposal?(): number | undefined
  /** Something is picked here, not a point. */
  isPick?: boolean
  /** Not in a direction from the last point. */
  isCorner?: boolean
}

type Options = Pick<Step<unknown>, 'from' | 'proposal'>

export type AnswersTo<S extends readonly Step<any>[]> = { [K in keyof S]: S[K] extends Step<infer T> ? T : never }

/** The steps of one way, each with the type of its answer. */
export const steps = <S extends Step<any>[]>(...list: S): S => list

export const point = (ask: string, options?: Options): Step<Point> => ({
  ask,
  ...options,
  read: (jig) => jig.acquirePoint()?.point,
})

export const distance = (ask: string, options?: Options): Step<number> => ({
  ask,
  ...options,
  read: (jig) => jig.acquireDistance()?.distance,
})

/** In degrees from the user's x axis; only a typed one may be negative. */
export const angle = (ask: string, options?: Options): Step<number> => ({
  ask,
  ...options,
  field: InputMode.ANGLE,
  read: (jig) => degreesOf(jig.acquireAngle(), 'angle'),
})

/** How far something goes round, in degrees; only a typed one may be negative. */
export const turnBy = (ask: string, options?: Options): Step<number> => ({
  ...angle(ask, options),
  read: (jig) => degreesOf(jig.acquireAngle(), 'amount'),
})

const degreesOf = (found: AcquiredAngle | undefined, kind: 'angle' | 'amount'): number | undefined =>
  found && (found.text === undefined ? normalizeDegrees(found[kind]) : found[kind])

/** A direction, in radians from the x axis of the drawing. */
export const direction = (ask: string, options?: Options): Step<number> => ({
  ask,
  ...options,
  field: InputMode.ANGLE,
  read: (jig) => jig.acquireAngle()?.turn,
})

/** The corner opposite to the last point. Ortho, which is for directions, doesn't hold it. */
export const corner = (ask: string, options?: Options): Step<Point> => ({ ...point(ask, options), isCorner: true })

/** A number that only typing gives. */
export const count = (ask: string, options?: Options): Step<number> => ({
  ask,
  ...options,
  from: null,
  read(jig) {
    jig.acquireNumber({ clearInput: false })
    return jig.values.typed?.number
  },
})
