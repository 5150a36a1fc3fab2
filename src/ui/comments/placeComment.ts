import type { CommandExternalInterface, ExternalUIAttrs } from '#editor/ports.ts'
import type { CommentStore } from './commentStore.ts'

/** Under which the store keeps what was written for a place and not sent. */
export const PLACED_DRAFT = 'place'

/** Lets people write beside the point that the command has asked for. */
export class PlaceComment implements CommandExternalInterface {
  private store?: CommentStore

  showModal({ editor, point }: ExternalUIAttrs): void {
    this.store = editor.comments
    this.store?.setDraft(point)
  }
  onEnd(comment?: unknown): void {
    if (comment) this.store?.drafts.delete(PLACED_DRAFT)
  }
  /** What was given up doesn't come back in the next one. */
  onCancel(): void {
    this.store?.drafts.delete(PLACED_DRAFT)
  }
  onCleanup(): void {
    this.store?.setDraft()
    this.store = undefined
  }
}
