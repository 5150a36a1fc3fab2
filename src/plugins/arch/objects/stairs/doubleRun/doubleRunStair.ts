import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { scaling } from '#database/entities/base/motions.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, clamp, distance, midPoint, rotateVector, transform } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { ArchObjectNameEnum, ArchType } from '../../../shared/names.ts'
import { ArrowDimensionAlignment, isDbArrowDimension } from '../arrow/arrowDimension.ts'
import { adjustedRatios, type KeptPart, mirroredStair, ratioOf } from '../cut.ts'
import type { Refusal } from '../refusal.ts'
import { DbPlanStair } from '../stair.ts'
import { type LineStairProps, runLength } from '../straight/geoLineStair.ts'
import * as geo from './geoDoubleRunStair.ts'

type Kind = (typeof kinds)[number]
const kinds = [
  ...(['corner', 'corner', 'landingEdge', 'leftLanding', 'rightLanding', 'railTop', 'railFoot'] as const),
  ...(['leftSteps', 'leftWidth', 'rightSteps', 'rightWidth', 'leftCut', 'rightCut', 'middleCut'] as const),
]

const NARROWEST = 100

/** Without what is undefined, which no record can store. */
const plain = <T extends object>(record: T): T => JSON.parse(JSON.stringify(record))

const placed = (typeName: string, position: Point, customedProps: object): TemplateRecord => ({
  ...{ typeName, color: 'ByBlock', position, rotate: 0, sx: 1, sy: 1 },
  customedProps: plain(customedProps) as Record<string, unknown>,
})

/** Two runs side by side that meet at a landing, seen from above. */
export class DbDoubleRunStair extends DbPlanStair<geo.DoubleRunProps> {
  static override readonly typeName: string = ArchType.DOUBLE_RUN_STAIR
  static override readonly defaultProps = geo.defaultDoubleRun
  static override readonly sizes = ['ladderRoomWidth', 'benchWidth', 'stairHeight', 'stepHeight', 'stepWidth']
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.textStyleId', type: RefIdType.TextStyle }]

  // ----- content -----

  platformAttrs(props = this.customedProps): TemplateRecord {
    const { platformThickness, stairLandingType, platformWidth, ladderRoomWidth } = props
    const { benchWidth, handrailWidth, wellWidth, leftPlatformWidth, rightPlatformWidth } = props
    return placed(
      ArchType.STAIR_PLATFORM,
      { x: 0, y: 0 },
      {
        ...{ platingThickness: platformThickness, elevation: 1500, platformType: stairLandingType, platformWidth },
        ...{ platformLength: ladderRoomWidth, position: { x: 0, y: 0 }, benchWidth, handrailWidth, wellWidth },
        ...{ leftPlatformWidth, rightPlatformWidth },
      },
    )
  }
  getPlatformAttrs(props = this.customedProps): TemplateRecord[] {
    const { onlyLeftInsideHandrail, onlyRightInsideHandrail } = geo.omissions(props)
    const isHidden = onlyLeftInsideHandrail || onlyRightInsideHandrail
    return !isHidden && props.isOrNoStairLanding && props.platformWidth ? [this.platformAttrs(props)] : []
  }
  getLineStairAttrs(props = this.customedProps): TemplateRecord[] {
    return geo.shownRuns(props).map((run) => placed(ArchObjectNameEnum.LineStair, run.position, run.props))
  }
  getHandrailCutType(props = this.customedProps): KeptPart {
    return geo.handrailCutType(props)
  }
  getInsideHandrail(props = this.customedProps, cutType = geo.handrailCutType(props)): TemplateRecord[] {
    return geo.insideHandrails(props).map((rail) => handrailRecord(rail, cutType))
  }
  getOutsideHandrail(props = this.customedProps, cutType = geo.handrailCutType(props)): TemplateRecord[] {
    return geo.outsideHandrails(props).map((rail) => handrailRecord(rail, cutType))
  }
  getArrowDimension(props = this.customedProps): TemplateRecord[] {
    if (!props.upStairDirection) return []
    const { up, down } = geo.walkingPaths(props)
    const arrow = (upText: string, path?: Point[]): TemplateRecord[] => {
      if (!path) return []
      const { dataArray } = GeoPolyline.fromPoints(path, false)
      const alignment = ArrowDimensionAlignment.LINE_START_DOUBLE_TEXT
      const { textStyleId, drawingRatio, drawingRotate } = props
      const attrs = plain({ dataArray, upText, alignment, textStyleId, drawingRatio, drawingRotate })
      return [{ typeName: ArchObjectNameEnum.ArrowDimension, ...attrs }]
    }
    return [...arrow(props.upText, up), ...arrow(props.downText, down)]
  }

  getChildEntAttrs(props = this.customedProps) {
    return {
      platform: this.getPlatformAttrs(props),
      lineStair: this.getLineStairAttrs(props),
      arrowDims: this.getArrowDimension(props),
      InsideHandrail: this.getInsideHandrail(props),
      OutsideHandrail: this.getOutsideHandrail(props),
      evacuateRadius: [] as TemplateRecord[],
    }
  }
  override buildTemplateEntitiesAttributes(props: geo.DoubleRunProps): TemplateRecord[] {
    const { evacuateRadius, platform, lineStair, arrowDims, OutsideHandrail, InsideHandrail } =
      this.getChildEntAttrs(props)
    return [...evacuateRadius, ...platform, ...lineStair, ...arrowDims, ...OutsideHandrail, ...InsideHandrail]
  }

  /** Whether it is the right run that carries the cut, and its parameters. */
  getCutLinePosAndCutLineStair(): [boolean, LineStairProps] {
    const isRight = geo.isCutOnRight(this.customedProps)
    return [isRight, geo.bothRuns(this.customedProps)[Number(isRight)].props]
  }
  /** Closed, round the runs below the landing. */
  getLineStairFourPoints(): Point[] {
    const { oneRunStepNum, twoRunStepNum, stepWidth } = this.customedProps
    const [, , , start, end] = this.getGripPoints()
    const height = Math.max(oneRunStepNum, twoRunStepNum) * stepWidth
    const at = (x: number, y: number) => add(start, rotateVector({ x, y }, toRadian(this.attrs.rotate)))
    const width = distance(start, end)
    return [at(0, -height), at(0, 0), at(width, 0), at(width, -height), at(0, -height)]
  }

  override explodeModel(): DbEntity[] {
    const free = super.explodeModel()
    const { layerId } = this.attrs
    for (const entity of free)
      if (layerId && !isDbArrowDimension(entity)) entity.replaceAttrs({ ...entity.attrs, layerId })
    return free
  }

  // ----- grips -----

  override getRelativeGripPoints(): GripPoint[] {
    const { customedProps: props } = this
    const { ladderRoomWidth: width, leftPlatformWidth: left, rightPlatformWidth: right, benchWidth } = props
    const cut = geo.cutLineOf(props)
    const railTop = props.angleHandrailExtension - Math.min(left, right)
    const runs = geo.bothRuns(props).flatMap(({ isRight, position: { x, y }, props: flight }) => [
      { x: x + flight.width / 2, y },
      { x: isRight ? x : benchWidth, y: y + runLength(flight) / 2 },
    ])
    const points = [
      ...[
        { x: 0, y: 0 },
        { x: width, y: 0 },
        { x: width / 2, y: 0 },
      ],
      ...[
        { x: 0, y: -left },
        { x: width, y: -right },
      ],
      ...[
        { x: width / 2, y: railTop },
        { x: width / 2, y: geo.insideFoot(props) },
      ],
      ...runs,
      ...(cut ? [cut.start, cut.end, midPoint(cut.start, cut.end)] : []),
    ]
    return points.map((point, i) => ({ ...point, kind: kinds[i] }))
  }

  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity?: DbEntity): void {
    const origin = originEntity instanceof DbDoubleRunStair ? originEntity : this
    const { customedProps: props } = origin
    const own = origin.toOwnFrame(newPos)
    const what = kinds[index]
    if (what === 'corner') super.moveGripPointsAt(index, newPos, kind, originEntity)
    else if (what === 'landingEdge') {
      // The runs stay where they are.
      const by = Math.max(own.y, NARROWEST - Math.min(props.leftPlatformWidth, props.rightPlatformWidth))
      const leftPlatformWidth = props.leftPlatformWidth + by
      const rightPlatformWidth = props.rightPlatformWidth + by
      const platformWidth = Math.min(leftPlatformWidth, rightPlatformWidth)
      const customedProps = { ...props, leftPlatformWidth, rightPlatformWidth, platformWidth }
      this.replaceAttrs({ ...this.attrs, position: origin.toDrawing({ x: 0, y: by }), customedProps })
    } else {
      const next = dragged(props, what, own)
      if (next) this.writeProps(next)
    }
  }

  // ----- moving -----

  getMirrorInfo(p1: Point, p2: Point): Pick<Placement, 'position' | 'rotate'> {
    return mirroredStair(this.attrs, this.getGripPoints()[1], p1, p2)
  }
  /** A larger stair has larger parameters, also one that was enlarged as a picture. */
  override scale(basePoint: Point, factor: number): void {
    if (!(factor > 0)) return
    const { position, sx, sy } = this.attrs
    const customedProps = geo.scaledDoubleRun(this.customedProps, factor * Math.abs(sx))
    const place = { position: transform(position, scaling(basePoint, factor)), sx: Math.sign(sx), sy: Math.sign(sy) }
    this.replaceAttrs({ ...this.attrs, ...place, customedProps })
  }
  /** Turned into its place, with left and right exchanged. */
  override mirror(p1: Point, p2: Point): this {
    const { customedProps: props } = this
    const { leftCutRatio, rightCutRatio } = geo.cutRatiosOf(props)
    const customedProps = {
      ...props,
      upStairPosition: !props.upStairPosition,
      leftPlatformWidth: props.rightPlatformWidth,
      rightPlatformWidth: props.leftPlatformWidth,
      leftCutRatio: rightCutRatio,
      rightCutRatio: leftCutRatio,
    }
    this.replaceAttrs({ ...this.attrs, ...this.getMirrorInfo(p1, p2), customedProps })
    return this
  }

  // ----- properties -----

  protected override changed(key: string, value: unknown): geo.DoubleRunProps | Refusal {
    return geo.changedDoubleRun(this.customedProps, key, value)
  }
  handleStepSumChange(newVal: number): void {
    const next = geo.withStepSum(this.customedProps, newVal)
    if (next) this.writeProps(next)
  }

  override getProperty(): PropertyGroup[] {
    const reload = { reload: true }
    const count = (name: string, intlId: string) => ({ name, intlId, kind: 'number' as const, ...reload })
    const items: PropertyGroup['items'] = [
      lengthItem('ladderRoomWidth', 'arch.stair.wellRoom', reload),
      lengthItem('benchWidth', 'arch.stair.width', reload),
      lengthItem('wellWidth', 'arch.stair.well', reload),
      lengthItem('platformWidth', 'arch.stair.landingWidth', reload),
      lengthItem('stairHeight', 'arch.stair.height', reload),
      count('stepSum', 'arch.stair.stepNum'),
      count('oneRunStepNum', 'arch.stair.firstRun'),
      count('twoRunStepNum', 'arch.stair.secondRun'),
      lengthItem('stepHeight', 'arch.stair.stepHeight', reload),
      lengthItem('stepWidth', 'arch.stair.stepWidth'),
      count('numberOfCuttingSteps', 'arch.stair.cutStep'),
      lengthItem('handrailWidth', 'arch.stair.handrailWidth'),
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
}

const handrailRecord = ({ position, props }: geo.PlacedHandrail, cutType: KeptPart): TemplateRecord =>
  placed(ArchType.HANDRAIL, position, { ...props, cutType })

/** The parameters when a grip is drawn to a point of the stair's own frame. */
function dragged(props: geo.DoubleRunProps, kind: Kind, { x, y }: Point): geo.DoubleRunProps | undefined {
  const { ladderRoomWidth, leftPlatformWidth, rightPlatformWidth } = props
  const shallow = Math.min(leftPlatformWidth, rightPlatformWidth)
  if (kind === 'leftLanding' || kind === 'rightLanding') {
    const own = kind === 'leftLanding' ? 'leftPlatformWidth' : 'rightPlatformWidth'
    const next = { ...props, [own]: Math.max(NARROWEST, -y) }
    return { ...next, platformWidth: Math.min(next.leftPlatformWidth, next.rightPlatformWidth) }
  }
  if (kind === 'railTop') return { ...props, angleHandrailExtension: clamp(y + shallow, 0, shallow) }
  if (kind === 'railFoot') {
    const foot = geo.insideFoot({ ...props, handrailExtendsBetweenFloor: 0 })
    return { ...props, handrailExtendsBetweenFloor: Math.max(0, foot - y) }
  }
  if (kind === 'leftSteps' || kind === 'rightSteps') {
    const isRight = kind === 'rightSteps'
    const depth = isRight ? rightPlatformWidth : leftPlatformWidth
    const steps = Math.max(2, Math.round((-depth - y) / props.stepWidth) + 1)
    return geo.withRunSteps(props, isRight === props.upStairPosition, steps)
  }
  if (kind === 'leftWidth' || kind === 'rightWidth') {
    const width = kind === 'leftWidth' ? x : ladderRoomWidth - x
    return geo.withBench(props, clamp(width, NARROWEST, ladderRoomWidth / 2))
  }
  if (kind === 'middleCut') return geo.withCutStep(props, geo.stepAt(props, { x, y }))
  const { position, props: flight } = geo.bothRuns(props)[Number(geo.isCutOnRight(props))]
  const { leftCutRatio, rightCutRatio } = geo.cutRatiosOf(props)
  const ratio = ratioOf(y - position.y, runLength(flight))
  const { leftRatio, rightRatio } = adjustedRatios(ratio, (leftCutRatio + rightCutRatio) / 2, kind === 'leftCut')
  return { ...props, leftCutRatio: leftRatio, rightCutRatio: rightRatio }
}

export const isDbDoubleRunStair = (object: unknown): object is DbDoubleRunStair => object instanceof DbDoubleRunStair
