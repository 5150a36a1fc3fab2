/*
 * Asks for the entities, the group and the texts that the group commands need. The jigs share one
 * set of stage numbers: options of a message jump to a stage, and a text that was entered leads
 * back to the home stage or, when a group is edited, straight to the end. Creating and dissolving
 * end with the selection, whereas editing uses it to find the group and then offers its options.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbGroup } from '#database/core/tables/group.ts'
import { GroupPickMode } from '#database/core/drawing/selectSet.ts'
import { BaseSelectThenActJig, SELECT } from '../framework/stages/selectThenActJig.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'

/**
 * These stages must differ from SELECT and from CHOOSE, ADD and REMOVE below, since EditGroupJig
 * uses them all.
 */
const NAME = 2
const DESCRIPTION = 3

/** Questions for texts beside the selection, to which the jig comes back afterwards. */
abstract class NamingJig<D> extends BaseSelectThenActJig<D> {
  protected name?: string
  protected description?: string
  /** Where the jig goes on without a text. */
  protected readonly home: number = 0

  /**
   * Builds an option for setMessage that jumps to the given stage when it is chosen.
   */
  protected askFor(stage: number, intlId: string, abbreviation: string) {
    return { intlId, abbreviation, handle: () => this.resetStage(stage) }
  }

  override onStartAct(stage: number): void {
    // Space must not count as Enter here, or a name of two words would end after the first.
    this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false, TreatSpaceAsEnter: false })
    this.setMessage(this.text('cmd.input.A', { A: stage === NAME ? 'cmd.group.nameOf' : 'cmd.group.descriptionOf' }))
  }
  override onUpdate(stage: number): void {
    if (stage === NAME || stage === DESCRIPTION) this.acquireString(false, true)
  }

  /**
   * A taken name shows a hint and keeps the question open for another one. Descriptions may
   * repeat.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage !== NAME && stage !== DESCRIPTION) return super.canMoveToNextStage(stage, source)
    const text = this.values.typed?.text
    const groups = this.drawing.groups as DbGroup[]
    // Of one whose members a colleague has erased nobody knows.
    const isTaken = stage === NAME && groups.some((one) => one.attrs.name === text && one.entities().length > 0)
    if (isTaken) this.setHint(this.text('tips.group.nameTaken'))
    return text !== undefined && !isTaken
  }

  override onStopAct(stage: number): void {
    const text = this.values.typed?.text.trim()
    if (stage === NAME) this.name = text
    else if (stage === DESCRIPTION) this.description = text
    this.onNamed()
  }
  /**
   * What follows a text: here the way back home, in EditGroupJig the end of the jig.
   */
  protected onNamed(): void {
    this.resetStage(this.home)
  }
  /**
   * Enter without a text drops the question and leaves name and description as they were.
   */
  override onEnterEmpty(source?: StepSource): void {
    if (this.currentStage === NAME || this.currentStage === DESCRIPTION) this.resetStage(this.home)
    else super.onEnterEmpty(source)
  }
}

export interface NewGroup {
  entities: DbEntity[]
  name?: string
  description?: string
}

export class CreateGroupJig extends NamingJig<NewGroup> {
  readonly operation = 'group'

  /**
   * Runs again on the way back from a text, so the options are offered anew and the other text can
   * still be given.
   */
  override onStartStage(stage: number, repeat?: boolean): void {
    super.onStartStage(stage, repeat)
    if (stage !== SELECT) return
    this.setMessage(this.text('cmd.group.select'), [
      this.askFor(NAME, 'word.name', 'N'),
      this.askFor(DESCRIPTION, 'cmd.group.description', 'D'),
    ])
  }
  override onSelected(entities: DbEntity[]): void {
    // Texts that were not asked for stay undefined, and CreateGroupCmd stores '' for them.
    this.end({ entities, name: this.name, description: this.description })
  }
}

/** Picks groups by their members. */
export abstract class SelectGroupJig<D> extends NamingJig<D> {
  readonly operation = 'group'

  protected groupsOf(entities: readonly DbEntity[]): DbGroup[] {
    // The set keeps a group from appearing twice when several of its members are picked. An entity
    // in two groups brings both.
    return [...new Set(entities.flatMap((entity) => this.drawing.getEntityParentGroups(entity)))] as DbGroup[]
  }
  override canOperate(entity: DbEntity): boolean {
    // An entity without a group could not answer the question, so it is refused.
    return super.canOperate(entity) && this.groupsOf([entity]).length > 0
  }
  override onStartStage(stage: number, repeat?: boolean): void {
    super.onStartStage(stage, repeat)
    if (stage === SELECT) this.setMessage(this.text('cmd.group.selectGroup'))
  }
  /** A click is enough. */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return stage === SELECT ? this.drawing.selectSet.getSelectNum() > 0 : super.canMoveToNextStage(stage, source)
  }
}

export class UngroupJig extends SelectGroupJig<{ groups: DbGroup[] }> {
  override onSelected(entities: DbEntity[]): void {
    // Dissolves the groups of all picked entities, whereas EditGroupJig takes just the first.
    this.end({ groups: this.groupsOf(entities) })
  }
}

export interface EditedGroup {
  group: DbGroup
  /** The members that remain. */
  entities: DbEntity[]
  name?: string
}

const CHOOSE = 1
const ADD = 4
const REMOVE = 5

/** Takes entities into a group or out of it, or gives it another name. */
export class EditGroupJig extends SelectGroupJig<EditedGroup> {
  protected override readonly home = CHOOSE
  private group?: DbGroup
  private pickMode?: GroupPickMode

  override onSelected(entities: DbEntity[]): void {
    const { selectSet } = this.drawing
    // With several groups among the picked entities the first one is edited.
    const [group] = this.groupsOf(entities)
    this.group = group
    selectSet.reset()
    // From here on members are picked one by one.
    this.pickMode = selectSet.groupPickMode
    // In group mode a click on one member would pick all of them, and a single one could not be
    // removed. The former mode is kept for cleanup.
    selectSet.groupPickMode = GroupPickMode.Entity
  }

  override onStartAct(stage: number): void {
    if (stage === CHOOSE) {
      this.setUserInputControls({
        ReserveMessageOnly: true,
        DrawAcquireInputLine: false,
        PressEnterToCancelJig: true,
      })
      this.setMessage(this.text('cmd.group.edit', { name: this.group?.attrs.name ?? '' }), [
        this.askFor(ADD, 'cmd.group.add', 'A'),
        this.askFor(REMOVE, 'cmd.group.remove', 'R'),
        this.askFor(NAME, 'word.rename', 'REN'),
      ])
    } else if (stage === ADD || stage === REMOVE) this.selectMembers(stage === REMOVE)
    else super.onStartAct(stage)
  }

  private selectMembers(isMember: boolean): void {
    const members = new Set(this.group?.entities())
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('help.selectObjects.default'))
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      filterFunction: (entity) => members.has(entity) === isMember,
      hideSelectedGripPoints: true,
    })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Only an option leads on from here.
    if (stage === CHOOSE) return false
    // Clicks merely collect entities, and Enter says that they are complete.
    return stage === ADD || stage === REMOVE ? source === 'enter' : super.canMoveToNextStage(stage, source)
  }

  override onStopAct(stage: number): void {
    if (stage !== ADD && stage !== REMOVE) {
      super.onStopAct(stage)
      return
    }
    const { data: picked } = this.drawing.selectSet
    const members = this.group?.entities() ?? []
    // From the members 100 and 200, adding 300 gives 100, 200, 300; removing 100 from these leaves
    // 200, 300. An empty result makes EditGroupCmd destroy the group.
    this.finish(stage === ADD ? [...members, ...picked] : members.filter((entity) => !picked.includes(entity)))
  }
  protected override onNamed(): void {
    // A new name changes no members, so the present ones are handed on.
    this.finish(this.group?.entities() ?? [])
  }
  private finish(entities: DbEntity[]): void {
    const { group, name } = this
    // Without a group the jig ends with undefined, which EditGroupCmd takes for no change.
    this.end(group && { group, entities, name })
  }

  override cleanup(): void {
    const { selectSet } = this.drawing
    selectSet.reset()
    // Compared with undefined because a mode can be 0. If no group was chosen yet, the mode was
    // never switched and is left alone.
    if (this.pickMode !== undefined) selectSet.groupPickMode = this.pickMode
    super.cleanup()
  }
}
