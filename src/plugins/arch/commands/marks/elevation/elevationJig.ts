/*
 * Asks for the points of an elevation mark, previews it and submits it, then starts again for the
 * next one. Each mark is measured from `zero`, which `countFrom` derives from the mark before it
 * or from one the user picks. The first mark asks for position, direction and, for two types, a
 * distance; its shape is kept in `given`, so later marks need a position only. `build` also leaves
 * the measured elevation in `measured`, from which the rows of storeys are made.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, leftNormal, sub } from '#geometry/base/vec.ts'
import type { DbElevationDimension } from '../../../objects/annotation/elevation/elevationDimension.ts'
import { ELEVATION_TYPE, type ElevationAttrs } from '../../../objects/annotation/elevation/elevationProps.ts'
import {
  contentsOf,
  type ElevationRow,
  getElevationData,
  updatePositionOffSet,
} from '../../../objects/annotation/elevation/values.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { plainField } from '../fields.ts'
import type { Heights } from './absolute.ts'
import { elevationLooks } from './elevationLooks.ts'
import { floorNumStyles, NO_NAMES, storeyRows, type Storeys } from './elevationRows.ts'
import { styleOf } from './elevationStyle.ts'
import { ShownRows } from './shownRows.ts'

interface ElevationParams
  extends Heights,
    Storeys,
    Pick<ElevationAttrs, 'type' | 'align' | 'fontSize' | 'floorBracket' | 'elevationBracket'> {
  /**
   * Empty when no style is chosen; `build` then leaves the attribute out.
   */
  textStyleId: string
}

const { BASELINE, LEAD, ALIGN } = ELEVATION_TYPE
/**
 * The first three are counts of points already given, as `nextPoint` receives them.
 */
const POSITION = 0
const DIRECTION = 1
const DISTANCE = 2
/**
 * Index of a grip of the mark, not a count of points.
 */
const DISTANCE_GRIP = 3
const hasSeveral = ({ floors }: ElevationParams) => floors > 1
const hasNames = ({ floorNumStyle }: ElevationParams) => floorNumStyle !== NO_NAMES
const isTyped = ({ manualInput }: ElevationParams) => manualInput
/**
 * The height of the ground floor matters only where typed elevations are converted.
 */
const isConverted = ({ manualInput, autoConvertAbso }: ElevationParams) => manualInput && autoConvertAbso
const isFree = ({ type }: ElevationParams) => type !== ALIGN

/** Levels that continue each other: each elevation counts from the mark before it. */
export class ElevationDimensionJig extends MarkJig<ElevationParams> {
  protected override readonly panelKey = 'ELEVATION_DIMENSION'
  /**
   * Must stand before `fields`, whose initializer hands this object to the field `rows`.
   */
  private readonly shown = new ShownRows()
  readonly fields = [
    ...elevationLooks,
    { field: 'manualInput', message: 'arch.elevation.manualInput', kind: 'switch', default: false },
    { ...plainField('elevation', 'word.elevation', '0'), when: isTyped },
    { ...plainField('absoluteElevation', 'arch.elevation.absolute', '0'), when: isTyped },
    { field: 'autoConvertAbso', message: 'arch.elevation.convert', kind: 'switch', default: false, when: isTyped },
    { ...plainField('conversionRelationship', 'arch.elevation.groundFloor', '0'), unit: 'm', when: isConverted },
    { field: 'floors', message: 'arch.elevation.count', kind: 'number', default: 1, min: 1, max: 50, step: 1 },
    {
      ...{ field: 'floorHeight', message: 'arch.elevation.floorHeight', kind: 'number', default: 3000, unit: 'mm' },
      when: hasSeveral,
    },
    {
      ...{ field: 'floorNumStyle', message: 'arch.elevation.floor', kind: 'select', default: NO_NAMES },
      options: floorNumStyles.map((value) => ({
        value,
        ...(value === NO_NAMES && { message: 'word.none' }),
      })),
    },
    {
      ...{ field: 'startFloorNum', message: 'arch.elevation.startFloor', kind: 'number', default: 1, step: 1 },
      when: hasNames,
    },
    { field: 'rows', message: 'arch.elevation.rows', kind: 'shownRows', default: [], shown: this.shown },
    { field: 'align', message: 'arch.elevation.align', kind: 'switch', default: false, when: isFree },
  ] as ParamField<ElevationParams>[]
  /** The mark from which this one counts, and the point of elevation zero that follows from it. */
  private reference?: Point
  private zero: Point = { x: 0, y: 0 }
  /** What the first mark was given; the others look alike. */
  private given?: Partial<ElevationAttrs>
  /**
   * While true, a click chooses a mark to count from instead of giving a point.
   */
  private isPickingBase = false
  /** Where the pointer was last. */
  private measured = '0'

  /**
   * The last elevation mark in the drawing becomes the first reference. Without one, `zero` stays
   * at the origin and no link is drawn.
   */
  override onPrepare(): void {
    super.onPrepare()
    this.showRows()
    const last = this.drawing.entities().findLast(isElevation)
    if (last) this.countFrom(last)
  }
  private countFrom(mark: DbElevationDimension): void {
    const { position } = mark.attrs
    this.reference = position
    // Rows run from the highest storey down, so the last one is the lowest, whose elevation
    // belongs to the mark's position. For rows 9.000, 6.000 and 3.000 the zero is found from
    // 3.000.
    this.zero = updatePositionOffSet(position, mark.getElevationAndFloorRows().at(-1)?.elevation ?? '0', this.drawing)
  }

  /**
   * Undefined means that no further point is needed. With `given` set that is so after one point,
   * for `BASELINE` and `LEAD` after three, for other types after two.
   */
  protected nextPoint(count: number): string | undefined {
    if (this.isPickingBase) return 'arch.elevationDimension.selectBaseElevation'
    if (this.given) return count ? undefined : 'arch.elevationDimension.selectNextPosition'
    const { type } = this.params
    if (count === POSITION) return 'arch.elevationDimension.selectPosition'
    if (count === DIRECTION) return 'arch.elevationDimension.selectDirection'
    if (count > DISTANCE || (type !== BASELINE && type !== LEAD)) return undefined
    return `arch.elevationDimension.select${type === BASELINE ? 'Baseline' : 'Leadline'}Position`
  }

  /**
   * Another base can be chosen only before the first point. Going back to stage 0 makes the jig
   * ask for the base mark instead of a position.
   */
  protected override keywordsFor(count: number): Keyword[] {
    if (count || this.isPickingBase) return []
    const handle = () => {
      this.isPickingBase = true
      this.resetStage(0)
    }
    return [{ intlId: 'arch.elevationDimension.otherBase', abbreviation: 'B', skipEnter: true, handle }]
  }

  private get isAligned(): boolean {
    return !!this.params.align || !isFree(this.params)
  }
  /** On the user's vertical through the mark before it. */
  private aligned(point: Point): Point {
    // Keeps only the part of the offset that runs along the view's vertical. In a view that is not
    // turned, a reference at (10, 0) and a point at (13, 5) give (10, 5).
    if (!this.isAligned || !this.reference) return point
    const up = leftNormal(unitAt(this.view.coordinate.currentAngle))
    return along(this.reference, up, dot(sub(point, this.reference), up))
  }

  /**
   * Returns plain attributes, not an entity. A temporary mark works out what direction and
   * distance mean for the shape, and the four resulting values are laid over the attributes.
   */
  protected build([point, direction, distance]: readonly Point[]): Placed {
    const { params } = this
    const { textStyleId, fixed, fontSize, floorBracket, elevationBracket } = params
    const look = { ...styleOf(params.type), fontSize, fixed, floorBracket, elevationBracket, align: this.isAligned }
    const position = this.aligned(point)
    const [measured] = getElevationData(position, this.zero, fixed, this.drawing)
    // Has to be set before `contentsOf`, because `rows` reads it when elevations are not typed.
    this.measured = measured.elevation
    const contents = contentsOf(look, this.rows)
    // `given` follows `look` so that the shape of the first mark wins; `position` comes last and
    // is always the new one.
    const attrs = {
      ...{ ...this.frame, ...look, ...this.given, position },
      ...{ elevationContent: contents.elevation, floorContent: contents.floor },
      ...(textStyleId && { textStyleId }),
    }
    const mark = this.drawing.createTempEntity<DbElevationDimension>(ArchObjectNameEnum.ElevationDimension, attrs)
    if (direction) mark.modifyDimension(direction)
    if (distance) mark.moveGripPointsAt(DISTANCE_GRIP, distance)
    const { upsideDown, backwards, leadLineDist, baseLineDist } = mark.attrs
    const shape = { upsideDown, backwards, leadLineDist, baseLineDist }
    return { typeName: ArchObjectNameEnum.ElevationDimension, ...attrs, ...shape }
  }

  private get rows(): ElevationRow[] {
    const { params, measured } = this
    // The typed or measured elevation is that of the lowest storey. Measured 3.000 with three
    // storeys of 3000 mm gives 9.000, 6.000 and 3.000, unless typed rows say otherwise.
    return storeyRows(params.manualInput ? params.elevation : measured, params)
  }

  private showRows(): void {
    this.shown.show(this.rows, this.params.manualInput)
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    // The link ends at the first point once there is one, and at the pointer before that.
    this.setPreviewEntity('link', this.isPickingBase ? undefined : this.linkTo(this.points[0] ?? point))
    if (this.isPickingBase) this.setPreviewEntity('mark')
    else super.onUpdate()
    // Comes last, so that the panel shows an elevation measured during this update.
    this.showRows()
  }

  private linkTo(point?: Point) {
    const { reference: from } = this
    if (!from || !point) return undefined
    const ends = { x1: from.x, y1: from.y, x2: point.x, y2: point.y }
    return { typeName: ObjectNameEnum.Line, ...ends, color: DEFAULT_COLOR.grey, lineType: 'DASHED' }
  }

  private markAt(point: Point): DbElevationDimension | undefined {
    // The mark is only read for its position and rows, so it need not be editable.
    return this.view.getSelectUtil().setRequireEditable(false).getEntitiesByPos(point).find(isElevation)
  }
  /**
   * While a base is being picked the answer is always false, so the click does not count as a
   * point of the new mark. A hit starts over at stage 0 with the new reference, and clearing
   * `given` makes the next mark ask for its direction again. A miss only shows the hint.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.isPickingBase) return super.canMoveToNextStage(stage, source)
    const picked = this.mousePos && this.markAt(this.mousePos)
    if (picked) {
      this.countFrom(picked)
      this.isPickingBase = false
      this.given = undefined
      this.resetStage(0)
    } else this.setHint(this.text('arch.elevationDimension.selectBaseElevation'))
    return false
  }

  /**
   * Submits the mark and begins the next one instead of ending.
   */
  protected override finish(): void {
    const mark = this.build(this.points)
    const { upsideDown, backwards, leadLineDist, baseLineDist } = mark as unknown as ElevationAttrs
    this.given = { upsideDown, backwards, leadLineDist, baseLineDist }
    void this.submit(mark)
    // `submit` is not awaited, so the next reference is read from a temporary copy rather than
    // from the stored mark.
    this.countFrom(this.drawing.createTempEntity<DbElevationDimension>(mark.typeName, { ...mark }))
    this.points = []
    this.resetStage(0)
  }

  protected override onParamsChanged(changes: Partial<ElevationParams>): void {
    // Another type may ask for more.
    if (changes.type && this.given && this.isRunning) {
      // If `given` stayed, only a position would be asked for and the old shape would be laid over
      // the new type. Points already given are dropped too.
      this.given = undefined
      this.points = []
      this.resetStage(0)
    } else super.onParamsChanged(changes)
  }
}

/**
 * Being a `const`, it is not hoisted like a function; it can stand below the class because only
 * methods use it, which run after the module has loaded.
 */
const isElevation = (entity: { typeName: string }): entity is DbElevationDimension =>
  entity.typeName === ArchObjectNameEnum.ElevationDimension
