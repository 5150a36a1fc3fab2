import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { BaseJig } from '../../framework/stages/baseJig.ts'
import { eraseEntities } from '../../modify/erase/eraseEntities.ts'
import { getCopyDataFromEntities } from './copyData.ts'
import { type Copied, CopyByBasePointJig, CopyJig } from './copyJig.ts'
import { writeCopyData } from './readCopyData.ts'

/** Milliseconds for which the command line says that something was copied. */
const HINT_TIME = 1000

export class CopyCmd extends BaseCmd<Copied> {
  /** A command may know a better point to hold a single entity by than the corner of its box. */
  getEntityBasePoint?(entity: DbEntity): Point | undefined

  override initJig(attrs: this['attrs']): BaseJig | undefined {
    return this.isRefusedInBlock() ? undefined : this.createJig({ ...attrs, ableToEditLocked: false })
  }
  protected createJig(attrs: this['attrs']): BaseJig {
    return new CopyJig(attrs)
  }

  override async onEnd(data?: Copied): Promise<void> {
    if (!data) return
    const { entities } = data
    const basePoint = entities.length === 1 ? this.getEntityBasePoint?.(entities[0]) : undefined
    if (await this.copy(entities, basePoint)) this.drawing.selectSet.removeEntitiesImp(entities)
  }

  protected async copy(entities: DbEntity[], basePoint?: Point): Promise<boolean> {
    const { drawing } = this
    if (!entities.length) {
      tell('cmd.paste.pleaseSelectObjectsFirst', {}, 'warning')
      return false
    }
    try {
      await writeCopyData(getCopyDataFromEntities(entities, drawing, basePoint), drawing)
    } catch (error) {
      console.error('The clipboard could not be written', error)
      tell('cmd.paste.copyFailed', {}, 'error')
      return false
    }
    this.showCopied()
    return true
  }

  private showCopied(): void {
    const { editor } = this
    const { inputViewController: input, commandCount, intl } = editor
    if (editor.activeCmd) return
    input.updateCommandLineHint(intl.formatMessage('cmd.paste.copyDataSuccessfully'), 'warn')
    setTimeout(() => {
      // Whatever was started meanwhile has hints of its own.
      if (editor.commandCount === commandCount) input.clearCommandLineHint()
    }, HINT_TIME)
  }
}

/** The selection stays, for the next command. */
export class CopyByBasePointCmd extends CopyCmd {
  protected override createJig(attrs: this['attrs']): BaseJig {
    return new CopyByBasePointJig(attrs)
  }
  override async onEnd(data?: Copied): Promise<void> {
    if (data) await this.copy(data.entities, data.basePoint)
  }
}

/** Nothing is erased that isn't on the clipboard. */
export class CutCmd extends CopyCmd {
  override async onEnd(data?: Copied): Promise<void> {
    if (data && (await this.copy(data.entities))) await eraseEntities(this, 'CutCmd', data.entities)
  }
}
