/*
 * Changes two settings of how groups are picked and shown. With the subType "switch" a command
 * turns its setting over at once and writes the new state to the history; otherwise a jig asks for
 * the number of a mode. Both ways meet in onEnd, which deals with the selection and stores the
 * value.
 */
import { GroupPickMode, GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { messageText } from '../framework/input/text.ts'

/** Asks for one of the numbers of a setting. */
abstract class ModeJig<M extends number> extends BaseJig<M> {
  /**
   * The modes by name; a typed number has to be one of the values.
   */
  protected abstract readonly modes: Readonly<Record<string, M>>
  protected abstract readonly askId: string

  override onPrepare(): void {
    this.maxStage = 1
  }
  override onStartStage(): void {
    this.setUserInputControls({ HideDynamicInputInfo: true, PressEnterToCancelJig: true })
    this.setMessage(this.text(this.askId, { value: this.attrs.present }))
  }
  override onUpdate(): void {
    this.acquireNumber({ clearInput: false })
    const typed = this.values.typed?.number
    // Looked up afresh on each update. A typed 3 matches no border mode, so data becomes undefined
    // and the question stays open.
    this.data = Object.values(this.modes).find((mode) => mode === typed)
  }
  override canMoveToNextStage(): boolean {
    // A test for truth would refuse the mode 0.
    return this.data !== undefined
  }
}

export class GroupBorderJig extends ModeJig<GroupSnapDisplayMode> {
  protected readonly modes = GroupSnapDisplayMode
  protected readonly askId = 'cmd.spline.enterGroupBorder'
}
export class PickModeJig extends ModeJig<GroupPickMode> {
  protected readonly modes = GroupPickMode
  protected readonly askId = 'cmd.spline.enterPickMode'
}

/** A setting that the tool bar turns over and the command line asks for. */
abstract class ModeCmd<M extends number> extends BaseCmd<M> {
  /**
   * The jig that asks for this setting, given by the subclass along with its texts.
   */
  protected abstract readonly Jig: new (
    attrs: any,
  ) => ModeJig<M>
  protected abstract readonly changeId: string
  protected abstract present(): M
  /** The other state of the button, and whether it is the pressed one. */
  protected abstract turned(present: M): { value: M; isOn: boolean }

  override initJig(attrs: this['attrs']) {
    const present = this.present()
    // The present value goes along to be shown in the question.
    if (attrs.subType !== 'switch') return new this.Jig({ ...attrs, present })
    const { value, isOn } = this.turned(present)
    const { editor } = this
    editor.inputViewController.addHistroy(
      messageText(editor.intl, this.changeId, { value: isOn ? 'noun.open' : 'noun.close' }),
    )
    this.onEnd(value)
    // The value is set already, so there is no jig to start.
    return undefined
  }
}

/** Whether a picked group shows the grips of its members, or its own with or without a border. */
export class GroupBorderCmd extends ModeCmd<GroupSnapDisplayMode> {
  protected readonly Jig = GroupBorderJig
  protected readonly changeId = 'cmd.spline.changeGroupBorder'

  protected present(): GroupSnapDisplayMode {
    return this.editor.systemSetting.groupSetting.snapDisplayMode
  }
  protected turned(present: GroupSnapDisplayMode) {
    // The button knows two states and the setting three: 0 and 1 turn to 2, and 2 turns to 0. The
    // mode 1 is reached by typing it.
    const isOn = present !== GroupSnapDisplayMode.CenterSnapAndBorder
    return { value: isOn ? GroupSnapDisplayMode.CenterSnapAndBorder : GroupSnapDisplayMode.EntitySnap, isOn }
  }
  override onEnd(value?: GroupSnapDisplayMode): void {
    if (value === undefined) return
    const { selectSet } = this.drawing
    const selected = selectSet.data
    // The selection is emptied under the old mode and filled again under the new one, so that the
    // same entities are shown in the new way and listeners such as showGroupBorders run again. The
    // entities must be read before the reset.
    selectSet.reset()
    this.editor.systemSetting.setGroupBorder(value)
    selectSet.addEntities(selected)
  }
}

/** Whether a click takes the whole group or the entity alone. */
export class PickModeCmd extends ModeCmd<GroupPickMode> {
  protected readonly Jig = PickModeJig
  protected readonly changeId = 'cmd.spline.changePickMode'

  protected present(): GroupPickMode {
    return this.editor.systemSetting.groupSetting.pickMode
  }
  protected turned(present: GroupPickMode) {
    // The button counts as pressed while whole groups are picked.
    const isOn = present === GroupPickMode.Entity
    return { value: isOn ? GroupPickMode.Group : GroupPickMode.Entity, isOn }
  }
  override onEnd(value?: GroupPickMode): void {
    if (value === undefined) return
    // What was picked under the old mode is dropped and, unlike with the border, not selected
    // again.
    this.drawing.selectSet.reset()
    this.editor.systemSetting.setPickMode(value)
  }
}
