import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import type { OutlineArm, Stroke } from '#plugins/shared/fittings/outline.ts'
import { HvacType, SystemNameEnum, UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { type DuctGrip, ductGrip } from '../ducts/grips.ts'
import { DbDuctFitting, type DuctFittingParams, type DuctGeometry } from './ductFitting.ts'
import type { FittingUnit } from './geoFourWay.ts'
import { AirDuctTeeStyleEnum, teeReaches, teeWalls } from './geoTee.ts'

export interface AirDuctTeeParams extends DuctFittingParams {
  /** One of `AirDuctTeeStyleEnum`. */
  style: string
  type: UnitShape
  /** Only its middle lines are drawn. */
  isSingle: boolean
  /** Of the duct that runs through. */
  system?: string
}

/** Its ends are the inlet, the outlet in line with it, and the branch. */
export class DbAirDuctTee extends DbDuctFitting<AirDuctTeeParams> {
  static override readonly typeName = HvacType.AirDuctTee
  static override readonly defaultProps = {
    type: UnitShapeEnum.rect,
    systemType: SystemNameEnum.Pressurization,
    isSingle: false,
  }

  override beforeSetAttrs(record: CustomAttrs<AirDuctTeeParams>): CustomAttrs<AirDuctTeeParams> {
    const filled = super.beforeSetAttrs(record)
    const { type, style } = filled.customedProps
    const usual = type === UnitShapeEnum.circle ? AirDuctTeeStyleEnum.ordinary : AirDuctTeeStyleEnum.normal
    if (!style) filled.customedProps = { ...filled.customedProps, style: usual }
    return filled
  }

  protected readonly kind = UnitKinds.airDuctTee
  protected get shape(): UnitShape {
    return this.customedProps.type
  }
  protected propsOf({ type: style, shape: type }: FittingUnit): Partial<AirDuctTeeParams> {
    return { style, type }
  }
  protected reaches(arms: readonly Arm[]): number[] | undefined {
    return teeReaches(arms, this.customedProps.style, this.stub)
  }
  protected walls(arms: readonly OutlineArm[], { style }: AirDuctTeeParams): Stroke[] {
    return teeWalls(arms, style)
  }
  override buildTemplateEntitiesAttributes(props: AirDuctTeeParams): TemplateRecord[] {
    return props.isSingle ? this.middleLines(props) : super.buildTemplateEntitiesAttributes(props)
  }

  override getCommandGripPoints(): DuctGrip[] {
    const { position, endPoints, type } = this.customedProps
    const grips = endPoints.map(({ point }) => this.gripBeyond(point))
    return type === UnitShapeEnum.rect ? [...grips, ductGrip(this, position)] : grips
  }

  getGeoAttrs(): DuctGeometry {
    const { type, style, endPoints } = this.customedProps
    if (type === UnitShapeEnum.circle) return this.sizesOf(['width'])
    if (style !== AirDuctTeeStyleEnum.T) return this.sizesOf(['width', 'thickness'])
    const [{ thickness }] = endPoints
    return { ...this.sizesOf(['width']), ...(thickness && { thickness }) }
  }
}

export const isDbAirDuctTee = (object: unknown): object is DbAirDuctTee => object instanceof DbAirDuctTee
