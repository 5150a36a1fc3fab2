/*
 * Edits one flight of a section stair that stands in the drawing. The changes are merged over the
 * old properties, and position and layer are worked out again before the attributes are replaced
 * within the transaction.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { topOf } from '../../../objects/stairs/section/profile.ts'
import { type FlightProps, isCutFlight } from '../../../objects/stairs/section/sectionProps.ts'
import { findLayerIdByFunction } from '../../../shared/layers.ts'
import { ArchType, MayjorConfig } from '../../../shared/names.ts'
import { EditObjectCmd, type ObjectEdit } from '../../../../shared/objects/editObject.ts'
import { flightFields } from './sectionParams.ts'

/** What is joined to the flight follows it. */
export default class UpdateSectionStaircaseCmd extends EditObjectCmd<FlightProps> {
  protected readonly label = 'UpdateSectionStaircaseCmd'
  protected readonly kind = {
    typeName: ArchType.SECTION_STAIRCASE,
    panelKey: 'SECTION_STAIRCASE',
    fields: flightFields,
  }

  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<FlightProps>,
    transaction: BatchRequestTransaction,
  ): void {
    const before = original.customedProps as FlightProps
    // Turned round, the flight stays where it is: it begins where it ended.
    const isTurned = changes.direction && changes.direction !== before.direction
    // Taken from the old properties, before the new direction applies: a flight with its foot at x
    // 0 and its top at x 2700 now starts at 2700, at the same height as before.
    const position = isTurned ? { x: topOf(before).x, y: before.position.y } : before.position
    const customedProps = { ...before, ...changes, position }
    // The merged properties decide, so switching between cut and seen also moves the flight to the
    // matching layer.
    const purpose = isCutFlight(customedProps) ? 'BUILDING_SECTION_STAIRCASE' : 'BUILDING_STANDING_STAIRCASE'
    const layerId = findLayerIdByFunction(purpose, this.drawing, transaction, this.attrs.subType || MayjorConfig.ARCH)
    original.replaceAttrs({ ...original.attrs, layerId, customedProps })
  }
}
