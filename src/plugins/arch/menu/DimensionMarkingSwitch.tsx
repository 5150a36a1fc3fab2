import { useEditor, useEventValue, useText } from '#ui/kit/context.ts'
import { Icon } from '#ui/kit/fields/Icon.tsx'
import { getArchSetting } from '../shared/archSettings.ts'

/** Where texts go that find no room in their chain. A press leads to the next rule, and is a step that can be undone. */
export default function DimensionMarkingSwitch() {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  const type = useEventValue(
    drawing?.events.onCompleteCommit,
    () => (drawing && getArchSetting(drawing).properties.pointWiseDimensionMarkingType) ?? 'SELF_ADJUSTING_OFF',
  )
  const hint = `arch.dimensionMarking.${type}`
  return (
    <button
      type="button"
      className="tool"
      aria-label={text(hint)}
      data-hint={hint}
      disabled={!editor?.isAllowedCmd('selfAdjust')}
      onMouseDown={(event) => event.preventDefault()}
      // What is being drawn would be lost.
      onClick={() => !editor?.hasActiveCmd && editor?.triggerCmd('selfAdjust')}
    >
      <Icon name={hint} size={20} />
    </button>
  )
}
