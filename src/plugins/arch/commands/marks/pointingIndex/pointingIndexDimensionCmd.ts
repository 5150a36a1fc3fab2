/*
 * Draws an index mark: an optional frame around a detail, a leader with one turn, and the texts at
 * its end. The settings decide whether the jig asks for three points or four, and build reads the
 * same list of points by the same test, so the two have to stay in step. With ortho on, the turn
 * is pulled in line with the middle of the frame. The command supplies the layer and exchanges
 * both text styles of the mark.
 */
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_LABEL, previewTextStyle } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint, samePoint } from '#geometry/base/vec.ts'
import { FrameTypeEnum } from '../../../objects/annotation/pointingIndex/frame.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { MarkCmd, type Placed, type StyleOf } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { levelPoint } from '../levelPoint.ts'
import { frameLooks, hasFrame, pointingIndexLooks } from '../looks.ts'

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
  indexFrameLineType: string
  indexTextStyleId: string
  dimensionTextStyleId: string
}

/** The leader leaves the frame through the middle of one of its sides. */
export function orthogonalityTurnPoint(start: Point, range: Point, pointer: Point): Point {
  // Take a frame from (0, 0) to (10, 6), whose middle is (5, 3). A pointer at (20, 9) is above it
  // and gives (5, 9); one at (20, 4) is beside it and gives (20, 3); one at (4, 2) is inside and
  // stays as it is.
  const { x, y } = midPoint(start, range)
  const [bottom, top] = [Math.min(start.y, range.y), Math.max(start.y, range.y)]
  const [left, right] = [Math.min(start.x, range.x), Math.max(start.x, range.x)]
  // Above and below are tested first, so a pointer off a corner gets a vertical leader.
  if (pointer.y > top || pointer.y < bottom) return { x, y: pointer.y }
  return pointer.x <= left || pointer.x >= right ? { x: pointer.x, y } : pointer
}

class PointingIndexDimensionJig extends MarkJig<PointingIndexParams> {
  readonly fields = [
    ...pointingIndexLooks,
    {
      ...{ field: 'indexFrameType', message: 'arch.index.frame', kind: 'select', default: FrameTypeEnum.circle },
      options: Object.entries(FrameTypeEnum).map(([name, value]) => ({ value, message: `arch.index.frame.${name}` })),
    },
    ...frameLooks,
  ] as MarkJig<PointingIndexParams>['fields']

  /**
   * Worked out anew from the settings at each call, so a change of frame also changes what a given
   * count of points stands for.
   */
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
    // Taking the second point out of rest leaves the turn and the end at the same places with and
    // without a frame.
    const rangePoint = hasFrame(params) ? rest.shift() : undefined
    // Until the turn is given, it falls on the last point there is, so the preview can already be
    // built.
    const [turn = rangePoint ?? startPoint, end] = rest
    // Two equal points span no frame.
    if (rangePoint && samePoint(startPoint, rangePoint)) return undefined
    const isOrtho =
      this.editor.systemSetting.snapSetting.ortho.isActive && params.indexFrameType !== FrameTypeEnum.circle
    // The test of rest.length keeps the stand-by turn where it is: it is the corner of the frame
    // itself and not yet a choice of the user. Circles are left out through isOrtho, since the
    // function reads its two points as opposite corners of a box.
    const turnPoint = rangePoint && rest.length && isOrtho ? orthogonalityTurnPoint(startPoint, rangePoint, turn) : turn
    const { drawingRatio, drawingRotate, textStyleId } = frame
    return {
      typeName: ArchType.POINTING_INDEX_DIMENSION,
      customedProps: {
        ...{ ...params, drawingRatio, drawingRotate, startPoint, rangePoint, turnPoint, firstClickPoint: startPoint },
        endPoint: levelPoint(turnPoint, end ?? turnPoint, drawingRotate),
        indexTextStyleId: params.indexTextStyleId || previewTextStyle(this.drawing, _VCH_LABEL),
        dimensionTextStyleId: params.dimensionTextStyleId || textStyleId,
      },
    }
  }
}

/** A detail in its frame, with its number and the sheet that shows it. */
export default class PointingIndexDimensionCmd extends MarkCmd {
  protected readonly label = 'PointingIndexDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.INDEX_SYMBOL

  override initJig(attrs: this['attrs']) {
    return new PointingIndexDimensionJig(attrs)
  }
  /**
   * The mark carries two text styles, one for the index and one for the other texts. They are
   * spread last so that they replace the old ids.
   */
  protected override withStyle({ customedProps, ...attrs }: ObjectAttrs, style: StyleOf): ObjectAttrs {
    const styles = {
      indexTextStyleId: style(customedProps.indexTextStyleId),
      dimensionTextStyleId: style(customedProps.dimensionTextStyleId),
    }
    return { ...attrs, customedProps: { ...customedProps, ...styles } }
  }
}
