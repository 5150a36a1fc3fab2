import { EventManager } from '#common/events.ts'
import {
  COMMENTS_CHANGED,
  commentEndpoints,
  type CommentFilterType,
  CommentFilterTypeEnum,
  type CommentGeometry,
  type CommentItem,
  type CommentQuery,
  MAX_COMMENT_PAGE,
  type StoredComment,
  type StoredReply,
} from '#common/protocol/comments.ts'
import type { DrawingNotice } from '#common/protocol/records.ts'
import { DbUser } from '#common/user.ts'
import { commentRecord, submitComment } from '#commands/review/comments.ts'
import type { Piece } from '#commands/review/pieces.ts'
import { ApiService } from '#database/api/apiService.ts'
import { getCoeditSessionId } from '#database/commit/coedit.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { visitorOf } from '../visitors/visitorManager.ts'
import type { Attachment } from './files.ts'
import { changePreviews, type PreviewChange } from './previews.ts'
import { convertRichContent, type Member } from './richContent.ts'

export interface ListedReply extends StoredReply {
  richContent: CommentItem[]
}

/** As the list and the drawing show it. */
export interface ListedComment extends Omit<StoredComment, 'replies'> {
  richContent: CommentItem[]
  /** Nothing when it is about the whole drawing. */
  position?: Point
  /** The sheet on which it stands. */
  layoutId?: string
  replies: ListedReply[]
}

export interface Draft {
  items: CommentItem[]
  files: Attachment[]
}

export type SortWay = 'createTime' | 'creator' | 'resolved'

export interface CommentFilter {
  type: CommentFilterType
  sort: SortWay
  /** From 1. */
  page: number
  users: readonly string[]
  /** Milliseconds; the end is open without one. */
  start: number
  end?: number
}

const PAGE_SIZE = 10
const firstFilter: CommentFilter = { type: 'Unresolved', sort: 'createTime', page: 1, users: [], start: 0 }

/** What the server is asked for one page of the list. */
export const queryOf = ({ type, sort, page, start, end }: CommentFilter): CommentQuery => ({
  page_size: PAGE_SIZE,
  page_no: page,
  review_type: CommentFilterTypeEnum[type],
  sort_by: sort,
  dept_id: '0',
  start_date: start,
  ...(end !== undefined && { end_date: end }),
})

function placeOf(geometry: string): Pick<ListedComment, 'position' | 'layoutId'> {
  try {
    const { tag, attrs } = JSON.parse(geometry || '{}') as Partial<CommentGeometry>
    if (tag === 'rect' && attrs && Number.isFinite(attrs.x) && Number.isFinite(attrs.y))
      return { position: { x: attrs.x, y: attrs.y }, layoutId: attrs.layoutId }
  } catch {}
  return {}
}

/** The comments of one drawing: the list and the canvas both read them here. */
export class CommentStore {
  readonly changed = new EventManager()
  /** A new object whenever something has changed. */
  state = {
    /** All that nobody has resolved yet: they stand in the drawing. */
    open: [] as readonly ListedComment[],
    /** What the list shows. */
    page: [] as readonly ListedComment[],
    total: 0,
    filter: firstFilter,
    members: [] as readonly Member[],
    active: undefined as ListedComment | undefined,
    /** Where a new comment is being written. */
    draft: undefined as Point | undefined,
    areShown: true,
    /** Parts of a comment that is being drawn. */
    previews: [] as readonly Piece[],
    /** The last attempt to load failed. */
    isStale: false,
  }
  /** What was written and not sent, by where it was written. */
  readonly drafts = new Map<string, Draft>()
  private loads = 0
  private timer?: ReturnType<typeof setTimeout>

  constructor(readonly drawing: DbDrawing) {}

  private get drawingId(): string {
    return this.drawing.sourceDrawingId ?? (this.drawing.id as string)
  }
  private get http() {
    return ApiService.instance.http
  }
  private set(changes: Partial<CommentStore['state']>): void {
    this.state = { ...this.state, ...changes }
    this.changed.dispatch()
  }

  // ----- loading -----

  private listed(stored: StoredComment, members: readonly Member[]): ListedComment {
    const ownId = DbUser.instance.id
    return {
      ...stored,
      ...placeOf(stored.geometry),
      richContent: convertRichContent(stored.content, members, ownId),
      replies: stored.replies.map((reply) => ({
        ...reply,
        richContent: convertRichContent(reply.message, members, ownId),
      })),
    }
  }

  /** One page of a list. Long comments come in several answers. */
  private async ask(query: CommentQuery, users: readonly string[] = []) {
    const body = users.length ? [...users] : undefined
    const path = { id: this.drawingId }
    const items: StoredComment[] = []
    for (;;) {
      const asked = { path, query: { ...query, known: items.length }, body }
      const answer = await this.http.call(commentEndpoints.comments, asked, { silent: true })
      items.push(...answer.items)
      const { total } = answer
      const wanted = Math.min(query.page_size, total - (query.page_no - 1) * query.page_size)
      if (!answer.items.length || items.length >= wanted) return { items, total }
    }
  }

  private async askOpen(): Promise<StoredComment[]> {
    const all: StoredComment[] = []
    for (let page = 1; ; page++) {
      const query = { ...queryOf({ ...firstFilter, page }), page_size: MAX_COMMENT_PAGE }
      const { items, total } = await this.ask(query)
      all.push(...items)
      if (!items.length || all.length >= total) return all
    }
  }

  /** Asks for everything again; an answer that a later one has overtaken counts for nothing. */
  async reload(): Promise<void> {
    const load = ++this.loads
    const { filter } = this.state
    try {
      const [open, { items, total }, members] = await Promise.all([
        this.askOpen(),
        this.ask(queryOf(filter), filter.users),
        this.http.call(commentEndpoints.commentMembers, { path: { id: this.drawingId } }, { silent: true }),
      ])
      if (load !== this.loads) return
      // The last comment of the last page may just have gone.
      if (!items.length && total && filter.page > 1) {
        await this.setFilter({ page: Math.ceil(total / PAGE_SIZE) })
        return
      }
      const known = new Map(open.map((comment) => [comment.id, this.listed(comment, members)]))
      const page = items.map((comment) => known.get(comment.id) ?? this.listed(comment, members))
      const { active } = this.state
      const present = active && (known.get(active.id) ?? page.find(({ id }) => id === active.id))
      // One that has just been resolved stays open before the eyes of whoever reads it.
      const kept = present ?? (active && (await this.stillThere(active)))
      if (load !== this.loads) return
      this.set({ open: [...known.values()], page, total, members, active: kept, isStale: false })
    } catch (error) {
      console.warn('The comments could not be loaded', error)
      if (load === this.loads) this.set({ isStale: true })
    }
  }

  private async stillThere(active: ListedComment): Promise<ListedComment | undefined> {
    const time = Date.parse(active.createTime)
    const { items } = await this.ask({
      ...queryOf({ ...firstFilter, type: 'All', start: time, end: time }),
      page_size: MAX_COMMENT_PAGE,
    })
    const found = items.find(({ id }) => id === active.id)
    return found && this.listed(found, this.state.members)
  }

  /** Others write several at a time. */
  reloadSoon(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.reload(), 100)
  }
  hearPreview = (change: unknown): void =>
    this.set({ previews: changePreviews(this.state.previews, change as PreviewChange) })
  hear = (notice: DrawingNotice): void => {
    if (notice.content.some(({ action }) => action === COMMENTS_CHANGED)) this.reloadSoon()
  }
  dispose(): void {
    clearTimeout(this.timer)
    this.loads += 1
  }

  setFilter(changes: Partial<CommentFilter>): Promise<void> {
    // Another choice begins at its first page.
    this.set({ filter: { ...this.state.filter, page: 1, ...changes } })
    return this.reload()
  }
  resetFilter(): Promise<void> {
    return this.setFilter(firstFilter)
  }

  // ----- what is shown -----

  get unread(): number {
    return this.state.open.filter(({ read, replies }) => !read || replies.some((reply) => !reply.read)).length
  }

  select(comment?: ListedComment): void {
    this.set({ active: comment })
    if (comment) void this.markRead(comment)
  }
  setDraft(draft?: Point): void {
    this.set({ draft, ...(draft && { active: undefined }) })
  }
  setShown(areShown: boolean): void {
    this.set({ areShown, active: undefined })
  }

  /** Writes the same change into both lists. */
  private patch(id: string, change: (comment: ListedComment) => ListedComment): void {
    const { open, page, active } = this.state
    const inList = (list: readonly ListedComment[]) => list.map((one) => (one.id === id ? change(one) : one))
    this.set({ open: inList(open), page: inList(page), active: active?.id === id ? change(active) : active })
  }

  private async markRead({ id, read, destroyed, replies }: ListedComment): Promise<void> {
    const unread = replies.filter((reply) => !reply.read)
    if (destroyed || (read && !unread.length)) return
    const visitor = visitorOf(this.drawingId, DbUser.instance)
    const settings = { silent: true, params: visitor && { browser_id: visitor.browserId } }
    try {
      if (!read) await this.http.call(commentEndpoints.readComment, { path: { id } }, settings)
      await Promise.all(
        unread.map((reply) => this.http.call(commentEndpoints.readReply, { path: { id: reply.id } }, settings)),
      )
      this.patch(id, (one) => ({
        ...one,
        read: true,
        replies: one.replies.map((reply) => ({ ...reply, read: true })),
      }))
    } catch (error) {
      console.warn('A comment could not be marked as read', error)
    }
  }

  /** The user has the list before him. What was new in it stays marked until it is read. */
  async markAllSeen(): Promise<void> {
    if (!this.unread) return
    await ApiService.instance.updateCommentReadStatus(this.drawingId).catch((error) => console.warn(error))
  }

  // ----- changes -----

  /** True when the server has done it; otherwise the user has been told. */
  private async change(work: Promise<unknown>, reload = () => this.reload()): Promise<boolean> {
    try {
      await work
      await reload()
      return true
    } catch (error) {
      console.warn('A comment could not be changed', error)
      return false
    }
  }
  private path(id: string) {
    return { path: { id, sessionId: getCoeditSessionId(this.drawing) } }
  }

  /** A comment about the whole drawing. Those that stand somewhere are sent by their commands. */
  async add(items: readonly CommentItem[]): Promise<boolean> {
    const stored = await submitComment(this.drawing, commentRecord(this.drawing, undefined, items))
    return stored !== undefined
  }
  async reply({ id }: ListedComment, items: readonly CommentItem[]): Promise<boolean> {
    const query = { sessionId: getCoeditSessionId(this.drawing) }
    const body = { reviewId: id, message: JSON.stringify(items) }
    return this.change(this.http.call(commentEndpoints.createReply, { query, body }))
  }
  setResolved({ id, resolved }: ListedComment, next: boolean): Promise<boolean> {
    if (resolved === next) return Promise.resolve(true)
    return this.change(
      this.http.call(next ? commentEndpoints.resolveComment : commentEndpoints.unresolveComment, this.path(id)),
      // Back to what is still open.
      next ? () => this.resetFilter() : undefined,
    )
  }
  async remove({ id }: ListedComment): Promise<boolean> {
    const done = await this.change(this.http.call(commentEndpoints.deleteComment, this.path(id)))
    if (done && this.state.active?.id === id) this.select()
    return done
  }
  removeReply({ id }: ListedReply): Promise<boolean> {
    return this.change(this.http.call(commentEndpoints.deleteReply, this.path(id)))
  }
}
