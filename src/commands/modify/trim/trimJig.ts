import type { DbEntity } from '#database/core/entity.ts'
import { TrimExtendBaseJig } from '../trimBase/trimExtendBaseJig.ts'

export class TrimJig extends TrimExtendBaseJig {
  readonly isExtend = false
  readonly modeKey = 'TrimQuickMode'
  readonly boundaryMessage = 'cmd.trim.selectEdges'
  readonly pickMessage = 'cmd.trim.A'

  protected getInitialBoundaries(): DbEntity[] {
    const { preSelectedEntities } = this.attrs as { preSelectedEntities?: DbEntity[] }
    return preSelectedEntities ?? (this.quickMode ? [] : this.drawing.selectSet.data)
  }
}
