/*
 * Gives the drawing a crossing of two ducts, whose outline follows from its style and a bend
 * radius. The order of its ends carries meaning: grips pair the first with the second and the
 * third with the fourth, and `reversal` trades the first two. A missing radius counts as 1
 * wherever it is read, because the default props don't set one. The panel offers the radius for
 * the rounded style alone.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import type { OutlineArm, Stroke } from '#plugins/shared/fittings/outline.ts'
import { HvacType, SystemNameEnum, UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import type { DuctGrip } from '../ducts/grips.ts'
import { DbDuctFitting, type DuctFittingParams, type DuctGeometry } from './ductFitting.ts'
import { radiusField, styleField } from './fields.ts'
import { CategoryEnum, type FittingUnit, fourWayReaches, fourWayWalls } from './geoFourWay.ts'

export interface AirDuctFourWayParams extends DuctFittingParams {
  /** One of `CategoryEnum`. */
  style: string
  type?: string
  currShape: UnitShape
  /** Of a rounded one, in halves of the narrower duct. */
  curvRadius?: number
}

/** Its ends are the inlet, the one opposite, and two branches. */
export class DbAirDuctFourWay extends DbDuctFitting<AirDuctFourWayParams> {
  static override readonly typeName = HvacType.AirDuctFourWay
  static override readonly defaultProps = {
    style: CategoryEnum.radiusFour,
    currShape: UnitShapeEnum.rect,
    systemType: SystemNameEnum.Pressurization,
  }

  protected readonly kind = UnitKinds.airDuctFour
  protected get shape(): UnitShape {
    return this.customedProps.currShape
  }
  protected propsOf({
    category: style,
    type,
    shape: currShape,
    unitAttrs,
  }: FittingUnit): Partial<AirDuctFourWayParams> {
    // A missing, zero or unreadable radius of the unit becomes 1.
    return { style, type, currShape, curvRadius: Number(unitAttrs.curvRadius) || 1 }
  }
  protected reaches(arms: readonly Arm[]): number[] | undefined {
    const { style, curvRadius = 1 } = this.customedProps
    // Reaches depend on style and radius as well as on the arms, so they are read from the stored
    // props at each call.
    return fourWayReaches(arms, style, curvRadius, this.stub)
  }
  protected walls(arms: readonly OutlineArm[], { style, curvRadius = 1 }: AirDuctFourWayParams): Stroke[] {
    return fourWayWalls(arms, style, curvRadius)
  }

  override getCommandGripPoints(): DuctGrip[] {
    // Each end is handed over with the one across from it, which holds only while `endPoints`
    // keeps its order.
    const [inlet, opposite, left, right] = this.customedProps.endPoints.map(({ point }) => point)
    return [
      this.gripBeyond(opposite, inlet),
      this.gripBeyond(inlet, opposite),
      this.gripBeyond(right, left),
      this.gripBeyond(left, right),
    ]
  }
  getGeoAttrs(): DuctGeometry {
    const { endPoints } = this.customedProps
    // The inlet decides for all the ends: if it has no thickness, or 0, only widths are given,
    // whatever `currShape` says.
    return this.sizesOf(endPoints[0].thickness ? ['width', 'thickness'] : ['width'])
  }
  protected get styleFields(): readonly ParamField<any>[] {
    // Judged by the values in the panel, so the radius appears or goes as soon as another style is
    // picked.
    const isBent = ({ style }: { style: string }) => style === CategoryEnum.radiusFour
    return [styleField(this.kind, this.shape, 'style'), { ...radiusField, when: isBent as never }]
  }
  protected get styleValues(): Record<string, unknown> {
    const { style, curvRadius = 1 } = this.customedProps
    return { style, curvRadius }
  }
  protected changeStyle({ style, curvRadius }: { style?: string; curvRadius?: number | string }): void {
    // Both values are stored in one update. An empty style keeps the old one, and a radius must be
    // above 0, so `'1.5'` is stored as 1.5 while missing or unreadable input fails the comparison.
    this.updateCustomedProps((props) => {
      if (style) props.style = style
      if (Number(curvRadius) > 0) props.curvRadius = Number(curvRadius)
    })
  }
  /** The air comes from the opposite end. Both ducts stay where they are. */
  reversal(): void {
    this.updateCustomedProps((props) => {
      const [inlet, opposite, ...branches] = props.endPoints
      // Whole ends trade places, so each point keeps its own width, height and tie to a duct; the
      // branches keep their order.
      props.endPoints = [opposite, inlet, ...branches]
    })
  }
}

export const isDbAirDuctFourWay = (object: unknown): object is DbAirDuctFourWay => object instanceof DbAirDuctFourWay
