/*
 * Shows the parameter fields for dimensioning axes with a picture above them. ParamPanel passes
 * its current values to the picture, which draws example entities made from them.
 */
import { useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { AxisDimensionParams } from '../../commands/axes/dimension/axisDimensionParams.ts'
import { exampleOf } from '../../commands/axes/dimension/example.ts'
import './axisDimensionPanel.css'

/**
 * Serves both the drawing of the picture and the size of the img, so the two stay in proportion.
 */
const SIZE = { width: 240, height: 130 }

function Example({ drawing, params }: { drawing: DbDrawing; params: AxisDimensionParams }) {
  // The picture is drawn again only when the drawing or the params object is another one.
  const source = useMemo(() => drawPreview(drawing, exampleOf(drawing, params), SIZE), [drawing, params])
  return <img className="axis-example" src={source} alt="" {...SIZE} draggable={false} />
}

/** The values with an example of what comes of them. */
export default function AxisDimensionPanel(inputs: DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>) {
  return (
    <ParamPanel
      {...inputs}
      above={(params) => <Example drawing={inputs.drawing} params={params as AxisDimensionParams} />}
    />
  )
}
