import type { End } from './axis.ts'

/** Where a line notes its neighbours at each end. */
export const joinFields = ['startLeftId', 'startRightId', 'endLeftId', 'endRightId'] as const
export type JoinField = (typeof joinFields)[number]

/** The next one at that end, counter-clockwise, and the previous one. */
export const nextField = (end: End): JoinField => (end === 'start' ? 'startLeftId' : 'endRightId')
export const previousField = (end: End): JoinField => (end === 'start' ? 'startRightId' : 'endLeftId')
