/*
 * Shows a duct that runs vertically through the plan as its section, together with a separate
 * border object for its flange. The duct holds the size, system and rotation; the border is
 * derived from them and found through the duct's flangeId. Edits by panel, grip or scaling end in
 * the duct's entityProps, from which strokes, grips and boxes are worked out. A follower
 * registered by the duct then makes, moves or destroys the border among the pending changes, so
 * code that edits a duct doesn't lay the border itself.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { countPointsBbox, mergeExtents } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { arcStroke, chain } from '#plugins/shared/fittings/outline.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import type { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { type ConnectionLine, linked } from '#plugins/shared/lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '#plugins/shared/lines/device.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { HvacType, LayerCategory, SystemNameEnum, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { SCALE, scaleIn } from '#plugins/shared/placing/scaleIn.ts'
import { sectionFields } from './fields.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { isDbAirDuct, isPtOnDuct } from './airDuct.ts'
import { ductLayer, onLayer, toPlLine } from './look.ts'

/** How far its flange reaches beyond an upright duct. */
export const STAND_AIR_DUCT_BORDER_WIDTH = 25

/** What its panel asks for. */
export interface StandAirDuctValues {
  /** Its air system. */
  lineType: string
  /**
   * Only the rectangle is told apart here; any other value is handled as round.
   */
  crossSectionType: UnitShape
  /** Of a round one the diameter. */
  width: number
  /**
   * Ignored for a round section. When undefined, the width stands in for it and the section is
   * square.
   */
  height?: number
}
export interface StandAirDuctParams {
  entityProps: StandAirDuctValues
  /** The duct that ends in it, or out of which it leads. */
  airDuctId?: string
  /** Its border. */
  flangeId?: string
  /**
   * Layer of the shadow inside the section; the walls lie on the layer of the duct itself.
   */
  endLineLayerId?: string
}

/**
 * Fills in keys that a record lacks. A key that is present but undefined still overrides its
 * default, which is why the height can be missing even after merging.
 */
const usual: StandAirDuctValues = {
  ...{ lineType: SystemNameEnum.Pressurization, crossSectionType: UnitShapeEnum.rect },
  ...{ width: 400, height: 200 },
}
const isRound = ({ crossSectionType }: StandAirDuctValues) => crossSectionType !== UnitShapeEnum.rect

/**
 * Ids kept in customedProps that point at other objects. A new property holding an id belongs in
 * this list as well.
 */
const refs: readonly RefPath[] = [
  ...lineRefs('airDuctId'),
  { path: 'customedProps.flangeId', lone: 'drop' },
  { path: 'customedProps.endLineLayerId', type: RefIdType.Layer },
]

/** From the middle of a duct to an upright one at its edge. */
const WIDEST = 2000

/** A duct that runs up or down through the plan, which shows its section. It goes with the duct at which it stands. */
export class DbStandAirDuct extends withFields(DbBaseDevice<any>) implements OfAirSystem {
  /**
   * The lineField below has to name the same property as lineRefs in the references above.
   */
  static override readonly typeName = HvacType.STAND_AIR_DUCT
  static override readonly lineField = 'airDuctId'
  static override readonly refs = refs
  static override readonly defaultProps: object = { entityProps: usual }
  /** "lineType" is how its lines are drawn. */
  readonly fields: readonly ParamField<any>[] = sectionFields.map((one) =>
    one.field === 'lineType' ? { ...one, field: 'system' as never } : one,
  )

  /**
   * The border depends on this registration: without followUprightDucts in the 'hosted' phase a
   * new duct gets none, and an existing one stays behind when its duct moves.
   */
  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followUprightDucts, 'hosted')
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.values.lineType, LayerCategory.standDuct, this._drawing)
  }
  /**
   * Reads the params it is given and not those of the object, with the defaults filled in, so a
   * record without a system still yields one.
   */
  systemIn({ entityProps }: StandAirDuctParams): string {
    return { ...usual, ...entityProps }.lineType
  }
  /**
   * Merged anew at each call; changing the result doesn't change the duct. Writing goes through
   * editEntityByUIParams or updateCustomedProps.
   */
  get values(): StandAirDuctValues {
    return { ...usual, ...this.customedProps.entityProps }
  }
  /** Half of it across and along. */
  private get half(): Point {
    // A rectangle of 400 by 200 gives (200, 100), a round section of width 400 gives (200, 200)
    // whatever its height says.
    const { width, height = width } = this.values
    return { x: width / 2, y: (isRound(this.values) ? width : height) / 2 }
  }
  /** Whether a point lies in its section or at the edge. */
  covers(point: Point): boolean {
    // The point is brought into the duct's own frame first, so the test is the same for a turned
    // duct. JOINT is the tolerance that lets points at the edge count.
    const { half } = this
    const { x, y } = this.toOwnFrame(point)
    if (isRound(this.values)) return Math.hypot(x, y) <= half.x + JOINT
    return Math.abs(x) <= half.x + JOINT && Math.abs(y) <= half.y + JOINT
  }
  override get reach(): number {
    return WIDEST
  }
  override standsOn(line: ConnectionLine): boolean {
    // Two ways to belong together: the duct passes through or ends at the middle of this one, or
    // one of its ends lies within the section. The second catches ducts that stop at the wall.
    if (!isDbAirDuct(line)) return false
    return isPtOnDuct(line, this.position) || line.getPoints().some((end) => this.covers(end))
  }
  /**
   * The radius is half the width, without asking for the section; a rectangle of 400 by 200 yields
   * 200 too.
   */
  toGeoCircle(): GeoCircle {
    const { x, y } = this.attrs.position
    return new GeoCircle(x, y, this.half.x)
  }

  /** The corners of its outline, so much larger on every side; absolute, or as they lie about its position. */
  getTightEndPoints(widening: number, isRelative = false): Point[] {
    // Widened first and turned afterwards, so the margin is measured square to the sides. For 400
    // by 200 and a widening of 25 the corners are at 225 and 125 from the middle before turning.
    // They run from upper left over upper right and lower right to lower left, an order in which
    // they can be chained into an outline.
    const { x, y } = this.half
    const { position, rotate } = this.attrs
    const [w, h] = [x + widening, y + widening]
    const corners = [
      { x: -w, y: h },
      { x: w, y: h },
      { x: w, y: -h },
      { x: -w, y: -h },
    ].map((corner) => rotateVector(corner, toRadian(rotate)))
    return isRelative ? corners : corners.map((corner) => add(corner, position))
  }

  /**
   * Strokes lie about the origin and unturned; position and rotation belong to the placement.
   * Walls become polylines as wide as their layer is shown, the shadow stays plain strokes on the
   * end line layer.
   */
  override buildTemplateEntitiesAttributes({ entityProps, endLineLayerId }: StandAirDuctParams): TemplateRecord[] {
    const values = { ...usual, ...entityProps }
    const { x, y } = this.half
    const corners = [
      { x: -x, y },
      { x, y },
      { x, y: -y },
      { x: -x, y: -y },
    ]
    // Top and bottom of the circle, between which two half arcs make the round wall.
    const [top, bottom] = [
      { x: 0, y: x },
      { x: 0, y: -x },
    ]
    const walls = isRound(values)
      ? [arcStroke(top, bottom, x, false), arcStroke(bottom, top, x, false)]
      : chain(...corners, corners[0])
    // Puts the ends of the shadow arc on the circle at 45 degrees. For a radius of 200 they are at
    // (-141.4, 141.4) and (141.4, -141.4), 400 apart; drawn with a radius of 250, the arc passes
    // 100 beside the centre and so reads as a curve within the section.
    const s = Math.SQRT1_2 * x
    // A shadow from corner to corner.
    const shade = isRound(values)
      ? [arcStroke({ x: -s, y: s }, { x: s, y: -s }, 1.25 * x, false)]
      : chain(corners[0], { x: -x / 2, y: -y / 2 }, corners[2])
    return [
      ...toPlLine(walls, this.attrs.layerId, values.lineType, this._drawing, this.parentId),
      ...onLayer(endLineLayerId, shade),
    ]
  }

  /** Its size is that of its values. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // The base class has to write the placement first, since the scale is read back from attrs
    // just below.
    super.writePlacement(place, tf, skipChangedKeys)
    const { sx, sy } = this.attrs
    if (sx === 1 && sy === 1) return
    const { width, height } = this.values
    // Scaling 400 by 200 with sx 1.5 and sy 1 stores 600 by 200. A negative factor from mirroring
    // changes no size, as only its absolute value counts.
    const entityProps = {
      ...this.values,
      width: width * Math.abs(sx),
      ...(height && { height: height * Math.abs(sy) }),
    }
    const customedProps = { ...this.customedProps, entityProps }
    // The scale goes back to 1 in the same write that stores the new size. If it stayed, the
    // section would be drawn enlarged twice and the next placement would multiply the size again.
    this.replaceAttrs({ ...this.attrs, sx: 1, sy: 1, customedProps }, skipChangedKeys)
  }

  // ----- grips: its centre, and its sides, by which it becomes wider -----

  override getRelativeGripPoints(): GripPoint[] {
    // The order matters to moveGripPointsAt: 0 is the centre, 1 the side that sets the width, 2
    // the one that sets the height. A round section has no grip 2.
    const { x, y } = this.half
    const sides = [
      { x, y: 0 },
      { x: 0, y },
    ]
    return [{ x: 0, y: 0 }, ...(isRound(this.values) ? sides.slice(0, 1) : sides)]
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (!index) {
      this.translate(sub(newPos, this.attrs.position))
      return
    }
    // The centre stays put, so both sides move: a grip dragged to 260.3 from the middle makes a
    // width of 521. Measuring in the duct's own frame keeps this right when it is turned.
    const { x, y } = this.toOwnFrame(newPos)
    const size = Math.round(2 * Math.abs(index === 1 ? x : y))
    // A grip dropped on the centre line would give a size of 0 and is ignored.
    if (size) this.editEntityByUIParams({ [index === 1 ? 'width' : 'height']: size })
  }
  /**
   * Renames lineType to "system", as the fields of this class do; editEntityByUIParams turns it
   * back.
   */
  override panelValues(): Record<string, unknown> {
    const { lineType: system, ...sizes } = this.values
    return { system, ...sizes }
  }
  /**
   * Keys that are left out keep their values, and an empty system keeps the present one. The
   * system is taken apart from the sizes so that it isn't stored under its panel name.
   */
  override editEntityByUIParams({ system, ...sizes }: Partial<StandAirDuctValues> & { system?: string }): void {
    this.updateCustomedProps((props) => {
      props.entityProps = { ...this.values, ...sizes, ...(system && { lineType: system }) }
    })
  }

  /** It is laid anew by itself when a grip is dragged, and made with a copy. */
  override getPassiveModels(source?: string): DbEntity[] {
    const border = source === 'cloneCmd' || source === 'moveVertexCmd' ? undefined : this.border
    return border ? [border] : []
  }
  /** Its border is what one sees first of it. */
  override isIntersectedWith(rect: Rect): boolean {
    return super.isIntersectedWith(rect) || (this.border?.isIntersectedWith(rect) ?? false)
  }
  override isIntersectedWithPolyline(polyline: GeoPolyline): boolean {
    return super.isIntersectedWithPolyline(polyline) || (this.border?.isIntersectedWithPolyline(polyline) ?? false)
  }
  /**
   * Counts the margin from the duct's values and not from the border object, so the box is right
   * even before a border is made.
   */
  override calculateBbox(): Bbox {
    return mergeExtents([super.calculateBbox(), countPointsBbox(this.getTightEndPoints(marginOf(this)))])
  }
  /**
   * Undefined when the id is missing, leads to another kind of object or to a border already
   * destroyed; callers have to allow for that.
   */
  get border(): DbStandDuctBorder | undefined {
    const border = linked(this, this.customedProps.flangeId)
    return border instanceof DbStandDuctBorder && !border.isDestroyed() ? border : undefined
  }
}

export interface StandDuctBorderParams {
  /** The section of its duct. */
  type: UnitShape
  /**
   * Margin included. Used only for a round section, as the points are only for a rectangular one,
   * though both are filled in each time.
   */
  radius: number
  /** Corners about its position. */
  points: Point[]
  /** The air system. */
  lineType: string
}

/** The outline of the flange of an upright duct. */
export class DbStandDuctBorder extends DbCustomBlockEntity<StandDuctBorderParams> implements OfAirSystem {
  static override readonly typeName = HvacType.STANDDUCT_BORDER
  static override readonly defaultProps = {
    ...{ type: UnitShapeEnum.rect, radius: 0, points: [], lineType: SystemNameEnum.Pressurization },
  }

  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.lineType, LayerCategory.flange, this._drawing)
  }
  systemIn({ lineType }: StandDuctBorderParams): string {
    return lineType
  }
  /**
   * Without points, as in the defaults, a rectangular border has no strokes; points[0] is repeated
   * to close the outline.
   */
  override buildTemplateEntitiesAttributes({ type, radius, points }: StandDuctBorderParams): TemplateRecord[] {
    if (type === UnitShapeEnum.rect) return points.length ? chain(...points, points[0]) : []
    return [{ typeName: 'circle', cx: 0, cy: 0, radius }]
  }
  /**
   * Only the first grip does something. The corners are relative to the position, so moving that
   * carries the whole outline along.
   */
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (!index) this.translate(sub(newPos, this.attrs.position))
  }
  /** What one touches is its duct, about which it lies. */
  override get selectable(): boolean {
    // The duct is looked for at the border's own position, which works because aboutDuct gives
    // both the same one. A border that no duct there claims can be selected by itself.
    const { position } = this.attrs
    const around = entitiesIn(this._drawing, this.parentId, boxAbout(position, JOINT))
    return super.selectable && !around.some((one) => one instanceof DbStandAirDuct && one.border === this)
  }
}

/**
 * Grows with the drawing scale: 25 where scaleIn equals SCALE, 50 at twice that.
 */
const marginOf = ({ parentId, drawing }: DbStandAirDuct): number =>
  (STAND_AIR_DUCT_BORDER_WIDTH * scaleIn(parentId, drawing)) / SCALE

/** What the border of a duct is like. */
const aboutDuct = (duct: DbStandAirDuct): { position: Point; customedProps: StandDuctBorderParams } => {
  // A round duct of width 400 with a margin of 25 gets a radius of 225. The corners already
  // contain the duct's rotation, so the border itself must not be turned.
  const { crossSectionType: type, width, lineType } = duct.values
  const margin = marginOf(duct)
  return {
    position: duct.attrs.position,
    customedProps: { type, radius: width / 2 + margin, points: duct.getTightEndPoints(margin, true), lineType },
  }
}

/** Borders are made with their ducts, go with them and lie about them. */
function followUprightDucts(changes: PendingChanges): void {
  // Borders of destroyed ducts go first, then ducts made or changed in this step are handled. Only
  // a new duct gets a border made; one that was merely changed and has none stays without.
  const { createItems, updateItems, destroyItems, drawing } = changes
  const isDuct = (object: unknown): object is DbStandAirDuct => object instanceof DbStandAirDuct
  for (const duct of [...destroyItems.values()].filter(isDuct)) if (duct.border) changes.destroyEntity(duct.border)
  for (const items of [createItems, updateItems])
    for (const duct of [...items.values()].filter(isDuct)) {
      // A duct changed earlier in the step may be gone by now, and its border must not be laid
      // again.
      if (duct.isDestroyed()) continue
      const place = aboutDuct(duct)
      const { border } = duct
      if (border) {
        // An unchanged border is left out of the step, so an edit that doesn't affect it, such as
        // one of airDuctId, records no change for it.
        if (isSame(border, place)) continue
        // Rotation and scale are reset because position, radius and corners alone describe where
        // the border lies; a leftover rotation would turn the corners a second time.
        border.replaceAttrs({ ...border.attrs, ...place, rotate: 0, sx: 1, sy: 1 })
        changes.updateEntity(border)
      } else if (items === createItems) {
        // Made in the same parent as the duct, since the duct's position is copied as it stands.
        const made = drawing.createNormalEntity(HvacType.STANDDUCT_BORDER, { parent_id: duct.parentId, ...place })
        changes.newEntityByDbModel(made)
        // Stores the link by which the border getter finds it. Without this the next move of the
        // duct would leave the border where it was.
        duct.updateCustomedProps((props) => {
          props.flangeId = made.selId
        })
      }
    }
}
/**
 * Positions are compared with a tolerance of 0, so that small moves are followed too. The text
 * comparison depends on the order of keys: props stored in another order count as different, and
 * the border is simply written again.
 */
const isSame = ({ attrs, customedProps }: DbStandDuctBorder, place: ReturnType<typeof aboutDuct>): boolean =>
  samePoint(attrs.position, place.position, 0) &&
  attrs.rotate === 0 &&
  JSON.stringify(customedProps) === JSON.stringify(place.customedProps)

export const isDbStandAirDuct = (object: unknown): object is DbStandAirDuct => object instanceof DbStandAirDuct
