/*
 * Holds an offset bend as points along its two sides and derives the rest from them: the middles,
 * the two mouths, the strokes and the grips. Neighbours move or widen it through `setJoint`, which
 * keeps its form, while values typed in the panel lay it out anew between its present ends. Such a
 * change is kept only if the ducts can follow. The typed width and height then wait in `typed`
 * until `handOn` passes them to what is tied to the mouths.
 */
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { Recipe } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import type { CustomAttrs, PropertyOptions } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, along, dot, leftNormal, midPoint, negate, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import type { Arm, Joint, Run } from '#plugins/shared/fittings/contacts.ts'
import { DbBaseFitting, movedJoint } from '#plugins/shared/fittings/fitting.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { HvacType, LayerCategory, SystemNameEnum, UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { isAtLevelOf } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { type DuctGrip, ductGrip, gripDistance } from '../ducts/grips.ts'
import { centreLines, ductLayer, toPlLine } from '../ducts/look.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { offsetFields, sizeLimits, styleField, systemField } from './fields.ts'
import { getZigZagLength, isDoubleArc, layZigZag, middlesOf, type ZigZagPlan, zigZagStrokes } from './geoZigZag.ts'
import { changeWithRoom, ductHeight, handOnSizes, type TypedSize } from './sizes.ts'
import { ZigZagStyleEnum } from './zigZagStyles.ts'

export interface ZigZagBendParams {
  /** One of `ZigZagStyleEnum`; two elbows are objects of their own. */
  style: string
  /**
   * In pairs, one point on either side of the middle line. Fewer than five mean that there is no
   * shape yet.
   */
  points: Point[]
  /**
   * Moved together with `points`, or the two would come apart.
   */
  centers?: Point[]
  /** Its width. */
  diameter: number
  /** Degrees. */
  angle: number
  crossSectionType: UnitShape
  /** Its air system. */
  systemType: string
  /** What begins at its first and at its last end. */
  partnerIds: (string | null)[]
  /**
   * The layer for its centre lines.
   */
  midLayerId?: string
  endLayerId?: string
}

/**
 * What the panel sends. `widthA` is stored as `diameter`; `thicknessA` isn't stored in the bend at
 * all, but handed to its ducts.
 */
export interface BendValues {
  systemType: string
  style: string
  /** Degrees. */
  elbowAngle: number
  /**
   * Goes before `elbowAngle` when both are given.
   */
  length: number
  widthA: number
  thicknessA: number
}

const refs: readonly RefPath[] = [
  { path: 'customedProps.partnerIds[]', lone: 'drop' },
  ...['mid', 'end'].map((part) => ({ path: `customedProps.${part}LayerId`, type: RefIdType.Layer })),
]

/** Leads a duct into a parallel one beside it. */
export class DbZigZagBend extends withFields(DbBaseFitting<any>) implements Flanged, OfAirSystem {
  static override readonly typeName = HvacType.ZIG_ZAG_BEND
  static override readonly points = ['points[]', 'centers[]']
  static override readonly refs = refs
  static override readonly defaultProps = {
    ...{ diameter: 0, points: [], angle: 0, style: '', partnerIds: [] },
    ...{ crossSectionType: UnitShapeEnum.rect, systemType: SystemNameEnum.Pressurization },
  }

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFlanges, 'hosted')
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  override get customedProps(): ZigZagBendParams {
    return super.customedProps
  }
  override updateCustomedProps(recipe: Recipe<ZigZagBendParams>, skipNotifyChanged?: boolean): void {
    super.updateCustomedProps(recipe, skipNotifyChanged)
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.systemType, LayerCategory.airDuct, this._drawing)
  }
  get flangeStyle(): string {
    return this.customedProps.systemType
  }
  systemIn({ systemType }: ZigZagBendParams): string {
    return systemType
  }
  takeSystem(system: string): void {
    this.updateCustomedProps((props) => void (props.systemType = system))
  }

  // ----- its place -----

  protected jointOf({ customedProps }: CustomAttrs<ZigZagBendParams>): Joint {
    const { points, diameter: width, partnerIds } = customedProps
    // The default has no points, and a bend without a shape must not offer mouths that something
    // could be tied to.
    if (points.length < 5) return { center: { x: 0, y: 0 }, mouths: [] }
    const [first, turn, back, last] = middlesOf(customedProps)
    // `way` leads out of the bend, from the inner middle to the end. An empty partner id becomes
    // undefined.
    const mouth = (point: Point, inside: Point, port: number) => ({
      ...{ point, way: unit(sub(point, inside)), width },
      partnerId: partnerIds[port] || undefined,
    })
    return { center: midPoint(first, last), mouths: [mouth(first, turn, 0), mouth(last, back, 1)] }
  }
  /** Its shape stays: it goes where its centre goes, as wide as its first duct. */
  setJoint({ center, mouths }: Joint): void {
    // Has to be read before the properties change, as the present centre is derived from the
    // points.
    const offset = sub(center, this.joint.center)
    this.updateCustomedProps((props) => {
      const { width, way } = mouths[0]
      // For styles other than the double arc the side points are set anew about the same middles.
      // With a width of 400 they lie 200 to either side, along the normal of the first mouth. A
      // double arc keeps its points here.
      if (width !== props.diameter && !isDoubleArc(props.style)) {
        const left = leftNormal(way)
        // Tells on which side the first point of a pair lies, so that the order within the pairs
        // stays as it was. Otherwise the two walls would change places.
        const side = dot(sub(props.points[0], props.points[1]), left) < 0 ? -1 : 1
        props.points = middlesOf(props).flatMap((middle) => [
          along(middle, left, (side * width) / 2),
          along(middle, left, (-side * width) / 2),
        ])
      }
      // Only now, since the comparison above needs the old width.
      props.diameter = width
      props.points = props.points.map((point) => add(point, offset))
      props.centers = props.centers?.map((point) => add(point, offset))
      props.partnerIds = mouths.map(({ partnerId }) => partnerId ?? null)
    })
  }
  /**
   * A bend can be moved and widened, but not turned: each arm must point the way of its mouth, to
   * within about 0.008 degrees. Needs at least one arm and no more arms than mouths; the width of
   * the first one is given to both mouths.
   */
  fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    const { joint } = this
    const isSame = arms.every(({ way }, i) => dot(way, joint.mouths[i].way) > 1 - 1e-8)
    const [{ width }] = arms
    const { mouths } = movedJoint(joint, center)
    return isSame ? { center, mouths: mouths.map((mouth) => ({ ...mouth, width })) } : undefined
  }
  /**
   * Judged by the level of what is tied to its ends already.
   */
  accepts(run: Run): boolean {
    return isAtLevelOf(
      run,
      this.customedProps.partnerIds.map((id) => linked(this, id)),
    )
  }
  takeShape(shape: UnitShape): void {
    this.updateCustomedProps((props) => void (props.crossSectionType = shape))
  }
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    super.writePlacement(place, tf, skipChangedKeys)
    // A matrix that is no similarity has no single factor, so the width is then left alone.
    const { factor } = similarityOf(tf()) ?? { factor: 1 }
    if (factor !== 1)
      this.updateCustomedProps((props) => {
        // The width is a plain number and not among the `points` paths, so it is scaled here: 400
        // becomes 800 with a factor of 2.
        props.diameter *= factor
      }, skipChangedKeys)
  }
  override getPassiveModels(source?: string): DbEntity[] {
    return passiveFlanges(this, source)
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes(props: ZigZagBendParams): TemplateRecord[] {
    if (props.points.length < 5) return []
    const { walls, middles } = zigZagStrokes(props)
    return toPlLine(
      [...centreLines(props.midLayerId, middles, this._drawing, this.parentId), ...walls],
      this.attrs.layerId,
      props.systemType,
      this._drawing,
      this.parentId,
    )
  }

  override getRelativeGripPoints(): GripPoint[] {
    const [first, , , last] = middlesOf(this.customedProps)
    return [first, last]
  }
  /** Both move the whole bend. */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, origin: DbEntity = this): void {
    const { customedProps } = origin as this
    const ends = middlesOf(customedProps)
    // Index 0 is the first end, another index the last, which is the fourth of the middles.
    const offset = sub(newPos, ends[index ? 3 : 0])
    this.updateCustomedProps((props) => {
      // Counted from the points of `origin`, not from those it has now. While dragging, the
      // offsets of successive moves therefore don't add up.
      props.points = customedProps.points.map((point) => add(point, offset))
      props.centers = customedProps.centers?.map((point) => add(point, offset))
    })
  }
  override getCommandGripPoints(): DuctGrip[] {
    const [first, turn, back, last] = middlesOf(this.customedProps)
    // The negative distance puts the grips outside, beyond the ends and away from the inner
    // middles.
    return [
      ductGrip(this, pointTowards(first, turn, -gripDistance(this))),
      ductGrip(this, pointTowards(last, back, -gripDistance(this))),
    ]
  }

  // ----- panel and property palette -----

  get fields(): readonly ParamField<any>[] {
    // The first of the shared offset fields is left out. The conditions of the next two are
    // removed, so that angle and length are shown together.
    const [angle, length] = offsetFields.slice(1).map((field) => ({ ...field, when: undefined }))
    const { crossSectionType } = this.customedProps
    const style = styleField(UnitKinds.zElbow, crossSectionType, 'style')
    // Two elbows are objects of their own.
    const options = style.options?.filter(({ value }) => value !== ZigZagStyleEnum.twoElbows)
    const [width, height] = [
      { field: 'widthA', message: 'word.width', default: 400, ...sizeLimits },
      { field: 'thicknessA', message: 'word.height', default: 200, ...sizeLimits },
    ]
    // The height is offered only where a rectangular duct is tied to one of the ends, since the
    // bend has none of its own.
    return [systemField('systemType'), { ...style, options }, angle, length, width, ...(this.height ? [height] : [])]
  }
  private get height(): number | undefined {
    // The duct at the first end goes before the one at the last.
    return ductHeight(this, 0) ?? ductHeight(this, 1)
  }
  override panelValues(): Record<string, unknown> {
    const { systemType, style, angle, diameter: widthA } = this.customedProps
    // Rounded for reading only; the stored angle and points stay exact.
    return {
      ...{ systemType, style, widthA, thicknessA: this.height },
      elbowAngle: Math.round(angle * 100) / 100,
      length: Math.round(getZigZagLength(this.customedProps)),
    }
  }
  override getProperty(options?: PropertyOptions): PropertyGroup[] {
    return super.getProperty({ ...options, withShapes: false })
  }

  /** Anew from its first end to the line on which it ends; nothing when it can't lead there like this. */
  layAnew({ style, length, elbowAngle, widthA }: Partial<BendValues>): ZigZagPlan | undefined {
    const { customedProps: now, joint, parentId, drawing } = this
    const [first, , , last] = middlesOf(now)
    // The mouth points out of the bend, so its opposite leads from the first end into it.
    const way = negate(joint.mouths[0].way)
    // What wasn't typed stays as it is now.
    const wish = { style: style ?? now.style, width: widthA ?? now.diameter, stub: stubIn(parentId, drawing) }
    const lay = (by: { length: number } | { angle: number }) => layZigZag(first, way, last, { ...wish, ...by })
    // A zero counts as not given, here and for the angle.
    if (length) return lay({ length })
    if (elbowAngle) return lay({ angle: elbowAngle })
    // In another style it stays between its ducts, where that can be built.
    return (style && lay({ length: getZigZagLength(now) })) || lay({ angle: now.angle })
  }
  /**
   * Sizes that were typed but not yet handed on. `editEntityByUIParams` adds to them and `handOn`
   * takes them out.
   */
  private typed: TypedSize[] = []
  override editEntityByUIParams({ systemType, ...values }: Partial<BendValues>): void {
    // The system needs no room, so it stays changed even if the shape is refused below.
    if (systemType) this.takeSystem(systemType)
    const { style, length, elbowAngle, widthA: width, thicknessA: height } = values
    // A height alone leaves the shape as it is and goes straight to the ducts.
    if (style || length || elbowAngle || width) {
      const shape = this.layAnew(values)
      // Returns before the sizes are noted, or the ducts would take over a width that the bend
      // doesn't have.
      if (!shape) {
        tell('hvac.zigZag.tooNarrow', {}, 'warning')
        return
      }
      // `centers` is always written: a shape without any would otherwise keep those of the style
      // before.
      const write = () =>
        this.updateCustomedProps((props) => void Object.assign(props, shape, { centers: shape.centers ?? [] }))
      // This calls `write` itself and puts the old attributes back when the ducts can't follow.
      // Nothing is handed on then.
      if (!changeWithRoom(this, write)) return
    }
    // Both ends get the same size: a width of 500 is noted for port 0 and for port 1.
    if (width || height) this.typed.push(...[0, 1].map((port) => ({ port, width, height })))
  }
  handOn(changes: PendingChanges): void {
    // `splice(0)` empties the list while reading it, so a size is handed on once and not again
    // with a later commit.
    handOnSizes(this, this.typed.splice(0), changes)
  }
}

export const isDbZigZagBend = (object: unknown): object is DbZigZagBend => object instanceof DbZigZagBend
