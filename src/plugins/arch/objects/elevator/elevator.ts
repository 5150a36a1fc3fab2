import type { GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { defaultElevator, type ElevatorProps, elevatorRecords } from './geoElevator.ts'

const sizes = ['elevatorWidth', 'elevatorDepth', 'doorWidth'] as const
const isSize = (key: string): key is (typeof sizes)[number] => (sizes as readonly string[]).includes(key)

/** A lift as the plan shows it in its shaft. */
export class DbElevator extends DbCustomBlockEntity<ElevatorProps> {
  static override readonly typeName: string = ArchObjectNameEnum.Elevator
  static override readonly defaultProps = defaultElevator

  override buildTemplateEntitiesAttributes(props: ElevatorProps): TemplateRecord[] {
    return elevatorRecords(props)
  }
  override getRelativeGripPoints(): GripPoint[] {
    return [{ x: 0, y: 0 }]
  }

  override getProperty(): PropertyGroup[] {
    const items = sizes.map((name) => lengthItem(name, `arch.elevator.${name}`))
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    return isSize(key) ? this.customedProps[key] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (!isSize(key)) super.setProperty(key, value)
    else if (Number(value) > 0) this.updateCustomedProps((props) => void (props[key] = Number(value)))
  }
}
