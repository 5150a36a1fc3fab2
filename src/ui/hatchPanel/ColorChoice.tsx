import { ColorPicker } from 'antd'
import { useEffect, useState } from 'react'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { rgb2hex } from '#common/colors/palette.ts'
import { colorRgb } from '#render/color.ts'
import { useText } from '../kit/context.ts'
import { ColorCompareBlock } from '../kit/fields/ColorCompareBlock.tsx'

const palette = ['1', '2', '3', '4', '5', '6', '7', '8']

interface Props {
  label: string
  value: string
  /** What stands before the colours: of the layer, or none at all. */
  first: typeof DEFAULT_COLOR.byLayer | typeof DEFAULT_COLOR.none
  onChange(color: string): void
}

/** A colour as drawings store it. */
export function ColorChoice({ label, value, first, onChange }: Props) {
  const text = useText()
  const [isOpen, setIsOpen] = useState(false)
  useEffect(() => {
    if (!isOpen) return undefined
    // The key that closes the colours would also end the command.
    const close = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      setIsOpen(false)
    }
    document.addEventListener('keydown', close, true)
    return () => {
      document.removeEventListener('keydown', close, true)
      // While it fades away it would keep the keyboard.
      const focused = document.activeElement as HTMLElement | null
      if (focused?.closest('.ant-popover')) focused.blur()
    }
  }, [isOpen])
  const isOwn = value !== first && !palette.includes(value)
  /** The one that the picker was opened with, and the one under the pointer. */
  const [old, setOld] = useState('')
  const [chosen, setChosen] = useState('')
  const shown = isOwn ? rgb2hex(colorRgb(value)) : ''
  const show = (open: boolean) => {
    setIsOpen(open)
    setOld(shown)
    setChosen(shown)
  }
  return (
    <div className="hatch-colors" role="radiogroup" aria-label={label}>
      <button type="button" role="radio" aria-checked={value === first} onClick={() => onChange(first)}>
        {text(first === DEFAULT_COLOR.none ? 'hatchPanel.none' : 'hatchPanel.byLayer')}
      </button>
      {palette.map((color) => (
        <button
          key={color}
          type="button"
          role="radio"
          aria-checked={value === color}
          aria-label={color}
          style={{ background: rgb2hex(colorRgb(color)) }}
          onClick={() => onChange(color)}
        />
      ))}
      <ColorPicker
        size="small"
        open={isOpen}
        onOpenChange={show}
        panelRender={(panel) => (
          <>
            {old && <ColorCompareBlock color={chosen} oldColor={old} />}
            {panel}
          </>
        )}
        // No colour counts as a transparent one.
        disabledAlpha={isOwn}
        value={shown || null}
        onChange={(color) => setChosen(color.toHexString().slice(0, 7))}
        onChangeComplete={(color) => onChange(color.toHexString().slice(0, 7))}
      />
    </div>
  )
}
