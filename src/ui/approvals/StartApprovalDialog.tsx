/*
 * Lets the user pick an approval form and the tasks it covers, then sends both with the version
 * details received as `commit`. The forms and the user's tasks load independently when the dialog
 * opens, and if one request fails its list merely stays empty. Confirming goes through `start`,
 * cancelling or closing through `leave`; both answer whether the dialog may close. If it was
 * opened from the dialog for a new version, leaving asks first and then brings that dialog back
 * with its input.
 */
import { Select, TreeSelect } from 'antd'
import { type ReactNode, useEffect, useState } from 'react'
import { ask, UserError } from '#common/program/notify.ts'
import type { ApprovalModel } from '#common/protocol/approvals.ts'
import { SAVE_VERSION } from '../versions/showVersions.ts'
import { getAbbrName } from '../kit/fields/avatarRules.ts'
import { useKit, usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { withLoading } from '../kit/state/withLoading.ts'
import { formatIssueData, type IssueOption, type IssueRecord, TaskLevelEnum } from './issues.ts'
import type { StartInputs } from './keys.ts'

/**
 * The shape `TreeSelect` reads. `value` is what ends up in `linked` and is sent as `issues`;
 * `disabled` applies to the node alone, so a child of a disabled stage can still be chosen.
 */
interface Node {
  value: string
  title: ReactNode
  disabled: boolean
  children: Node[]
}

/** A stage and a task say how much they hold, a task also of which kind it is. */
const nodeOf = ({ label, value, type, level, disabled, children }: IssueOption): Node => ({
  value,
  title: (
    <span className={`approval-issue ${level}`}>
      {type && level !== TaskLevelEnum.stage && <abbr title={type}>{getAbbrName(type, 1)}</abbr>}
      {label}
      {level !== TaskLevelEnum.sideIssue && children.length > 0 && ` (${children.length})`}
    </span>
  ),
  disabled,
  children: children.map(nodeOf),
})

/** Hands a version in: with which form, and for which tasks. */
export default function StartApprovalDialog({ dialog, origin, commit }: DialogContentProps<StartInputs>) {
  const text = useText()
  const { app } = usePage()
  const { dialogs } = useKit()
  // Taken once at opening, so the tasks offered and the approval sent belong to the same drawing
  // even if `app.drawing` changes meanwhile.
  const [drawing] = useState(() => app.drawing)
  const [models, setModels] = useState<ApprovalModel[]>([])
  const [issues, setIssues] = useState<IssueOption[]>([])
  const [formId, setFormId] = useState<string>()
  const [linked, setLinked] = useState<string[]>([])
  const [problem, setProblem] = useState('')

  useEffect(() => {
    const { apiService, options } = app
    // Stopped forms and those without a process definition are left out, since `start` can't send
    // them.
    apiService.getApprovalModels().then(
      (all) => setModels(all.filter(({ isStop, processDefId }) => !isStop && processDefId)),
      () => undefined,
    )
    apiService.getMyTasks(drawing?.project?.id ?? '').then(
      (all: IssueRecord[]) => setIssues(all.map((issue) => formatIssueData(issue, options.user.account))),
      () => undefined,
    )
  }, [app, drawing])

  const start = async (): Promise<boolean> => {
    const model = models.find((one) => one.formId === formId)
    // Covers both no form chosen and a drawing without an id; nothing is sent, and the dialog
    // stays open with the message.
    if (!model?.processDefId || !drawing?.id) {
      setProblem(text('noun.approval.chooseForm'))
      return false
    }
    const { id } = drawing
    // `commit` is spread first, so the form and tasks chosen here win over fields of the same name
    // in it.
    const given = { ...commit, formId: model.formId, processDefId: model.processDefId, issues: linked }
    try {
      await withLoading(() => app.apiService.startApproval(id, given))
      return true
    } catch (error) {
      // A `UserError` names its own message; anything else gets the general one.
      setProblem(text(error instanceof UserError ? error.messageId : 'tips.dialog.failed'))
      return false
    }
  }
  // Serves the cancel button and `mayClose` alike. The version dialog is reopened from a timer, so
  // this function has already answered true by then.
  const leave = async (): Promise<boolean> => {
    if (origin !== 'newHistory') return true
    const yes = 'noun.dialog.confirm'
    if ((await ask('noun.version.cancleApproveAndBack', ['noun.dialog.cancel', yes])) !== yes) return false
    // What was typed is still there.
    setTimeout(() => dialogs.showDialog(SAVE_VERSION, commit))
    return true
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'noun.approval.start' }}
      footer={['cancel', 'confirm']}
      width={400}
      clickEvent={(mode) => (mode === 'confirm' ? start() : leave())}
      mayClose={leave}
    >
      <div className="version-form">
        <label htmlFor="approval-form">{text('noun.approval.form')}</label>
        <Select
          id="approval-form"
          value={formId}
          onChange={setFormId}
          options={models.map((model) => ({ value: model.formId, label: model.formName }))}
        />
        <label htmlFor="approval-issues">{text('noun.approval.issues')}</label>
        <TreeSelect
          id="approval-issues"
          multiple
          allowClear
          treeDefaultExpandAll
          value={linked}
          onChange={setLinked}
          treeData={issues.map(nodeOf)}
        />
        {problem && <div role="alert">{problem}</div>}
      </div>
    </DialogFrame>
  )
}
