/*
 * Takes the name and organisation of a visitor and hands them to the VisitorManager that opened
 * the dialog. An empty name is refused here; whether it is taken is asked of the server by
 * submitVisitorData. An error keeps the input and shows a message.
 */
import { Input } from 'antd'
import { useState } from 'react'
import { UserError } from '#common/program/notify.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { withLoading } from '../kit/state/withLoading.ts'
import type { VisitorManager } from './visitorManager.ts'
import './visitors.css'

interface Inputs {
  visitors: VisitorManager
  /**
   * Filled when the visitor chose another name in NameTakenDialog: the server's proposal comes
   * back here with the organisation he typed.
   */
  userName?: string
  orgName?: string
  onCreated(): void
}

/** Asks a visitor for his name. It stays as typed until the server has answered. */
export default function RegisterDialog({ dialog, visitors, onCreated, ...typed }: DialogContentProps<Inputs>) {
  const text = useText()
  const [userName, setUserName] = useState(typed.userName ?? '')
  const [orgName, setOrgName] = useState(typed.orgName ?? '')
  const [problem, setProblem] = useState<string>()

  const submit = async (): Promise<boolean> => {
    const name = userName.trim()
    // Holds the id of a message, which is translated when rendered.
    setProblem(name ? undefined : 'tips.name.empty')
    if (!name) return false
    try {
      await withLoading(visitors.submitVisitorData(name, orgName.trim(), onCreated))
      // Also reached when the name is taken: submitVisitorData has then opened NameTakenDialog and
      // resolved, without storing anything or calling onCreated yet.
      return true
    } catch (error) {
      console.warn('A visitor could not be registered', error)
      // A UserError names its own message; anything else counts as not registered.
      setProblem(error instanceof UserError ? error.messageId : 'visitor.notRegistered')
      return false
    }
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'visitor.register' }}
      footer={['cancel', 'confirm']}
      width={340}
      clickEvent={(mode) => mode !== 'confirm' || submit()}
    >
      <div className="visitor-fields">
        <label htmlFor="visitor-name">{text('word.name')}</label>
        <Input
          id="visitor-name"
          data-focus
          value={userName}
          maxLength={100}
          autoComplete="name"
          onChange={(event) => setUserName(event.target.value)}
        />
        <label htmlFor="visitor-organization">{text('visitor.organization')}</label>
        <Input
          id="visitor-organization"
          value={orgName}
          maxLength={100}
          autoComplete="organization"
          onChange={(event) => setOrgName(event.target.value)}
        />
      </div>
      {problem && <div role="alert">{text(problem)}</div>}
    </DialogFrame>
  )
}
