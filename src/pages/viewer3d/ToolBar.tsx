/*
 * Shows the tools that fit the loaded model and starts what the user picks. ToolBar filters the
 * gathered items, and each Tool becomes either a button that opens the tool's panel or a list of
 * operations. An operation goes through startOperation, which creates the tool's jig, waits until
 * it is prepared and then hands it the command. When two models are compared, creating a
 * coordinate system first asks which one is meant.
 */
import { Dropdown } from 'antd'
import { useState } from 'react'
import { Matrix4 } from 'three'
import { tell } from '#common/program/notify.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogManager } from '#ui/kit/dialogs/dialogs.ts'
import { type JIGID, REFERENCEFUNCID } from '#viewer3d/model/ids.ts'
import type { ToolBarItem } from '#viewer3d/viewer/feature.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'
import { useObservable, useTools, useViewer } from './context.ts'
import { excludedHere, getToolBar } from './toolBarItems.ts'

/** Sends an operation to a tool. Of two compared models, the user says first whose coordinate system he means. */
async function startOperation(view: FileView, parentId: JIGID, command: string, dialogs: DialogManager): Promise<void> {
  const { host, viewerStore } = view
  const { leftName, rightName } = host.compare ?? {}
  if (host.compare && command === REFERENCEFUNCID.CREATECS) {
    // Both ways out of the dialog settle the same promise, and only the first call counts. An
    // onClosed that follows a confirmation therefore changes nothing.
    const curEditIndex = await new Promise<0 | 1 | undefined>((answer) =>
      dialogs.showDialog('model-choice', { leftName, rightName, onConfirm: answer, onClosed: () => answer(undefined) }),
    )
    // Compared with undefined because 0 is a valid answer, the left model.
    if (curEditIndex === undefined) return
    // Later spreads win: identity matrices stand in only where none are stored yet, existing ones
    // are kept, and the new index replaces the old. With a stored matrix1 and the answer 1,
    // matrix1 stays and curEditIndex becomes 1.
    viewerStore.compareMatrix = {
      ...{ matrix1: new Matrix4(), matrix2: new Matrix4() },
      ...{ ...viewerStore.compareMatrix, curEditIndex },
    }
  }
  const jig = view.JigManager.createJig(parentId)
  // The command is handed over only after prepare() has finished; if that fails, the error goes to
  // the caller and no operation is set.
  await jig.prepare()
  jig.updateAttr({ operationId: command })
}

/** The tools that can answer for this model. */
export function ToolBar() {
  const view = useViewer()
  const { toolbar } = useTools()
  // What a model has is known once it is there.
  useObservable(view.viewerStore.loadingState)
  const { isCompare, host } = view
  const offered = getToolBar(toolbar, { isCompare, isMobile: host.isMobile, excludes: excludedHere() })
  const isLoaded = view.sceneView.meshDataMap.size > 0
  // An item without visible or isThere counts as present. One with needsFaces stays away until
  // there is mesh data.
  const items = Object.entries(offered).filter(
    ([, { visible = true, isThere, needsFaces }]) => visible && (isThere?.(view) ?? true) && (isLoaded || !needsFaces),
  )
  return (
    <nav className="viewer-tools">
      {items.map(([key, item]) => (
        <Tool key={key} item={item} />
      ))}
    </nav>
  )
}

function Tool({ item }: { item: ToolBarItem }) {
  const text = useText()
  const { dialogs } = useKit()
  const view = useViewer()
  const isOpen = useObservable(view.JigDlgManager.getDlgController(item.id))
  // What is on is asked anew each time the list opens.
  const [, setListOpen] = useState(false)
  const name = text(item.message ?? item.id)
  // The mesh may be there and still count no faces. Such a tool stays in the bar but is marked as
  // disabled, and a click explains why. It uses aria-disabled, as a button with the real disabled
  // attribute would not receive the click.
  const isMissing = Boolean(item.needsFaces) && !view.viewerStore.modelFaceNum
  const open = () => (isMissing ? tell('viewer3d.noFaces') : view.JigDlgManager.openDlg(item.id))
  const button = (
    <button
      type="button"
      aria-label={name}
      aria-pressed={isOpen}
      aria-disabled={isMissing}
      title={isMissing ? `${name}\n${text('viewer3d.noFaces')}` : name}
      onClick={item.func && !isMissing ? undefined : open}
    >
      {item.icon ? <Icon path={item.icon} /> : name}
    </button>
  )
  // A tool without faces gets the plain button even if it has operations, so its list cannot open.
  if (!item.func || isMissing) return button
  const offered = item.func.filter(({ isThere }) => isThere?.(view) ?? true)
  const items = offered.map(({ id, message, icon, isOn }) => ({
    key: id,
    label: text(message),
    extra: isOn?.(view) && '✓',
    icon: icon && <Icon path={icon} />,
    // Nobody awaits the operation, so its errors are caught here and reported by the view.
    onClick: () => void startOperation(view, item.id, id, dialogs).catch((error) => view.report(error)),
  }))
  return (
    <Dropdown trigger={['click']} menu={{ items }} onOpenChange={setListOpen}>
      {button}
    </Dropdown>
  )
}

const Icon = ({ path }: { path: string }) => (
  <svg className="viewer-icon" viewBox="0 0 24 24" aria-hidden>
    <path d={path} />
  </svg>
)
