import type { Point } from '#geometry/base/types.ts'
import type { WithChildrenAttrs } from '../block/withChildren.ts'
import type { LeaderOverrides } from './style.ts'

export interface MLeaderAttrs extends WithChildrenAttrs {
  /** Without one it has the standard style. */
  styleId?: string
  leaderInfo?: LeaderOverrides
  /** Where the text begins, seen from the left. Without it there is nothing to show. */
  conectBasePoint?: Point
  /** Groups of leaders, each from its arrow towards the text. The ends of the landings are not among their points. */
  leaders: Point[][][]
  /** JSON text of its runs. */
  textContent?: string
  /** Of the text, in radians. */
  rotate?: number
  customedProps?: Record<string, any>
}
