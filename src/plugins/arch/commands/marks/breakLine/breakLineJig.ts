import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import type { DbBreakLineDimension } from '../../../objects/annotation/breakLine/breakLineDimension.ts'
import {
  type BreakLineAttrs,
  BreakLineParam,
  type BreakSegment,
} from '../../../objects/annotation/breakLine/geoBreakLineDimension.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { numberField } from '../fields.ts'
import { type BreakLineParams, breakSegments, updatepolygonBreakLine } from './breakShapes.ts'

export interface BreakLines {
  attrs: Placed[]
  /** Shapes that became break lines. */
  delModels: DbEntity[]
}

const { SINGLEBREAK, DOUBLEBREAK, RECTBREAK, MULTIPLEBREAK } = BreakLineParam
const isPair = ({ type }: BreakLineParams) => type === DOUBLEBREAK
/** A single line has no inside that it could hide. */
const encloses = ({ type }: BreakLineParams) => type !== SINGLEBREAK
const cuts = (params: BreakLineParams) => encloses(params) && params.cuttingSwitch === 'autoCutting'
const isFree = ({ type }: BreakLineParams) => type !== MULTIPLEBREAK

/** One break line after another; Enter stores them all. A closed shape becomes one with a click. */
export class BreakLineDimensionJig extends MarkJig<BreakLineParams, BreakLines> {
  readonly fields = [
    {
      ...{ field: 'type', message: 'arch.breakLine.type', kind: 'select', default: SINGLEBREAK },
      options: Object.values(BreakLineParam).map((value) => ({ value, message: `arch.breakLine.${value}` })),
    },
    { ...numberField('breakNum', 'arch.breakLine.breakNum', 1), min: 1, max: 20, when: isFree },
    { ...numberField('headLength', 'arch.breakLine.headLength', 3), when: isFree },
    { ...numberField('doubleWidth', 'arch.breakLine.doubleWidth', 2), when: isPair },
    {
      ...{ field: 'cuttingSwitch', message: 'arch.breakLine.cuttingType', kind: 'select', default: 'autoCutting' },
      options: ['autoCutting', 'noCutting'].map((value) => ({ value, message: `arch.breakLine.${value}` })),
      when: encloses,
    },
    {
      ...{ field: 'cuttingWays', message: 'arch.breakLine.cuttingWays', kind: 'select', default: 'cuttingInner' },
      options: ['cuttingInner', 'cuttingOuter'].map((value) => ({ value, message: `arch.breakLine.${value}` })),
      when: cuts,
    },
  ] as MarkJig<BreakLineParams>['fields']
  private readonly drawn: Placed[] = []

  /** The panel of another time wrote them there as well. */
  protected override get storageKey(): string {
    return 'breakLineParams'
  }

  private lineOf(dataArray: BreakSegment[], dimensionType: string = this.params.type): Placed {
    const { drawingRatio, drawingRotate } = this.frame
    const look = {
      dimensionType,
      breakScale: 1,
      doubleBreakWidth: this.params.doubleWidth,
      drawingRatio,
      drawingRotate,
    }
    const record = { ...look, dataArray, color: DEFAULT_COLOR.byLayer }
    return { typeName: ArchObjectNameEnum.BreakLine, ...record, ...this.cutBy(record) }
  }
  /** What of the drawing it hides. */
  private cutBy(record: object): Partial<BreakLineAttrs> {
    const { params, drawing } = this
    if (!cuts({ ...params, type: (record as BreakLineAttrs).dimensionType as BreakLineParams['type'] })) return {}
    const line = drawing.createTempEntity<DbBreakLineDimension>(ArchObjectNameEnum.BreakLine, {
      ...record,
      parent_id: spaceHere(drawing),
    })
    line.setProperty('cutOuter', params.cuttingWays === 'cuttingOuter')
    const { cutOuter, outer } = line.attrs
    return { cutOuter, outer }
  }

  /** Shapes that are selected already become break lines at once. */
  override onPrepare(): void {
    const shapes = this.drawing.selectSet.data.filter((entity) => updatepolygonBreakLine(entity).length)
    if (shapes.length) this.endWith(shapes)
    else super.onPrepare()
  }
  private endWith(delModels: DbEntity[]): void {
    const broken = delModels.map((shape) => this.lineOf(updatepolygonBreakLine(shape), MULTIPLEBREAK))
    this.end({ attrs: [...this.drawn, ...broken], delModels })
  }

  protected nextPoint(count: number): string | undefined {
    const { type } = this.params
    if (type === MULTIPLEBREAK) return 'arch.polyline.asBreakBoundary'
    const steps = ['breakLineStart', 'breakLineEnd', ...(type === RECTBREAK ? ['saveArea'] : [])]
    return steps[count] && `arch.breakLine.${steps[count]}`
  }

  private get shape(): DbEntity | undefined {
    const { mousePos } = this
    const hits = mousePos ? this.view.getSelectUtil().getEntitiesByPos(mousePos) : []
    return hits.find((entity) => updatepolygonBreakLine(entity).length)
  }
  protected build(points: readonly Point[]): Placed | undefined {
    const isShape = this.params.type === MULTIPLEBREAK
    const lines = isShape
      ? updatepolygonBreakLine(this.shape)
      : breakSegments(points, this.params, this.frame.drawingRatio)
    return lines.length ? this.lineOf(lines) : undefined
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (this.params.type !== MULTIPLEBREAK) return super.canMoveToNextStage(stage, source)
    const { shape } = this
    if (shape) this.endWith([shape])
    else this.setHint(this.text('arch.polyline.asBreakBoundary'))
    return false
  }

  protected override finish(): void {
    const line = this.build(this.points)
    if (line) this.drawn.push(line)
    if (line) this.addPreviewEntities('drawn', [line])
    this.points = []
    this.resetStage(0)
  }
  /** The last point, then the last line. */
  override stepBack(): boolean {
    if (super.stepBack()) return true
    if (!this.drawn.pop()) return false
    this.setPreviewEntities('drawn', this.drawn)
    return true
  }
  protected override get isKeptByEnter(): boolean {
    return this.drawn.length > 0
  }
  override onEnterEmpty(source?: StepSource): void {
    const lines = this.confirmed()
    if (lines) this.end(lines)
    else super.onEnterEmpty(source)
  }
  override confirmed(): BreakLines | undefined {
    return this.drawn.length ? { attrs: this.drawn, delModels: [] } : undefined
  }
}
