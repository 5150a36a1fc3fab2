/*
 * Asks the server for the count of open approvals and for the approval forms, and shows a toggle
 * for the panel if there is either. The count goes into page state and feeds the badge. Whether
 * the button looks pressed is also page state, which the panel sets as it mounts and unmounts, so
 * a click here only opens or closes the panel.
 */
import { Badge } from 'antd'
import { useEffect, useState } from 'react'
import { useKit, usePage, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { APPROVAL_PANEL } from './keys.ts'

/** Stands in the bar only where a server runs approvals. */
export default function ApprovalButton() {
  const text = useText()
  const { app } = usePage()
  const { dialogs } = useKit()
  const [isVisible] = usePageState('approvalPanelVisible')
  const [todo, setTodo] = usePageState('todoApprovalCount')
  const [isOffered, setOffered] = useState(false)

  useEffect(() => {
    const { apiService } = app
    // Both answers are needed: if either request fails, the button stays hidden and the count
    // untouched.
    const asked = Promise.all([apiService.getApprovalTodoCount(), apiService.getApprovalModels()])
    asked.then(
      ([count, models]) => {
        setTodo(count)
        setOffered(count > 0 || models.length > 0)
      },
      () => setOffered(false),
    )
  }, [app, setTodo])

  if (!isOffered) return null
  return (
    <button
      type="button"
      className={isVisible ? 'tool on' : 'tool'}
      aria-label={text('noun.approval.approval')}
      aria-pressed={isVisible ?? false}
      data-hint="noun.approval.approval"
      onClick={() => {
        if (isVisible) dialogs.closePanel(APPROVAL_PANEL)
        else {
          dialogs.closeAllPanel()
          dialogs.showPanel(APPROVAL_PANEL, {})
        }
      }}
    >
      <Badge size="small" count={todo ?? 0}>
        <Icon name="approval" />
      </Badge>
    </button>
  )
}
