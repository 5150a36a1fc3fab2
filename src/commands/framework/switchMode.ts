/*
 * Turns an on/off setting into a command. When it starts, the command either sets the value at
 * once, if its attributes already settle it, or hands over to a jig that asks the user; the jig's
 * answer comes back through `onEnd` and is stored there. The yes/no keywords stand apart from both
 * and serve other questions.
 */
import { BaseCmd } from './baseCmd.ts'
import { BaseJig } from './stages/baseJig.ts'
import type { JigOwner } from './previews/jigPreviews.ts'
import type { Keyword } from './input/vocabulary.ts'

/** Two answers for a question; yes goes by "Y" and no by "N". */
export const yesNoKeywords = (handle: (value: boolean) => void, defaultValue?: boolean): Keyword[] => [
  { intlId: 'noun.yes', abbreviation: 'Y', value: true, handle, isDefault: defaultValue === true },
  { intlId: 'noun.no', abbreviation: 'N', value: false, handle, isDefault: defaultValue === false },
]

interface Mode {
  status: boolean
}

/** Asks for on or off. */
export class SwitchModeJig extends BaseJig<Mode> {
  override onInitialized({ status }: { status?: boolean }): void {
    this.data = { status: status ?? false }
    this.maxStage = 1
  }

  private nameOf = (status: boolean): string => this.text(status ? 'cmd.on' : 'cmd.off')
  /**
   * An arrow field, so that it still reaches this jig when a keyword calls it as its `handle`.
   */
  private choose = (status: boolean): void => this.end({ status })

  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true })
    this.setMessage(`${this.text('cmd.inputMode')} <${this.nameOf(this.data?.status ?? false)}>`, [
      { intlId: 'cmd.on', abbreviation: '1', value: true, handle: this.choose },
      { intlId: 'cmd.off', abbreviation: '0', value: false, handle: this.choose },
    ])
  }

  override onEnter(): void {
    const word = this.acquireString(true).trim().toLowerCase()
    if (!this.isRunning) return
    // Enter alone takes the value shown in the message: with a status of false it ends the jig
    // with off. A typed word leaves this undefined and has to be matched below.
    const proposed = word ? undefined : this.data?.status
    if (proposed !== undefined) this.addHistroy(this.nameOf(proposed))
    // Accepts the English words as well as those of the user's language, in any case.
    const isNamed = (one: boolean) => word === (one ? 'on' : 'off') || word === this.nameOf(one).toLowerCase()
    const status = proposed ?? [true, false].find(isNamed)
    // For off, `find` returns false, so only undefined means that nothing matched. The jig is then
    // not ended here.
    if (status === undefined) this.addHistroy(this.text('noun.inputErr'))
    else this.choose(status)
  }
}

/** The base of commands that switch something on and off. */
export abstract class SwitchModeCmd extends BaseCmd<Mode> {
  abstract getCurrentStatus(): boolean
  abstract setCurrentStatus(value: boolean): void

  override initJig(attrs: this['attrs']): BaseJig | undefined {
    const status = this.getCurrentStatus()
    const { reverse, status: wanted } = attrs as { reverse?: boolean; status?: boolean; cmd: JigOwner }
    if (!reverse && wanted === undefined) return new SwitchModeJig({ ...attrs, status })
    // `reverse` wins over a given status: with the setting on, it goes off even if the status asks
    // for on. No jig is returned, since there is nothing left to ask.
    this.setCurrentStatus(reverse ? !status : Boolean(wanted))
    return undefined
  }

  override onEnd(result?: Mode): void {
    // Without a result the setting stays as it was; an answer of off still arrives as an object
    // and is stored.
    if (result) this.setCurrentStatus(result.status)
  }
}
