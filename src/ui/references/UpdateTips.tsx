/*
 * Tells how up to date references are and offers the next step. With a status it announces one new
 * version and offers to compare it. Without one it fetches statistics and has two views, switched
 * by isCited: the references in this drawing, which can be updated at once, and the drawings that
 * cite this one, for which a notice can be sent.
 */
import { Button, Radio } from 'antd'
import { createElement, useCallback, useEffect, useState } from 'react'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import { DbUser } from '#common/user.ts'
import {
  type ReferenceStatistics,
  referencesIn,
  statisticsXrefStatus,
  updateLatestRef,
} from '#editor/app/referenceVersions.ts'
import { attempt } from '../kit/state/attempt.ts'
import { useEvent, usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { compareReference } from './compare.ts'
import type { UpdateStatus } from './keys.ts'
import { notify, placeReference } from './manager.ts'
import './references.css'

/** A line in which the numbers stand out. */
const Numbers = ({ text }: { text: string }) =>
  createElement(
    'p',
    { className: 'update-tips' },
    ...text.split(/(\d+)/).map((part, i) => (i % 2 ? createElement('b', null, part) : part)),
  )

/** Whether references show the latest versions, here and in drawings that refer to this one; or that there is a new one. */
export default function UpdateTips({ dialog, status }: DialogContentProps<{ status?: UpdateStatus }>) {
  const text = useText()
  const { app } = usePage()
  // Holds on to the editor of the first render, so that the numbers, the update and the notice all
  // concern the same drawing.
  const [editor] = useState(() => app.editor)
  const [statistics, setStatistics] = useState<ReferenceStatistics>()
  const [isCited, setCited] = useState(false)
  // Undefined means that no update has run; 0 is a result of its own.
  const [updated, setUpdated] = useState<number>()

  useEffect(() => {
    // An announcement doesn't use the statistics, so with a status they aren't requested.
    if (editor && !status)
      statisticsXrefStatus(app.apiService, editor.drawing).then(setStatistics, (error) => console.warn(error))
  }, [app, editor, status])
  // Somebody may have switched the references meanwhile.
  useEvent(
    editor?.drawing.events.onCompleteCommit,
    useCallback(
      (_actions: ActionItem[], _name: string) => {
        if (!status || !editor) return
        const all = referencesIn(editor.drawing).getExternalReferences()
        // The announcement concerns the version shown now. Once no reference shows it any more,
        // there is nothing left to compare and the panel closes.
        if (!all.some(({ attrs }) => attrs.extractId === status.currentVersionDrawingId)) dialog.close()
      },
      [editor, status, dialog],
    ),
  )
  // Stands below the hooks, because React needs the same hooks in the same order at each render.
  if (!editor) return null
  const { drawing } = editor

  const message = () => {
    if (status) {
      const shown = referencesIn(drawing).externalReferenceDrawing.get(status.currentVersionDrawingId)
      return text('noun.externalReference.updateReload', { name: `"${shown?.attrs.name ?? ''}"` })
    }
    // After an update its result replaces the statistics: 3 gives the text with the number, 0 the
    // one that says all are the latest.
    if (updated !== undefined)
      return text(updated ? 'noun.externalReference.updateXrefNumber' : 'noun.externalReference.currentXrefLatest', {
        m: updated,
      })
    if (!statistics) return text('noun.loading')
    const { citedNumber, citedNoLatest, xrefNumber, noLatest } = statistics
    return isCited
      ? text('noun.externalReference.currentSendUpdateTips', { m: citedNumber, n: citedNoLatest })
      : text('noun.externalReference.xrefUpdateTips', { m: xrefNumber, n: noLatest })
  }
  const close = () => dialog.close()
  const buttons = () => {
    if (status)
      return (
        <>
          <Button onClick={close}>{text('noun.dialog.cancel')}</Button>
          <Button
            type="primary"
            onClick={() => {
              // The panel goes first; the comparison is started without waiting for it.
              close()
              void compareReference(app, status.latestVersionDrawingId)
            }}
          >
            {text('noun.externalReference.compare')}
          </Button>
        </>
      )
    // Without statistics, or with no outdated citing drawing, the button below stays disabled.
    if (isCited)
      return (
        <Button
          type="primary"
          disabled={!statistics?.citedNoLatest}
          onClick={() =>
            void attempt(() => notify(drawing.id ?? '', editor, DbUser.instance.displayName ?? '')).then(close)
          }
        >
          {text('noun.externalReference.send')}
        </Button>
      )
    return (
      <>
        <Button
          onClick={() => {
            close()
            placeReference(editor, undefined)
          }}
        >
          {text('noun.externalReference.view')}
        </Button>
        <Button
          type="primary"
          disabled={!statistics?.noLatest || updated !== undefined}
          onClick={async () => {
            // A number in updated disables the button, so the same statistics aren't used for a
            // second update. If attempt yields undefined, the button can be pressed again.
            if (statistics) setUpdated(await attempt(() => updateLatestRef(editor, statistics)))
          }}
        >
          {text('noun.externalReference.updateAll')}
        </Button>
      </>
    )
  }
  // An announcement is a plain paragraph, as Numbers would also embolden digits in a drawing's
  // name, such as "Plan 2". Numbers splits with a capturing group, which leaves the digits at the
  // odd places: "3 of 5" becomes "", "3", " of ", "5", "".
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('noun.externalReference.updates')}
      left={document.documentElement.clientWidth - 380}
      top={document.documentElement.clientHeight - 240}
      width={360}
    >
      {!status && (
        <Radio.Group value={isCited} onChange={(event) => setCited(event.target.value)}>
          <Radio value={false}>{text('noun.externalReference.here')}</Radio>
          <Radio value={true}>{text('noun.externalReference.elsewhere')}</Radio>
        </Radio.Group>
      )}
      {status ? <p>{message()}</p> : <Numbers text={message()} />}
      <footer className="reference-buttons">{buttons()}</footer>
    </DraggablePanel>
  )
}
