/*
 * Draws and edits a pillar whose whole shape follows from a corner point and a list of legs in
 * `customedProps`. The outline is computed anew from these on request and becomes lines, to which
 * a hatch is added when the pillar counts as filled. Changes to legs, walls, material and hatch
 * layer go through `write`, which replaces the attributes; dragging the corner grip goes through
 * `translate` instead.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { expandBbox, getBboxFromPoints, isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint, sub } from '#geometry/base/vec.ts'
import type { HostWall } from '../../shared/contacts.ts'
import { MaterialNameEnum } from '../../shared/materials.ts'
import { ArchType } from '../../shared/names.ts'
import { DbBasePillar } from './basePillar.ts'
import { isFilling, isPillarFilled, patternByMaterial, pillarHatch } from './filling.ts'
import { cornerPillarOutline, type CornerPillarProps, GeoCornerPillar } from './geoCornerPillar.ts'

/** A pillar in the corner of walls, with a leg along each. */
export class DbCustomCornerPillar extends DbBasePillar<CornerPillarProps> {
  static override readonly typeName: string = ArchType.CORNER_PILLAR
  static override readonly points = ['position', 'dataArray[].startPoint', 'dataArray[].endPoint']
  static override readonly defaultProps = {
    position: { x: 0, y: 0 },
    dataArray: [],
    material: MaterialNameEnum.RC,
    drawingRatio: 100,
    hatchVisible: false,
    wallIds: [],
  }
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.wallIds[]', lone: 'drop' },
    { path: 'customedProps.hatchLayerId', type: RefIdType.Layer },
  ]

  // ----- content -----

  override buildTemplateEntitiesAttributes(props: CornerPillarProps): TemplateRecord[] {
    const outline = GeoCornerPillar.getCustomPropsAttrs(props)
    // No legs, or only legs of zero length, give an empty outline, and then there is nothing for a
    // hatch to fill.
    return this.hatchVisible && outline.length ? [...outline, this.hatchRecord(outline)] : outline
  }
  private hatchRecord(outline: readonly TemplateRecord[]): TemplateRecord {
    const { drawingRatio, hatchAngle, hatchLayerId } = this.customedProps
    const { opacity } = this.attrs
    return pillarHatch(outline, this.hatchPattenName, { drawingRatio, hatchAngle, hatchLayerId, opacity })
  }
  getHatch(): DbEntity {
    const { typeName, ...record } = this.hatchRecord(GeoCornerPillar.getCustomPropsAttrs(this.customedProps))
    return this._drawing.createTempEntity(typeName, record)
  }

  get hatchVisible(): boolean {
    return isPillarFilled(this._drawing, this.customedProps, false)
  }
  get hatchPattenName(): string {
    // The pattern follows the material if the pillar's own flag or the drawing's setting asks for
    // filling. If neither does, the hatch is solid.
    const isByMaterial = this.customedProps.hatchVisible || isFilling(this._drawing)
    return isByMaterial ? patternByMaterial(this.customedProps) : MaterialNameEnum.SOLID
  }

  outline(): DbEntity[] {
    return this.entities().filter(({ typeName }) => typeName === 'line')
  }
  toVertPoints(): Point[] {
    return cornerPillarOutline(this.customedProps)
  }
  override getHatchGeo(): GeoCurve[] {
    const points = this.toVertPoints()
    // The modulo closes the ring: of four points, the last line runs from point 3 back to point 0.
    const ends = points.map((startPoint, i) => ({ startPoint, endPoint: points[(i + 1) % points.length] }))
    return [new GeoPolyline(ends.map((line) => ({ type: 'line', ...line, startWidth: 1, endWidth: 1 })))]
  }

  // ----- moving -----

  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    super.writePlacement(place, tf, skipChangedKeys)
    const factor = similarityOf(tf())?.factor ?? 1
    // Motions that keep the size, and those for which `similarityOf` finds nothing, leave the
    // widths alone.
    if (factor === 1) return
    // Read only after `super`, so the legs spread below are those it left behind; an earlier copy
    // could write old points back. A leg 200 wide scaled by 2 becomes 400 wide.
    const { dataArray } = this.customedProps
    this.write({ dataArray: dataArray.map((leg) => ({ ...leg, width: leg.width * factor })) })
  }
  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    return this
  }

  // ----- grips -----

  /** The corner, then the end of each leg. */
  override getGripPoints(): GripPoint[] {
    const { position, dataArray } = this.customedProps
    return [position, ...dataArray.map(({ endPoint }) => endPoint)].map((point) => this.toDrawing(copyPoint(point)))
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { position, dataArray } = this.customedProps
    if (index === 0) {
      this.translate(sub(newPos, position))
      return
    }
    // Grip 1 belongs to leg 0. An index past the last leg gives undefined here, so nothing is
    // written and `with` never meets a bad index.
    const leg = dataArray[index - 1]
    const endPoint = leg && GeoCornerPillar.dragLeg(leg, newPos)
    // Just the part of the drag along the leg counts: a leg from (0, 0) to (500, 0) dragged to
    // (700, 120) ends at (700, 0). A point behind its start changes nothing.
    if (endPoint) this.write({ dataArray: dataArray.with(index - 1, { ...leg, endPoint }) })
  }

  // ----- its walls -----

  private write(changes: Partial<CornerPillarProps>): void {
    // The merge is one level deep, so a caller changing one leg must pass the whole `dataArray`.
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  get wallIds(): readonly string[] {
    return this.customedProps.wallIds
  }
  protected writeWalls(wallIds: string[]): void {
    this.write({ wallIds })
  }

  /** The end of a wall that stands in this corner. */
  isContactWithWall(wall: HostWall): 'start' | 'end' | undefined {
    const { position, dataArray } = this.customedProps
    const [start, end] = [wall.start(), wall.end()]
    if (!samePoint(position, start) && !samePoint(position, end)) return undefined
    for (const { endPoint } of dataArray) {
      const box = expandBbox(getBboxFromPoints([position, endPoint]), 0.1)
      if (isPointInBbox(box, start)) return 'start'
      if (isPointInBbox(box, end)) return 'end'
    }
    return undefined
  }

  // ----- properties -----

  override getPropertyByKey(key: string): unknown {
    // These two live in `customedProps`. `setProperty` must name the same keys, or a value would
    // be written in one place and read from another.
    return key === 'material' || key === 'hatchLayerId' ? this.customedProps[key] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (key === 'material' || key === 'hatchLayerId') this.write({ [key]: value as string })
    else super.setProperty(key, value)
  }
}
