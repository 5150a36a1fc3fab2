/*
 * Commits the chain drawn by the jig as separate line entities in one transaction, and passes undo
 * on to the jig while it draws.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { lineRecord } from '#database/entities/line/edit.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type LineData, LineJig } from './lineJig.ts'
import { drawnAttrs } from '../drawnLook.ts'

export class DrawLineCmd extends BaseCmd<LineData> {
  override initJig(attrs: this['attrs']) {
    return new LineJig(attrs)
  }

  override undo(): void {
    this.jig?.undo?.()
  }

  override onEnd(data?: LineData): void {
    const lines = data?.lines ?? []
    if (!data || !lines.length) return
    const [first] = lines
    const last = lines[lines.length - 1]
    const all = data.closed && lines.length > 1 ? [...lines, { ...first, p1: last.p2, p2: first.p1 }] : lines
    void commitChanges(this, 'DrawLineCmd', [], (transaction) => {
      for (const { p1, p2, defaultAttrs } of all)
        transaction.newEntity(ObjectNameEnum.Line, {
          ...drawnAttrs(this.drawing),
          ...defaultAttrs,
          ...lineRecord(p1, p2),
        })
    })
  }
}
