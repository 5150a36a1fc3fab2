import { DbUser } from '#common/user.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import { MLeaderJig, type NewMLeader } from './mleaderJig.ts'

/** Who is signed in; the page address names somebody only when nobody is. */
function authorName(): string {
  const address = typeof location === 'undefined' ? '' : location.search
  return DbUser.instance.displayName || new URLSearchParams(address).get('username') || ''
}

/** Places a remark: a text with a leader that tells who wrote it. */
export default class InsertPostilCmd extends BaseCmd<NewMLeader> {
  override initJig(attrs: this['attrs']): MLeaderJig {
    return new MLeaderJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(made?: NewMLeader): void {
    if (!made) return
    const { leaders, delta, rotate, conectBasePoint, styleId, leaderInfo } = made
    void commitChanges(this, 'InsertPostilCmd', [], (transaction) =>
      transaction.newEntity(ObjectNameEnum.MLeader, {
        ...newEntityAttrs(this.drawing),
        leaders: leaders ?? [[[]]],
        textContent: delta,
        rotate,
        conectBasePoint,
        ...(styleId && { styleId }),
        ...(leaderInfo && { leaderInfo }),
        customedProps: { username: authorName() },
      }),
    )
  }
}
