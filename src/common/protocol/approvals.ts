import { forAccounts, forEditors } from './endpoints.ts'

const APPROVAL = 'api/project-management/v1/approval'

/** One approval in which the account takes part. */
export interface ApprovalRecord {
  taskId: string
  /** Names by identifier; the first one counts. */
  drawings: Record<string, string>
  starterUser: { name: string; avatar?: string }
  /** Milliseconds. */
  startTime: number
  projectName: string
  issueName: string
  issueTypeName: string
  processDefName: string
  /** Nothing while it is undecided. */
  result?: string
}

export interface ApprovalModel {
  isStop: boolean
  processDefId?: string
  formName: string
  formId: string
}

export interface ApprovalStart {
  formId: string
  processDefId: string
  /** Keys of the linked issues. */
  issues: string[]
  /** Of the version that is kept with it. */
  name: string
  description: string
}

/** Approvals are run by a service for projects. This server has none, so it answers with empty lists. */
export const approvalEndpoints = {
  approvalModels: forAccounts<{ answer: { result: ApprovalModel[] } }>('GET', `${APPROVAL}/models`),
  approvalCount: forAccounts<{ answer: { result: number } }>('GET', `${APPROVAL}/todo-count`),
  approvals: forAccounts<{ query: { pageNo: number; pageSize: number }; answer: { result: ApprovalRecord[] } }>(
    'GET',
    `${APPROVAL}/mine`,
  ),
  startApproval: forEditors<{ path: { id: string }; body: ApprovalStart; answer: { result: true } }>(
    'POST',
    `${APPROVAL}/drawing/:id`,
    'path.id',
  ),
}
