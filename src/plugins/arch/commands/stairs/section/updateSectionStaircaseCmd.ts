import { topOf } from '../../../objects/stairs/section/profile.ts'
import { type FlightProps, isCutFlight } from '../../../objects/stairs/section/sectionProps.ts'
import { CustomTypeEnum } from '../../../shared/names.ts'
import type { LayerOf } from '../../shared/archCmd.ts'
import { EditStairCmd } from '../editStair.ts'
import { flightFields } from './sectionParams.ts'

/** What is joined to the flight follows it. */
export default class UpdateSectionStaircaseCmd extends EditStairCmd<FlightProps> {
  protected readonly label = 'UpdateSectionStaircaseCmd'
  protected readonly kind = {
    typeName: CustomTypeEnum.SECTION_STAIRCASE,
    panelKey: 'SECTION_STAIRCASE',
    fields: flightFields,
  }

  /** Turned round, the flight stays where it is: it begins where it ended. */
  protected override changed(props: FlightProps, changes: Partial<FlightProps>): FlightProps {
    const isTurned = changes.direction && changes.direction !== props.direction
    const position = isTurned ? { x: topOf(props).x, y: props.position.y } : props.position
    return { ...props, ...changes, position }
  }
  protected override layerFor(props: FlightProps, layerOf: LayerOf): string {
    return layerOf(isCutFlight(props) ? 'BUILDING_SECTION_STAIRCASE' : 'BUILDING_STANDING_STAIRCASE')
  }
}
