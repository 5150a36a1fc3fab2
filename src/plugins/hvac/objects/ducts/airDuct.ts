/*
 * Defines the straight ventilation duct of a plan: an axis with a width, from which its sides, end
 * lines and centre line are drawn. Typed values pass through `beforeSetAttrs` into
 * `customedProps`, and `buildTemplateEntitiesAttributes` turns those into polylines. Where labels
 * stand on the axis, `recordsBeside` takes the stored lines and cuts the centre line around the
 * texts. After a change, `adaptFittings` compares the duct with its `originAttrs` to release or
 * reshape the fittings at its ends. Elevation is kept in metres, but sizes in plan are in
 * millimetres.
 */
import { tell } from '#common/program/notify.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { CommandGripPoint, DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, pointTowards, samePoint, side } from '#geometry/base/vec.ts'
import { isOnSegment } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Fitting, Run } from '#plugins/shared/fittings/contacts.ts'
import { ENDS, mouthAt, setPartner } from '#plugins/shared/fittings/links.ts'
import { type Device, isDevice, isNamed, linked } from '#plugins/shared/lines/contacts.ts'
import { shownPieces, spanAbout } from '#plugins/shared/lines/gaps.ts'
import { chain } from '#plugins/shared/fittings/outline.ts'
import { cornersOf, DbRun, type RunParams } from '#plugins/shared/fittings/run.ts'
import {
  AirDuctMaterialEnum,
  HvacType,
  LayerCategory,
  SystemNameEnum,
  type UnitShape,
  UnitShapeEnum,
} from '../../names.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { type DuctGrip, ductGrip, gripDistance } from './grips.ts'
import { centreLines, ductLayer, onLayer, toPlLine } from './look.ts'
import { asNumbers } from './numbers.ts'

export interface AirDuctParams extends RunParams {
  /** Its air system. */
  lineType: string
  material: string
  /**
   * Counted in `airUnit`: 1000 is 1000 cubic metres an hour with "m^3/h", but 3600 with "L/s".
   */
  airVolume: number
  /** "m^3/h" */
  airUnit: string
  pressureLevel: string
  crossSectionType: UnitShape
  /** Of a round one the diameter. */
  width: number
  height?: number
  diameter?: number
  /** Metres. */
  centerLineElevation: number
  alignment: string
  midLineLayerId?: string
  endLineLayerId?: string
  automaticDimensionId?: string
}

const defaults = {
  lineType: SystemNameEnum.Pressurization,
  material: AirDuctMaterialEnum.GBFD,
  airVolume: 1000,
  airUnit: 'm^3/h',
  pressureLevel: '低中压',
  crossSectionType: UnitShapeEnum.rect,
  width: 400,
  centerLineElevation: 3,
  alignment: 'center',
  connectIds: [],
}

/**
 * What the painter carries from one duct to another. Ends, partners and the automatic dimension
 * are not among them, since they belong to a single duct.
 */
const formattedKeys = [
  'lineType',
  'material',
  'airVolume',
  'pressureLevel',
  'crossSectionType',
  'width',
  'height',
  'diameter',
  'centerLineElevation',
  'alignment',
] as const satisfies readonly (keyof AirDuctParams)[]

/** What hides a stretch about its text instead of its place. */
interface OnCentreLine extends Device {
  readonly textPlace?: Point
}

/** One that is built otherwise for round ducts. */
interface ShapedFitting extends Fitting {
  /**
   * Optional, so a fitting without it keeps its form when the section of the duct changes.
   */
  takeShape?(shape: UnitShape): void
}

const devices: ReadonlySet<string> = new Set([
  ...[HvacType.VENT, HvacType.CUSTOM_AIR_DUCT_DIMENSION, HvacType.STAND_AIR_DUCT],
])

/**
 * Millimetres in a metre, for the elevation, which is stored in metres but shown and typed in
 * millimetres.
 */
const METRE = 1000

const refs: readonly RefPath[] = [
  ...DbRun.refs,
  { path: 'customedProps.automaticDimensionId', lone: 'drop' },
  { path: 'customedProps.midLineLayerId', type: RefIdType.Layer },
  { path: 'customedProps.endLineLayerId', type: RefIdType.Layer },
]

/** A straight duct, drawn in plan. */
export class DbAirDuct extends DbRun<AirDuctParams> implements OfAirSystem {
  static override readonly typeName = HvacType.AIR_DUCT
  static override readonly defaultProps = defaults
  static override readonly refs = refs

  override onInitialized(): void {
    super.onInitialized()
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  /**
   * Reads the props it is given, not those of the object, so a caller can ask about former ones
   * too.
   */
  systemIn({ lineType }: AirDuctParams): string {
    return lineType
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.lineType, LayerCategory.side, this._drawing)
  }
  /** Panels hand over what was typed. */
  override beforeSetAttrs(record: CustomAttrs<AirDuctParams>): CustomAttrs<AirDuctParams> {
    const filled = super.beforeSetAttrs(record)
    // "400" becomes 400. Left as text, the sum `width + 2 * gripDistance(this)` further down would
    // join the digits instead of adding them.
    filled.customedProps = asNumbers(filled.customedProps, ['width', 'height'])
    return filled
  }
  protected override get sizeKeys(): readonly string[] {
    return ['width', 'height', 'diameter']
  }

  // ----- neighbours -----

  /** What stands in it between two ducts is a fitting. */
  override isMyDevice({ typeName }: DbEntity): boolean {
    return devices.has(typeName)
  }
  protected override get ownKeys(): readonly string[] {
    return [...super.ownKeys, 'automaticDimensionId']
  }
  getRefPipePartners(): DbEntity[] {
    // An end without a partner, or whose partner is not found, adds nothing, so the list has two
    // entries at most.
    return [this.partnerId('start'), this.partnerId('end')].flatMap((id) => linked(this, id) ?? [])
  }
  /** Whoever raises it takes it out of its fittings; those of another section get the usual style for that. */
  adaptFittings(changes: PendingChanges): boolean {
    // Without former values there is nothing to compare with, and the fittings stay as they are.
    const former = this.originAttrs?.customedProps
    const { centerLineElevation: level, crossSectionType: shape } = this.customedProps
    if (!former) return false
    const isRaised = former.centerLineElevation !== level
    let hasLeft = false
    for (const end of ENDS) {
      const port = mouthAt({ run: this, end })
      // A locked fitting is neither released nor reshaped here, even if the duct has moved to
      // another height.
      if (!port || port.fitting.locked) continue
      const { fitting } = port
      // A raised duct keeps a fitting that still accepts it, and the section is then compared as
      // well. One that refuses it is only released.
      if (isRaised && !fitting.accepts(this)) {
        // The link is held on both sides, by the fitting and by the duct. Clearing just one would
        // leave the other pointing at a partner that no longer knows it.
        setPartner(port, undefined)
        this.setPartner(end, undefined)
        hasLeft = true
      } else if (former.crossSectionType !== shape) (fitting as ShapedFitting).takeShape?.(shape)
      else continue
      changes.updateEntity(fitting)
    }
    // Told once, even if both ends were released, and not at all when `isStep` is false.
    if (hasLeft && changes.isStep !== false) tell('fitting.otherHeight', {}, 'warning')
    return isRaised
  }
  isCloserStartPos(point: Point): boolean {
    // At equal distances the answer is false, so the end wins.
    return distance(this.start, point) < distance(this.end, point)
  }

  // ----- what it shows -----

  override showsBeside(other: DbEntity): boolean {
    return isDevice(other) && isNamed(other.lineIds, this) && other.gapOn(this) > 0
  }
  /**
   * Its centre line is left out where texts stand on it. All else stays as it is stored: an attached plan has the scale of
   * the drawing around it, by which its lines would be drawn otherwise.
   */
  protected override recordsBeside(others: readonly DbEntity[], stored: () => readonly DbEntity[]): TemplateRecord[] {
    const { axis } = this
    const own = this.getGeoLine()
    // The stretches to leave free, measured along the axis. A label with a `textPlace` of its own
    // is cut around that, any other device around its position.
    const hidden = others
      .filter(isDevice)
      .map((label: OnCentreLine) =>
        spanAbout(axis, label.textPlace ?? label.position, label.gapOn(this), own.getLength()),
      )
    // `id` and `cid` are taken off because these records describe new objects; one centre line may
    // become several pieces, which cannot share an id.
    return stored().flatMap(({ typeName, attrs: { id: _id, cid: _cid, ...record } }): TemplateRecord[] => {
      const [item] = (record.dataArray ?? []) as PolylineItem[]
      // The centre line is known only by running from start to end in that order. If it were built
      // the other way round, it would pass as an ordinary line and stay uncut.
      const isCentre = item && samePoint(item.startPoint, own.start) && samePoint(item.endPoint, own.end)
      if (!isCentre) return [{ ...record, typeName }]
      return shownPieces(own, hidden).map(({ start: startPoint, end: endPoint }) => ({
        ...{ ...record, typeName, dataArray: [{ ...item, startPoint, endPoint }] },
      }))
    })
  }
  override buildTemplateEntitiesAttributes(props: AirDuctParams): TemplateRecord[] {
    const { start, end, width, midLineLayerId, endLineLayerId, lineType } = props
    if (!start || !end) return []
    const { _drawing: drawing, parentId } = this
    // The corners lie half the width to either side of the axis: for 400 from (0, 0) to (1000, 0),
    // `startLeft` is (0, 200).
    const { startLeft, startRight, endRight, endLeft } = cornersOf(start, end, width)
    const strokes = [
      ...chain(startLeft, endLeft),
      ...chain(startRight, endRight),
      ...centreLines(midLineLayerId, chain(start, end), drawing, parentId),
      ...onLayer(endLineLayerId, [...chain(startLeft, startRight), ...chain(endLeft, endRight)]),
    ]
    return toPlLine(strokes, this.attrs.layerId, lineType, drawing, parentId)
  }

  override getCommandGripPoints(): (CommandGripPoint & DuctGrip)[] {
    const { start, end, width } = this
    const middle = this.middle()
    // The negative distance leads away from the middle: with 100, the end at 1500 gets its grip at
    // 1600.
    const beyond = (stop: Point) => pointTowards(stop, middle, -gripDistance(this))
    // The length given spans both sides of the axis, so half of it counts: 400 + 2 * 100 = 600
    // puts the grip 300 from the axis, which is 100 outside the duct. Of the two points only the
    // first is used.
    const [beside] = GeoLine.getVerticalLineTwoPoints(start, end, middle, width + 2 * gripDistance(this))
    return [beyond(start), beyond(end), beside].map((point) => ductGrip(this, point))
  }

  // ----- painter and properties -----

  override format(source: DbEntity, options?: FormatOptions): void {
    super.format(source, options)
    if (!isDbAirDuct(source)) return
    const its = source.customedProps
    // A key the source does not have is handed over as undefined rather than skipped.
    this.write(Object.fromEntries(formattedKeys.map((key) => [key, its[key]])) as Partial<AirDuctParams>)
  }
  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty({ withShapes: false }),
      {
        groupIntlId: 'hvac.airDuct',
        items: [...this.endItems, lengthItem('centerLineElevation', 'hvac.airDuct.centerLineElevation')],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    // Rounded to a thousandth of a millimetre, which hides the noise of floating point: 3 metres
    // become 3000000 / 1000 = 3000.
    if (key === 'centerLineElevation') return Math.round(this.customedProps.centerLineElevation * 1e6) / METRE
    return super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // The way back from `getPropertyByKey`: 3000 typed is stored as 3. Both have to use the same
    // factor, or the value would change by being shown and confirmed.
    if (key === 'centerLineElevation') this.write({ centerLineElevation: Number(value) / METRE })
    else super.setProperty(key, value)
  }
}

/** Ends are tied at one height only: at another one ducts pass by. */
export const isAtLevelOf = (run: Run, others: readonly unknown[]): boolean =>
  isDbAirDuct(run) &&
  others.every(
    (one) => !isDbAirDuct(one) || one.customedProps.centerLineElevation === run.customedProps.centerLineElevation,
  )

/** Inside a duct or on one of its sides. */
export function isPtOnDuct({ start, end, endPoints }: DbAirDuct, point: Point): boolean {
  const { startLeft, startRight, endRight, endLeft } = endPoints
  // Points on an outline give a product of zero below, which does not count as between. The long
  // sides and the axis with its two ends are therefore asked about first.
  if (isOnSegment(startLeft, endLeft, point) || isOnSegment(startRight, endRight, point)) return true
  if (isOnSegment(start, end, point)) return true
  // The two lines run in the same direction, so a point between them is to the left of one and to
  // the right of the other, and the product is negative. Both pairs must agree: (1100, 0) is
  // between the sides of a duct that ends at 1000, but not between its ends.
  const isBetween = (a: Point, b: Point, c: Point, d: Point) => side(a, b, point) * side(c, d, point) < 0
  return isBetween(startLeft, startRight, endLeft, endRight) && isBetween(startLeft, endLeft, startRight, endRight)
}

export const isDbAirDuct = (object: unknown): object is DbAirDuct => object instanceof DbAirDuct
