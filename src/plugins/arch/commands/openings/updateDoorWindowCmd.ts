import { UpdateEntityJig } from '#commands/framework/panels/panelJigs.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../objects/opening/opening.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { changeOpening, editFields, type OpeningValues, openingValues, refusalOf } from './openingEdits.ts'
import { type OpeningKind, openingKinds } from './openingSettings.ts'

interface OpeningEdit {
  original: DbCustomDoorWindow
  change: Partial<OpeningValues>
}

const panelOf = (name: string) => `${name.toUpperCase()}_CONFIG_PANEL`

/** Shows the values of one opening. Each change is a step of its own, and seen at once. */
class UpdateDoorWindowJig extends UpdateEntityJig<OpeningEdit> {
  private panel?: ReturnType<UpdateEntityJig['showDlg']>
  private unlisten?: () => void

  private get opening(): DbCustomDoorWindow | undefined {
    const { entity } = this
    return isDbCustomDoorWindow(entity) && !entity.isDestroyed() ? entity : undefined
  }
  override filterSelection(entity: DbEntity): boolean {
    return isDbCustomDoorWindow(entity) && super.filterSelection(entity)
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    if (!isDbCustomDoorWindow(entity)) return {}
    const { name } = entity.customedProps
    const fields = editFields(this.drawing, name as OpeningKind)
    return { title: `arch.opening.${name}`, fields, params: openingValues(entity), kind: name, opening: entity }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    const { opening, drawing } = this
    if (!opening || !this.filterSelection(opening)) {
      this.cancel()
      return
    }
    // Some other program may have made it.
    if (!(openingKinds as readonly string[]).includes(opening.customedProps.name)) return
    this.panel = this.showDlg(panelOf(opening.customedProps.name), options, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(data)
      if (type !== 'change' && this.isRunning) this.end()
    })
    // After an undo or a colleague's step the panel shows what there is now.
    this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => {
      if (!this.isRunning) return
      if (this.opening) this.showValues()
      else this.cancel()
    })
  }
  private showValues(): void {
    if (this.opening) this.panel?.update?.({ params: openingValues(this.opening) })
  }

  private take(data: OpeningValues): void {
    const { opening } = this
    if (!opening) return
    const known = openingValues(opening)
    const keys = Object.keys(known) as (keyof OpeningValues)[]
    const changed = keys.filter((key) => data[key] !== undefined && data[key] !== known[key])
    if (!changed.length) return
    const change = Object.fromEntries(changed.map((key) => [key, data[key]])) as Partial<OpeningValues>
    const refused = refusalOf(opening, change)
    if (refused) {
      tell(refused.id, refused.values, 'warning')
      this.showValues()
    } else void this.submit({ original: opening, change })
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (!stage) return
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('arch.opening.changeValues'))
  }
  override cleanup(): void {
    this.unlisten?.()
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

export default class UpdateDoorWindowCmd extends ArchCmd<OpeningEdit> {
  protected readonly label = 'UpdateDoorWindowCmd'

  override initJig(attrs: this['attrs']) {
    return new UpdateDoorWindowJig(attrs)
  }
  override onEnd(edit?: OpeningEdit): Promise<unknown> | undefined {
    if (!edit) return undefined
    const { original, change } = edit
    return this.commit(
      (transaction) => {
        changeOpening(original, change, () => queueTextStyle(transaction, _VCH_DIM).selId)
        transaction.updateEntity(original)
      },
      [original, ...original.childEntities()],
    )
  }
}
