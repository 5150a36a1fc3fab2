/*
 * Lets objects be picked, then locks or switches off the drawing's other layers. Which of the two
 * happens is kept in `lastUsed`, and the prompt, the keyword and the final change all read it from
 * there. A keyword typed while picking therefore counts for this run and for later ones.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { lastUsed } from '../framework/lastUsed.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import { changeLayers } from './changeLayers.ts'
import { otherLayers } from './layerChanges.ts'
import { LayerPickJig } from './layerPickJig.ts'

const SETTING = 'layerIsolate.operation'
/** What happens to the other layers: "lock" or "close". */
const isLocking = (): boolean => lastUsed.get<string>(SETTING, 'close') === 'lock'

class LayerIsolateJig extends LayerPickJig {
  protected override get options() {
    return { prompt: isLocking() ? 'cmd.layer.pick.unlocked' : 'cmd.layer.pick.on' }
  }
  protected override get choices(): Keyword[] {
    const handle = (operation: string) => {
      lastUsed.set(SETTING, operation)
      // Prompt and keywords are read when a stage starts, so it has to start again to show the new
      // setting.
      this.resetStage()
    }
    return isLocking()
      ? [{ intlId: 'cmd.layer.isolate.off', abbreviation: 'O', value: 'close', handle }]
      : [{ intlId: 'cmd.layer.isolate.lock', abbreviation: 'L', value: 'lock', handle }]
  }
}

/** Leaves on, or open to changes, only the layers of what is picked. */
export default class LayerIsolateCmd extends BaseCmd<DbEntity[]> {
  override initJig(attrs: this['attrs']): BaseJig {
    return new LayerIsolateJig(attrs)
  }
  override onEnd(entities: DbEntity[] = []): void {
    const change = isLocking() ? { locked: true } : { visible: false }
    // Without options `otherLayers` passes over the layers of referenced drawings.
    changeLayers(this, 'LayerIsolationCmd', otherLayers(this.drawing, entities), change)
  }
}
