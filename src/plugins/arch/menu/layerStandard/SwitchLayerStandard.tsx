import { Button, Radio, Spin } from 'antd'
import { useEffect, useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { moduleKey } from '#common/moduleKey.ts'
import type { LayerStandard } from '#common/protocol/standards.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getLayerStandards, groupByType, initLayerStandard, layerStandardManager } from '#database/layers/standards.ts'
import { attempt } from '#ui/kit/attempt.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import { setCurrent } from '#ui/layers/standards/standardEdits.ts'
import './layerStandard.css'

interface Inputs {
  drawing: DbDrawing
  view: ViewHost
}

/** The layer standards of buildings, one of which the drawing follows. */
export default function SwitchLayerStandard({ dialog, drawing, view }: DialogContentProps<Inputs>) {
  const text = useText()
  const [standards, setStandards] = useState<readonly LayerStandard[]>()
  const [isFailed, setIsFailed] = useState(false)
  const [chosen, setChosen] = useState<string>()

  const load = async () => {
    setIsFailed(false)
    try {
      if (!drawing.layerStandards.current) await initLayerStandard({ drawing })
      setStandards(await getLayerStandards(drawing, moduleKey.ARCH))
      setChosen((id) => id ?? drawing.layerStandards.current?.id)
    } catch (error) {
      console.warn('The layer standards could not be read', error)
      setIsFailed(true)
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the dialog begins with
  useEffect(() => void load(), [])

  const take = async (): Promise<boolean> => {
    if (!chosen || chosen === drawing.layerStandards.current?.id) return true
    const standard = await attempt(() => layerStandardManager.getLayerStandardById(chosen))
    if (standard) setCurrent(drawing, view, standard)
    return standard !== undefined
  }
  const groups = groupByType(standards ?? [], false).filter(({ layers }) => layers.length)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.switchLayerStandard' }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => mode !== 'confirm' || take()}
    >
      {isFailed ? (
        <p role="alert">
          {text('arch.layerStandard.failed')}{' '}
          <Button size="small" onClick={() => void load()}>
            {text('noun.retry')}
          </Button>
        </p>
      ) : (
        <Spin spinning={!standards} delay={200}>
          <Radio.Group className="layer-standards" value={chosen} onChange={({ target }) => setChosen(target.value)}>
            {groups.map(({ type, label, layers }) => (
              <fieldset key={type}>
                <legend>{label}</legend>
                {layers.map((standard) => (
                  <Radio key={standard.id} value={standard.id}>
                    {standard.label}
                  </Radio>
                ))}
              </fieldset>
            ))}
          </Radio.Group>
        </Spin>
      )}
    </DialogFrame>
  )
}
