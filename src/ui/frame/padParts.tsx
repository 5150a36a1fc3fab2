/*
 * Offers three controls for the bar of tablets, which ownComponents lists under names of its own.
 * Full screen is asked of the browser directly, while showing everything goes through
 * headerButtonClick as a program action. The list of snaps reads its ticks from the editor's
 * settings and writes each press back there, keeping no state itself.
 */
import type { BarItem } from '#common/program/bars.ts'
import { snapKinds } from '#commands/snap/kinds.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import { useBars } from '../bars/barState.ts'
import { BarButton } from '../bars/BarButton.tsx'
import { headerButtonClick } from '../bars/press.ts'
import { ToolList } from '../bars/ToolList.tsx'
import { useEditor, useEventValue, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'

/** What stands in the small bar of tablets. */

function switchFullScreen(): void {
  // Both calls give a promise, so one catch serves entering and leaving.
  const done = document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen()
  // Some browsers refuse it; the page stays as it is.
  done.catch((error) => console.warn(error))
}

export function FullScreenButton() {
  const item: BarItem = { type: 'BUTTON', icon: 'fullScreen', intlId: 'footbar.fullScreen' }
  return <BarButton item={item} onPress={switchFullScreen} />
}

/** Shows everything. */
export function CanvasSize() {
  const { app } = useBars()
  const item: BarItem = { type: 'BUTTON', icon: 'zoomExtent', intlId: 'menu.zoomExtent', action: 'zoomExtent' }
  return <BarButton item={item} onPress={(pressed) => headerButtonClick(app, pressed)} />
}

/** The kinds of object snaps, with a tick at those that are on. */
export function SnapKinds() {
  const text = useText()
  const editor = useEditor()
  const options = useEventValue(
    editor?.events.systemSettingChanged,
    () => editor?.systemSetting.snapSetting.objectSnap.snapOptions,
  )
  const items = snapKinds.map(
    (kind): BarItem => ({
      type: 'BUTTON',
      key: kind,
      icon: options?.includes(kind) ? 'check' : undefined,
      intlId: `noun.snap.${kind}`,
      isSelected: options?.includes(kind),
    }),
  )
  const change = ({ key = '' }: BarItem) => {
    // Turns over the pressed kind and keeps the others. With A and B on, a press on B keeps A
    // (true against false), drops B (true against true) and leaves C off (false against false).
    // The result stands in the order of snapKinds, whatever order the kinds were switched on in.
    const snapOptions = snapKinds.filter((kind) => options?.includes(kind) !== (kind === key))
    editor?.systemSetting.updateSnapSetting({ objectSnap: { snapOptions } }, SettingType.objectSnap)
  }
  const label = text('footbar.objectSnap.help')
  return (
    <ToolList className="tool" label={label} title={label} items={items} onPress={change} staysOpen>
      <Icon name="snapKinds" />
    </ToolList>
  )
}
