import { EventManager } from '#common/events.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ExternalResult } from '#editor/ports.ts'
import type { BaseCmd } from '../baseCmd.ts'
import type { StepSource } from '../input/vocabulary.ts'
import { BaseJig } from '../stages/baseJig.ts'

/** Jigs that work together with the panel of their command. */

/** The command with its panel; nothing once the jig has ended. */
export const commandOf = (jig: BaseJig) => jig.cmd as unknown as BaseCmd | undefined

/** Only shows the panel; what the user confirms there is the result. */
export class EmptyJig<D = any> extends BaseJig<D> {
  override onPrepare(): void {
    commandOf(this)?.showExternalUI({}, (data: D, type) => {
      if (type === 'closed') this.end()
      else if (type === 'cancel') this.cancel()
      else void this.submit(data)
    })
  }

  /** There is nothing to go on with. */
  override async submit(data?: D): Promise<void> {
    this.end(data)
  }

  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
  }

  /** The answer is given in the panel. */
  override onEnter(): void {
    this.inputViewController.clearAcquireInput()
    this.clearHint()
    this.sayWhatIsMissing('enter', this.signs)
  }
}

/** What an open dialog can do for its jig. A dialog puts its operations into the `handle` that it was given. */
export type DlgHandle = Record<string, ((...args: any[]) => unknown) | undefined>

/** Has dialogs beside it, whose values may change while it runs. */
export abstract class BaseDlgJig<D = any> extends BaseJig<D> {
  /** The panel writes changed values here. */
  readonly paramsChangeEventManager = new EventManager<[params: any]>()

  /** The dialogs that the jig has opened itself, each with what it offers to the jig. */
  private readonly dialogs = new Map<string, DlgHandle>()

  /**
   * Shows the panel of the command, or where it has none the dialog of that key. `callback` hears "change" with the
   * values of the dialog, and "closed" when the user closes it.
   */
  showDlg(
    key: string,
    props: Record<string, unknown> = {},
    callback?: (type: ExternalResult | 'change', data?: any) => void,
  ): DlgHandle {
    const { drawing, paramsChangeEventManager: eventManager } = this
    const command = commandOf(this)
    this.signs++
    const hear = (type: ExternalResult, data?: unknown) => callback?.(type === 'apply' ? 'change' : type, data)
    if (command?.externalUI) {
      const inputs = { ...props, modalName: key, eventManager, drawing }
      return (command.showExternalUI(inputs, (data, type) => hear(type, data)) ?? {}) as DlgHandle
    }
    const handle: DlgHandle = {}
    this.closeDlg(key)
    this.editor.dialogs?.showDialog(key, { ...props, eventManager, drawing, handle }, (type, data) => {
      if (type === 'showed') this.handTyped()
      // A dialog that doesn't exist says "closed" before it is open: the jig does without it.
      if (type === 'showed' || this.dialogs.get(key) !== handle) return
      if (type === 'closed') this.dialogs.delete(key)
      hear(type as ExternalResult, data)
    })
    this.dialogs.set(key, handle)
    return handle
  }
  /** What was typed before a dialog was there belongs into the field that it begins with. */
  private handTyped(): void {
    const { inputViewController: input } = this
    const field = globalThis.document?.activeElement
    if (!field?.matches('[role=dialog] :is(input, textarea)') || input.inputFromProgram) return
    const text = input.acquireString(true)
    // As the keyboard does it, so that the field hears of it.
    if (text) document.execCommand('insertText', false, text)
    // The line at the cursor has nothing more to take.
    this.handleInputBox()
  }
  closeDlg(key: string): void {
    commandOf(this)?.hideExternalUI(key)
    if (this.dialogs.delete(key)) this.editor.dialogs?.closeDialog(key)
  }
  closeAllDlg(): void {
    commandOf(this)?.hideExternalUI()
    for (const key of [...this.dialogs.keys()]) this.closeDlg(key)
  }

  override cleanup(): void {
    for (const key of [...this.dialogs.keys()]) this.closeDlg(key)
    super.cleanup()
  }
}

/** Kinds of objects that a question lists. */
const MOST_NAMED = 6

/** Lets the user pick the entity whose dialog then opens. */
export abstract class UpdateEntityJig<D = any> extends BaseDlgJig<D> {
  entity?: DbEntity

  /** The types of what it changes, for the question. */
  protected get wanted(): readonly string[] {
    return []
  }
  filterSelection(entity: DbEntity): boolean {
    return entity.editable
  }
  abstract fillOptionsByEntity(entity: DbEntity): Record<string, unknown>
  abstract openExternalUI(options: Record<string, unknown>): void

  override onPrepare(): void {
    const given = this.attrs.entity ?? this.drawing.getObject(this.attrs.entityId)
    if (given?.locked) {
      tell('tips.select.locked', {}, 'warning')
      this.cancel()
    } else if (given) this.use(given)
  }
  override get ableToEditLocked(): boolean {
    return false
  }

  private use(entity: DbEntity): void {
    this.entity = entity
    this.initialStage = 1
    this.openExternalUI(this.fillOptionsByEntity(entity))
  }

  override onStartStage(stage: number): void {
    if (stage > 0) return
    this.setCursor('rect')
    const kinds = [...new Set(this.wanted.map((type) => this.text(`kind.${type}`)))]
    const A = kinds.slice(0, MOST_NAMED).join(', ') + (kinds.length > MOST_NAMED ? ' …' : '')
    this.setMessage(A ? this.text('help.selectObjects.oneOf', { A }) : this.text('help.selectObjects.one'))
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity) => this.filterSelection(entity),
      onlySelectByClick: true,
      maxSelectionCount: 1,
      isReset: true,
    })
  }

  override canMoveToNextStage(stage: number, _source: StepSource): boolean {
    return stage > 0 || this.drawing.selectSet.getSelectNum() > 0
  }

  override onStopStage(stage: number): void {
    const [entity] = this.drawing.selectSet.data
    if (stage === 0 && entity) this.use(entity)
  }
}

type Constructor<T> = new (...args: any[]) => T

/** For jigs whose first stage belongs to the panel: their own hooks begin with the second. */
export function FirstExternalUIForJig() {
  return <T extends Constructor<BaseJig>>(Jig: T): T =>
    class extends (Jig as Constructor<BaseJig>) {
      private get isPanels(): boolean {
        return this.currentStage === 0
      }
      override onStartStage(stage: number, repeat?: boolean): void {
        if (!this.isPanels) super.onStartStage(stage, repeat)
      }
      override onStopStage(stage: number): void {
        if (!this.isPanels) super.onStopStage(stage)
      }
      override onUpdate(): void {
        if (!this.isPanels) super.onUpdate?.(this.currentStage)
      }
      override onEnterEmpty(): void {
        if (!this.isPanels) super.onEnterEmpty()
      }
      override onSpace(): void {
        if (!this.isPanels) super.onSpace?.()
      }
    } as unknown as T
}
