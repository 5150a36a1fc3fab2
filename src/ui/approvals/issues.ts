export const TaskLevelEnum = { stage: 'stage', issue: 'issue', sideIssue: 'sideIssue' } as const
export type TaskLevel = keyof typeof TaskLevelEnum
export const TaskStatusEnum = { REVIEW: 'review' } as const

/** Work in a project, as the service for tasks has it. */
export interface IssueRecord {
  type: TaskLevel
  currentStep?: { issueStatus?: { issueLifeCycle?: string } }
  assignee?: { userName?: string }
  summary: string
  keyPair: string
  issueType?: { name: string }
  origin?: string
  key?: string
  subIssues?: IssueRecord[]
}

export interface IssueOption {
  label: string
  value: string
  type: string
  origin?: string
  issueKey?: string
  level: TaskLevel
  disabled: boolean
  children: IssueOption[]
}

/** Work that isn't under review, and isn't somebody else's. Stages only hold others. */
export const judgeIssueEnable = ({ type, currentStep, assignee }: IssueRecord, account: string): boolean =>
  type !== TaskLevelEnum.stage &&
  currentStep?.issueStatus?.issueLifeCycle !== TaskStatusEnum.REVIEW &&
  (!assignee?.userName || assignee.userName === account)

/** What can be linked, as a tree. Small tasks that can't be linked are left out. */
export function formatIssueData(record: IssueRecord, account: string): IssueOption {
  const children = (record.subIssues ?? []).map((inner) => formatIssueData(inner, account))
  return {
    label: record.summary,
    value: record.keyPair,
    type: record.issueType?.name ?? '',
    origin: record.origin,
    issueKey: record.key,
    level: record.type,
    disabled: !judgeIssueEnable(record, account),
    children: children.filter(({ level, disabled }) => level !== TaskLevelEnum.sideIssue || !disabled),
  }
}
