/*
 * Carries what fittings of ducts have in common, leaving the walls and the style to subclasses.
 * The ends in customedProps hold the sizes and the ids of the ducts, and from them come the drawn
 * strokes, the fields and the values of the panel. An edit in the panel changes the fitting at
 * once but only notes the typed sizes; handOn later passes these to the ducts and empties the
 * note. The followers added in onInitialized see to flanges and air systems.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { Recipe } from '#database/core/objects/record.ts'
import type { CustomAttrs, PropertyOptions } from '#database/entities/block/customBlockEntity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ParamField } from '#common/program/paramFields.ts'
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
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { LayerCategory, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { type DbAirDuct, isAtLevelOf, isDbAirDuct } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { type DuctGrip, ductGrip, gripDistance } from '../ducts/grips.ts'
import { centreLines, ductLayer, onLayer, toPlLine } from '../ducts/look.ts'
import { asNumbers } from '../ducts/numbers.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { usualUnit } from './choices.ts'
import { endFields, isRound, LETTERS, systemField } from './fields.ts'
import type { FittingUnit } from './geoFourWay.ts'
import { changeWithRoom, ductHeight, handOnSizes, type TypedSize, typedSizes } from './sizes.ts'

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

/**
 * The base's paths come first and must stay in the list, as this one replaces it in the class.
 */
export const ductFittingRefs: readonly RefPath[] = [
  ...DbFitting.refs,
  { path: 'customedProps.midLineLayerId', type: RefIdType.Layer },
  { path: 'customedProps.endLineLayerId', type: RefIdType.Layer },
]

/** What a panel asks for and shows: "widthA" and "thicknessA" for the first end. */
export type DuctGeometry = Record<string, number>

/** The base of elbows, tees and four-ways of ducts. */
export abstract class DbDuctFitting<P extends DuctFittingParams = DuctFittingParams>
  extends withFields(DbFitting<any>)
  implements Flanged, OfAirSystem
{
  static override readonly refs = ductFittingRefs

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFlanges, 'hosted')
    // The same follower is added for two phases, joints and areas.
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  override get customedProps(): P {
    return super.customedProps
  }
  /**
   * Narrows the recipe's type to P, which DbFitting<any> doesn't know; the work is done by the
   * base.
   */
  override updateCustomedProps(recipe: Recipe<P>, skipNotifyChanged?: boolean): void {
    super.updateCustomedProps(recipe, skipNotifyChanged)
  }
  override beforeSetAttrs(record: CustomAttrs<P>): CustomAttrs<P> {
    const filled = super.beforeSetAttrs(record)
    const { endPoints = [] } = filled.customedProps
    const ends = (endPoints as DuctEnd[]).map((end) => asNumbers(end, ['width', 'thickness']))
    // Compared by identity: the record gets new props only if asNumbers gave back another object
    // for some end. The copy leaves the props object that came in as it was.
    if (ends.some((end, i) => end !== endPoints[i])) filled.customedProps = { ...filled.customedProps, endPoints: ends }
    return filled
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.systemType, LayerCategory.airDuct, this._drawing)
  }
  get flangeStyle(): string {
    return this.customedProps.systemType
  }
  /**
   * Answers for the props handed in, which need not be the current ones.
   */
  systemIn({ systemType }: P): string {
    return systemType
  }
  takeSystem(system: string): void {
    this.updateCustomedProps((props) => void (props.systemType = system))
  }
  /**
   * Open ends and ends at other objects drop out, so the list can be shorter than endPoints and
   * its index is not a port.
   */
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
    // With the shape unchanged nothing is touched, so a style given to this one fitting outlives a
    // later change of the user's usual style.
    if (this.shape === shape) return
    const unit = usualUnit(this.kind, shape, this._drawing)
    this.updateCustomedProps((props) => {
      Object.assign(props, this.propsOf(unit))
      for (const end of props.endPoints) {
        const duct = linked(this, end.id)
        // Becoming rectangular, an end at a duct 320 high gets a thickness of 320. For a round
        // shape, or an end without a duct, this is false or undefined and the old thickness is
        // deleted.
        const height = shape === UnitShapeEnum.rect && isDbAirDuct(duct) && duct.customedProps.height
        if (height) end.thickness = height
        else delete end.thickness
      }
    })
    // Comes after the style and the thicknesses are stored, so that it works with both.
    this.setAnew()
  }

  /** The straight piece that new mouths get here. */
  protected get stub(): number {
    return stubIn(this.parentId, this._drawing)
  }
  protected override get sizeKeys(): readonly string[] {
    return ['width', 'thickness']
  }
  /**
   * Throws for a port that has no end.
   */
  width(port: number): number {
    return this.customedProps.endPoints[port].width
  }

  override getPassiveModels(source?: string): DbEntity[] {
    return passiveFlanges(this, source)
  }

  // ----- what it shows -----

  /** The walls between its mouths. */
  protected abstract walls(arms: readonly OutlineArm[], props: P): Stroke[]
  /**
   * One line from each mouth to the centre; a subclass may override this for another course.
   */
  protected middles(_arms: readonly OutlineArm[], { position, endPoints }: P): Stroke[] {
    return endPoints.map(({ point }) => lineStroke(point, position))
  }
  /** All that is left of it as a single line. */
  protected middleLines(props: P): Stroke[] {
    const strokes = this.middles(armsAround(props.position, props.endPoints), props)
    return centreLines(props.midLineLayerId, strokes, this._drawing, this.parentId)
  }
  override buildTemplateEntitiesAttributes(props: P): TemplateRecord[] {
    const { position, endPoints, systemType, endLineLayerId } = props
    // A fitting without a centre or with fewer than two ends shows nothing. Comparing this way
    // round also catches missing endPoints, as undefined > 1 is false.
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
    // The negative distance leads away from the centre: with the centre at 0, the mouth at 300 and
    // a distance of 50, the grip lies at 350.
    return ductGrip(this, pointTowards(mouth, from, -gripDistance(this)))
  }

  // ----- panel and property palette -----

  /** What its style asks for. */
  protected abstract get styleFields(): readonly ParamField<any>[]
  protected abstract get styleValues(): Record<string, unknown>
  protected abstract changeStyle(values: Readonly<Record<string, unknown>>): void

  get fields(): readonly ParamField<any>[] {
    const sizes = endFields(this.customedProps.endPoints.length)
    // Built at each access, since the number of ends and the shape can change. A round fitting is
    // asked for widths only.
    return [systemField('systemType'), ...this.styleFields, ...(isRound(this.shape) ? widthsOf(sizes) : sizes)]
  }
  override panelValues(): Record<string, unknown> {
    return { systemType: this.customedProps.systemType, ...this.styleValues, ...this.getGeoAttrs() }
  }
  override getProperty(options?: PropertyOptions): PropertyGroup[] {
    // Set after the spread, so a caller's withShapes has no effect.
    return super.getProperty({ ...options, withShapes: false })
  }
  abstract getGeoAttrs(): DuctGeometry
  /** The sizes of its ends by their letters; missing ones are left out. */
  protected sizesOf(keys: readonly ('width' | 'thickness')[]): DuctGeometry {
    const { endPoints } = this.customedProps
    // The height that ductHeight gives for the port goes before the thickness stored at the end,
    // which serves when there is none. Two ends 500 and 320 wide give widthA 500 and widthB 320.
    const sizes = keys.flatMap((key) =>
      endPoints.map((end, port): [string, number | undefined] => [
        `${key}${LETTERS[port]}`,
        (key === 'thickness' && ductHeight(this, port)) || end[key],
      ]),
    )
    // Zero is left out just as undefined is.
    return Object.fromEntries(sizes.filter((entry): entry is [string, number] => Boolean(entry[1])))
  }

  /**
   * Sizes typed since the last handOn. They live outside the props and are gathered over several
   * edits.
   */
  private typed: TypedSize[] = []
  /** Those of ends in which ducts lie are the sizes of these ducts, which follow at the commit. */
  updateGeoAttrs(values: Readonly<Record<string, unknown>>): void {
    const sizes = typedSizes(values, this.customedProps.endPoints.length)
    if (!sizes.length) return
    this.typed.push(...sizes)
    this.updateCustomedProps(({ endPoints }) => {
      for (const { port, width, height } of sizes) {
        // A size that is missing or zero leaves the stored one as it is, so typing a width alone
        // keeps the height.
        if (width) endPoints[port].width = width
        if (height) endPoints[port].thickness = height
      }
    })
  }
  override editEntityByUIParams({ systemType, ...values }: Record<string, unknown>): void {
    // Lies outside the change that is tried below, so the system is taken even when the sizes find
    // no room.
    if (systemType) this.takeSystem(String(systemType))
    // A copy is needed, because updateGeoAttrs pushes into the same array.
    const typed = [...this.typed]
    const hasRoom = changeWithRoom(this, () => {
      this.changeStyle(values)
      this.updateGeoAttrs(values)
      this.setAnew()
    })
    // Sizes that found no room must not reach the ducts at the commit; those from earlier edits
    // stay noted.
    if (!hasRoom) this.typed = typed
  }
  handOn(changes: PendingChanges): void {
    // The splice empties the list as it hands it over, so no size is passed on twice.
    handOnSizes(this, this.typed.splice(0), changes)
  }
}

/**
 * Relies on the naming of the fields: widthA stays, thicknessA goes.
 */
const widthsOf = <F extends ParamField<any>>(fields: readonly F[]): F[] =>
  fields.filter(({ field }) => field.startsWith('width'))
