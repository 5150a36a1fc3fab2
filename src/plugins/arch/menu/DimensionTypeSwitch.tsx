/*
 * Shows whether handle dimensions are dynamic or static, and each press sets the other kind
 * through archSettings. Without a drawing it reads as dynamic and a press changes nothing.
 */
import { useReducer } from 'react'
import { useEditor, useText } from '#ui/kit/context.ts'
import { Icon } from '#ui/kit/fields/Icon.tsx'
import { DimensionType, getHandleDimensionType, setHandleDimensionType } from '../shared/archSettings.ts'

const { DYNAMIC_DIMENSION, STATIC_DIMENSION } = DimensionType

/** Whether elevations and coordinates go on telling where they stand when somebody moves them. */
export default function DimensionTypeSwitch() {
  const text = useText()
  const drawing = useEditor()?.drawing
  // Nothing here listens for the setting, so the press itself has to ask for a new rendering,
  // after the setting is written.
  const [, showAgain] = useReducer((count: number) => count + 1, 0)
  const isDynamic = !drawing || getHandleDimensionType(drawing) === DYNAMIC_DIMENSION
  const name = isDynamic ? 'dynamic' : 'static'
  const hint = `arch.dimensionType.${name}`
  const change = () => {
    if (drawing) setHandleDimensionType(drawing, isDynamic ? STATIC_DIMENSION : DYNAMIC_DIMENSION)
    showAgain()
  }
  return (
    <button
      type="button"
      className="tool"
      aria-label={text(hint)}
      data-hint={hint}
      onMouseDown={(event) => event.preventDefault()}
      onClick={change}
    >
      <Icon name={`${name}Dimension`} size={20} />
    </button>
  )
}
