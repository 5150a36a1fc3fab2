/*
 * Turns the account's approval records into cards, then filters, sorts, pages and groups them for
 * a list. `ApprovalRecords` keeps the promise of one full fetch, and later calls work on its cards
 * in memory, whatever page, filter or order they want. The order of the steps matters: filtering
 * precedes paging so that the total counts the matches, and sorting precedes grouping because only
 * neighbours are joined.
 */
import type { ApprovalRecord } from '#common/protocol/approvals.ts'
import type { RestfulApiService } from '#database/api/apiService.ts'

export type ApprovalStatus = 'Approved' | 'Rejected' | 'Cancel' | 'Pending'
export type FilterType = 'all' | 'current' | 'approved' | 'pending'
export type SortType = 'time' | 'user'

/** An approval as the list shows it. */
export interface ApprovalCard {
  username: string
  avatar?: string
  time: number
  project: string
  taskId: string
  taskName: string
  taskType: string
  drawingId: string
  drawingName: string
  processDefName: string
  status: ApprovalStatus
  record: ApprovalRecord
  /** In the whole list, from 1. */
  index?: number
}

export interface ApprovalGroup {
  title: string
  children: ApprovalCard[]
}

/** As the service of the approvals writes its results, in whatever case. */
const results: Record<string, ApprovalStatus> = {
  approved: 'Approved',
  agree: 'Approved',
  pass: 'Approved',
  rejected: 'Rejected',
  refuse: 'Rejected',
  reject: 'Rejected',
  cancel: 'Cancel',
  canceled: 'Cancel',
  cancelled: 'Cancel',
}

export const recordsToCards = (records: readonly ApprovalRecord[]): ApprovalCard[] =>
  records.map((record) => {
    // A card shows one drawing, the first entry of `drawings` as id and name; with no entries both
    // become ''.
    const [drawingId = '', drawingName = ''] = Object.entries(record.drawings)[0] ?? []
    return {
      username: record.starterUser.name,
      avatar: record.starterUser.avatar,
      time: record.startTime,
      project: record.projectName,
      taskId: record.taskId,
      taskName: record.issueName,
      taskType: record.issueTypeName,
      drawingId,
      drawingName,
      processDefName: record.processDefName,
      status: results[record.result?.toLowerCase() ?? ''] ?? 'Pending',
      record,
    }
  })

export function filterCards(cards: readonly ApprovalCard[], filter: FilterType, drawingId: string): ApprovalCard[] {
  const kept: Partial<Record<FilterType, (card: ApprovalCard) => boolean>> = {
    current: (card) => card.drawingId === drawingId,
    approved: ({ status }) => status === 'Approved',
    pending: ({ status }) => status === 'Pending',
  }
  // 'all' has no entry in `kept`, so the fallback keeps each card.
  return cards.filter(kept[filter] ?? (() => true))
}

/** The newest first, or by name. */
export const sortCards = (cards: readonly ApprovalCard[], sort: SortType): ApprovalCard[] =>
  cards.toSorted((a, b) => (sort === 'user' ? a.username.localeCompare(b.username) : 0) || b.time - a.time)

/** As "YYYY/MM/DD", where the user is. */
function dayOf(time: number): string {
  const date = new Date(time)
  const two = (value: number) => String(value).padStart(2, '0')
  // Months count from 0, so 5 March gives 2 + 1 and is padded to '03', as in '2024/03/05'.
  return `${date.getFullYear()}/${two(date.getMonth() + 1)}/${two(date.getDate())}`
}

/** Runs of neighbours with the same day or user. */
export function groupCards(cards: readonly ApprovalCard[], sort: SortType): ApprovalGroup[] {
  const groups: ApprovalGroup[] = []
  for (const card of cards) {
    const title = sort === 'time' ? dayOf(card.time) : card.username
    // Only the last group is compared, so unsorted cards could give the same title twice.
    const last = groups.at(-1)
    if (last?.title === title) last.children.push(card)
    else groups.push({ title, children: [card] })
  }
  return groups
}

export interface Wanted {
  page: number
  pageSize: number
  sort: SortType
  filter: FilterType
  drawingId: string
}

const EVERYTHING = { pageNo: 1, pageSize: 99_999_999 }

/** The approvals of the account, asked for once until somebody wants them anew. */
export class ApprovalRecords {
  private cards?: Promise<ApprovalCard[]>

  constructor(private readonly api: Pick<RestfulApiService, 'getMyApprovals'>) {}

  async getApprovalRecords({ page, pageSize, sort, filter, drawingId }: Wanted, isAnew = false) {
    if (isAnew) this.cards = undefined
    // The promise itself is kept, not its result, so calls made while the fetch is still running
    // share it.
    const asked = (this.cards ??= this.api.getMyApprovals(EVERYTHING).then(recordsToCards))
    // Forgets a failed fetch so that the next call asks again; this caller still gets the error
    // from the `await` below.
    asked.catch(() => {
      this.cards = undefined
    })
    const cards = sortCards(filterCards(await asked, filter, drawingId), sort)
    // Page 2 with 20 a page starts at 20, so its first card has index 21.
    const first = (page - 1) * pageSize
    const shown = cards.slice(first, first + pageSize).map((card, i) => ({ ...card, index: first + i + 1 }))
    // Groups are formed from one page, so a day that crosses a page break heads a group on both;
    // `total` counts cards, not groups.
    return { data: groupCards(shown, sort), total: cards.length }
  }
}
