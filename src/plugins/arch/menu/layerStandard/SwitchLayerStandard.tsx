/*
 * Lets the user pick one of the standards for buildings and makes it the drawing's current one on
 * confirm. Until then the choice lives only in this component's state.
 */
import { useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { moduleKey } from '#common/program/moduleKey.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getLayerStandards, initLayerStandard, layerStandardManager } from '#database/layers/standards.ts'
import { attempt } from '#ui/kit/state/attempt.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { setCurrent } from '#ui/layers/standards/standardEdits.ts'
import { StandardChoice } from './StandardChoice.tsx'

interface Inputs {
  drawing: DbDrawing
  view: ViewHost
}

/** The layer standards of buildings, one of which the drawing follows. */
export default function SwitchLayerStandard({ dialog, drawing, view }: DialogContentProps<Inputs>) {
  const [chosen, setChosen] = useState<string>()
  // A drawing without a standard gets one first, so that there is a current id to preselect. A
  // retry calls this again, and the id that is already chosen is kept.
  const load = async () => {
    if (!drawing.layerStandards.current) await initLayerStandard({ drawing })
    const standards = await getLayerStandards(drawing, moduleKey.ARCH)
    setChosen((id) => id ?? drawing.layerStandards.current?.id)
    return standards
  }
  // Answers true when there is nothing to change, or once the standard is set. If the chosen
  // standard is not obtained it answers false, and the drawing keeps the one it had.
  const take = async (): Promise<boolean> => {
    if (!chosen || chosen === drawing.layerStandards.current?.id) return true
    const standard = await attempt(() => layerStandardManager.getLayerStandardById(chosen))
    if (standard) setCurrent(drawing, view, standard)
    return standard !== undefined
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.switchLayerStandard' }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => mode !== 'confirm' || take()}
    >
      <StandardChoice load={load} chosen={chosen} onChoose={setChosen} />
    </DialogFrame>
  )
}
