/*
 * Tests the two parts of approvals that work without a page: `ApprovalRecords`, fed by a mocked
 * request, and `formatIssueData`, which turns a tree of tasks into options. The helpers fill in
 * the required fields, so each test spells out only what matters to it.
 */
import { expect, test, vi } from 'vitest'
import type { ApprovalRecord } from '#common/protocol/approvals.ts'
import { formatIssueData, type IssueRecord } from './issues.ts'
import { ApprovalRecords, type Wanted } from './records.ts'

/**
 * Months count from 0, so 4 is May, as in the expected titles.
 */
const at = (day: number, hour = 12) => new Date(2026, 4, day, hour).getTime()
const record = (name: string, startTime: number, more: Partial<ApprovalRecord> = {}): ApprovalRecord => ({
  taskId: `${name}${startTime}`,
  drawings: { '3:a': 'Plan' },
  starterUser: { name },
  startTime,
  projectName: '',
  issueName: '',
  issueTypeName: '',
  processDefName: '',
  ...more,
})
const wanted: Wanted = { page: 1, pageSize: 10, sort: 'time', filter: 'all', drawingId: '3:a' }

test('approvals are filtered, grouped and counted across pages, and asked for once', async () => {
  // Together these show that the case of `result` doesn't matter, and that a record without one is
  // pending.
  const all = [
    record('Anna', at(1), { result: 'approved' }),
    record('Ben', at(2), { drawings: { '3:b': 'Section' } }),
    record('Anna', at(2, 15), { result: 'REJECTED' }),
  ]
  const getMyApprovals = vi.fn(async () => all)
  const records = new ApprovalRecords({ getMyApprovals })
  const ask = async (more: Partial<Wanted>, isAnew = false) => {
    const { data, total } = await records.getApprovalRecords({ ...wanted, ...more }, isAnew)
    const rows = data.map(({ title, children }) => [
      title,
      ...children.map(({ index, status }) => `${index} ${status}`),
    ])
    return { rows, total }
  }
  expect(await ask({})).toEqual({
    rows: [
      ['2026/05/02', '1 Rejected', '2 Pending'],
      ['2026/05/01', '3 Approved'],
    ],
    total: 3,
  })
  // The newest come first and numbering runs on across pages: with two per page, the oldest record
  // is alone on page 2 and keeps number 3, while the total still counts all three.
  expect(await ask({ page: 2, pageSize: 2 })).toEqual({ rows: [['2026/05/01', '3 Approved']], total: 3 })
  expect((await ask({ sort: 'user' })).rows.map(([title]) => title)).toEqual(['Anna', 'Ben'])
  expect(await ask({ filter: 'current', drawingId: '3:c' })).toEqual({ rows: [], total: 0 })
  expect((await ask({ filter: 'pending' })).total).toBe(1)
  // The five calls so far differ in page, sort or filter and share one request; only `isAnew`
  // causes a second.
  expect(getMyApprovals).toHaveBeenCalledTimes(1)
  await ask({}, true)
  expect(getMyApprovals).toHaveBeenCalledTimes(2)
})

test("work that is somebody else's is shown, small tasks of others are not", () => {
  const issue = (summary: string, more: Partial<IssueRecord> = {}): IssueRecord => ({
    type: 'issue',
    summary,
    keyPair: summary,
    ...more,
  })
  // Anna is the user below, so this marks work as somebody else's.
  const others = { assignee: { userName: 'ben' } }
  const stage = issue('Stage', {
    type: 'stage',
    subIssues: [
      issue('Own', { assignee: { userName: 'anna' }, subIssues: [issue('Small', { type: 'sideIssue', ...others })] }),
      issue('Other', others),
      issue('Reviewed', { currentStep: { issueStatus: { issueLifeCycle: 'review' } } }),
    ],
  })
  const option = formatIssueData(stage, 'anna')
  // The stage has no assignee and can't be chosen, yet its children are listed. "Own" ends with 0
  // children because its small task is Ben's, while "Other", a full task of his, stays visible but
  // disabled.
  expect(option.disabled).toBe(true)
  expect(option.children.map(({ label, disabled, children }) => [label, disabled, children.length])).toEqual([
    ['Own', false, 0],
    ['Other', true, 0],
    ['Reviewed', true, 0],
  ])
})
