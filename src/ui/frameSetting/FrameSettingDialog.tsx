/*
 * Lets the user type a print scale and commits it to the drawing as a ratio. The typed text is the
 * state, and the ratio is read from it anew at each render, so the error mark, the warning and
 * saving agree on what is readable. Confirming and the Enter key both go through save, whose
 * answer says whether the text was a scale.
 */
import { Checkbox, Input } from 'antd'
import { useState } from 'react'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawingRatioOf, queueDrawingRatio } from '#database/styles/drawingRatio.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { frameScales, frameScaleText, readFrameScale } from './frameScale.ts'

/** The scale at which the drawing is printed: what is drawn from now on is made for it, and dimensions follow it. */
export default function FrameSettingDialog({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  const text = useText()
  // Read once at opening, so that save compares with the ratio the user started from and not with
  // a later one.
  const [known] = useState(() => drawingRatioOf(drawing))
  const [typed, setTyped] = useState(() => frameScaleText(known))
  const [applies, setApplies] = useState(true)
  const scale = readFrameScale(typed)

  const save = (): boolean => {
    // An unchanged scale commits nothing but still counts as a success, whatever the checkbox
    // says. With 50 known, "1:100" reads as 100 and is committed, while "1:50" only closes the
    // dialog on Enter. The commit isn't awaited.
    if (scale && scale !== known)
      void commitChanges({ drawing, view }, 'frameSetting', [drawing], (transaction) =>
        queueDrawingRatio(transaction, scale, applies),
      )
    return scale !== undefined
  }
  // Buttons other than confirm answer true without saving; confirm answers with the result of
  // save.
  return (
    <DialogFrame
      dialog={dialog}
      name="frame-setting"
      header={{ titleIntlId: 'cmd.frameSetting' }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => mode !== 'confirm' || save()}
    >
      <div className="param-fields">
        <div>
          <label htmlFor="frame-scale">{text('frameSetting.scale')}</label>
          <Input
            id="frame-scale"
            size="small"
            list="frame-scales"
            data-focus
            status={scale ? undefined : 'error'}
            value={typed}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setTyped(event.target.value)}
            onPressEnter={() => save() && dialog.close('confirm')}
          />
          <datalist id="frame-scales">
            {frameScales.map((value) => (
              <option key={value} value={value} />
            ))}
          </datalist>
        </div>
        <div>
          <span />
          <Checkbox checked={applies} onChange={({ target }) => setApplies(target.checked)}>
            {text('frameSetting.applyToDimension')}
          </Checkbox>
        </div>
      </div>
      {!scale && (
        <div className="name-wrong" role="alert">
          {text('frameSetting.wrong')}
        </div>
      )}
    </DialogFrame>
  )
}
