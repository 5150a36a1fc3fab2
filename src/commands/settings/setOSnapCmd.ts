/*
 * Asks on the command line for kinds of object snap and replaces the whole set with those typed.
 * The command only supplies the jig, which shows the current kinds, reads one line on Enter,
 * stores the result and shows it again.
 */
import { plainSigns } from '#common/page/typing.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { snapKinds } from '../snap/kinds.ts'

/** Shows which kinds of object snap are on, and reads which are to be on from now. */
export class SetOSnapJig extends BaseJig {
  private tellKinds(): void {
    const { snapOptions } = this.editor.systemSetting.snapSetting.objectSnap
    const names = snapKinds.filter((kind) => snapOptions.includes(kind)).map((kind) => this.text(`noun.snap.${kind}`))
    this.addHistroy(`${this.text('footbar.currOSnapOptions')}: ${names.join(',')}`, { noRepeat: true })
  }

  override onStartStage(): void {
    this.tellKinds()
    // If a space counted as Enter, `end, mid` would be sent off right after the comma.
    this.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false, TreatSpaceAsEnter: false })
    this.setMessage(`${this.text('footbar.inputOSnapOptions')}${this.text('footbar.spiltDot')}`)
  }

  override onEnter(): void {
    const typed = plainSigns(this.acquireString(true, true)).split(',')
    // Going through the known kinds fixes their order and drops repeated or unknown words. Blanks
    // and capitals count: `end, mid,Center` leaves only `end`. An empty line turns all kinds off.
    const snapOptions = snapKinds.filter((kind) => typed.includes(kind))
    this.editor.systemSetting.updateSnapSetting({ objectSnap: { snapOptions } }, SettingType.objectSnap)
    this.tellKinds()
    this.end()
  }
}

export default class SetOSnapCmd extends BaseCmd {
  override initJig(attrs: this['attrs']): BaseJig {
    return new SetOSnapJig(attrs)
  }
}
