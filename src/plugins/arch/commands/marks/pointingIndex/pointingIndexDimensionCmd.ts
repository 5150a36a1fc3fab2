import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint, samePoint } from '#geometry/base/vec.ts'
import { FrameTypeEnum } from '../../../objects/annotation/pointingIndex/frame.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { CustomTypeEnum } from '../../../shared/names.ts'
import { ArchCmd, type Placed, type StyleOf } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { levelPoint } from '../levelPoint.ts'
import { heightField, numberField, plainField, textField, textStyleField } from '../fields.ts'

interface PointingIndexParams {
  indexSerialNum: string
  indexGraphNum: string
  topText: string
  downText: string
  dimensionHeight: number
  textOnExtendedLine: boolean
  alignment: 0 | 1 | 2
  indexFrameType: number
  indexFrameLineWidth: number
  indexFrameChamfer: number
  textStyleId: string
}

/** The leader leaves the frame through the middle of one of its sides. */
export function orthogonalityTurnPoint(start: Point, range: Point, pointer: Point): Point {
  const { x, y } = midPoint(start, range)
  const [bottom, top] = [Math.min(start.y, range.y), Math.max(start.y, range.y)]
  const [left, right] = [Math.min(start.x, range.x), Math.max(start.x, range.x)]
  if (pointer.y > top || pointer.y < bottom) return { x, y: pointer.y }
  return pointer.x <= left || pointer.x >= right ? { x: pointer.x, y } : pointer
}

const hasFrame = ({ indexFrameType }: PointingIndexParams) => indexFrameType !== FrameTypeEnum.none

class PointingIndexDimensionJig extends MarkJig<PointingIndexParams> {
  readonly fields = [
    plainField('indexSerialNum', 'arch.index.number', '1'),
    plainField('indexGraphNum', 'arch.index.sheet', '-'),
    textField('topText', 'arch.mark.upText'),
    textField('downText', 'arch.mark.downText'),
    textStyleField,
    heightField('dimensionHeight'),
    {
      ...{ field: 'alignment', message: 'arch.mark.alignment', kind: 'select', default: 0 },
      options: ['start', 'middle', 'atEnd'].map((name, value) => ({ value, message: `arch.mark.${name}` })),
    },
    { field: 'textOnExtendedLine', message: 'arch.index.onExtension', kind: 'switch', default: false },
    {
      ...{ field: 'indexFrameType', message: 'arch.index.frame', kind: 'select', default: FrameTypeEnum.circle },
      options: Object.entries(FrameTypeEnum).map(([name, value]) => ({ value, message: `arch.index.frame.${name}` })),
    },
    { ...numberField('indexFrameLineWidth', 'arch.index.frameWidth', 0), when: hasFrame },
    {
      ...numberField('indexFrameChamfer', 'arch.index.frameChamfer', 200),
      when: ({ indexFrameType }: PointingIndexParams) => indexFrameType === FrameTypeEnum.rounded,
    },
  ] as MarkJig<PointingIndexParams>['fields']

  private get steps(): string[] {
    return hasFrame(this.params) ? ['frameStart', 'frameRange', 'turn', 'end'] : ['start', 'turn', 'end']
  }
  protected nextPoint(count: number): string | undefined {
    const step = this.steps[count]
    return step && `arch.pointingIndexDimension.${step}`
  }

  protected build(points: readonly Point[]): Placed | undefined {
    const { params, frame } = this
    const [startPoint, ...rest] = points
    const rangePoint = hasFrame(params) ? rest.shift() : undefined
    const [turn = rangePoint ?? startPoint, end] = rest
    if (rangePoint && samePoint(startPoint, rangePoint)) return undefined
    const isOrtho =
      this.editor.systemSetting.snapSetting.ortho.isActive && params.indexFrameType !== FrameTypeEnum.circle
    const turnPoint = rangePoint && rest.length && isOrtho ? orthogonalityTurnPoint(startPoint, rangePoint, turn) : turn
    const { textStyleId, ...looks } = params
    const { drawingRatio, drawingRotate } = frame
    const style = textStyleId || frame.textStyleId
    return {
      typeName: CustomTypeEnum.POINTING_INDEX_DIMENSION,
      customedProps: {
        ...{ ...looks, drawingRatio, drawingRotate, startPoint, rangePoint, turnPoint, firstClickPoint: startPoint },
        endPoint: levelPoint(turnPoint, end ?? turnPoint, drawingRotate),
        ...{ indexTextStyleId: style, dimensionTextStyleId: style },
      },
    }
  }
}

/** A detail in its frame, with its number and the sheet that shows it. */
export default class PointingIndexDimensionCmd extends ArchCmd<Placed> {
  protected readonly label = 'PointingIndexDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.INDEX_SYMBOL
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new PointingIndexDimensionJig(attrs)
  }
  protected override withStyle({ customedProps, ...attrs }: ObjectAttrs, style: StyleOf): ObjectAttrs {
    const textStyleId = style(customedProps.indexTextStyleId)
    const styles = { indexTextStyleId: textStyleId, dimensionTextStyleId: textStyleId }
    return { ...attrs, customedProps: { ...customedProps, ...styles } }
  }
  override onEnd(mark?: Placed): void {
    if (mark) this.again(this.place([mark]))
  }
}
