/*
 * Asks for the kind and size of a lift and shows an example of it above the fields. The example is
 * a whole small plan built of preview entities: a shaft fitted to the car, the wall around it, the
 * door below and three dimensions. It is centred on the origin, with the door side at negative y,
 * and is built again when the settings change.
 */
import { useMemo } from 'react'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type ElevatorSettings, isLiftDoor, linkElevator } from '../../commands/elevator/elevatorSettings.ts'
import { carIn, shaftBetween } from '../../commands/elevator/shaft.ts'
import { defaultElevator } from '../../objects/elevator/geoElevator.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { linesThrough, shownOpening, WHITE } from './openingPicture.ts'
import './openings.css'

type Inputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

const SIZE = { width: 250, height: 200 }
const WALL = 200

/** With the sizes that the panel asks for. */
function measured(drawing: DbDrawing, ends: readonly [Point, Point], place: Point): DbEntity {
  const [linePoint1, linePoint2] = ends
  // Equal x values mean an upright line, whose dimension is turned by a quarter; other lines are
  // measured horizontally.
  const isUpright = linePoint1.x === linePoint2.x
  return drawing.createPreviewEntity(ObjectNameEnum.RotatedDimension, {
    ...{ parent_id: drawing.id, color: WHITE, linePoint1, linePoint2, dimLinePoint: place },
    rotation: isUpright ? Math.PI / 2 : 0,
    dimensionInfo: { fit: { dimScale: 60 }, text: { height: 3.5 } },
  })
}

/** The car in a shaft that suits it, with its door below. */
function exampleShaft(drawing: DbDrawing, settings: ElevatorSettings): DbEntity[] {
  const { elevatorWidth, elevatorDepth, doorWidth } = settings
  // Half the shaft's inner size, which is 300 wider and 350 deeper than the car. A car of 1600 by
  // 1500 gives x = 950 and y = 925, so a shaft of 1900 by 1850.
  const [x, y] = [elevatorWidth / 2 + 150, (elevatorDepth + 350) / 2]
  const shaft = shaftBetween({ x: -x, y: -y }, { x, y }, { x: 1, y: 0 })
  // The settings come after the defaults, so they win wherever both have a value.
  const car = carIn(shaft, { x: 0, y: -1 }, 'back', { ...defaultElevator, ...settings }, false)
  const door = doorWidth / 2
  // The outer faces of the wall: 1150 and 1125 in the example above. The line below starts at the
  // left side of the door, follows the inner face round to the right side, steps out through the
  // wall and returns along the outer face. Repeating the first point closes it, and the gap for
  // the door stays free.
  const [right, top] = [x + WALL, y + WALL]
  // Round the wall, whose ends stand beside the door.
  const wall = linesThrough(drawing, [
    ...([
      [-door, -y],
      [-x, -y],
      [-x, y],
      [x, y],
      [x, -y],
      [door, -y],
    ] as const),
    ...([
      [door, -top],
      [right, -top],
      [right, top],
      [-right, top],
      [-right, -top],
      [-door, -top],
    ] as const),
    [-door, -y],
  ])
  // Symbols without a description are tested as an empty string, so isLiftDoor always gets text.
  const symbol = drawing.dataStore
    .getSymbols()
    .find(({ attrs: { description = '' } }) => isLiftDoor(description, settings))
  // The symbol is scaled to the door's width and to the full thickness of the wall.
  const opening = {
    ...{ symbolId: symbol?.selId, sx: doorWidth, sy: WALL, sz: 1 },
    customedProps: { name: doorWindowTypes.door, width: doorWidth },
  }
  const { position } = car
  // The car's position is taken as its middle, so half the width and half the depth lead to its
  // left and back edges.
  const [left, back] = [position.x - elevatorWidth / 2, position.y + elevatorDepth / 2]
  const front = back - elevatorDepth
  // Measures a width symmetric to the given middle, beneath the outer face of the wall. A door of
  // 800 is measured from -400 to 400, with the dimension line the given distance farther down.
  const below = (half: number, middle: number, distance: number) => {
    const [from, to] = [
      { x: middle - half, y: -top },
      { x: middle + half, y: -top },
    ]
    return measured(drawing, [from, to], { x: to.x, y: -top - distance })
  }
  // Without a fitting door symbol only the door is missing from the picture. Otherwise it is
  // placed in the middle of the lower wall: with y = 925 that is -925 - 100 = -1025. The two
  // dimensions below lie at 350 and 700, so that they don't run into each other.
  return [
    ...wall,
    drawing.createPreviewEntity(ArchObjectNameEnum.Elevator, { parent_id: drawing.id, color: WHITE, ...car }),
    ...(symbol ? [shownOpening(drawing, opening, -y - WALL / 2)] : []),
    // Texts stand above their lines, so that all of them are in the picture.
    below(door, 0, 350),
    below(elevatorWidth / 2, position.x, 700),
    measured(
      drawing,
      [
        { x: left, y: front },
        { x: left, y: back },
      ],
      { x: -right - 250, y: back },
    ),
  ]
}

function ElevatorPicture({ drawing, settings }: { drawing: DbDrawing; settings: ElevatorSettings }) {
  const source = useMemo(() => drawPreview(drawing, exampleShaft(drawing, settings), SIZE), [drawing, settings])
  return <img className="opening-picture" src={source} alt="" {...SIZE} draggable={false} />
}

/** Kind and size of a lift. A kind brings its usual sizes. */
export default function ElevatorPanel(inputs: Inputs) {
  // Two hooks into the general panel: linkElevator gets the parameters with the field and its
  // value, and the picture is drawn from the current parameters.
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => linkElevator(params as ElevatorSettings, field, value)}
      above={(params) => <ElevatorPicture drawing={inputs.drawing} settings={params as ElevatorSettings} />}
    />
  )
}
