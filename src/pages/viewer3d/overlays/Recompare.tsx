/*
 * Draws nothing itself: it waits for needRecompare, asks in a dialog, and on consent has the
 * display setting jig compare again. The listener lives as long as this component is mounted.
 */
import { useEffect } from 'react'
import { useKit } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { DisplaySettingJig } from '#viewer3d/tools/compare/displaySettingJig.ts'
import { useViewer } from '../context.ts'

/** Says that two models have to be compared anew, and does it. */
export default function Recompare() {
  const { dialogs } = useKit()
  const view = useViewer()
  useEffect(
    () =>
      view.events.on('needRecompare', () =>
        dialogs.showDialog('recompare', {
          // The jig is fetched on confirming, not when the dialog opens, so declining leaves it
          // untouched.
          onConfirm: () => view.JigManager.createJig<DisplaySettingJig>(JIGID.DISPLAYSETTING).compareAgain(),
        }),
      ),
    [dialogs, view],
  )
  return null
}
