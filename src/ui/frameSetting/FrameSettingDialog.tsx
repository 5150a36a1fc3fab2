import { Checkbox, Input } from 'antd'
import { useState } from 'react'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO } from '#database/core/tables/udo.ts'
import { type DbFrameSetting, getFrameSetting } from '#database/entities/dimension/frameSetting.ts'
import { setFrameSetting } from '#database/layers/frames.ts'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { frameScales, frameScaleText, readFrameScale } from './frameScale.ts'

/** One step, after which all dimensions are drawn anew. */
function saveFrameSetting(drawing: DbDrawing, view: ViewHost, frameScale: string, applyToDimension: boolean): void {
  const setting = getFrameSetting(drawing)
  void commitChanges({ drawing, view }, 'frameSetting', [setting], (transaction) => {
    setting.updateProperties((draft) => {
      Object.assign(draft, { frameScale, applyToDimension })
    })
    setFrameSetting(setting, transaction)
  })
}

/** The scale of the drawing's title block, and whether the texts of dimensions grow with it. */
export default function FrameSettingDialog({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  const text = useText()
  const [known] = useState(() => findUDO<DbFrameSetting>(drawing, 'frameSetting')?.properties)
  const [typed, setTyped] = useState(() => frameScaleText(known?.frameScale))
  const [applies, setApplies] = useState<boolean>(known?.applyToDimension ?? true)
  const scale = readFrameScale(typed)

  const save = (): boolean => {
    if (scale && (scale !== frameScaleText(known?.frameScale) || applies !== (known?.applyToDimension ?? true)))
      saveFrameSetting(drawing, view, scale, applies)
    return scale !== undefined
  }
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
