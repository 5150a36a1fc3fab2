/*
 * Asks for a name and a description and has the server store the drawing as a version. The
 * versions already there are loaded on opening; they give the proposed name, the check for
 * duplicates and the notice that replaces the form at the limit. Confirming runs save, which
 * checks the name and then either creates the version or passes the input on to the approval
 * dialog. Its result tells the frame whether the work is done; after a failure the problem is
 * shown beside the untouched input.
 */
import { Button, Checkbox, Input, type InputRef } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { UserError } from '#common/program/notify.ts'
import type { VersionRecord } from '#common/protocol/versions.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { START_APPROVAL } from '../approvals/keys.ts'
import { useKit, usePage, useText } from '../kit/context.ts'
import { DialogFrame, pressMain } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { withLoading } from '../kit/state/withLoading.ts'
import { showHistoryVersion } from './showVersions.ts'
import { MOST_VERSIONS, nextVersionName } from './versionList.ts'
import './versions.css'

/** What was typed before. */
interface SaveInputs {
  /**
   * Both may be left out: addHistoryVersion opens the dialog with an empty object.
   */
  name?: string
  description?: string
}

/** Keeps the drawing as it is now under a name. What was typed stays until the server has stored it. */
export default function SaveVersionDialog({ dialog, ...typed }: DialogContentProps<SaveInputs>) {
  const text = useText()
  const { app } = usePage()
  const { dialogs } = useKit()
  // Taken once, so the dialog goes on saving the drawing it was opened for even if another editor
  // becomes active.
  const [editor] = useState(() => app.editor)
  const id = editor?.drawing.id ?? ''
  // Undefined until the server has answered, which differs from an empty list: until then neither
  // the limit nor a duplicate can be noticed here.
  const [known, setKnown] = useState<VersionRecord[]>()
  const [name, setName] = useState(typed.name ?? '')
  const [description, setDescription] = useState(typed.description ?? '')
  /** Whether the project has its drawings approved. */
  const [isApproved, setApproved] = useState(false)
  const [isHandedIn, setHandedIn] = useState(false)
  const [problem, setProblem] = useState<string>()

  useEffect(() => {
    app.apiService.getAllVersions(id).then(
      (all) => {
        setKnown(all)
        // Reads the name as it is when the answer arrives, so one typed meanwhile wins over the
        // proposal.
        setName((typed) => typed || (nextVersionName(all) ?? ''))
      },
      // The server refuses a name that is taken all the same.
      () => setKnown([]),
    )
    const projectId = editor?.project?.id
    app.apiService.getAllCollaborateProjects().then(
      (projects) => setApproved(projects.some((project) => project.projectId === projectId)),
      () => setApproved(false),
    )
  }, [app, id, editor])
  // The proposal comes after the keyboard, and what is typed takes its place.
  const nameField = useRef<InputRef>(null)
  // Runs once the proposal is in the field, since the selection made on focus found it still
  // empty. Somebody already writing the description is left alone.
  useEffect(() => {
    if (known && document.activeElement === nameField.current?.input) nameField.current?.select()
  }, [known])
  // Automatic backups don't count: 49 saved versions and 10 backups still leave room for “50”.
  const isFull = known !== undefined && nextVersionName(known) === undefined

  const save = async (): Promise<boolean> => {
    const title = name.trim()
    // Compared after trimming, so “ 3 ” collides with an existing “3”.
    const wrong = !title
      ? 'noun.version.versionNameNull'
      : known?.some((version) => version.name === title)
        ? 'noun.version.versionNameRepeat'
        : undefined
    // Without a fault this clears the message of the attempt before.
    setProblem(wrong && text(wrong))
    if (wrong || !editor) return false
    if (isHandedIn) {
      // The version is kept together with the approval.
      setTimeout(() =>
        dialogs.showDialog(START_APPROVAL, { origin: 'newHistory', commit: { name: title, description } }),
      )
      // The timer fires after this result is returned, so the approval dialog doesn't open in the
      // middle of this click.
      return true
    }
    try {
      await withLoading(async () => {
        // The request below carries no drawing content, just the id, so edits still queued must be
        // dealt with first.
        await queueOf(editor.drawing).settle()
        await app.apiService.createHistoryVersion(id, { name: title, description })
      })
      return true
    } catch (error) {
      // A UserError brings its own message and values; any other failure, also one while settling,
      // gets the general text.
      const { messageId, values } = error instanceof UserError ? error : new UserError('tips.dialog.failed')
      setProblem(text(messageId, values as Record<string, string>))
      return false
    }
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'noun.version.saveToHistory' }}
      footer={isFull ? ['confirm'] : ['cancel', 'confirm']}
      width={380}
      clickEvent={(mode) => mode !== 'confirm' || isFull || save()}
    >
      {isFull ? (
        <p>{text('noun.version.full', { count: MOST_VERSIONS })}</p>
      ) : (
        <div className="version-form">
          <label htmlFor="version-name">{text('word.name')}</label>
          <Input
            ref={nameField}
            id="version-name"
            data-focus
            value={name}
            maxLength={200}
            status={problem ? 'error' : undefined}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
            onPressEnter={pressMain}
          />
          <label htmlFor="version-description">{text('noun.version.description')}</label>
          <Input.TextArea
            id="version-description"
            value={description}
            maxLength={2000}
            rows={3}
            onChange={(event) => setDescription(event.target.value)}
          />
          {isApproved && (
            <Checkbox checked={isHandedIn} onChange={(event) => setHandedIn(event.target.checked)}>
              {text('noun.version.saveAndCheck')}
            </Checkbox>
          )}
          {problem && <div role="alert">{problem}</div>}
        </div>
      )}
      <Button
        type="link"
        size="small"
        onClick={() => {
          dialog.close()
          if (editor) showHistoryVersion(editor)
        }}
      >
        {text('noun.version.viewAllHistory')}
      </Button>
    </DialogFrame>
  )
}
