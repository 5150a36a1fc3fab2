/*
 * Shows a small picture of a parking row above the parameter fields of its panel. The picture is
 * made by the same parkingRow function that lives with the commands, from the values now in the
 * panel, so it follows each change of them.
 */
import { useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { CAR, carLook } from '../../commands/parking/car.ts'
import { type ParkingParams, parkingRow } from '../../commands/parking/parkingRow.ts'
import '../axes/axisDimensionPanel.css'

const SIZE = { width: 240, height: 150 }
const WHITE = '7'
const SHOWN = 3

function Bays({ drawing, params }: { drawing: DbDrawing; params: ParkingParams }) {
  const source = useMemo(() => {
    // The car symbol is looked up by its description. If the drawing has none, carLook gets
    // undefined in place of an id.
    const car = drawing.dataStore.getSymbols().find(({ attrs }) => attrs.description === CAR)
    // The ratio stands first, so a drawingRatio from carLook would replace it.
    const look = { drawingRatio: 100, ...carLook(drawing, car?.selId) }
    // The row runs along the x axis from the origin and is just long enough for the bays shown: a
    // space width of 2500 gives an end at 7500.
    const end = { x: SHOWN * params.spaceWidth, y: 0 }
    const row = parkingRow({ x: 0, y: 0 }, end, true, params, look)
    // The type name is split off because it is an argument of its own; colour and parent come last
    // and so override those of the record.
    const models = row.map(({ typeName, ...record }) =>
      drawing.createPreviewEntity(typeName, { ...record, color: WHITE, parent_id: drawing.id }),
    )
    return drawPreview(drawing, models, SIZE)
  }, [drawing, params])
  return <img className="axis-example" src={source} alt="" {...SIZE} draggable={false} />
}

/** The values with the first bays of the next row. */
export default function ParkingSpacePanel(inputs: DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>) {
  return (
    <ParamPanel {...inputs} above={(params) => <Bays drawing={inputs.drawing} params={params as ParkingParams} />} />
  )
}
