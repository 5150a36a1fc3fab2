/*
 * Shows the parameter fields of an axis net with a preview above them. The values from ParamPanel
 * become a net, its axes become preview entities, and those are drawn into an image.
 */
import { useMemo } from 'react'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { axisRecord } from '../../commands/axes/axisRecord.ts'
import { type AxisNetParams, netOf, SHOWN_LENGTH } from '../../commands/axes/net/netParams.ts'
import './axisDimensionPanel.css'

const SIZE = { width: 240, height: 150 }

function Net({ drawing, params }: { drawing: DbDrawing; params: AxisNetParams }) {
  const source = useMemo(() => {
    const net = netOf(params)
    // Values that make no net give no source, and then no image is rendered at all.
    if (net.isNull) return undefined
    // Spread after the record below, so this red and this parent win over what axisRecord gives.
    const look = { color: DEFAULT_COLOR.red, parent_id: drawing.id }
    const axes = net.axes(SHOWN_LENGTH).map((axis) => {
      // The type name goes in as an argument of its own and is kept out of the attributes.
      const { typeName, ...record } = axisRecord(axis)
      return drawing.createPreviewEntity(typeName, { ...record, ...look })
    })
    return drawPreview(drawing, axes, SIZE)
  }, [drawing, params])
  return source && <img className="axis-example" src={source} alt="" {...SIZE} draggable={false} />
}

/** The spacings with the net that they make. */
export default function AxisNetPanel(inputs: DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>) {
  return (
    <ParamPanel {...inputs} above={(params) => <Net drawing={inputs.drawing} params={params as AxisNetParams} />} />
  )
}
