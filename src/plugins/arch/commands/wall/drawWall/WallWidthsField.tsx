/*
 * Edits the two widths of a wall with a pair of number inputs and four buttons that share the
 * total out anew through alignedWidths. The widths themselves live with the caller: typing and
 * clicking both report a new object through onChange. Only the unit lost by halving an odd total
 * is remembered here between clicks.
 */
import { Button } from 'antd'
import { useRef } from 'react'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import './wallPanel.css'
import { alignedWidths, type WallWidths } from './wallSettings.ts'

const ways = [
  ['left', 'M6 4v16M10 7h9v10h-9'],
  ['mid', 'M12 3v18M6 7h12v10H6z'],
  ['right', 'M18 4v16M14 7H5v10h9'],
  ['eachOther', 'M4 9h15l-4-4M20 15H5l4 4'],
] as const

/** How far the wall reaches to the left and to the right of the line that is drawn. What several walls don't share is empty. */
export default function WallWidthsField({ id, value, onChange }: FieldProps<Partial<WallWidths>>) {
  const text = useText()
  // A ref is enough, since this number is needed at the next click but never drawn. Widths 121 and
  // 120 become 120 and 120 in the middle with 1 kept here, and a click on left then gives 241 and
  // 0.
  const lost = useRef(0)
  const { leftWidth, rightWidth } = value
  // Compared with undefined because 0 is a valid width. If either side is missing there is no
  // total to share out, so this is false and the buttons are disabled.
  const widths = leftWidth !== undefined && rightWidth !== undefined && { leftWidth, rightWidth }
  const align = (way: (typeof ways)[number][0]) => {
    if (!widths) return
    const next = alignedWidths(widths, way, lost.current)
    lost.current = next.lost
    onChange(next.widths)
  }
  return (
    <div className="wall-widths">
      {(['leftWidth', 'rightWidth'] as const).map((side) => (
        <NumberInput
          key={side}
          id={side === 'leftWidth' ? id : `${id}${side}`}
          aria-label={text(`arch.wall.${side}`)}
          min={0}
          value={value[side]}
          onChange={(next) => next !== null && onChange({ ...value, [side]: next })}
        />
      ))}
      <div className="wall-align">
        {ways.map(([way, path]) => (
          <Button
            key={way}
            size="small"
            type="text"
            disabled={!widths}
            title={text(`arch.wall.align.${way}`)}
            aria-label={text(`arch.wall.align.${way}`)}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => align(way)}
          >
            <svg viewBox="0 0 24 24" width="16" height="16" fill="none" stroke="currentColor" aria-hidden="true">
              <path d={path} />
            </svg>
          </Button>
        ))}
      </div>
    </div>
  )
}
