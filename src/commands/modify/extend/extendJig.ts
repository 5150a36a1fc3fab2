/*
 * Sets the shared trim and extend jig to extending, with its own mode key and texts. The
 * boundaries are oriEnts if that list has entries, otherwise the selection set.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { TrimExtendBaseJig } from '../trimBase/trimExtendBaseJig.ts'

export class ExtendJig extends TrimExtendBaseJig {
  readonly isExtend = true
  readonly modeKey = 'ExtendQuickMode'
  readonly edgesId = 'noun.edge.boundary'
  readonly modeMessage = 'cmd.extend.enterExtendModeOptions'
  readonly pickMessage = 'cmd.extend.A'

  protected getInitialBoundaries(): DbEntity[] {
    const { oriEnts } = this.attrs as { oriEnts?: DbEntity[] }
    return oriEnts?.length ? oriEnts : this.drawing.selectSet.data
  }
}
