/*
 * Sets the shared picking steps to trimming and says which boundaries they start with.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { TrimExtendBaseJig } from '../trimBase/trimExtendBaseJig.ts'

export class TrimJig extends TrimExtendBaseJig {
  readonly isExtend = false
  readonly modeKey = 'TrimQuickMode'
  readonly edgesId = 'noun.edge.cutting'
  readonly modeMessage = 'cmd.trim.enterTrimModeOptions'
  readonly pickMessage = 'cmd.trim.A'

  protected getInitialBoundaries(): DbEntity[] {
    const { preSelectedEntities } = this.attrs as { preSelectedEntities?: DbEntity[] }
    // An empty list stands for everything in view, so quick mode ignores an earlier selection
    // unless entities are passed in.
    return preSelectedEntities ?? (this.quickMode ? [] : this.drawing.selectSet.data)
  }
}
