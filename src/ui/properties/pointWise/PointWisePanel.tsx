import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useEffect, useState } from 'react'
import { OptionsField } from '../../fields/FieldSelect.tsx'
import { useEditor, useText } from '../../kit/context.ts'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../../kit/dialogs/DraggablePanel.tsx'

export interface PointWiseSettings {
  type: 'freedom' | 'horizontal' | 'vertical'
  /** Identifier of a dimension style. */
  dimensionStyle?: string
}

interface Inputs {
  drawing?: DbDrawing
  /** Message identifier. */
  dialogTitle?: string
  /** Name of the dimension style that is used unless another is chosen; the current one by default. */
  usualStyle?: string
  /** Gets `update`, by which the command shows a direction that was typed. */
  handle?: { update?(changes: Pick<PointWiseSettings, 'type'>): void }
}

const STORAGE_KEY = 'ContinueDimensionJigData'
const types = ['freedom', 'horizontal', 'vertical'] as const

/** Stands for the usual style in a drawing that lacks it so far. */
const NOT_YET = ''

/** Direction and style of dimensions that are placed point by point. */
export default function PointWisePanel({
  dialog,
  drawing,
  dialogTitle,
  usualStyle,
  handle,
}: DialogContentProps<Inputs>) {
  const text = useText()
  const editor = useEditor()
  const own = drawing ?? editor?.drawing
  const [settings, setSettings] = useState<PointWiseSettings>({ type: 'freedom' })
  const styles = own?.dimensionStyles ?? []
  const isUsual = (style: (typeof styles)[number]) =>
    usualStyle ? style.attrs.name === usualStyle : own?.choices.isCurrent(style)
  const usual = styles.find(isUsual)?.selId ?? NOT_YET
  const store = own?.options.store
  useEffect(() => {
    let isWanted = true
    void store?.get<PointWiseSettings>(STORAGE_KEY).then((stored) => {
      if (!isWanted || !stored) return
      setSettings(stored)
      dialog.emit('change', stored)
    })
    return () => {
      isWanted = false
    }
  }, [dialog, store])
  useEffect(() => {
    if (handle) handle.update = (changes) => setSettings((known) => ({ ...known, ...changes }))
  }, [handle])
  const isKnown = styles.some(({ selId }) => selId === settings.dimensionStyle)
  const dimensionStyle = isKnown ? settings.dimensionStyle : usual
  const change = async (changes: Partial<PointWiseSettings>) => {
    const next = { ...settings, dimensionStyle, ...changes }
    setSettings(next)
    // Whoever hears of it may read it there.
    await store?.set(STORAGE_KEY, next)
    dialog.emit('change', next)
  }
  return (
    <DraggablePanel
      dialog={dialog}
      title={text(dialogTitle || 'noun.pointWiseDimension')}
      left={48}
      top={100}
      width={264}
      saveOptions="ARCH"
    >
      <div className="param-fields">
        <div>
          <label htmlFor="point-wise-type">{text('pointWise.direction')}</label>
          <OptionsField
            id="point-wise-type"
            value={settings.type}
            options={types.map((type) => ({ value: type, label: text(`pointWise.${type}`) }))}
            onChange={(type) => void change({ type })}
          />
        </div>
        <div>
          <label htmlFor="point-wise-style">{text('pointWise.style')}</label>
          <OptionsField
            id="point-wise-style"
            value={dimensionStyle}
            options={[
              ...(usual === NOT_YET ? [{ value: NOT_YET, label: text('pointWise.usual') }] : []),
              ...styles.map((style) => ({ value: style.selId, label: style.attrs.name as string })),
            ]}
            onChange={(chosen) => void change({ dimensionStyle: chosen })}
          />
        </div>
      </div>
    </DraggablePanel>
  )
}
