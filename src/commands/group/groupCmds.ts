/*
 * Creates, edits and dissolves groups. Each command lets a jig ask the user, and its onEnd turns
 * the answer into a single commit, so that one undo takes back the whole step. An onEnd without
 * data means that there is nothing to store.
 */
import type { DbGroup } from '#database/core/tables/group.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { CreateGroupJig, type EditedGroup, EditGroupJig, type NewGroup, UngroupJig } from './groupJigs.ts'

export class CreateGroupCmd extends BaseCmd<NewGroup> {
  override initJig(attrs: this['attrs']) {
    return new CreateGroupJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: NewGroup): void {
    this.drawing.selectSet.reset()
    if (!data?.entities.length) return
    const { entities, name = '', description = '' } = data
    const ids = entities.map(({ selId }) => selId)
    void commitChanges(this, 'GroupCmd', entities, (transaction) => transaction.newGroup({ ids, name, description }))
  }
}

export class EditGroupCmd extends BaseCmd<EditedGroup> {
  override initJig(attrs: this['attrs']) {
    return new EditGroupJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: EditedGroup): void {
    this.drawing.selectSet.reset()
    if (!data) return
    const { group, entities, name } = data
    void commitChanges(this, 'EditGroupCmd', [...entities, group], (transaction) => {
      // A group does not outlive its last member.
      if (!entities.length) {
        transaction.destroyEntity(group)
        return
      }
      group.updateAttrs((draft) => {
        // Undefined means that no new name was asked for, so adding or removing members keeps the
        // old one.
        if (name !== undefined) draft.name = name
        draft.ids = entities.map(({ selId }) => selId)
      })
      transaction.updateEntity(group)
    })
  }
}

/** The members stay. */
export class UngroupCmd extends BaseCmd<{ groups: DbGroup[] }> {
  override initJig(attrs: this['attrs']) {
    const groups = attrs.props?.groups as DbGroup[] | undefined
    if (!groups) return new UngroupJig({ ...attrs, ableToEditLocked: false })
    // Whoever names the groups in props gets them dissolved at once, and without a jig there is no
    // question.
    this.onEnd({ groups })
    return undefined
  }

  override onEnd(data?: { groups: DbGroup[] }): void {
    if (!data) return
    this.drawing.selectSet.reset()
    const { groups } = data
    const members = groups.flatMap((group) => group.entities())
    void commitChanges(this, 'UngroupCmd', [...members, ...groups], (transaction) => {
      // Only the groups are destroyed, in one transaction however many they are.
      for (const group of groups) transaction.destroyEntity(group)
    })
  }
}
