/*
 * Lays out an array's items in a grid that may be skewed and turned, and lets it be edited by
 * grips, properties and transformations. All places start from offsetIn, which works in the
 * unturned grid with the first item at the origin; the turn and then the base are applied
 * afterwards. Transformations build a new attribute record and hand it to replaceAttrs as a whole.
 * The axis angle is kept in radians but the turn in degrees, so the two are converted wherever
 * they meet.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import { toDegree, toRadian, turnedDegrees } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, dot, mul, polar, rotateVector, sub, transform } from '#geometry/base/vec.ts'
import { combined } from '../block/placement.ts'
import { mirroring, mirrors, scaling, turning } from '../base/motions.ts'
import { angleItem, lengthItem } from '../base/propertyRows.ts'
import { gaps } from './arrayData.ts'
import { type ArrayAttrs, DbBaseArray } from './baseArray.ts'

export interface RectArrayAttrs extends ArrayAttrs {
  rows: number
  cols: number
  /**
   * Signed: dragging the spacing grip to the other side of the base gives a negative distance, and
   * the rows then run the opposite way.
   */
  rowSpacing: number
  colSpacing: number
  /** The direction in which rows follow each other, in radians against that of the columns. */
  axisAngle: number
  /** Of the whole grid about its base, in degrees. */
  rotate?: number
}

type Grid = Pick<RectArrayAttrs, 'rows' | 'cols' | 'rowSpacing' | 'colSpacing' | 'axisAngle'>

/** From the first item to another one, in the unturned grid. */
const offsetIn = ({ rowSpacing, colSpacing, axisAngle }: Grid, row: number, col: number): Point => ({
  x: col * colSpacing + row * rowSpacing * Math.cos(axisAngle),
  y: row * rowSpacing * Math.sin(axisAngle),
})
/**
 * The middle of the unturned grid, seen from the first item. With 3 rows 10 apart, 5 columns 20
 * apart and a right axis angle it is (40, 10).
 */
const halfExtent = (grid: Grid): Point => mul(offsetIn(grid, grid.rows - 1, grid.cols - 1), 0.5)

/** Rows and columns. */
export class DbRectArray extends DbBaseArray<RectArrayAttrs> {
  static override readonly typeName: string = ObjectNameEnum.RectArray

  override beforeSetAttrs(record: RectArrayAttrs): RectArrayAttrs {
    const filled = super.beforeSetAttrs(record)
    filled.axisAngle ??= Math.PI / 2
    filled.rotate ??= 0
    return filled
  }

  private get turn(): number {
    return toRadian(this.attrs.rotate ?? 0)
  }

  protected count(): number {
    return this.attrs.rows * this.attrs.cols
  }
  protected placement(index: number): Matrix {
    const { attrs } = this
    // Items are numbered row by row: with 4 columns, index 6 is row 1, column 2.
    const offset = offsetIn(attrs, Math.floor(index / attrs.cols), index % attrs.cols)
    return new Matrix().translate(offset).rotate(this.turn).translate(attrs.base)
  }

  // ----- grips -----

  private gripAt(row: number, col: number, kind: string, angle: number): GripPoint {
    const place = add(this.attrs.base, rotateVector(offsetIn(this.attrs, row, col), this.turn))
    // The arrow's angle is 90 degrees less than its direction: in an unturned grid columns get -90
    // and upright rows 0.
    return { ...place, type: 'vertexArrow', rotate: toDegree(angle + this.turn) - 90, kind }
  }

  /** The base; arrows at the second column and row for the distances, at the last ones for the numbers. */
  override getGripPoints(): GripPoint[] {
    const { base, rows, cols, axisAngle } = this.attrs
    const grips: GripPoint[] = [{ x: base.x, y: base.y, kind: 'base' }]
    if (cols > 1) grips.push(this.gripAt(0, 1, 'column spacing', 0))
    if (rows > 1) grips.push(this.gripAt(1, 0, 'row spacing', axisAngle))
    // With two columns the last one is also the second, where the spacing grip already sits.
    if (cols > 2) grips.push(this.gripAt(0, cols - 1, 'column count', 0))
    if (rows > 2) grips.push(this.gripAt(rows - 1, 0, 'row count', axisAngle))
    return grips
  }

  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    // Base, spacings and turn are read from the given origin, not from this array, which an
    // earlier call may have changed already; so distances don't add up.
    const origin = originEntity as DbRectArray
    const { base, axisAngle, rowSpacing, colSpacing } = origin.attrs
    // Only the part of the drag along the turned direction counts. A result of 0 keeps the former
    // spacing below, as it would put the columns or rows on one spot and countFor divides by it.
    const along = (angle: number) => dot(sub(newPos, base), polar({ x: 0, y: 0 }, 1, angle + origin.turn))
    // A distance of 47 at a spacing of 10 gives round(4.7) + 1 = 6; behind the base the count
    // stops at 1.
    const countFor = (distance: number, spacing: number) => Math.max(1, Math.round(distance / spacing) + 1)
    // Grips drop out with small counts, so an index has to be looked up in the origin's own list:
    // with a single column, index 1 is the row spacing.
    const type = kind ?? origin.getGripPoints()[index]?.kind
    if (type === 'base') this.moveTo(newPos)
    else if (type === 'column spacing') this.change({ colSpacing: along(0) || colSpacing })
    else if (type === 'row spacing') this.change({ rowSpacing: along(axisAngle) || rowSpacing })
    else if (type === 'column count') this.change({ cols: countFor(along(0), colSpacing) })
    else if (type === 'row count') this.change({ rows: countFor(along(axisAngle), rowSpacing) })
  }
  private change(changes: Partial<RectArrayAttrs>): void {
    this.replaceAttrs({ ...this.attrs, ...changes })
  }

  // ----- moving -----

  override rotate(angle: number, base?: Point): void {
    const { base: own, rotate = 0 } = this.attrs
    this.change({ base: transform(own, turning(angle, base)), rotate: turnedDegrees(rotate, angle) })
  }

  /**
   * Spacings and sources have to grow by the same factor to keep the proportions. Counts and
   * angles stay, and the base is left to the caller.
   */
  private grown(factor: number): Partial<RectArrayAttrs> {
    const { rowSpacing, colSpacing } = this.attrs
    return { rowSpacing: rowSpacing * factor, colSpacing: colSpacing * factor, dataArray: this.scaledData(factor) }
  }
  override scale(basePoint: Point, factor: number): void {
    this.change({ base: transform(this.attrs.base, scaling(basePoint, factor)), ...this.grown(factor) })
  }

  /**
   * Reflects the centre of the grid and works back to the base from there, because the first item
   * changes corner. The extra 180 degrees let the columns run against their reflected direction,
   * and the new axis angle makes up for it in the rows. Three columns 10 apart from (0, 0) in one
   * row, mirrored in x = 0: rotate becomes (180 - 0 + 180) % 360 = 0, the centre goes from (10, 0)
   * to (-10, 0), and the base ends at (-20, 0).
   */
  private mirrored(p1: Point, p2: Point): RectArrayAttrs {
    const { attrs } = this
    const { base, rotate = 0, axisAngle } = attrs
    const center = transform(add(base, rotateVector(halfExtent(attrs), this.turn)), mirroring(p1, p2))
    const line = toDegree(Math.atan2(p2.y - p1.y, p2.x - p1.x))
    const next = { ...attrs, axisAngle: Math.PI - axisAngle, rotate: (2 * line - rotate + 180) % 360 }
    const back = rotateVector(halfExtent(next), toRadian(next.rotate))
    // The sources are flipped about a vertical line in their own coordinates; the extra half turn
    // above makes this fit a mirror line of any direction.
    const origin = { x: 0, y: 0 }
    return {
      ...next,
      base: sub(center, back),
      dataArray: this.mirroredData(origin, { x: 0, y: 100 }, origin, origin),
    }
  }
  override mirror(p1: Point, p2: Point): void {
    this.replaceAttrs(this.mirrored(p1, p2))
  }

  /** Sizes and distances stay. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const { base } = this.attrs
    const above = { x: base.x, y: base.y + 100 }
    const isMirrored = mirrors(tf)
    // Mirrored in itself first, the array has only to be turned and moved.
    const next = isMirrored ? this.mirrored(base, above) : this.attrs
    // Mirroring twice in the same line cancels out, so this remainder holds no reflection, and
    // applied to the mirrored array it yields the whole of tf.
    const rest = isMirrored ? combined(tf, mirroring(base, above)) : Matrix.create(tf)
    const rotate = (next.rotate ?? 0) + rest.extract().rotation
    this.replaceAttrs({ ...next, base: transform(next.base, rest), rotate }, skipChangedKeys)
  }
  override placeBy(tf: MatrixRecord): void {
    this.transformBy(tf)
    // transformBy has already placed the base but left the sizes alone, so only spacings and
    // sources are scaled here.
    const factor = Matrix.calcScaleValue(tf)
    if (Math.abs(factor - 1) > 1e-12) this.change(this.grown(factor))
  }

  // ----- properties -----

  protected shapeItems(): PropertyItem[] {
    return [
      { name: 'cols', intlId: 'word.columns', kind: 'number', reload: true },
      lengthItem('colSpacing', 'noun.array.columnSpacing', { reload: true }),
      lengthItem('allColumnSpacing', 'noun.array.allColumnSpacing', { reload: true }),
      { name: 'rows', intlId: 'noun.array.rows', kind: 'number', reload: true },
      lengthItem('rowSpacing', 'noun.array.rowSpacing', { reload: true }),
      lengthItem('allRowSpacing', 'noun.array.allRowSpacing', { reload: true }),
      angleItem('axisAngle', 'noun.array.axisAngle'),
    ]
  }
  protected override isCountKey(key: string): boolean {
    return key === 'rows' || key === 'cols'
  }
  override getPropertyByKey(key: string): unknown {
    // The totals are not stored. setProperty divides by the same gaps value, so a total that is
    // read and written back gives the same spacing.
    const { rows, cols, rowSpacing, colSpacing, axisAngle } = this.attrs
    if (key === 'allColumnSpacing') return colSpacing * gaps(cols)
    if (key === 'allRowSpacing') return rowSpacing * gaps(rows)
    return key === 'axisAngle' ? toDegree(axisAngle) : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { rows, cols } = this.attrs
    if (key === 'allColumnSpacing') super.setProperty('colSpacing', Number(value) / gaps(cols))
    else if (key === 'allRowSpacing') super.setProperty('rowSpacing', Number(value) / gaps(rows))
    else super.setProperty(key, key === 'axisAngle' ? toRadian(Number(value)) : value)
  }
}

export const isDbRectArray = (object: unknown): object is DbRectArray => object instanceof DbRectArray
