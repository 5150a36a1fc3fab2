/*
 * Defines the beam of structure plans: a straight axis with a width, whose visible edges are
 * computed from its neighbours. The method showsBeside picks the neighbours that matter;
 * recordsBeside sorts them into beams that join it, beams that pass over it and columns, and
 * beamEdges cuts the edges to suit. Without neighbours, the same path gives the plain edges. The
 * joint methods tell which beams part each other or count as one, and keep the ids of the next
 * beams at each end.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Axis, End } from '#plugins/shared/joints/axis.ts'
import { joinFields, nextField, previousField } from '#plugins/shared/joints/links.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { DbBaseConnectionLineEntity } from '#plugins/shared/lines/connectionLine.ts'
import { type ConnectionLine, isNamed } from '#plugins/shared/lines/contacts.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { outlineOf } from '../../../arch/objects/wall/pillars.ts'
import { isPillar } from '../../../arch/shared/contacts.ts'
import { BeamLineTypeEnum, BeamTypeEnum, StructureObjectNameEnum } from '../../names.ts'
import { beamFields } from './fields.ts'
import { isPlainColumn, noteWatcher, plainOutline, redrawAtColumns } from './plainColumns.ts'
import { type BeamCorners, type BeamCover, type BeamProps, beamEdges, cornersOf } from './shape.ts'

const propsOf = ({ customedProps }: DbBeam): BeamProps => customedProps

/** A beam in plan: two edges, which join those of the beams that it meets. */
export class DbBeam extends withFields(DbBaseConnectionLineEntity<BeamProps>) {
  static override readonly typeName: string = StructureObjectNameEnum.Beam
  static override readonly defaultProps: Partial<BeamProps> = {
    ...{ width: 300, type: BeamTypeEnum.Main, beamLineType: BeamLineTypeEnum.dashed, connectIds: [] },
  }
  static override readonly refs: readonly RefPath[] = [
    ...DbBaseConnectionLineEntity.refs,
    ...joinFields.map((field): RefPath => ({ path: `customedProps.${field}`, lone: 'drop' })),
    { path: 'customedProps.shelterIds[]', lone: 'drop' },
  ]
  readonly fields = beamFields

  override onInitialized(): void {
    super.onInitialized()
    redrawAtColumns(this._drawing)
  }

  // ----- where it runs -----

  protected curveOf({ start, end }: BeamProps): Axis {
    return new GeoLine(start, end)
  }
  protected alongCurve(props: BeamProps, { start, end }: Axis): BeamProps {
    return { ...props, start: copyPoint(start), end: copyPoint(end) }
  }
  /**
   * The width scales with the axis: a factor of 2 turns 300 into 600. Where similarityOf yields
   * nothing, the width stays as it is.
   */
  protected override movedBy(props: BeamProps, tf: MatrixRecord): BeamProps {
    return { ...super.movedBy(props, tf), width: props.width * (similarityOf(tf)?.factor ?? 1) }
  }
  getMidLine(): DbEntity {
    const { start, end } = this
    return this._drawing.createTempEntity(ObjectNameEnum.Line, { x1: start.x, y1: start.y, x2: end.x, y2: end.y })
  }
  get widthData(): BeamCorners {
    return cornersOf(this.customedProps)
  }
  /** Its corners may reach beyond its ends by half of its width. */
  override calculateBbox(): Bbox {
    return expandBbox(super.calculateBbox(), this.customedProps.width / 2)
  }

  // ----- what it shows -----

  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  /**
   * The line type scale is read from the attributes, not from customedProps, yet it goes into
   * every edge record, so it has to count as content too.
   */
  protected override get contentKeys(): readonly string[] {
    return [...super.contentKeys, 'lineTypeScale']
  }

  private records(meeting: readonly DbBeam[] = [], cover?: BeamCover): TemplateRecord[] {
    const { customedProps } = this
    const { lineTypeScale = 1 } = this.attrs
    const lineType = customedProps.beamLineType === BeamLineTypeEnum.solid ? 'Continuous' : 'DASHED'
    return beamEdges(customedProps, meeting.map(propsOf), cover).map(([{ x: x1, y: y1 }, { x: x2, y: y2 }]) => ({
      ...{ typeName: ObjectNameEnum.Line, x1, y1, x2, y2 },
      ...{ lineType, lineTypeScale },
    }))
  }
  override buildTemplateEntitiesAttributes(_props: BeamProps): TemplateRecord[] {
    return this.records()
  }
  /** A column may stand in one of its edges alone. */
  protected override get sight(): number {
    // The edges lie half a width from the axis, so a beam 300 wide looks 150 plus the joint
    // tolerance to each side.
    return this.customedProps.width / 2 + JOINT
  }
  /**
   * Only points that coincide within JOINT count. Axes that merely cross between their points
   * don't meet.
   */
  private meets(other: DbBeam): boolean {
    return this.getPoints().some((point) => other.getPoints().some((its) => samePoint(point, its, JOINT)))
  }
  /**
   * The relation is stored on the lower beam alone, so whoever needs to know whether two beams
   * overlap has to ask in both directions.
   */
  private isBeneath(other: DbEntity): boolean {
    return isNamed(this.customedProps.shelterIds ?? [], other)
  }
  /**
   * The redraw in plainColumns.ts asks this too, to find beams that a changed column now touches.
   * A kind of neighbour that is refused here never reaches recordsBeside.
   */
  override showsBeside(other: DbEntity): boolean {
    return (
      other !== this &&
      (isPillar(other) || isPlainColumn(other) || (isDbBeam(other) && (this.isBeneath(other) || this.meets(other))))
    )
  }
  protected override recordsBeside(others: readonly DbEntity[]): TemplateRecord[] {
    const beams = others.filter(isDbBeam)
    // A beam that passes over this one only hides part of it. It is kept out of the joining beams
    // even if their ends coincide, or the corners would be mitred to it.
    const above = beams.filter((beam) => this.isBeneath(beam))
    const plain = others.filter(isPlainColumn)
    // Leaves this beam's name with the plain columns it was drawn against, so that it is redrawn
    // even when such a column has moved away or is gone.
    noteWatcher(this, plain)
    return this.records(
      beams.filter((beam) => !above.includes(beam)),
      { above: above.map(propsOf), columns: [...others.filter(isPillar).map(outlineOf), ...plain.map(plainOutline)] },
    )
  }
  /** Floors are filled up to its edges. */
  override getHatchGeoObject(): CurveRecord[] {
    if (this.locked || !this.display) return []
    return this.entities().map((edge) => ({ id: this.selId, geo: edge.toGeo() as CurveRecord['geo'] }))
  }

  // ----- joints -----

  get jointKeys(): readonly string[] {
    // Neighbours depend on more than the ends: width and type shape the shared corners,
    // beamLineType decides likeness, and shelterIds whether the two join at all.
    return ['start', 'end', 'width', 'type', 'beamLineType', 'shelterIds']
  }
  override canBreakWithOtherLineModel(other: ConnectionLine): boolean {
    return isDbBeam(other) && !this.isBeneath(other) && !other.isBeneath(this)
  }
  override isAlike(_end: End, other: ConnectionLine): boolean {
    if (!isDbBeam(other)) return false
    const [own, its] = [this.customedProps, other.customedProps]
    return own.width === its.width && own.type === its.type && own.beamLineType === its.beamLineType
  }
  /** Two alike on each other look like one, and would be counted twice. */
  override isOneWith(other: ConnectionLine): boolean {
    // The end passed here is arbitrary, since isAlike ignores it.
    return this.canBreakWithOtherLineModel(other) && this.isAlike('end', other)
  }
  /** Notes the next beams at an end, counter-clockwise and clockwise. */
  link(end: End, next: ConnectionLine | undefined, previous: ConnectionLine | undefined): void {
    // A field that was never set reads as null, the same as "no neighbour", so the beam is written
    // only when a link really changes.
    const { [nextField(end)]: first = null, [previousField(end)]: second = null } = this.customedProps
    const [ahead, behind] = [next?.selId ?? null, previous?.selId ?? null]
    if (first !== ahead || second !== behind) this.write({ [nextField(end)]: ahead, [previousField(end)]: behind })
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    // The order matters: moveGripPointsAt takes 0 as the start, 1 as the end and 2 as the middle.
    return [this.start, this.end, midPoint(this.start, this.end)].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbBeam
    if (index < 2) this.moveEnd(index === 0 ? 'start' : 'end', newPos)
    else {
      // Going back to the original props first keeps repeated calls during a drag from adding up.
      // With the original middle at (1000, 0) and newPos at (1500, 200), the beam ends up (500,
      // 200) from where it began, however many calls came before.
      this.writeProps(origin.customedProps)
      this.translate(sub(newPos, origin.getGripPoints()[2]))
    }
  }
}

export const isDbBeam = (object: unknown): object is DbBeam => object instanceof DbBeam
