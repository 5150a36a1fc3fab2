/*
 * Lists the store's current page of comments as cards, with filters above and a composer below.
 * The panel holds no copy of the list: a choice of type, people, dates, order or page goes to
 * store.setFilter, and the new state comes back through the store's changed event. Clicking a card
 * selects its comment and shows its place if it has one. Dates are kept as milliseconds and turned
 * into local calendar days and back for the date fields.
 */
import { Button, Empty, Pagination, Popover, Select } from 'antd'
import { type MouseEvent, useEffect } from 'react'
import { type CommentFilterType, CommentFilterTypeEnum } from '#common/protocol/comments.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { useEventValue, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { CommentCard } from './CommentCard.tsx'
import type { CommentFilter, CommentStore, ListedComment, SortWay } from './commentStore.ts'
import { Composer } from './Composer.tsx'
import { showPlace } from './showPlace.ts'

/**
 * The keys serve as filter values and also as the last part of the text identifiers under
 * comment.type.
 */
const types = Object.keys(CommentFilterTypeEnum) as CommentFilterType[]
const sorts: SortWay[] = ['createTime', 'creator', 'resolved']
const DAY = 24 * 3600_000

/** Days as a date field has them, in the user's own time. */
const dayOf = (time?: number) => {
  // A cleared start is stored as 0 and a cleared end as undefined; both show as an empty field.
  if (!time) return ''
  const date = new Date(time)
  // toISOString writes UTC, so the time is shifted by the local offset first. Two hours east of
  // UTC the offset is -120: half past midnight on the 5th is 22:30 UTC on the 4th, and adding 120
  // minutes makes the text name the 5th.
  return new Date(time - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 10)
}
/**
 * A date with a time but no zone is read as local time, whereas a bare date would be read as
 * midnight UTC.
 */
const startOf = (day: string) => new Date(`${day}T00:00`).getTime()

function MoreFilters({ store }: { store: CommentStore }) {
  const text = useText()
  const { filter, members } = useEventValue(store.changed, () => store.state)
  // Sends just the changed fields. The chosen end day belongs to the range: midnight plus
  // 86,400,000 minus 1 milliseconds is 23:59:59.999, so a comment from that evening is still
  // found.
  const change = (changes: Partial<CommentFilter>) => void store.setFilter(changes)
  return (
    <div className="comment-filters">
      <label htmlFor="comment-sort">{text('comment.sort')}</label>
      <Select<SortWay>
        id="comment-sort"
        size="small"
        value={filter.sort}
        options={sorts.map((value) => ({ value, label: text(`comment.sort.${value}`) }))}
        onChange={(sort) => change({ sort })}
      />
      <label htmlFor="comment-users">{text('comment.people')}</label>
      <Select<string[]>
        id="comment-users"
        size="small"
        mode="multiple"
        placeholder={text('comment.allUsers')}
        optionFilterProp="label"
        value={[...filter.users]}
        options={members.map(({ id, displayName }) => ({ value: id, label: displayName }))}
        onChange={(users) => change({ users })}
      />
      <label htmlFor="comment-from">{text('comment.from')}</label>
      <input
        id="comment-from"
        type="date"
        value={dayOf(filter.start)}
        onChange={({ target }) => change({ start: target.value ? startOf(target.value) : 0 })}
      />
      <label htmlFor="comment-to">{text('comment.to')}</label>
      <input
        id="comment-to"
        type="date"
        value={dayOf(filter.end)}
        onChange={({ target }) => change({ end: target.value ? startOf(target.value) + DAY - 1 : undefined })}
      />
    </div>
  )
}

/** All comments of the drawing, a page at a time. */
export function CommentPanel({ store, editor }: { store: CommentStore; editor: VelmoraEditor2d }) {
  const text = useText()
  const [, setIsVisible] = usePageState('commentPanelVisible')
  // While isStale is set, the page stays visible under a notice with a retry button, and the
  // message for an empty list is held back. Page buttons appear from eleven comments on, as antd
  // counts ten to a page by default.
  const { page, total, filter, active, isStale } = useEventValue(store.changed, () => store.state)
  // Runs when the panel opens and when it gets another store. void keeps the effect from returning
  // the call's result, which React would take for a cleanup function.
  useEffect(() => void store.markAllSeen(), [store])

  const open = (event: MouseEvent, comment: ListedComment) => {
    // Controls inside a card have their own action: pressing Reply, opening a picture or writing
    // an answer shouldn't also move the view and select the comment.
    if ((event.target as Element).closest('button, a, img, [contenteditable], .ant-image')) return
    // A comment without a position is selected all the same, but the view stays where it is.
    if (comment.position) showPlace(editor, comment)
    store.select(comment)
  }
  return (
    <aside className="comment-panel" aria-label={text('menu.comment')}>
      <header>
        <span>{text('menu.comment')}</span>
        <button
          type="button"
          className="tool"
          aria-label={text('cmd.createComment')}
          title={text('cmd.createComment.help')}
          onClick={() => void editor.triggerCmd('createComment')}
        >
          <Icon name="createComment" size={16} />
        </button>
        <button type="button" className="tool" aria-label={text('palette.close')} onClick={() => setIsVisible(false)}>
          <Icon name="close" size={16} />
        </button>
      </header>
      <div className="comment-choice">
        <Select<CommentFilterType>
          size="small"
          aria-label={text('comment.show')}
          value={filter.type}
          options={types.map((value) => ({ value, label: text(`comment.type.${value}`) }))}
          onChange={(type) => void store.setFilter({ type })}
        />
        <Popover trigger="click" placement="bottomRight" content={<MoreFilters store={store} />}>
          <Button size="small">{text('comment.filter')}</Button>
        </Popover>
      </div>
      <div className="comment-list">
        {isStale && (
          <p role="alert">
            {text('comment.stale')}{' '}
            <Button size="small" onClick={() => void store.reload()}>
              {text('noun.retry')}
            </Button>
          </p>
        )}
        {page.map((comment) => (
          <div
            key={comment.id}
            className={comment.id === active?.id ? 'chosen' : ''}
            onClick={(event) => open(event, comment)}
          >
            <CommentCard store={store} comment={comment} />
          </div>
        ))}
        {!page.length && !isStale && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={text('comment.none')} />}
      </div>
      {total > 10 && (
        <Pagination
          size="small"
          simple
          current={filter.page}
          total={total}
          showSizeChanger={false}
          onChange={(next) => void store.setFilter({ page: next })}
        />
      )}
      <Composer
        store={store}
        draftKey="drawing"
        placeholder={text('comment.write')}
        onSend={(items) => store.add(items)}
      />
    </aside>
  )
}
