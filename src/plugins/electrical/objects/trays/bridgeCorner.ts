/*
 * Draws and edits the fitting where two to four cable trays meet. Its state is a centre, a system
 * and one entry in `endPoints` for each arm, which carries the width there. Trays hang on these
 * ends by id; `accepts` and `reaches` settle which trays may join and how far each arm extends,
 * and `fit` and `setJoint` carry a new joint back into the properties. The outline and its fill
 * are built from those properties alone, and the panel changes them through `setJoint` too.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, samePoint } from '#geometry/base/vec.ts'
import type { Arm, Joint, Run } from '#plugins/shared/fittings/contacts.ts'
import { DbFitting, type FittingEnd, type FittingParams, movedJoint } from '#plugins/shared/fittings/fitting.ts'
import { armsAround } from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { scaleIn } from '#plugins/shared/placing/scaleIn.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { bridgeLayer, bridgeSystems } from '../../settings/trays/bridgeSetting.ts'
import { type DbBridge, isDbBridge } from './bridge.ts'
import { bridgeFields } from './fields.ts'
import { bridgeReaches, cornerBorder, filled, isFittingFor, type TrayLook } from './shape.ts'
import { followSystems } from './systems.ts'

export interface BridgeCornerEnd extends FittingEnd {
  width: number
}
export interface BridgeCornerProps extends FittingParams, TrayLook {
  /**
   * The order counts: the first end answers to `reach1`, the second to `reach2`, and partners and
   * mouths are matched by the same index.
   */
  endPoints: BridgeCornerEnd[]
  /** Of its widest tray. */
  width: number
  height: number
}

/** How far each of its ends is from its centre, as the panel asks for it. */
const reachKeys = ['reach1', 'reach2', 'reach3', 'reach4'] as const
type Reaches = Partial<Record<(typeof reachKeys)[number], number>>

/**
 * Takes the first entry, so the system must stay at the head of `bridgeFields`.
 */
const [systemField] = bridgeFields
/**
 * A reach is offered only when the panel values hold one. An elbow has two ends, so `reach3` and
 * `reach4` stay undefined and hidden.
 */
const fields: readonly ParamField<Reaches & { system: string }>[] = [
  systemField as ParamField<Reaches & { system: string }>,
  ...reachKeys.map(
    (field): ParamField<Reaches & { system: string }> => ({
      ...{ field, message: `electrical.tray.${field}`, kind: 'number', default: undefined, unit: 'mm' },
      ...{ min: 1, max: 1e5, when: (params) => params[field] !== undefined },
    }),
  ),
]

/**
 * Compared with unit directions, so a tray that merely got longer or wider doesn't count as
 * turned.
 */
const NO_TURN = 1e-6

/** Joins trays: an elbow with two ends, a tee with three, a cross with four. */
export class DbBridgeCorner extends withFields(DbFitting<BridgeCornerProps>) {
  static override readonly typeName: string = ElecObjectNameEnum.bridgeCorner
  static override readonly defaultProps: object = {
    ...{ width: 200, height: 100, system: bridgeSystems[0], drawingRatio: 100 },
  }
  /**
   * This list replaces the inherited one, hence the references of the base class are spread into
   * it.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbFitting.refs,
    { path: 'customedProps.hatchLayerId', type: RefIdType.Layer },
  ]
  readonly fields = fields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followSystems, 'runs')
  }

  override getDefaultLayer(): LayerAttrs {
    return bridgeLayer(this.customedProps.system, this._drawing) as LayerAttrs
  }
  private get ends(): readonly BridgeCornerEnd[] {
    return this.customedProps.endPoints
  }
  /** The trays at its ends; a free end leaves a hole. */
  getPartners(): (DbBridge | undefined)[] {
    // One entry for each end, in their order; an id that leads to something other than a tray
    // counts as free as well.
    return this.ends.map(({ id }) => {
      const tray = linked(this, id)
      return isDbBridge(tray) ? tray : undefined
    })
  }

  // ----- its place -----

  /** Trays at another height pass it by. */
  accepts(run: Run): boolean {
    const isLevel = (tray: DbBridge | undefined) =>
      tray?.customedProps.elevation === (run as DbBridge).customedProps.elevation
    // The type is checked first because `isLevel` reads the elevation of the run. Free ends don't
    // object, so a fitting with no trays left accepts one at any height.
    return isDbBridge(run) && this.getPartners().every((tray) => !tray || isLevel(tray))
  }
  protected reaches(arms: readonly Arm[]): number[] | undefined {
    // Undefined when the arms make no elbow, tee or cross, as with two arms in line. Otherwise a
    // tray 200 wide at scale 100 gets at least (200 + 600) / 2 = 400.
    return isFittingFor(arms) ? bridgeReaches(arms, scaleIn(this.parentId, this._drawing)) : undefined
  }
  /** Its ends become as wide as their trays, and stay where they are. */
  override fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    const { joint } = this
    // Arms and mouths are matched by index, so there must be as many of one as of the other, in
    // the same order.
    const isTurned = arms.some(({ way }, i) => !samePoint(way, joint.mouths[i].way, NO_TURN))
    // With new directions the old end points no longer lie on the trays, so the joint is worked
    // out afresh.
    if (isTurned) return super.fit(center, arms)
    const moved = movedJoint(joint, center)
    return { ...moved, mouths: moved.mouths.map((mouth, i) => ({ ...mouth, width: arms[i].width })) }
  }
  override setJoint(joint: Joint): void {
    super.setJoint(joint)
    // Runs after the base class has taken the joint, since the widths are read back from the ends:
    // 200, 200 and 100 give 200.
    this.updateCustomedProps((props) => {
      props.width = Math.max(...this.ends.map(({ width }) => width))
    })
  }
  protected override get sizeKeys(): readonly string[] {
    return ['width', 'height']
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes(props: BridgeCornerProps): TemplateRecord[] {
    const { position, endPoints } = props
    // Written as a negation so that missing `endPoints` are caught too: `undefined > 1` is false.
    // The default properties have none.
    if (!position || !(endPoints?.length > 1)) return []
    const arms = armsAround(position, endPoints)
    return filled(cornerBorder(arms), arms[0].way, props, this._drawing)
  }

  // ----- panel and palette -----

  override getProperty(): PropertyGroup[] {
    return super.getProperty({ withShapes: false })
  }
  override panelValues(): Record<string, unknown> {
    const { position, system } = this.customedProps
    // Rounded to two decimals for display, so 412.3456 is shown as 412.35.
    const reaches = this.ends.map(({ point }, i) => [reachKeys[i], Math.round(distance(position, point) * 100) / 100])
    return { system, ...Object.fromEntries(reaches) }
  }
  /** Its ends move along their trays, which follow. */
  override editEntityByUIParams({ system = this.customedProps.system, ...changes }: Record<string, unknown>): void {
    const { center, mouths } = this.joint
    // A reach that wasn't edited gives NaN, which isn't greater than 0, so that mouth keeps its
    // point.
    const reachOf = (i: number) => Number(changes[reachKeys[i]])
    this.updateCustomedProps((props) => void (props.system = system as string))
    // With the centre at 0,0 and a mouth facing 1,0, a reach of 500 puts its point at 500,0.
    this.setJoint({
      center,
      mouths: mouths.map((mouth, i) =>
        reachOf(i) > 0 ? { ...mouth, point: along(center, mouth.way, reachOf(i)) } : mouth,
      ),
    })
  }
}

export const isDbBridgeCorner = (object: unknown): object is DbBridgeCorner => object instanceof DbBridgeCorner
