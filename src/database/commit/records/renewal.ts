import type { ParametricEntity } from '#database/core/objects/parametric.ts'
import type { Change } from './changes.ts'

/** The commit behind a step that gives parametric objects their content when two people have changed them. */
export const BUILD_ANEW = 'buildAnew'

export const isRenewal = ({ commandName }: { commandName: string }): boolean => commandName === BUILD_ANEW

/** New content within a step; answers its changes. */
export type DrawAnew = (objects: readonly ParametricEntity[]) => Change[]
