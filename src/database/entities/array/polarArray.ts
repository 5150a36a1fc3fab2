/*
 * Places items at equal angles around a centre, on one or more rings. The distance from centre to
 * base is the radius of the first ring and the direction to base is where the items begin, so
 * neither is stored on its own. Angles are kept in radians and turned into degrees only for
 * properties. The signed step combines itemAngle and sweep, and placements, grips and dragging all
 * go by it. Edits and movements gather the changed attributes and replace the record as a whole.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import { directionAngle, toDegree, toRadian, TWO_PI } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, pointTowards, rotateAbout, sub, transform } from '#geometry/base/vec.ts'
import { mirroring, mirrors, moving, scaling, turning } from '../base/motions.ts'
import { angleItem, lengthItem, pointItems, sizeItem } from '../base/propertyRows.ts'
import { gaps, isFullCircle, itemAngleIn, turns } from './arrayData.ts'
import { type ArrayAttrs, DbBaseArray } from './baseArray.ts'

export interface PolarArrayAttrs extends ArrayAttrs {
  /**
   * The base lies on the first ring around this point, so the two have to be moved together unless
   * the radius or the starting angle is meant to change.
   */
  center: Point
  /**
   * On one ring; the array holds rows times items.
   */
  items: number
  /** From one item to the next, in radians. */
  itemAngle: number
  /** Rings. */
  rows: number
  /**
   * Added to the radius for each further ring, so a negative value goes inwards: a base 10 from
   * the centre and a spacing of -3 give rings at 10, 7 and 4.
   */
  rowSpacing: number
  /** Items turn with their angle. */
  rotateItems?: boolean
  /** Items follow each other clockwise. */
  sweep?: boolean
}

/** Around a centre. */
export class DbPolarArray extends DbBaseArray<PolarArrayAttrs> {
  static override readonly typeName: string = ObjectNameEnum.PolarArray

  override beforeSetAttrs(record: PolarArrayAttrs): PolarArrayAttrs {
    const filled = super.beforeSetAttrs(record)
    // Only missing values are filled in: one ring, no spacing.
    filled.rows ??= 1
    filled.rowSpacing ??= 0
    return filled
  }

  /** Counter-clockwise. */
  private get step(): number {
    // A negative itemAngle and sweep cancel each other out, so the direction has to be read from
    // this sign and not from either attribute alone.
    const { itemAngle, sweep } = this.attrs
    return sweep ? -itemAngle : itemAngle
  }

  protected count(): number {
    return this.attrs.rows * this.attrs.items
  }
  protected placement(index: number): Matrix {
    const { base, center, items, rowSpacing, rotateItems } = this.attrs
    // The index runs through one ring after the other. With 6 items at 60 degrees, a base 10 from
    // the centre and a ring spacing of 5, index 8 is item 2 of ring 1: radius 15, turned by 120
    // degrees.
    const radius = distance(center, base) + Math.floor(index / items) * rowSpacing
    const first = index < items ? base : pointTowards(center, base, radius)
    const angle = (index % items) * this.step
    const placement = new Matrix()
    if (rotateItems) placement.rotate(angle)
    return placement.translate(rotateAbout(center, first, angle))
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { base, center, items, itemAngle, sweep } = this.attrs
    const arrow = (steps: number, kind: string): GripPoint => {
      const place = rotateAbout(center, base, steps * this.step)
      return {
        ...place,
        type: 'vertexArrow',
        rotate: toDegree(directionAngle(center, place)) + (sweep ? 180 : 0),
        kind,
      }
    }
    const grips: GripPoint[] = [
      { x: base.x, y: base.y, kind: 'base' },
      { x: center.x, y: center.y, kind: 'center' },
      arrow(1, 'item angle'),
    ]
    // Left out when the items close the circle, as 6 items at 60 degrees do. The comparison has a
    // tolerance because the product of radians is rarely exact.
    if (!numberEqual(Math.abs(itemAngle) * items, TWO_PI)) grips.push(arrow(items - 1, 'fill angle'))
    return grips
  }

  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbPolarArray
    const { base, center, items, itemAngle } = origin.attrs
    // In the direction in which the items follow each other.
    const turned = () => {
      // Measured from the origin's base and brought into 0 up to a full turn, along the direction
      // of the steps. Counter-clockwise from a base at 0 degrees, a pointer at -90 gives 270;
      // clockwise it gives 90. The sign of itemAngle is put back last, so dragging never reverses
      // the array.
      const angle = directionAngle(center, newPos) - directionAngle(center, base)
      const forward = origin.step < 0 ? -angle : angle
      return (((forward % TWO_PI) + TWO_PI) % TWO_PI) * (itemAngle < 0 ? -1 : 1)
    }
    const type = kind ?? origin.getGripPoints()[index]?.kind
    // The centre grip moves the whole array, while the base grip leaves the centre in place and
    // changes the radius and the starting angle.
    if (type === 'base') this.moveBase(newPos)
    else if (type === 'center') this.translate(sub(newPos, this.attrs.center))
    else if (type === 'item angle') this.change({ itemAngle: turned() || itemAngle })
    else if (type === 'fill angle') this.change({ itemAngle: turned() / gaps(items) || itemAngle })
  }

  /** Items that face the centre go on facing it. */
  private moveBase(newPos: Point): void {
    const { base, center, rotateItems } = this.attrs
    // The items' own data has to take up this turn because placement turns an item only by its
    // steps from the base, not by where the base itself stands.
    const angle = directionAngle(center, newPos) - directionAngle(center, base)
    const { x, y } = newPos
    this.change({ base: { x, y }, ...(rotateItems && { dataArray: this.turnedData(angle) }) })
  }
  private change(changes: Partial<PolarArrayAttrs>): void {
    this.replaceAttrs({ ...this.attrs, ...changes })
  }

  // ----- moving -----

  private moved(tf: MatrixRecord): Pick<PolarArrayAttrs, 'base' | 'center'> {
    return { base: transform(this.attrs.base, tf), center: transform(this.attrs.center, tf) }
  }
  /**
   * Base and centre shift alike, so radius, angles and ring spacing hold without any change.
   */
  override translate(offset: Point): void {
    this.change(this.moved(moving(offset)))
  }
  override rotate(angle: number, base?: Point): void {
    this.change({ ...this.moved(turning(angle, base)), dataArray: this.turnedData(angle) })
  }
  override scale(basePoint: Point, factor: number): void {
    const rowSpacing = this.attrs.rowSpacing * factor
    this.change({ ...this.moved(scaling(basePoint, factor)), rowSpacing, dataArray: this.scaledData(factor) })
  }
  override mirror(p1: Point, p2: Point): void {
    const places = this.moved(mirroring(p1, p2))
    const dataArray = this.mirroredData(p1, p2, this.attrs.base, places.base)
    // Mirroring reverses the sense of rotation, so itemAngle changes its sign while sweep stays as
    // it is. The ring spacing is kept, as it counts from the centre.
    this.change({ ...places, itemAngle: -this.attrs.itemAngle, dataArray })
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const { itemAngle, rowSpacing } = this.attrs
    const next = {
      ...this.moved(tf),
      itemAngle: mirrors(tf) ? -itemAngle : itemAngle,
      rowSpacing: rowSpacing * Matrix.calcScaleValue(tf),
      dataArray: this.placedData(tf),
    }
    this.replaceAttrs({ ...this.attrs, ...next }, skipChangedKeys)
  }

  // ----- properties -----

  protected shapeItems(): PropertyItem[] {
    return [
      ...pointItems('center.x', 'center.y', 'noun.property.circleCenterCoordinates', { reload: true }),
      sizeItem('radius', 'noun.radius', { reload: true }),
      { name: 'items', intlId: 'noun.array.items', kind: 'number', reload: true },
      angleItem('itemAngle', 'noun.array.itemAngle', { reload: true }),
      angleItem('fillAngle', 'noun.array.fillAngle', { reload: true }),
      { name: 'rows', intlId: 'noun.array.rows', kind: 'number', reload: true },
      lengthItem('rowSpacing', 'noun.array.rowSpacing', { reload: true }),
      lengthItem('allRowSpacing', 'noun.array.allRowSpacing', { reload: true }),
      { name: 'rotateItems', intlId: 'noun.array.rotateItems', kind: 'switch' },
    ]
  }
  protected override isCountKey(key: string): boolean {
    return key === 'rows' || key === 'items'
  }
  override getPropertyByKey(key: string): unknown {
    const { base, center, items, itemAngle, rows, rowSpacing } = this.attrs
    if (key === 'radius') return distance(center, base)
    if (key === 'itemAngle') return toDegree(itemAngle)
    // Whether the circle is full decides how many steps are counted into the fill angle.
    if (key === 'fillAngle') return toDegree(itemAngle * turns(items, isFullCircle(this.attrs)))
    return key === 'allRowSpacing' ? rowSpacing * gaps(rows) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { base, center, items, itemAngle, rows } = this.attrs
    const number = Number(value)
    if (key === 'radius') {
      // Zero, negative values and text that isn't a number are ignored. The base moves along its
      // ray from the centre, so the starting angle stays.
      if (number > 0) this.change({ base: pointTowards(center, base, number) })
    } else if (key === 'center.x') this.translate({ x: number - center.x, y: 0 })
    else if (key === 'center.y') this.translate({ x: 0, y: number - center.y })
    else if (key === 'itemAngle') super.setProperty(key, toRadian(number))
    else if (key === 'fillAngle') super.setProperty('itemAngle', itemAngleIn(toRadian(number), items))
    else if (key === 'allRowSpacing') super.setProperty('rowSpacing', number / gaps(rows))
    else {
      // Has to be asked before the new count is written, as the old angle with the new count would
      // no longer close the circle.
      const isFull = key === 'items' && isFullCircle(this.attrs)
      super.setProperty(key, value)
      // The old angle and count give the full turn, which the stored new count divides: 6 items at
      // 60 degrees changed to 8 stand 45 degrees apart.
      if (isFull) this.change({ itemAngle: (itemAngle * items) / this.attrs.items })
    }
  }
}

export const isDbPolarArray = (object: unknown): object is DbPolarArray => object instanceof DbPolarArray
