/*
 * Draws and edits a duct fitting with three ends. Its stored section and style steer it:
 * `beforeSetAttrs` sees to a style, and the reaches, walls, sizes and panel fields are then
 * derived from the two. The geometry itself comes from `geoTee.ts`, which is handed the arms and
 * the style. What is picked in the panel goes back into the same properties through `changeStyle`.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import type { OutlineArm, Stroke } from '#plugins/shared/fittings/outline.ts'
import { HvacType, SystemNameEnum, UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { type DuctGrip, ductGrip } from '../ducts/grips.ts'
import { DbDuctFitting, type DuctFittingParams, type DuctGeometry } from './ductFitting.ts'
import { sizeLimits, styleField } from './fields.ts'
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
    // The style can't be a fixed default, as it depends on the section: a round tee without one
    // gets `ordinary`, another one `normal`. A style that is already there stays.
    const usual = type === UnitShapeEnum.circle ? AirDuctTeeStyleEnum.ordinary : AirDuctTeeStyleEnum.normal
    if (!style) filled.customedProps = { ...filled.customedProps, style: usual }
    return filled
  }

  protected readonly kind = UnitKinds.airDuctTee
  protected get shape(): UnitShape {
    return this.customedProps.type
  }
  /**
   * The names cross here: the `type` of a unit is the style of the tee, and its `shape` is what
   * the tee keeps as `type`.
   */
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
    // A rectangular tee has a fourth grip, at its own position.
    return type === UnitShapeEnum.rect ? [...grips, ductGrip(this, position)] : grips
  }

  getGeoAttrs(): DuctGeometry {
    const { type, style } = this.customedProps
    if (type === UnitShapeEnum.circle) return this.sizesOf(['width'])
    const sizes = this.sizesOf(['width', 'thickness'])
    if (style !== AirDuctTeeStyleEnum.T) return sizes
    // In the T style one height counts for all three ends. That of end A is passed on as
    // `thickness`, and those of B and C are dropped: heights of 200, 200 and 200 become a single
    // `thickness` of 200.
    const { thicknessA: thickness, thicknessB: _b, thicknessC: _c, ...widths } = sizes
    return { ...widths, ...(thickness && { thickness }) }
  }
  /** A T-shaped one is as high everywhere. */
  override get fields(): readonly ParamField<any>[] {
    const fields = super.fields
    if (this.shape === UnitShapeEnum.circle) return fields
    // Asked with the values in the panel, not with the stored ones, so the height fields change as
    // soon as another style is picked there.
    const isEven = ({ style }: { style?: string }) => style === AirDuctTeeStyleEnum.T
    const own = fields.map((one) =>
      one.field.startsWith('thickness') ? { ...one, when: (values: object) => !isEven(values) } : one,
    )
    return [...own, { field: 'thickness', message: 'word.height', default: 200, ...sizeLimits, when: isEven }]
  }
  override panelValues(): Record<string, unknown> {
    const heights = this.sizesOf(['thickness'])
    // The height of the first end also fills the single field, so it has a value when the panel
    // changes to the T style.
    return { ...super.panelValues(), ...heights, thickness: heights.thicknessA }
  }
  protected get styleFields(): readonly ParamField<any>[] {
    return [styleField(this.kind, this.shape, 'style')]
  }
  protected get styleValues(): Record<string, unknown> {
    return { style: this.customedProps.style }
  }
  protected changeStyle({ style }: { style?: string }): void {
    if (style) this.updateCustomedProps((props) => void (props.style = style))
  }
  override takeSystem(system: string): void {
    this.updateCustomedProps((props) => void Object.assign(props, { system, systemType: system }))
  }
}

export const isDbAirDuctTee = (object: unknown): object is DbAirDuctTee => object instanceof DbAirDuctTee
