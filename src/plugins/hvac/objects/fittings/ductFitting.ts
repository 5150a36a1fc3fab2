import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Point } from '#geometry/base/types.ts'
import { pointTowards } from '#geometry/base/vec.ts'
import type { Run } from '#plugins/shared/fittings/contacts.ts'
import { DbFitting, type FittingEnd, type FittingParams } from '#plugins/shared/fittings/fitting.ts'
import {
  armsAround,
  endLine,
  lineStroke,
  type OutlineArm,
  type Stroke,
  stubIn,
} from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { LayerCategory, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { type DbAirDuct, isAtLevelOf, isDbAirDuct } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { type DuctGrip, ductGrip, gripDistance } from '../ducts/grips.ts'
import { ductLayer, onLayer, toPlLine } from '../ducts/look.ts'
import { asNumbers } from '../ducts/numbers.ts'
import { usualUnit } from './choices.ts'
import type { FittingUnit } from './geoFourWay.ts'

export interface DuctEnd extends FittingEnd {
  width: number
  /** The height of a rectangular one. */
  thickness?: number
}

export interface DuctFittingParams extends FittingParams {
  endPoints: DuctEnd[]
  /** Its air system. */
  systemType: string
  midLineLayerId?: string
  endLineLayerId?: string
}

export const ductFittingRefs: readonly RefPath[] = [
  ...DbFitting.refs,
  { path: 'customedProps.midLineLayerId', type: RefIdType.Layer },
  { path: 'customedProps.endLineLayerId', type: RefIdType.Layer },
]

/** What a panel asks for and shows: "widthA" and "thicknessA" for the first end. */
export type DuctGeometry = Record<string, number>

/** The base of elbows, tees and four-ways of ducts. */
export abstract class DbDuctFitting<P extends DuctFittingParams = DuctFittingParams>
  extends DbFitting<P>
  implements Flanged
{
  static override readonly refs = ductFittingRefs

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFlanges, 'hosted')
  }
  override beforeSetAttrs(record: CustomAttrs<P>): CustomAttrs<P> {
    const filled = super.beforeSetAttrs(record)
    const { endPoints = [] } = filled.customedProps
    const ends = endPoints.map((end) => asNumbers(end, ['width', 'thickness']))
    if (ends.some((end, i) => end !== endPoints[i])) filled.customedProps = { ...filled.customedProps, endPoints: ends }
    return filled
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.systemType, LayerCategory.airDuct, this._drawing)
  }
  get flangeStyle(): string {
    return this.customedProps.systemType
  }
  getRefDuct(): DbAirDuct[] {
    return this.customedProps.endPoints.flatMap(({ id }) => {
      const duct = linked(this, id)
      return isDbAirDuct(duct) ? duct : []
    })
  }
  /** Ducts at another height pass it by. */
  accepts(run: Run): boolean {
    return isAtLevelOf(run, this.getRefDuct())
  }

  // ----- its style -----

  protected abstract readonly kind: UnitKind
  protected abstract get shape(): UnitShape
  /** What it stores of a style. */
  protected abstract propsOf(unit: FittingUnit): Partial<P>
  /** In the style that its user has chosen for such ducts. */
  takeShape(shape: UnitShape): void {
    if (this.shape === shape) return
    const unit = usualUnit(this.kind, shape, this._drawing)
    this.updateCustomedProps((props) => {
      Object.assign(props, this.propsOf(unit))
      for (const end of props.endPoints) {
        const duct = linked(this, end.id)
        const height = shape === UnitShapeEnum.rect && isDbAirDuct(duct) && duct.customedProps.height
        if (height) end.thickness = height
        else delete end.thickness
      }
    })
    this.setAnew()
  }

  /** The straight piece that new mouths get here. */
  protected get stub(): number {
    return stubIn(this.parentId, this._drawing)
  }
  protected override get sizeKeys(): readonly string[] {
    return ['width', 'thickness']
  }
  width(port: number): number {
    return this.customedProps.endPoints[port].width
  }

  override getPassiveModels(source?: string): DbEntity[] {
    return passiveFlanges(this, source)
  }

  // ----- what it shows -----

  /** The walls between its mouths. */
  protected abstract walls(arms: readonly OutlineArm[], props: P): Stroke[]
  protected middles(_arms: readonly OutlineArm[], { position, endPoints }: P): Stroke[] {
    return endPoints.map(({ point }) => lineStroke(point, position))
  }
  /** All that is left of it as a single line. */
  protected middleLines(props: P): Stroke[] {
    return onLayer(props.midLineLayerId, this.middles(armsAround(props.position, props.endPoints), props))
  }
  override buildTemplateEntitiesAttributes(props: P): TemplateRecord[] {
    const { position, endPoints, systemType, endLineLayerId } = props
    if (!position || !(endPoints?.length > 1)) return []
    const arms = armsAround(position, endPoints)
    const strokes = [
      ...onLayer(endLineLayerId, arms.map(endLine)),
      ...this.walls(arms, props),
      ...this.middleLines(props),
    ]
    return toPlLine(strokes, this.attrs.layerId, systemType, this._drawing, this.parentId)
  }

  // ----- grips -----

  /** From the centre through the mouth. */
  protected gripBeyond(mouth: Point, from = this.customedProps.position): DuctGrip {
    return ductGrip(this, pointTowards(mouth, from, -gripDistance(this)))
  }

  // ----- panel -----

  /** The sizes of its ends by their letters; missing ones are left out. */
  protected sizesOf(keys: readonly ('width' | 'thickness')[]): DuctGeometry {
    const { endPoints } = this.customedProps
    const sizes = keys.flatMap((key) =>
      endPoints.map((end, port): [string, number | undefined] => [`${key}${letterOf(port)}`, end[key]]),
    )
    return Object.fromEntries(sizes.filter((entry): entry is [string, number] => Boolean(entry[1])))
  }
  /** The widths of ends are those of their ducts. */
  updateGeoAttrs(sizes: Readonly<Record<string, unknown>>): void {
    this.updateCustomedProps((props) => {
      props.endPoints.forEach((end, port) => {
        const [width, thickness] = ['width', 'thickness'].map((key) => Number(sizes[`${key}${letterOf(port)}`]))
        if (width > 0 && !this.id) end.width = width
        if (thickness > 0) end.thickness = thickness
      })
    })
  }
}

const letterOf = (port: number) => 'ABCD'[port]
