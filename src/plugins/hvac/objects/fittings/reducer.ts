/*
 * Keeps a reducer as two end lines and derives the rest from them: its joint, its drawn lines, its
 * grips and its panel values. Changes of place or width take the way back: they alter the mouths
 * of the joint, and setJoint turns these into end lines again. Mouth, end line, grip and port
 * share one index, so their order must stay the same throughout. Sizes typed in the panel are also
 * collected until handOn passes them on.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { Recipe } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import type { CustomAttrs, PropertyOptions } from '#database/entities/block/customBlockEntity.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, midPoint, sub } from '#geometry/base/vec.ts'
import type { Arm, Joint, Run } from '#plugins/shared/fittings/contacts.ts'
import { DbBaseFitting, fitStraight } from '#plugins/shared/fittings/fitting.ts'
import { chain } from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { HvacType, LayerCategory, SystemNameEnum } from '../../names.ts'
import { isAtLevelOf, isDbAirDuct } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { type DuctGrip, ductGrip, gripDistance } from '../ducts/grips.ts'
import { centreLines, ductLayer, onLayer, toPlLine } from '../ducts/look.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { endFields, LETTERS, systemField } from './fields.ts'
import { endAcross, endMiddle, type ReducerEnd, wayOut } from './geoReducer.ts'
import { changeWithRoom, ductHeight, handOnSizes, type TypedSize, typedSizes } from './sizes.ts'

export interface ReducerParams {
  /**
   * Two of them, or none as long as it has no place. Both are laid in the direction from the first
   * to the second, so their left points are on the same side.
   */
  endLines: ReducerEnd[]
  /** Its air system. */
  systemType: string
  endLineLayerId?: string
  midLineLayerId?: string
  sideLineLayerId?: string
}

/**
 * The paths repeat the names of the fields in ReducerParams, the layer ones put together from
 * their first part: rename them in both places.
 */
const refs: readonly RefPath[] = [
  { path: 'customedProps.endLines[].partnerID', lone: 'drop' },
  ...['end', 'mid', 'side'].map((part) => ({ path: `customedProps.${part}LineLayerId`, type: RefIdType.Layer })),
]

/** Between its ends, at least. */
const SHORTEST = 1

/** Between two ducts that aren't equally wide. They are in line, or lie beside each other so that one side is flat. */
export class DbReducer extends withFields(DbBaseFitting<any>) implements Flanged, OfAirSystem {
  static override readonly typeName = HvacType.REDUCER
  static override readonly points = ['endLines[].leftPoint', 'endLines[].rightPoint']
  static override readonly refs = refs
  static override readonly defaultProps = { endLines: [], systemType: SystemNameEnum.Pressurization }

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFlanges, 'hosted')
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  /**
   * This getter and the method below just narrow the type, as the base class is taken with any.
   */
  override get customedProps(): ReducerParams {
    return super.customedProps
  }
  override updateCustomedProps(recipe: Recipe<ReducerParams>, skipNotifyChanged?: boolean): void {
    super.updateCustomedProps(recipe, skipNotifyChanged)
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.systemType, LayerCategory.airDuct, this._drawing)
  }
  get flangeStyle(): string {
    return this.customedProps.systemType
  }
  /**
   * Reads the props it is given, not its own, so it can also answer for another state of them.
   */
  systemIn({ systemType }: ReducerParams): string {
    return systemType
  }
  takeSystem(system: string): void {
    // The void keeps the assigned string from becoming the result of the recipe.
    this.updateCustomedProps((props) => void (props.systemType = system))
  }

  // ----- its place -----

  protected jointOf({ customedProps: { endLines } }: CustomAttrs<ReducerParams>): Joint {
    // Without two ends there is no direction to work out, so it has no mouths and the origin
    // stands in as its centre.
    if (endLines.length < 2) return { center: { x: 0, y: 0 }, mouths: [] }
    const middles = endLines.map(endMiddle)
    // The width is measured between the points of an end, not read from its thickness. A way out
    // needs the other end too, hence 1 - i.
    const mouths = endLines.map(({ leftPoint, rightPoint, partnerID: partnerId }, i) => ({
      ...{ point: middles[i], way: wayOut(endLines[i], endLines[1 - i]), partnerId },
      width: distance(leftPoint, rightPoint),
    }))
    return { center: midPoint(middles[0], middles[1]), mouths }
  }
  setJoint({ mouths }: Joint): void {
    // Needs a mouth for each stored end. The centre of the joint isn't read, as jointOf works it
    // out again from the ends.
    this.updateCustomedProps((props) => {
      props.endLines.forEach((end, i) => {
        const { point, way, width, partnerId } = mouths[i]
        // Goes inwards along its own way, not to the middle of the other end. With mouths at (0,
        // 0) and (300, 50) and a flat side, aiming at the other middle would tilt the end line;
        // this keeps it square to the duct.
        const inside = along(point, way, -distance(point, mouths[1 - i].point))
        Object.assign(end, endAcross(point, inside, i === 0, width), { thickness: width })
        if (partnerId) end.partnerID = partnerId
        else delete end.partnerID
      })
    })
  }
  fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    return fitStraight(this.joint, center, arms)
  }
  accepts(run: Run): boolean {
    return isAtLevelOf(
      run,
      this.customedProps.endLines.map(({ partnerID }) => linked(this, partnerID)),
    )
  }
  takeShape(): void {
    this.updateCustomedProps(({ endLines }) => {
      for (const end of endLines) {
        const duct = linked(this, end.partnerID)
        // An end without a duct keeps the section it had.
        if (isDbAirDuct(duct)) end.section = duct.customedProps.crossSectionType
      }
    })
  }

  override getPassiveModels(source?: string): DbEntity[] {
    return passiveFlanges(this, source)
  }

  // ----- what it shows -----

  override buildTemplateEntitiesAttributes(props: ReducerParams): TemplateRecord[] {
    const { endLines, endLineLayerId, midLineLayerId, sideLineLayerId, systemType } = props
    const [a, b] = endLines
    // A reducer without both ends draws nothing.
    if (!b) return []
    // Left is joined to left and right to right. The sides don't cross because endAcross lays both
    // ends in the same direction.
    const strokes = [
      ...onLayer(
        endLineLayerId,
        endLines.flatMap(({ leftPoint, rightPoint }) => chain(leftPoint, rightPoint)),
      ),
      ...onLayer(sideLineLayerId, [...chain(a.leftPoint, b.leftPoint), ...chain(a.rightPoint, b.rightPoint)]),
      ...centreLines(midLineLayerId, chain(endMiddle(a), endMiddle(b)), this._drawing, this.parentId),
    ]
    return toPlLine(strokes, this.attrs.layerId, systemType, this._drawing, this.parentId)
  }

  // ----- grips: its ends, by which it becomes longer -----

  override getRelativeGripPoints(): GripPoint[] {
    return this.customedProps.endLines.map(endMiddle)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { center, mouths } = this.joint
    const { point, way } = mouths[index]
    // Just the part of the pull along the way out counts. With a way of (1, 0), a drag from (300,
    // 0) to (350, 80) makes it 50 longer; a drag inwards gives a negative number.
    const longer = dot(sub(newPos, point), way)
    // A pull that would leave less than SHORTEST between the middles is ignored as a whole, not
    // cut down to what fits.
    if (distance(point, mouths[1 - index].point) + longer < SHORTEST) return
    // The method with copies the array, so the joint that was read stays as it is. The other end
    // doesn't move.
    this.setJoint({ center, mouths: mouths.with(index, { ...mouths[index], point: along(point, way, longer) }) })
  }
  override getCommandGripPoints(): DuctGrip[] {
    // Set off outwards from the mouths, so they don't cover the grips that change the length.
    return this.joint.mouths.map(({ point, way }) => ductGrip(this, along(point, way, gripDistance(this))))
  }

  // ----- panel and property palette -----

  /** It has no height of its own. */
  get fields(): readonly ParamField<any>[] {
    const heights = this.customedProps.endLines.map((_, port) => ductHeight(this, port))
    // Counts on two fields for each port, the width first. The even ones stay; an odd one, such as
    // 3 for port 1, stays if a height was found at that port.
    const sizes = endFields(heights.length, 'hvac.reducer').filter((_, i) => i % 2 === 0 || heights[i >> 1])
    return [systemField('systemType'), ...sizes]
  }
  override panelValues(): Record<string, unknown> {
    const sizes = this.joint.mouths.flatMap(({ width }, port) => [
      [`width${LETTERS[port]}`, Math.round(width * 1e6) / 1e6],
      [`thickness${LETTERS[port]}`, ductHeight(this, port)],
    ])
    return { systemType: this.customedProps.systemType, ...Object.fromEntries(sizes) }
  }
  override getProperty(options?: PropertyOptions): PropertyGroup[] {
    // Comes after the caller's options and therefore overrides a withShapes given there.
    return super.getProperty({ ...options, withShapes: false })
  }

  /**
   * Sizes typed since the last handOn.
   */
  private typed: TypedSize[] = []
  override editEntityByUIParams({ systemType, ...values }: Record<string, unknown>): void {
    // Taken on its own, so a new system stays even when the sizes below are refused.
    if (systemType) this.takeSystem(String(systemType))
    const { center, mouths } = this.joint
    const sizes = typedSizes(values, mouths.length)
    // A port for which no width was typed keeps the one it has.
    const widths = mouths.map((mouth, i) => ({
      ...mouth,
      width: sizes.find(({ port }) => port === i)?.width ?? mouth.width,
    }))
    // Sizes are remembered when changeWithRoom reports success; refused ones are not handed on
    // later. With nothing typed the joint isn't touched.
    if (sizes.length && changeWithRoom(this, () => this.setJoint({ center, mouths: widths }))) this.typed.push(...sizes)
  }
  handOn(changes: PendingChanges): void {
    // Taking them out with splice empties the list, so a second call has nothing left to hand on
    // twice.
    handOnSizes(this, this.typed.splice(0), changes)
  }
}

export const isDbReducer = (object: unknown): object is DbReducer => object instanceof DbReducer
