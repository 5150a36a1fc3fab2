/*
 * Edits one door, window or hole through a panel that stays open. The jig fills the panel with the
 * opening's values, compares what comes back with what the opening has and submits only the
 * differences, each as a change of its own that the command commits. When a commit completes in
 * the drawing, the jig reads the opening afresh and updates the panel, or cancels if the opening
 * is gone.
 */
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { UpdateEntityJig } from '#commands/framework/panels/panelJigs.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../objects/opening/opening.ts'
import { isBay } from '../../objects/opening/openingProps.ts'
import { ArchType } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { changeOpening, editFields, type OpeningValues, openingValues, refusalOf } from './openingEdits.ts'
import { OPENING_SETTINGS, type OpeningKind, openingKinds, type OpeningSettings } from './openingSettings.ts'
import { OpeningSymbols, type SymbolField } from './openingSymbols.ts'

interface OpeningEdit {
  original: DbCustomDoorWindow
  change: Partial<OpeningValues>
}

/**
 * A hole has no symbol field. Whatever is neither hole nor window counts as a door.
 */
const symbolFieldOf = ({ customedProps: { name } }: DbCustomDoorWindow): SymbolField | undefined =>
  name === doorWindowTypes.hole ? undefined : name === doorWindowTypes.window ? 'windowSymbol' : 'doorSymbol'
const panelOf = (name: string) => `${name.toUpperCase()}_CONFIG_PANEL`

/** Shows the values of one opening. Each change is a step of its own, and seen at once. */
class UpdateDoorWindowJig extends UpdateEntityJig<OpeningEdit> {
  private panel?: ReturnType<UpdateEntityJig['showDlg']>
  private unlisten?: () => void
  private readonly symbols = new OpeningSymbols(this.drawing)

  /**
   * Checked anew at each use, because the opening can be destroyed while the panel is open. The
   * other methods take undefined to mean that there is nothing left to edit.
   */
  private get opening(): DbCustomDoorWindow | undefined {
    const { entity } = this
    return isDbCustomDoorWindow(entity) && !entity.isDestroyed() ? entity : undefined
  }
  protected override get wanted() {
    return [ArchType.DOOR_WINDOW]
  }
  override filterSelection(entity: DbEntity): boolean {
    return isDbCustomDoorWindow(entity) && super.filterSelection(entity)
  }
  /** What the panel shows. A bay window has no symbol; the usual one is offered for when it gets one again. */
  private valuesOf(opening: DbCustomDoorWindow): OpeningValues {
    const values = openingValues(opening)
    const field = symbolFieldOf(opening)
    return field ? { ...values, symbolId: values.symbolId || this.symbols.loaded(field) } : values
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    if (!isDbCustomDoorWindow(entity)) return {}
    const { name } = entity.customedProps
    const fields = editFields(this.drawing, name as OpeningKind)
    const params = this.valuesOf(entity)
    return { title: `arch.opening.${name}`, fields, params, kind: name, opening: entity, isEditMode: true }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    const { opening, drawing } = this
    if (!opening || !this.filterSelection(opening)) {
      this.cancel()
      return
    }
    // Some other program may have made it.
    if (!(openingKinds as readonly string[]).includes(opening.customedProps.name)) return
    // A change is taken and the panel goes on; a confirm is taken and then ends the jig; other
    // types end it without taking their data. The isRunning check keeps a jig that has already
    // stopped from being ended again.
    this.panel = this.showDlg(panelOf(opening.customedProps.name), options, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(data)
      if (type !== 'change' && this.isRunning) this.end()
    })
    const field = symbolFieldOf(opening)
    if (field) {
      // Its own is there for when it has become a bay window and goes back.
      const { [field]: last = '' } = lastUsed.get<Partial<OpeningSettings>>(OPENING_SETTINGS, {})
      const { symbolId } = openingValues(opening)
      // An opening with a symbol of its own shows it already, so only one without needs the panel
      // refreshed once the last used symbol has arrived. The jig may have stopped by then.
      void this.symbols.bring(field, symbolId || last).then(() => this.isRunning && !symbolId && this.showValues())
    }
    // After an undo or a colleague's step the panel shows what there is now.
    this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => {
      if (!this.isRunning) return
      if (this.opening) this.showValues()
      else this.cancel()
    })
  }
  private showValues(): void {
    if (this.opening) this.panel?.update?.({ params: this.valuesOf(this.opening) })
  }

  private take(data: OpeningValues): void {
    const { opening } = this
    if (!opening) return
    // A plain opening that lacks its symbol gets the one that is shown.
    const known = isBay(opening.customedProps.specialDoor) ? this.valuesOf(opening) : openingValues(opening)
    const keys = Object.keys(known) as (keyof OpeningValues)[]
    // Fields the panel leaves out stay as they are. A known 900 that comes back as 1000 is passed
    // on, a second 900 is not; with no difference at all nothing is submitted.
    const changed = keys.filter((key) => data[key] !== undefined && data[key] !== known[key])
    if (!changed.length) return
    const change = Object.fromEntries(changed.map((key) => [key, data[key]])) as Partial<OpeningValues>
    // A change of specialDoor carries a symbol along even if the symbol itself was not touched:
    // the panel's, or else the one valuesOf offers.
    if ('specialDoor' in change) change.symbolId = data.symbolId || this.valuesOf(opening).symbolId
    const refused = refusalOf(opening, change)
    if (refused) {
      tell(refused.id, refused.values, 'warning')
      // The panel still holds the refused value, so it is set back to what the opening has.
      this.showValues()
    } else void this.submit({ original: opening, change })
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    // Stage 0 is left to the base class. In later stages the values come from the panel, so
    // snapping and the input line are switched off.
    if (!stage) return
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('arch.opening.changeValues'))
  }
  override cleanup(): void {
    // Without this, later commits would still call a jig that has ended. There is no listener if
    // the panel was never opened.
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
        // The text style is handed over as a function, so it is queued in this transaction only if
        // changeOpening asks for it.
        changeOpening(original, change, () => queueTextStyle(transaction, _VCH_DIM).selId)
        transaction.updateEntity(original)
      },
      [original, ...original.childEntities()],
    )
  }
}
