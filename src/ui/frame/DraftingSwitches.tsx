/*
 * Draws a row of buttons for drafting settings, each showing whether its setting is on. A click
 * only asks the editor to switch; the button changes when systemSettingChanged makes it read the
 * setting again, so a change made elsewhere shows here too.
 */
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import { useEditor, useEventValue, useText } from '../kit/context.ts'

/**
 * The id serves as message identifier, hint and React key, so it must be unique in the list. The
 * hotkey is only handed on as an attribute; nothing here listens for it.
 */
interface Switch {
  id: string
  type: SettingType
  hotkey?: string
  isOn(setting: VelmoraEditor2d['systemSetting']): boolean
}

const switches: Switch[] = [
  {
    id: 'footbar.objectSnap',
    type: SettingType.objectSnap,
    hotkey: 'F3',
    isOn: ({ snapSetting }) => snapSetting.objectSnap.isActive,
  },
  { id: 'footbar.ortho', type: SettingType.ortho, hotkey: 'F8', isOn: ({ snapSetting }) => snapSetting.ortho.isActive },
  { id: 'footbar.polar', type: SettingType.polar, isOn: ({ snapSetting }) => snapSetting.polar.isActive },
  { id: 'footbar.grid', type: SettingType.gridToggle, isOn: ({ snapSetting }) => snapSetting.grid.isShow },
  {
    id: 'cmd.lineWeightDisplay',
    type: SettingType.lineWeightDisplay,
    isOn: ({ basicSystemSetting }) => basicSystemSetting.regular.lwdisplay,
  },
]

/**
 * Preventing the default of mousedown keeps the keyboard focus where it was when the button is
 * clicked.
 */
function DraftingSwitch({ editor, id, type, isOn, hotkey }: Switch & { editor: VelmoraEditor2d }) {
  const text = useText()
  const on = useEventValue(editor.events.systemSettingChanged, () => isOn(editor.systemSetting))
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      data-hint={id}
      data-keys={hotkey}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => editor.switchActiveByType(type)}
    >
      {text(id)}
    </button>
  )
}

/** The aids that a draughtsman turns on and off all day. */
export function DraftingSwitches() {
  const editor = useEditor()
  if (!editor) return null
  return (
    <div className="drafting-switches">
      {switches.map((one) => (
        <DraftingSwitch {...one} key={one.id} editor={editor} />
      ))}
    </div>
  )
}
