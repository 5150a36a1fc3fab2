/*
 * Lets the user pick a figure and a size for points that have no figure of their own. The look is
 * read from the drawing when the dialog mounts, and choices then change only this local copy.
 * Confirming hands the copy to savePointStyle, which stores it in one step.
 */
import { Radio } from 'antd'
import { useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { figureTypes, PointTypeEnum } from '#database/entities/point/figures.ts'
import { LengthField, PlainNumberField } from '../../fields/NumberFields.tsx'
import { PointFigure } from '../../fields/PointStyleField.tsx'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import './pointStyle.css'
import { type PointStyle, pointStyleOf, savePointStyle } from './pointStyle.ts'

/**
 * Each type serves as a React key below, so none may occur twice.
 */
const types = [PointTypeEnum.POINT, PointTypeEnum.BLANK, ...figureTypes]
const MOST_PERCENT = 100

/** Figure and size of the points of a drawing. */
export default function PointStyleDialog({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  const text = useText()
  // The initializer runs on the first render only, so a commit that arrives while the dialog is
  // open doesn't replace what is being edited.
  const [look, setLook] = useState(() => pointStyleOf(drawing))
  // Merges into the latest state, not the rendered one, so two changes before the next render both
  // last.
  const change = (changes: Partial<PointStyle>) => setLook((known) => ({ ...known, ...changes }))
  const isRelative = look.style === 'relative'
  // Shared by both number fields below, of which one is shown at a time. Switching the style keeps
  // the number: 5 percent becomes 5 drawing units.
  const size = {
    id: 'point-size',
    value: look.size,
    onChange: (value: number) => change({ size: value }),
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.pointStyleManager' }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => {
        // Closing in another mode drops the local copy and leaves the drawing as it was.
        if (mode === 'confirm') savePointStyle(drawing, view, look)
      }}
    >
      <div className="point-figures dark" role="radiogroup" aria-label={text('pointStyle.figure')}>
        {types.map((type) => (
          <label key={type} title={String(type)}>
            <input
              type="radio"
              name="pointType"
              aria-label={String(type)}
              checked={type === look.type}
              onChange={() => change({ type })}
            />
            <PointFigure type={type} size={24} />
          </label>
        ))}
      </div>
      <div className="param-fields">
        <div>
          <label htmlFor={size.id}>{text('word.size')}</label>
          {isRelative ? (
            <PlainNumberField {...size} field={{ unit: '%', min: 0.01, max: MOST_PERCENT }} />
          ) : (
            <LengthField {...size} field={{ min: 1e-6 }} />
          )}
        </div>
      </div>
      <Radio.Group
        className="point-size"
        value={look.style}
        onChange={({ target }) => change({ style: target.value })}
        options={[
          { value: 'relative', label: text('pointStyle.relative') },
          { value: 'absolute', label: text('pointStyle.absolute') },
        ]}
      />
    </DialogFrame>
  )
}
