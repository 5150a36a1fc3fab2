import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, along, dot, leftNormal, midPoint, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import type { Arm, Joint, Run } from '#plugins/shared/fittings/contacts.ts'
import { DbBaseFitting, movedJoint } from '#plugins/shared/fittings/fitting.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { HvacType, LayerCategory, SystemNameEnum, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { isAtLevelOf } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { type DuctGrip, ductGrip, gripDistance } from '../ducts/grips.ts'
import { ductLayer, onLayer, toPlLine } from '../ducts/look.ts'
import { isDoubleArc, middlesOf, zigZagStrokes } from './geoZigZag.ts'

export interface ZigZagBendParams {
  /** One of `ZigZagStyleEnum`; two elbows are objects of their own. */
  style: string
  points: Point[]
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
  midLayerId?: string
  endLayerId?: string
}

const refs: readonly RefPath[] = [
  { path: 'customedProps.partnerIds[]', lone: 'drop' },
  ...['mid', 'end'].map((part) => ({ path: `customedProps.${part}LayerId`, type: RefIdType.Layer })),
]

/** Leads a duct into a parallel one beside it. */
export class DbZigZagBend extends DbBaseFitting<ZigZagBendParams> implements Flanged {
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
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.systemType, LayerCategory.airDuct, this._drawing)
  }
  get flangeStyle(): string {
    return this.customedProps.systemType
  }

  // ----- its place -----

  protected jointOf({ customedProps }: CustomAttrs<ZigZagBendParams>): Joint {
    const { points, diameter: width, partnerIds } = customedProps
    if (points.length < 5) return { center: { x: 0, y: 0 }, mouths: [] }
    const [first, turn, back, last] = middlesOf(customedProps)
    const mouth = (point: Point, inside: Point, port: number) => ({
      ...{ point, way: unit(sub(point, inside)), width },
      partnerId: partnerIds[port] || undefined,
    })
    return { center: midPoint(first, last), mouths: [mouth(first, turn, 0), mouth(last, back, 1)] }
  }
  /** Its shape stays: it goes where its centre goes, as wide as its first duct. */
  setJoint({ center, mouths }: Joint): void {
    const offset = sub(center, this.joint.center)
    this.updateCustomedProps((props) => {
      const { width, way } = mouths[0]
      if (width !== props.diameter && !isDoubleArc(props.style)) {
        const left = leftNormal(way)
        const side = dot(sub(props.points[0], props.points[1]), left) < 0 ? -1 : 1
        props.points = middlesOf(props).flatMap((middle) => [
          along(middle, left, (side * width) / 2),
          along(middle, left, (-side * width) / 2),
        ])
      }
      props.diameter = width
      props.points = props.points.map((point) => add(point, offset))
      props.centers = props.centers?.map((point) => add(point, offset))
      props.partnerIds = mouths.map(({ partnerId }) => partnerId ?? null)
    })
  }
  fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    const { joint } = this
    const isSame = arms.every(({ way }, i) => dot(way, joint.mouths[i].way) > 1 - 1e-8)
    const [{ width }] = arms
    const { mouths } = movedJoint(joint, center)
    return isSame ? { center, mouths: mouths.map((mouth) => ({ ...mouth, width })) } : undefined
  }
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
    const { factor } = similarityOf(tf()) ?? { factor: 1 }
    if (factor !== 1)
      this.updateCustomedProps((props) => {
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
      [...onLayer(props.midLayerId, middles), ...walls],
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
    const offset = sub(newPos, ends[index ? 3 : 0])
    this.updateCustomedProps((props) => {
      props.points = customedProps.points.map((point) => add(point, offset))
      props.centers = customedProps.centers?.map((point) => add(point, offset))
    })
  }
  override getCommandGripPoints(): DuctGrip[] {
    const [first, turn, back, last] = middlesOf(this.customedProps)
    return [
      ductGrip(this, pointTowards(first, turn, -gripDistance(this))),
      ductGrip(this, pointTowards(last, back, -gripDistance(this))),
    ]
  }
}

export const isDbZigZagBend = (object: unknown): object is DbZigZagBend => object instanceof DbZigZagBend
