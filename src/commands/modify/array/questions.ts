import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'

/** What can be asked while the array is already seen. */
export interface Question {
  prompt: string
  /** What is proposed; Enter takes it. */
  shown?: string
  /** Lengths follow the pointer, from here. */
  from?: Point
  kind: 'number' | 'length' | 'point' | 'text'
  /** The attributes that follow from the answer; nothing when it can't be one. */
  take(value: any): EntityAttrs | undefined
  /** `attrs` are those with the answer. */
  next?(attrs: EntityAttrs): Question | undefined
}

/** Yes or no. */
export interface Choice {
  prompt: string
  /** Under which the last answer is kept. */
  key: string
  take(value: boolean): EntityAttrs
}

export interface Option {
  intlId: string
  letters: string
  /** A question, or at once the attributes that the option changes. */
  ask(): Question | Choice | EntityAttrs
}

export const isChoice = (asked: Question | Choice | EntityAttrs): asked is Choice => 'take' in asked && 'key' in asked
export const isQuestion = (asked: Question | EntityAttrs): asked is Question => 'take' in asked

/** What the options of an array need of the command. */
export interface ArrayContext {
  readonly attrs: EntityAttrs
  text(id: string, values?: Record<string, string>): string
  showLength(length: number): string
  showAngle(degrees: number): string
  readAngle(text: string): number
}

/** Also takes a number of items that other attributes depend on. */
export function askCount(
  { attrs }: ArrayContext,
  prompt: string,
  key: string,
  more: (count: number) => EntityAttrs = () => ({}),
): Question {
  return {
    kind: 'number',
    prompt,
    shown: String(attrs[key]),
    take(value: number) {
      const count = Math.round(value)
      return Number.isFinite(count) && count >= 1 ? { [key]: count, ...more(count) } : undefined
    },
  }
}

export const askLength = (
  { attrs, showLength }: ArrayContext,
  prompt: string,
  key: string,
  more: (length: number) => EntityAttrs = () => ({}),
): Question => ({
  kind: 'length',
  prompt,
  shown: showLength(attrs[key]),
  from: attrs.base,
  take: (length: number) => (length ? { [key]: length, ...more(length) } : undefined),
})

/** How many rows, and then how far apart. */
export const rowsOption = (context: ArrayContext): Option => ({
  intlId: 'noun.array.rows',
  letters: 'R',
  ask: () => ({
    ...askCount(context, context.text('cmd.specify.A', { A: 'cmd.array.rows' }), 'rows'),
    next: ({ rows }) =>
      rows > 1
        ? askLength(context, context.text('cmd.specify.A', { A: 'cmd.array.rowSpacing' }), 'rowSpacing')
        : undefined,
  }),
})
