import { _VCH_LABEL, previewTextStyle } from '#database/styles/textStyles.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { along, distance, dot, leftNormal, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { CutIndexAttrs } from '../../../objects/annotation/cutIndex/cutIndexDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { MarkCmd, type Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { levelPoint } from '../levelPoint.ts'
import { cutIndexLooks } from '../looks.ts'

type CutIndexParams = Pick<
  CutIndexAttrs,
  'topCutText' | 'bottomCutText' | 'indexSerialNum' | 'indexGraphNum' | 'cutFontHeight' | 'alignment'
> & {
  textOnExtendedLine: boolean
  cutTextStyleId: string
  indexTextStyleId: string
  moreTurnPoint: boolean
  moreCutPositionLine: boolean
}

const steps = ['start', 'turn', 'end', 'bar']
/** On paper. */
const BAR = 6

class CutIndexDimensionJig extends MarkJig<CutIndexParams> {
  readonly fields = [
    ...cutIndexLooks,
    { field: 'moreTurnPoint', message: 'arch.index.moreTurns', kind: 'switch', default: false },
    { field: 'moreCutPositionLine', message: 'arch.index.moreBars', kind: 'switch', default: false },
  ] as MarkJig<CutIndexParams>['fields']

  protected override get enough(): number {
    return this.turns + 2
  }
  private get turns(): number {
    return this.params.moreTurnPoint ? 2 : 1
  }
  protected nextPoint(count: number): string | undefined {
    const { turns } = this
    const step = count && count <= turns ? 1 : Math.min(steps.length - 1, count && count - turns + 1)
    const isComplete = count > turns + 2 && !this.params.moreCutPositionLine
    return isComplete ? undefined : `arch.cutIndexDimension.${steps[step]}`
  }

  protected build(points: readonly Point[]): Placed | undefined {
    const { turns, frame } = this
    const [start, ...rest] = points
    const turnPoint = rest.slice(0, turns)
    if (!turnPoint.length || samePoint(start, turnPoint[0])) return undefined
    const last = turnPoint[turnPoint.length - 1]
    const { moreTurnPoint: _turns, moreCutPositionLine: _bars, ...params } = this.params
    const bars = points.slice(turns + 2)
    return {
      ...{ typeName: ArchObjectNameEnum.CutIndexDimension, ...frame, ...params, startPoint: start, turnPoint },
      endPoint: levelPoint(last, rest[turns] ?? last, frame.drawingRotate),
      cutPositionLines: (bars.length ? bars : [start]).map((bar) => this.barAt(bar, start, turnPoint[0])),
      cutTextStyleId: params.cutTextStyleId || frame.textStyleId,
      indexTextStyleId: params.indexTextStyleId || previewTextStyle(this.drawing, _VCH_LABEL),
    }
  }
  /** Across the leader, at the foot of the point. */
  private barAt(point: Point, start: Point, turn: Point): LineRecord {
    const way = unit(sub(turn, start))
    const at = along(start, way, Math.min(distance(start, turn), Math.max(0, dot(sub(point, start), way))))
    const half = (BAR * this.frame.drawingRatio) / 2
    const [from, to] = [along(at, leftNormal(way), -half), along(at, leftNormal(way), half)]
    return { x1: from.x, y1: from.y, x2: to.x, y2: to.y }
  }
}

/** Where a section is taken, with its number and the sheet that shows it. */
export default class CutIndexDimensionCmd extends MarkCmd {
  protected readonly label = 'CutIndexDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.INDEX_SYMBOL
  protected override readonly styleKeys = ['textStyleId', 'cutTextStyleId', 'indexTextStyleId']

  override initJig(attrs: this['attrs']) {
    return new CutIndexDimensionJig(attrs)
  }
}
