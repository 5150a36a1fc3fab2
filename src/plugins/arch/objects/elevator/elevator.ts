/*
 * Draws a lift as a block of lines around the middle of its car and lets its three sizes be edited
 * without pushing it into walls. A new size runs through sized, which works out the attributes the
 * lift would have, and whyNot judges those before setProperty stores them. The door is an entity
 * of its own, found by doorOf; the follower entered in onInitialized later brings the door and
 * doorWidth to the same value, whichever was changed.
 */
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { add, sub } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { freeStretches, hasRoom, lengthAlong } from '../wall/freeStretch.ts'
import { isWall } from '../wall/wallProps.ts'
import { doorOf, followLiftDoors } from './following.ts'
import { defaultElevator, type ElevatorProps, elevatorRecords } from './geoElevator.ts'

/**
 * The names serve three ends at once: keys of the props, keys of the property rows and the tail of
 * their message identifiers, so a new size needs a text under arch.elevator as well.
 */
const sizes = ['elevatorWidth', 'elevatorDepth', 'doorWidth'] as const
const isSize = (key: string): key is (typeof sizes)[number] => (sizes as readonly string[]).includes(key)

/** A lift as the plan shows it in its shaft. */
export class DbElevator extends DbCustomBlockEntity<ElevatorProps> {
  static override readonly typeName: string = ArchObjectNameEnum.Elevator
  static override readonly defaultProps = defaultElevator

  override onInitialized(): void {
    followLiftDoors(this._drawing)
  }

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
  /** The car stays at its door; a deeper one reaches farther into the shaft. */
  private sized(key: (typeof sizes)[number], size: number): this['attrs'] {
    const { customedProps: props, attrs } = this
    const customedProps = { ...props, [key]: size }
    // The origin is the middle of the car and the door lies at minus half the depth, so the middle
    // must move by half the growth. From 1400 to 1600 it moves by 100, and the front stays at 100
    // - 800 = -700.
    const back = (customedProps.elevatorDepth - props.elevatorDepth) / 2
    return { ...attrs, customedProps, position: this.toDrawing({ x: 0, y: back }) }
  }
  override setProperty(key: string, value: unknown): void {
    const size = Number(value)
    // A size that is refused, zero, negative or not a number leaves the lift as it was, without a
    // message; a caller that wants the reason asks whyNot.
    if (!isSize(key)) super.setProperty(key, value)
    else if (size > 0 && !this.whyNot(key, size)) this.replaceAttrs(this.sized(key, size))
  }

  /** Why a size can't be taken, as a message. */
  whyNot(key: string, value: unknown): { refused: string; values?: { width: number } } | undefined {
    const size = Number(value)
    if (!isSize(key) || !(size > 0)) return undefined
    const next = this.sized(key, size)
    const { doorWidth, elevatorWidth } = next.customedProps
    if (doorWidth > elevatorWidth) return { refused: 'arch.elevator.doorTooWide' }
    // Only a new door width concerns the opening in the wall, because the follower passes it on to
    // the door there. The wall must then have a free stretch that holds the new width around the
    // door's present place.
    const door = key === 'doorWidth' ? doorOf(this) : undefined
    const wall = door?.hostWall
    if (door && isWall(wall)) {
      const at = (axis: Axis) => lengthAlong(axis, door.attrs.position)
      const isFree = freeStretches(wall, door).some((stretch) => hasRoom(stretch, at(stretch.axis), size))
      return isFree ? undefined : { refused: 'arch.opening.noRoom', values: { width: size } }
    }
    // A lift that already stands in a wall may still be resized, otherwise no size could be
    // changed to get it out.
    return this.meetsWalls(next) && !this.meetsWalls(this.attrs) ? { refused: 'arch.elevator.noSpace' } : undefined
  }
  /** Whether the car or its counterweight would stand in a wall. */
  private meetsWalls({ customedProps, position }: this['attrs']): boolean {
    const corners = elevatorRecords(customedProps).flatMap(({ x1, y1, x2, y2 }) => [
      { x: x1 as number, y: y1 as number },
      { x: x2 as number, y: y2 as number },
    ])
    // One box spans car and counterweight, with the gap between them. By default y runs from -700
    // to 900: half the depth of 700, then a gap of 50 and a thickness of 150.
    const { minX, maxX, minY, maxY } = getBboxFromPoints(corners)
    // toDrawing places the corners by the present attributes, so the step to the proposed position
    // is added afterwards.
    const shift = sub(position, this.attrs.position)
    const ring = [
      { x: minX, y: minY },
      { x: maxX, y: minY },
      { x: maxX, y: maxY },
      { x: minX, y: maxY },
    ].map((corner) => add(this.toDrawing(corner), shift))
    const outline = GeoPolyline.fromPoints([...ring, ring[0]], true)
    // The upright box only gathers candidates; a turned lift fills less of it, so the outline
    // itself decides.
    const near = entitiesIn(this._drawing, this.parentId, getBboxFromPoints(ring))
    return near.some((one) => isWall(one) && !one.isDestroyed() && one.isIntersectedWithPolyline(outline))
  }
}
