/*
 * Shows a panel for the colour, stroke width and text size of comments. The panel works with one
 * flat object, while the inputs hold both sizes as a pair, so they are unpacked on the way in, and
 * each change is turned into JSON texts on the way out.
 */
import { useMemo } from 'react'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import ParamPanel from '../kit/dialogs/ParamPanel.tsx'

interface Attrs {
  color: string
  stroke: number
  text: number
}
interface AnnotationAttrsInputs {
  color: string
  lineWeights: [stroke: number, text: number]
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    annotationAttrsSettingView: AnnotationAttrsInputs
  }
}

/**
 * A stroke may be 0 wide, but a text needs a size above 0, hence its minimum of 0.001.
 */
const fields: readonly ParamField<Attrs>[] = [
  { field: 'color', message: 'cmd.comment.color', kind: 'color', default: '#FF0000' },
  { field: 'stroke', message: 'annotationAttrs.stroke', kind: 'number', default: 60, min: 0 },
  { field: 'text', message: 'annotationAttrs.text', kind: 'number', default: 1000, min: 0.001 },
]

/** How the next strokes and texts of a comment look. Answers are JSON texts, a colour or both sizes. */
export default function AnnotationAttrs({ dialog, color, lineWeights }: DialogContentProps<AnnotationAttrsInputs>) {
  const [stroke, text] = lineWeights
  const translated = useMemo(
    () => ({
      ...dialog,
      emit(event: string, payload?: unknown) {
        // Other events pass through as they are.
        if (event !== 'change') return dialog.emit(event, payload)
        const next = payload as Attrs
        // Whichever field was edited, both messages go out, the colour first: '#00FF00' with sizes
        // 60 and 1000 gives {"type":"color","color":"#00FF00"}, then {"lineWeights":[60,1000]}.
        dialog.emit('change', JSON.stringify({ type: 'color', color: next.color }))
        dialog.emit('change', JSON.stringify({ lineWeights: [next.stroke, next.text] }))
      },
    }),
    [dialog],
  )
  return (
    <ParamPanel
      dialog={translated}
      title="annotationAttrs.title"
      fields={fields as unknown as readonly ParamField[]}
      params={{ color, stroke, text }}
    />
  )
}
