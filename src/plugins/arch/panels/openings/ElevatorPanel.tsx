import { useMemo } from 'react'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'
import { type ElevatorSettings, linkElevator } from '../../commands/elevator/elevatorSettings.ts'
import { carIn, shaftBetween } from '../../commands/elevator/shaft.ts'
import { defaultElevator } from '../../objects/elevator/geoElevator.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import './openings.css'

type Inputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

const SIZE = { width: 250, height: 180 }
const WHITE = '7'

/** The car in a shaft that suits it, with its door below. */
function exampleShaft(drawing: DbDrawing, settings: ElevatorSettings): DbEntity[] {
  const { elevatorWidth, elevatorDepth, doorWidth } = settings
  const [x, y] = [elevatorWidth / 2 + 150, (elevatorDepth + 350) / 2]
  const shaft = shaftBetween({ x: -x, y: -y }, { x, y }, { x: 1, y: 0 })
  const car = carIn(shaft, { x: 0, y: -1 }, 'back', { ...defaultElevator, ...settings }, false)
  const wall = (offset: number) => {
    const [right, top, door] = [x + offset, y + offset, doorWidth / 2]
    const points = [
      [-door, -top],
      [-right, -top],
      [-right, top],
      [right, top],
      [right, -top],
      [door, -top],
    ]
    return points.slice(1).map(([x2, y2], i) => ({ x1: points[i][0], y1: points[i][1], x2, y2 }))
  }
  const own = { parent_id: drawing.id, color: WHITE }
  return [
    ...[...wall(0), ...wall(200)].map((line) => drawing.createPreviewEntity(ObjectNameEnum.Line, { ...own, ...line })),
    drawing.createPreviewEntity(ArchObjectNameEnum.Elevator, { ...own, ...car }),
  ]
}

function ElevatorPicture({ drawing, settings }: { drawing: DbDrawing; settings: ElevatorSettings }) {
  const source = useMemo(() => drawPreview(drawing, exampleShaft(drawing, settings), SIZE), [drawing, settings])
  return <img className="opening-picture" src={source} alt="" {...SIZE} draggable={false} />
}

/** Kind and size of a lift. A kind brings its usual sizes. */
export default function ElevatorPanel(inputs: Inputs) {
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => linkElevator(params as ElevatorSettings, field, value)}
      above={(params) => <ElevatorPicture drawing={inputs.drawing} settings={params as ElevatorSettings} />}
    />
  )
}
