/*
 * Shows the user's approvals as grouped cards in a draggable panel, one page at a time. Filter,
 * sort and page are local state; changing one of them makes a new `load`, and the effect that
 * depends on it runs it. `ApprovalRecords` does the filtering, grouping and paging, and its answer
 * replaces the list and the total together. While mounted, the panel also marks itself visible in
 * page state, which the button in the bar reads.
 */
import { Avatar, Button, Empty, Pagination, Select } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { editorAddress } from '#common/protocol/endpoints.ts'
import { usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { type ApprovalGroup, ApprovalRecords, type ApprovalStatus, type FilterType, type SortType } from './records.ts'
import './approvals.css'

const PAGE_SIZE = 10
const filters: FilterType[] = ['all', 'current', 'approved', 'pending']
const sorts: SortType[] = ['time', 'user']
/**
 * Typed over every `ApprovalStatus`, so a status added there doesn't compile until it has a text
 * here.
 */
const statusTexts: Record<ApprovalStatus, string> = {
  Approved: 'noun.approval.agreed',
  Rejected: 'noun.approval.refused',
  Cancel: 'noun.approval.canceled',
  Pending: 'noun.approval.todo',
}

/** The approvals in which the user takes part. */
export default function ApprovalPanel({ dialog }: DialogContentProps) {
  const text = useText()
  const { app } = usePage()
  // Made once per mounted panel, because it keeps the server's answer between calls; a new one on
  // each render would ask again for every change of page or filter.
  const [records] = useState(() => new ApprovalRecords(app.apiService))
  const [, setVisible] = usePageState('approvalPanelVisible')
  const [filter, setFilter] = useState<FilterType>('all')
  const [sort, setSort] = useState<SortType>('time')
  const [page, setPage] = useState(1)
  // Each group needs at least one child, as the key of its section is built from `children[0]`.
  const [{ data, total }, setShown] = useState<{ data: ApprovalGroup[]; total: number }>({ data: [], total: 0 })

  // The effect calls it without an argument, which lets the records reuse what they have; the
  // refresh button passes true to ask the server again. After a failure the rows shown before
  // stay.
  const load = useCallback(
    (isAnew = false) => {
      const wanted = { page, pageSize: PAGE_SIZE, sort, filter, drawingId: app.drawing?.id ?? '' }
      // What the server refuses was told already.
      records.getApprovalRecords(wanted, isAnew).then(setShown, () => undefined)
    },
    [records, page, sort, filter, app],
  )
  useEffect(() => load(), [load])
  // The cleanup runs however the panel is closed, so the button can't stay pressed after it is
  // gone.
  useEffect(() => {
    setVisible(true)
    return () => setVisible(false)
  }, [setVisible])

  return (
    <DraggablePanel
      dialog={dialog}
      title={text('noun.approval.approvalPanel')}
      top={96}
      left={64}
      width={340}
      height={480}
    >
      <div className="approvals">
        <header>
          <Select<FilterType>
            size="small"
            aria-label={text('noun.approval.filter')}
            value={filter}
            options={filters.map((value) => ({ value, label: text(`noun.approval.filter.${value}`) }))}
            onChange={(value) => {
              setFilter(value)
              // A narrower filter may have fewer pages: from page 3 of 25 records to a filter that
              // leaves 4, page 3 would be empty.
              setPage(1)
            }}
          />
          <Select<SortType>
            size="small"
            aria-label={text('noun.approval.sort')}
            value={sort}
            options={sorts.map((value) => ({ value, label: text(`noun.approval.sort.${value}`) }))}
            onChange={setSort}
          />
          <Button size="small" onClick={() => load(true)}>
            {text('noun.externalReference.refresh')}
          </Button>
        </header>
        <div className="approval-list">
          {data.map(({ title, children }) => (
            <section key={`${title} ${children[0].index}`}>
              <h4>{title}</h4>
              {children.map((card) => (
                <article key={card.taskId}>
                  <div className="approval-head">
                    <span>{card.index}</span>
                    <Avatar size={20} src={card.avatar}>
                      {card.username.slice(0, 1)}
                    </Avatar>
                    <strong>{card.username}</strong>
                    <span className={`approval-status ${card.status}`}>{text(statusTexts[card.status])}</span>
                  </div>
                  <a href={editorAddress(card.drawingId)} target="_blank" rel="noreferrer">
                    {card.drawingName}
                  </a>
                  <small>{[card.project, card.taskName, card.processDefName].filter(Boolean).join(' · ')}</small>
                </article>
              ))}
            </section>
          ))}
          {!total && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={text('noun.approval.none')} />}
        </div>
        {total > PAGE_SIZE && (
          <Pagination size="small" current={page} pageSize={PAGE_SIZE} total={total} onChange={setPage} />
        )}
      </div>
    </DraggablePanel>
  )
}
