/*
 * Turns a pressed grip into a drag and stores the outcome. initJig finds what the grip belongs to
 * and hands it to MoveVertexJig, whose data holds the dragged entities with their grip indices,
 * the followers, the offset and the final point. onEnd writes that data in one commitChanges call,
 * either changing the originals or adding copies beside them. The jig's previews are not stored:
 * the grip moves are done again here on the originals or on fresh clones.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { isSitting } from '#database/entities/base/attached.ts'
import { keepLinks } from '#database/entities/block/connectedCopies.ts'
import { DbGroup } from '#database/core/tables/group.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { applyMotions, copyModels, transformModels } from '../../framework/previews/motion.ts'
import { isShut } from '../../selection/suited.ts'
import { type MoveVertexData, MoveVertexJig } from './moveVertexJig.ts'

/** Starts when a grip is pressed. */
export class MoveVertexCmd extends BaseCmd<MoveVertexData> {
  override initJig(attrs: this['attrs']) {
    const { startPos } = attrs
    const near = attrs.entity || !startPos ? undefined : this.view.snapUtil.getNearGripPointInfo?.(startPos)
    const found = { ...attrs, ...near }
    const { entity } = found
    // A group is taken without the isShut test; what is neither an entity nor a group gets no jig.
    const isFree = entity instanceof DbEntity ? !isShut(entity) : entity instanceof DbGroup
    return isFree ? new MoveVertexJig(found) : undefined
  }

  override onEnd(data?: MoveVertexData): void {
    if (!data) return
    const { dragged, followers, group, newEntity } = data
    // A copy leaves the originals as they are, so none are listed then.
    const models = newEntity ? [] : [...dragged.map(({ entity }) => entity), ...followers]
    void commitChanges(this, 'MoveVertexCmd', models, (transaction) => {
      if (newEntity) this.copy(transaction, data)
      else this.move(transaction, data)
    })
    if (group) this.drawing.selectSet.rerender(group)
  }

  private move(
    transaction: BatchRequestTransaction,
    { dragged, followers, group, offset, point, kind }: MoveVertexData,
  ): void {
    for (const { entity, indices } of dragged) {
      for (const index of indices) entity.moveGripPointsAt(index, point, kind)
      transaction.updateEntity(entity)
    }
    // Others find their places themselves when the change is stored.
    const taken = group ? followers : followers.filter((one) => !isSitting(one))
    // The offset is zero when the first grip stayed in place, as when only a far end was dragged;
    // the followers then stay too.
    if (offset.x || offset.y) transformModels(transaction, taken, [{ translate: offset }])
  }

  /** Copies of what sits on the entity sit on its copy. */
  private copy(transaction: BatchRequestTransaction, data: MoveVertexData): void {
    const { dragged, followers, group, offset, point, kind } = data
    const motions = [{ translate: offset }]
    if (group) {
      // The jig's followers may hold more than the members, and only members are copied. dragged
      // is empty for a group, so the code below, which needs copies[0], must not run.
      const members = new Set(group.entities())
      copyModels(
        transaction,
        followers.filter((one) => members.has(one)),
        motions,
      )
      return
    }
    // Dragged entities come first: copies[0] is then the copy of the pressed one, and the slice
    // below starts at the followers.
    const sources = [...dragged.map(({ entity }) => entity), ...followers]
    const copies = sources.map((source) => source.clone())
    keepLinks(sources, copies)
    dragged.forEach(({ entity, indices }, i) => {
      for (const index of indices) copies[i].moveGripPointsAt(index, point, kind, entity)
    })
    for (const copy of copies.slice(dragged.length)) {
      if (isSitting(copy)) {
        // Needs the grips of copies[0] moved already, so this loop comes after the one above.
        copy.followCurve(copies[0], sources[0])
        continue
      }
      applyMotions(copy, motions)
      copy.replaceAttrs({ ...copy.attrs, associateId: copies[0].selId } as DbEntity['attrs'])
    }
    for (const copy of copies) transaction.newEntityByDbModel(copy)
  }
}
