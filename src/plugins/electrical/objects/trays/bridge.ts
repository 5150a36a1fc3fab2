/*
 * Defines the straight cable tray: its stored values, its outline in plan, its panel and its ties
 * to fittings. Values pass through beforeSetAttrs, which completes the heights of both ends, and
 * the outline is then built from start, end and width. A change of elevation from the panel moves
 * both ends along, and adaptFittings later compares it with the former one to undo links that no
 * longer fit. A separate test tells whether a point lies on a tray.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { tell } from '#common/program/notify.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { shapeGroup } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, dot, sub, unit } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import { ENDS, mouthAt, setPartner } from '#plugins/shared/fittings/links.ts'
import { chain } from '#plugins/shared/fittings/outline.ts'
import { cornersOf, DbRun, type RunParams } from '#plugins/shared/fittings/run.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { bridgeLayer, bridgeSystems } from '../../settings/trays/bridgeSetting.ts'
import { type BridgeSize, bridgeFields } from './fields.ts'
import { filled, type TrayLook } from './shape.ts'
import { followSystems } from './systems.ts'

export interface BridgeProps extends RunParams, TrayLook {
  height: number
  /** Of its bottom, in millimetres. */
  elevation: number
  /**
   * Heights of the two ends; they equal elevation while the tray is level.
   */
  startElevation: number
  endElevation: number
}

const fields: readonly ParamField<BridgeSize & { elevation: number }>[] = [
  ...bridgeFields,
  {
    ...{ field: 'elevation', message: 'electrical.tray.elevation', kind: 'number', default: 0, unit: 'mm' },
    ...{ min: -1e6, max: 1e6 },
  },
]

/** A straight cable tray, drawn in plan. */
export class DbBridge extends withFields(DbRun<BridgeProps>) {
  static override readonly typeName: string = ElecObjectNameEnum.bridge
  static override readonly defaultProps: object = {
    ...{ width: 200, height: 100, elevation: 0, system: bridgeSystems[0], drawingRatio: 100, connectIds: [] },
  }
  /**
   * The hatch layer is kept inside customedProps, so its path has to be named here to be known as
   * a reference to a layer.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbRun.refs,
    { path: 'customedProps.hatchLayerId', type: RefIdType.Layer },
  ]
  readonly fields = fields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followSystems, 'runs')
  }
  override beforeSetAttrs(record: CustomAttrs<BridgeProps>): CustomAttrs<BridgeProps> {
    const filledIn = super.beforeSetAttrs(record)
    const { elevation, startElevation, endElevation } = filledIn.customedProps
    // An end that has no height, or 0, takes that of the tray: with elevation 3000 and only an end
    // height of 3200 given, the start gets 3000.
    if (!startElevation || !endElevation)
      filledIn.customedProps = {
        ...filledIn.customedProps,
        startElevation: startElevation || elevation,
        endElevation: endElevation || elevation,
      }
    return filledIn
  }
  override getDefaultLayer(): LayerAttrs {
    return bridgeLayer(this.customedProps.system, this._drawing) as LayerAttrs
  }
  protected override get sizeKeys(): readonly string[] {
    return ['width', 'height']
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes(props: BridgeProps): TemplateRecord[] {
    const { start, end, width } = props
    // Without both ends there is no direction, hence nothing to draw.
    if (!start || !end) return []
    const { startLeft, startRight, endRight, endLeft } = cornersOf(start, end, width)
    // The first corner is repeated to close the outline; the vector from start to end tells which
    // way the tray runs.
    return filled(chain(startLeft, startRight, endRight, endLeft, startLeft), sub(end, start), props, this._drawing)
  }
  /** Its sides bound areas, its axis doesn't. */
  override getHatchGeoObject(): CurveRecord[] {
    if (this.locked || !this.display) return []
    const { startLeft, startRight, endRight, endLeft } = this.endPoints
    // The four corners as one closed polyline, under the id of the tray so that an area found can
    // be traced back to it.
    return [{ id: this.selId, geo: GeoPolyline.fromPoints([startLeft, startRight, endRight, endLeft], true) }]
  }

  /** Whoever raises it takes it out of fittings whose other trays stay below. */
  adaptFittings(changes: PendingChanges): boolean {
    // Returns whether the elevation has changed, even if no fitting was left. A tray without
    // former attributes has nothing to compare and gives false.
    const former = this.originAttrs?.customedProps.elevation
    if (former === undefined || former === this.customedProps.elevation) return false
    let hasLeft = false
    for (const end of ENDS) {
      const port = mouthAt({ run: this, end })
      // A fitting that still accepts the tray at its new height keeps it, and a locked one isn't
      // touched.
      if (!port || port.fitting.locked || port.fitting.accepts(this)) continue
      hasLeft = true
      // The link is stored on both sides, so both are cleared; otherwise one would still point to
      // a partner that has let go.
      setPartner(port, undefined)
      this.setPartner(end, undefined)
      changes.updateEntity(port.fitting)
    }
    // One warning for the tray, even if both ends came loose. Only an explicit false in isStep
    // silences it.
    if (hasLeft && changes.isStep !== false) tell('fitting.otherHeight', {}, 'warning')
    return true
  }

  // ----- panel and palette -----

  /** A level tray stays level. */
  override editEntityByUIParams(changes: Record<string, unknown>): void {
    // Both ends have to be sent along, since beforeSetAttrs fills in only empty ones: raised from
    // 2500 to 3000, the tray would otherwise keep its ends at 2500.
    const { elevation } = changes
    super.editEntityByUIParams(
      elevation === undefined ? changes : { ...changes, startElevation: elevation, endElevation: elevation },
    )
  }
  override getProperty(): PropertyGroup[] {
    // The base class leaves out its shape group, so that the one with the end items takes its
    // place.
    return [...super.getProperty({ withShapes: false }), shapeGroup(this.endItems)]
  }
  override format(source: DbEntity, options?: FormatOptions): void {
    super.format(source, options)
    if (!isDbBridge(source)) return
    // Size, system and hatch layer are taken over, but not the elevation, so matching the look of
    // another tray doesn't raise this one.
    const { system, width, height, hatchLayerId } = source.customedProps
    this.write({ system, width, height, hatchLayerId })
  }
}

export const isDbBridge = (object: unknown): object is DbBridge => object instanceof DbBridge

/** Inside a tray or on one of its sides, but not at its ends. */
export function isPtOnBridge({ start, end, halfWidth }: DbBridge, point: Point): boolean {
  const way = unit(sub(end, start))
  // Distance along the axis from the start, and distance from the axis to either side.
  const [ahead, aside] = [dot(sub(point, start), way), Math.abs(cross(sub(point, start), way))]
  const length = distance(start, end)
  // On a side the tolerance widens the range, so corners count. For a tray from (0, 0) to (1000,
  // 0) with halfWidth 100, (0, 100) is on it.
  if (Math.abs(aside - halfWidth) < JOINT) return ahead > -JOINT && ahead < length + JOINT
  // Inside, the tolerance narrows the range instead: (500, 50) is on that tray, while (0, 50), in
  // the middle of its mouth, is not.
  return aside < halfWidth && ahead > JOINT && ahead < length - JOINT
}
