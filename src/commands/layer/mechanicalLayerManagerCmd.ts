import { tell, UserError } from '#common/program/notify.ts'
import { DbUser } from '#common/user.ts'
import {
  getLayerStandards,
  initLayerStandard,
  standardName,
  updateLayerByLayerStandard,
} from '#database/layers/standards.ts'
import { EmptyCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'

const PANEL = 'mechanical_layer_manager'

/** Shows the layer standards; without their panel the layers take the look that the drawing's standard gives them. */
export default class MechanicalLayerManagerCmd extends EmptyCmd {
  /** The discipline whose standards are offered; without one that of the drawing's present standard. */
  protected readonly moduleId?: number

  override async onInitJig(): Promise<void> {
    if (!DbUser.instance.isLogin()) {
      tell('tips.layer.signIn', {}, 'warning')
      return
    }
    try {
      await initLayerStandard(this.editor)
      const layerStandards = await getLayerStandards(this.drawing, this.moduleId)
      if (!this.isCleanup && !(await this.show({ layerStandards }))) this.applyStandard()
    } catch (error) {
      if (!(error instanceof UserError)) throw error
      tell(error.messageId, error.values, 'error')
    }
  }

  /** Completes when the panel is closed, with false when there is none. */
  private show(inputs: object): Promise<boolean> {
    const { drawing, view, editor } = this
    const { dialogs } = editor
    if (!dialogs) return Promise.resolve(false)
    return new Promise((resolve) => {
      let isShown = false
      dialogs.showDialog(PANEL, { ...inputs, drawing, view, editor }, (event) => event === 'closed' && resolve(isShown))
      isShown = true
    })
  }

  private applyStandard(): void {
    const { drawing } = this
    const standard = drawing.layerStandards.current
    if (!standard) {
      tell('tips.layer.noStandard', {}, 'warning')
      return
    }
    void commitChanges(this, 'mechanicalLayerManager', drawing.layers, (transaction) => {
      for (const layer of updateLayerByLayerStandard(drawing)) transaction.updateLayer(layer)
    })
    tell('tips.layer.follows', { name: standardName(standard) })
  }

  override onCancel(): void {
    this.editor.dialogs?.closeDialog(PANEL)
  }
}
