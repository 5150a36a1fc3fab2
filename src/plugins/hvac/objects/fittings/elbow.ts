/*
 * Gives the drawing a bend between two duct ends and leaves the geometry to functions that take
 * its arms. Attributes pass through `beforeSetAttrs`, which settles a style and a radius for the
 * reach, wall and middle methods to read. Walls and middle measure their straight stub from the
 * stored ends, so both fit the same bend. Panel edits come in through `changeStyle`, which stores
 * the style first and the radius last, since a new radius ends in `setAnew`.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import type { OutlineArm, Stroke } from '#plugins/shared/fittings/outline.ts'
import { HvacType, SystemNameEnum, UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { type DuctGrip, ductGrip } from '../ducts/grips.ts'
import { DbDuctFitting, type DuctFittingParams, type DuctGeometry } from './ductFitting.ts'
import { radiusField, styleField } from './fields.ts'
import { _getElbowMidLine, AirDuctElbowStyleEnum, bendRadius, elbowReaches, elbowStub, elbowWalls } from './geoElbow.ts'
import type { FittingUnit } from './geoFourWay.ts'

export interface AirDuctElbowParams extends DuctFittingParams {
  /** One of `AirDuctElbowStyleEnum`. */
  style: string
  type: UnitShape
  /** Of its middle, in widths of the duct. */
  curvatureRadius: number
}

/** Turns a duct. The first of its ends is where the air comes from. */
export class DbAirDuctElbow extends DbDuctFitting<AirDuctElbowParams> {
  static override readonly typeName = HvacType.AirDuctElbow
  /**
   * No style here: the usual one depends on the section, so `beforeSetAttrs` picks it.
   */
  static override readonly defaultProps = { type: UnitShapeEnum.rect, systemType: SystemNameEnum.Pressurization }

  /**
   * Runs after the base class has filled its own part. With no style, a `circle` gets
   * `piecewiseFitting` and other sections get `arc`; a missing or zero radius becomes 1.
   */
  override beforeSetAttrs(record: CustomAttrs<AirDuctElbowParams>): CustomAttrs<AirDuctElbowParams> {
    const filled = super.beforeSetAttrs(record)
    const { type, style, curvatureRadius } = filled.customedProps
    const usual = type === UnitShapeEnum.circle ? AirDuctElbowStyleEnum.piecewiseFitting : AirDuctElbowStyleEnum.arc
    if (!style || !curvatureRadius)
      filled.customedProps = {
        ...filled.customedProps,
        style: style || usual,
        curvatureRadius: Number(curvatureRadius) || 1,
      }
    return filled
  }

  protected readonly kind = UnitKinds.elbow
  protected get shape(): UnitShape {
    return this.customedProps.type
  }
  protected propsOf({ category: style, shape: type, unitAttrs }: FittingUnit): Partial<AirDuctElbowParams> {
    return { style, type, curvatureRadius: Number(unitAttrs.curvRadius) || 1 }
  }
  /**
   * Both ends get one reach, set by the wider duct: at a right angle, 400 wide with radius 1, it
   * is 400 / tan 45° = 400 plus the stub. Ducts nearly in line give undefined.
   */
  protected reaches(arms: readonly Arm[]): number[] | undefined {
    return elbowReaches(arms, this.customedProps.curvatureRadius, this.stub)
  }
  protected walls(arms: readonly OutlineArm[], props: AirDuctElbowParams): Stroke[] {
    // An elbow whose ends leave less than the usual stub keeps its own: ends 4.5 from the corner
    // with a width of 4 and radius 1 leave 0.5.
    return elbowWalls(arms, props.style, elbowStub(props.position, arms, props.curvatureRadius))
  }
  protected override middles(arms: readonly OutlineArm[], props: AirDuctElbowParams): Stroke[] {
    const stub = elbowStub(props.position, arms, props.curvatureRadius)
    // The radius and the straight pieces must use the same stub, or the arc would not start where
    // they stop.
    return _getElbowMidLine(arms[0].point, arms[1].point, props, bendRadius(arms, stub), stub)
  }

  override getCommandGripPoints(): DuctGrip[] {
    const { position, endPoints } = this.customedProps
    return [...endPoints.map(({ point }) => this.gripBeyond(point)), ductGrip(this, position)]
  }

  getGeoAttrs(): DuctGeometry {
    // A round section has no height, so a thickness stored on one of its ends is not reported.
    return this.sizesOf(this.customedProps.type === UnitShapeEnum.circle ? ['width'] : ['width', 'thickness'])
  }
  protected get styleFields(): readonly ParamField<any>[] {
    return [styleField(this.kind, this.shape, 'style'), radiusField]
  }
  protected get styleValues(): Record<string, unknown> {
    const { style, curvatureRadius: curvRadius } = this.customedProps
    return { style, curvRadius }
  }
  protected changeStyle({ style, curvRadius }: { style?: string; curvRadius?: number | string }): void {
    if (style) this.updateCustomedProps((props) => void (props.style = style))
    this.updateUnitAttrs({ curvRadius })
  }
  /** Its mouths move, and its ducts with them. */
  updateUnitAttrs({ curvRadius }: { curvRadius?: number | string }): void {
    const curvatureRadius = Number(curvRadius)
    // Negated so that NaN, from a missing value or unreadable text, is turned away along with zero
    // and negatives; `<= 0` would let NaN through.
    if (!(curvatureRadius > 0)) return
    this.updateCustomedProps((props) => {
      props.curvatureRadius = curvatureRadius
    })
    // Must follow the update above, because `reaches` takes the radius from the stored props.
    this.setAnew()
  }
}

export const isDbAirDuctElbow = (object: unknown): object is DbAirDuctElbow => object instanceof DbAirDuctElbow
