import type { CommentRecord } from '#common/protocol/comments.ts'
import { BaseDlgJig } from '../framework/panels/panelJigs.ts'
import { type Comment, submitComment } from './comments.ts'

/** Ends once the server has its comment. Until then everything that was drawn stays. */
export abstract class SendingJig extends BaseDlgJig<Comment> {
  protected isSending = false

  protected async send(record: CommentRecord): Promise<void> {
    if (this.isSending) return
    this.isSending = true
    const stored = await submitComment(this.drawing, record)
    this.isSending = false
    if (!stored || !this.isRunning) return
    this.addHistroy(this.text('tips.comment.stored'))
    this.end(stored)
  }
}
