/*
 * Two commands begin and end the editing of a block in place. The first lets a jig settle which
 * insertion is meant, and which of its parts, and hands that result to a new BlockEditSession. The
 * second finds the session again through the drawing, so nothing passes directly from one command
 * to the other, and then discards it, saves it or leaves it open.
 */
import { ask, tell } from '#common/program/notify.ts'
import { BaseCmd, EmptyCmd } from '../../framework/baseCmd.ts'
import { BlockEditSession, type EditedBlock } from './blockEditSession.ts'
import { RefEditDlgStage, RefEditJig } from './refEditJig.ts'

/** Opens a block where it is inserted. */
export class EditBlockInPlaceCmd extends BaseCmd<EditedBlock> {
  override resetSelectSetIfExceedLimit = false

  override initJig(attrs: this['attrs']) {
    return this.isRefusedInBlock() ? undefined : new RefEditJig({ ...attrs, ableToEditLocked: false })
  }

  override async onEnd(edited?: EditedBlock): Promise<void> {
    // The jig also ends without a result, for instance when no parts were picked; then no session
    // is made.
    if (!edited) return
    const isOpen = await new BlockEditSession(this.drawing, this.view).start(edited)
    if (isOpen) tell('tips.block.open', undefined, 'info')
  }
}

const SAVE = 'word.save'
const DISCARD = 'cmd.refClose.discard'
const GO_ON = 'cmd.refClose.goOn'

/** Closes the open block. As sub-type "save" or "discard" says how; otherwise the user is asked. */
export class RefCloseCmd extends EmptyCmd {
  override async onEnd(): Promise<void> {
    const session = BlockEditSession.of(this.drawing)
    if (!session) {
      tell('tips.block.noneOpen', undefined, 'info')
      return
    }
    const { subType } = this.attrs
    // An unchanged session is discarded without a question, even under the sub-type "save". "Go
    // on" and an undefined answer match neither branch below, so the block stays open.
    const answer = session.isChanged ? await this.answer(subType) : DISCARD
    if (answer === DISCARD) await session.discard()
    else if (answer === SAVE && (await session.save())) this.alertSaved()
  }

  private answer(subType: string | undefined): Promise<string | undefined> {
    if (subType === 'save') return this.confirm(RefEditDlgStage.confirmSaveEditBlock, SAVE)
    if (subType === 'discard') return this.confirm(RefEditDlgStage.confirmDiscardEditBlock, DISCARD)
    return ask('noun.editblock.closeTips', [SAVE, DISCARD, GO_ON])
  }

  /** Through the panel of the command, or a plain question where saving needs none. */
  private async confirm(modalName: string, answer: string): Promise<string | undefined> {
    if (this.externalUI?.showModal)
      return new Promise((resolve) => {
        // Every type but "confirm" resolves to undefined, which keeps the session open.
        this.showExternalUI({ modalName }, (_data, type) => resolve(type === 'confirm' ? answer : undefined))
      })
    // Only discarding loses work, so only that is asked about here.
    return answer === SAVE ? answer : ask('noun.editblock.discardTips', [DISCARD, GO_ON])
  }

  private alertSaved(): void {
    if (this.externalUI?.showModal) this.showExternalUI({ modalName: RefEditDlgStage.alertSaveEditBlock })
    else tell('tips.block.saveSuccess', undefined, 'success')
  }
}
