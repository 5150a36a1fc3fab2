/*
 * Draws and edits one stair flight, with all its state in customedProps. Most methods pass these
 * props through drawable first and leave the geometry to the helpers in grips, kinds and outline,
 * which work in the flight's own unrotated frame. Points and offsets from the drawing are
 * therefore turned into that frame on the way in, and select points are turned back on the way
 * out. Edits by grip or stretch end in writeProps, with the totals worked out anew. Joined parts
 * are reached through connected, and a follower registered on the drawing keeps them together when
 * changes are stored.
 */
import type { DbEntity, GripPoint, IntersectOptions, SelectPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { distinct, rotateVector } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { followSectionStairs, joinedParts } from './following.ts'
import { GeoSectionStaircase } from './geoSectionStaircase.ts'
import * as grips from './grips.ts'
import { drawFlight, type Neighbours } from './kinds.ts'
import { hatchOutline } from './outline.ts'
import { NO_STAIR, type Refusal } from '../refusal.ts'
import { DbSectionPart, lineRecords } from './sectionPart.ts'
import {
  defaultFlight,
  drawable,
  type FlightProps,
  isCutFlight,
  isFlightCount,
  StairKind,
  withTotals,
} from './sectionProps.ts'

/**
 * Handed to distinct for the crossing points in intersectWith; no angle is compared with it here.
 */
const ANGLE_TOL = 1e-6
const sizes = ['stepWidth', 'stepHeight', 'plateThickness', 'leftPlatformWidth', 'rightPlatformWidth']

/** One flight of a stair in a section of the building. */
export class DbSectionStaircase extends DbSectionPart<FlightProps> {
  static override readonly typeName: string = ArchType.SECTION_STAIRCASE
  static override readonly defaultProps = defaultFlight
  static override readonly sizes = sizes

  override onInitialized(): void {
    // This runs for each flight, so the same function is added to the same drawing again and
    // again. The follower belongs to the drawing and not to this flight.
    this._drawing.followers.add(followSectionStairs, 'joints')
  }
  override getDefaultLayer(): LayerAttrs {
    const { BUILDING_SECTION_STAIRCASE, BUILDING_STANDING_STAIRCASE } = LayerTranslateKeyEnum
    const key = isCutFlight(this.customedProps) ? BUILDING_SECTION_STAIRCASE : BUILDING_STANDING_STAIRCASE
    return getLayerAttrsByType(key, this._drawing)
  }

  // ----- content -----

  private get neighbours(): Neighbours {
    // The place in the list carries the meaning: 0 is what lies below, 1 what lies above.
    const [below, above] = [this.connected(0), this.connected(1)]
    // Only a flight along the same axes shapes this one.
    const flight = (part: DbEntity | undefined) =>
      isDbSectionStaircase(part) && this.sharesAxes(part) ? drawable(part.customedProps) : undefined
    // A landing is no flight, yet it still counts as a joint. With nothing but a landing at the
    // top, below and above are both undefined while isJoined and hasTop are true.
    return { below: flight(below), above: flight(above), isJoined: Boolean(below ?? above), hasTop: Boolean(above) }
  }
  /**
   * The neighbours are worked out at the moment of the call, so ask for a new object after this
   * flight or a joined part has changed.
   */
  toSectionStaircaseGeo(): GeoSectionStaircase {
    return new GeoSectionStaircase(this.customedProps, this.neighbours, this.attrs.layerId)
  }
  override buildTemplateEntitiesAttributes(props: FlightProps): TemplateRecord[] {
    // The props come from the caller, but the neighbours are those of this entity as it stands.
    const { path, isClosed, lines, finish } = drawFlight(drawable(props), this.neighbours)
    // The look is spread last, so a colour in it wins over ByBlock.
    const polyline = (points: readonly Point[], closed: boolean, look: object): TemplateRecord => ({
      typeName: 'polylinePlus',
      dataArray: itemsThrough(points, closed),
      closed,
      color: 'ByBlock',
      ...look,
    })
    // The path of the steps has to stay first, since callers pick it out of entities() by its
    // place.
    return [
      polyline(path, isClosed, this.look),
      ...lineRecords(lines, this.look),
      ...(finish.length ? [polyline(finish, false, this.finishLook)] : []),
    ]
  }
  override cutOutline(): Point[] {
    const props = drawable(this.customedProps)
    // An empty outline is how a flight behind the section says that it gets no hatch.
    return isCutFlight(props) ? hatchOutline(props) : []
  }
  /** Each crossing once, where its lines meet. */
  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return distinct(super.intersectWith(other, options), ANGLE_TOL)
  }

  // ----- grips and stretching -----

  override getRelativeGripPoints(): GripPoint[] {
    // The turning arrow has to be the first grip. The order of this list gives the index that
    // moveGripPointsAt receives.
    const [turn, ...others] = grips.flightGrips(drawable(this.customedProps))
    return [{ ...turn, type: 'vertexArrow', rotate: 90, clickable: true }, ...others]
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity?: DbEntity): void {
    // While dragging, the unchanged original is the base, so each new position is measured from
    // the same start and the steps of a drag don't add up.
    const origin = originEntity instanceof DbSectionStaircase ? originEntity : this
    const dragged = grips.draggedFlight(drawable(origin.customedProps), index, origin.toOwnFrame(newPos))
    // Step sizes and landings feed the totals: ten steps dragged to a height of 160 give a
    // stairwayHeight of 1600.
    this.writeProps(withTotals(dragged))
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // The index is taken before the rectangle filters, so it still names the same point in
    // updateStretchModel when others fall outside.
    return grips.stretchPoints(drawable(this.customedProps)).flatMap((own, index) => {
      const point = this.toDrawing(own)
      return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index, point }] : []
    })
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    const origin = originEntity instanceof DbSectionStaircase ? originEntity : this
    const moved = new Set(points.map(({ index }) => index))
    // An offset has no place, only a direction, so undoing the rotation is enough and the position
    // must not be subtracted.
    const own = rotateVector(offset, -toRadian(this.attrs.rotate))
    const next = grips.stretchedFlight(drawable(origin.customedProps), moved, own)
    // Without a result from the stretch the flight stays as it is.
    if (next) this.writeProps(withTotals(next))
  }

  // ----- moving -----

  protected override scaledProps(factor: number): FlightProps {
    return grips.scaledFlight(this.customedProps, factor)
  }
  protected override mirroredProps(props: FlightProps): FlightProps {
    return grips.mirroredFlight(props)
  }
  protected override flippedProps(level: number): FlightProps {
    return grips.flippedFlight(this.customedProps, level)
  }
  /** The whole stair goes along. What a grip changes, the others follow when it is stored. */
  override getPassiveModels(source?: string): DbEntity[] {
    // A clone takes only the parts that were selected; otherwise copying one flight would bring in
    // the whole stair.
    return source === 'cloneCmd' || source === 'moveVertexCmd' ? [] : joinedParts(this)
  }

  // ----- properties -----

  protected override changed(key: string, value: unknown): FlightProps | Refusal {
    const { customedProps: props } = this
    // The value may arrive as text, hence the conversion. A refusal is returned in place of props.
    if (key === 'stepCount' && !isFlightCount(Number(value))) return NO_STAIR
    // A thickness that is missing or 0 gets a start value of twice the slab, 240 for a slab of
    // 120. One that was set before is kept when the kind is switched back and forth.
    if (key === 'stairKind' && value === StairKind.DELTA)
      return { ...props, stairKind: value, stairThickness: props.stairThickness || 2 * props.plateThickness }
    if (key === 'stairKind' && value === StairKind.BEAM)
      return { ...props, stairKind: value, stepBoardThickness: props.stepBoardThickness || 50 }
    return withTotals({ ...props, [key]: value })
  }

  override getProperty(): PropertyGroup[] {
    const { stairKind, stairStringer } = this.customedProps
    const reload = { reload: true }
    const kind = (value: string) => ({ value, labelIntlId: `arch.sectionStair.kind.${value}` })
    const options = Object.values(StairKind).map(kind)
    // Some rows exist for one kind only and the beam rows need a stringer, so the list differs
    // after such a change and has to be built again.
    const items: PropertyGroup['items'] = [
      { name: 'stairKind', intlId: 'arch.sectionStair.kind', kind: 'select', options, ...reload },
      { name: 'stepCount', intlId: 'arch.stair.stepNum', kind: 'number', ...reload },
      lengthItem('stepHeight', 'arch.stair.stepHeight', reload),
      lengthItem('stepWidth', 'arch.stair.stepWidth', reload),
      lengthItem('leftPlatformWidth', 'arch.sectionStair.leftLanding', reload),
      lengthItem('rightPlatformWidth', 'arch.sectionStair.rightLanding', reload),
      lengthItem('plateThickness', 'arch.sectionStair.slab', reload),
      ...(stairKind === StairKind.DELTA ? [lengthItem('stairThickness', 'arch.sectionStair.thickSlab')] : []),
      ...(stairKind === StairKind.BEAM ? [lengthItem('stepBoardThickness', 'arch.sectionStair.board')] : []),
      lengthItem('surfaceLayerThickness', 'arch.sectionStair.finish'),
      ...(stairStringer
        ? [
            lengthItem('stringerHeight', 'arch.sectionStair.beamHeight'),
            lengthItem('stringerWidth', 'arch.sectionStair.beamWidth'),
          ]
        : []),
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
}

/**
 * Also takes undefined, which neighbours relies on for a place with nothing joined.
 */
export const isDbSectionStaircase = (object: unknown): object is DbSectionStaircase =>
  object instanceof DbSectionStaircase
