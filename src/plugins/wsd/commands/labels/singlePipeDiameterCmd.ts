/*
 * Labels a pipe with its size, either as text kept by the pipe itself or as a separate entity at
 * the end of a leader. The jig works out place, letter height and, for the leader, an offset; the
 * command then chooses by that offset alone. With an offset it creates an entity that refers to
 * the pipe by id, without one it writes the text into the pipe and updates it.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector, sub } from '#geometry/base/vec.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { WaterType } from '../../names.ts'
import { labelText } from '../../objects/pipe/label.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import {
  PipeDiameterDimensionType,
  type SinglePipeDiameterParams,
  singlePipeDiameterFields,
} from '../../panels/pipes/labelFields.ts'
import { besidePipe, type BesidePipe, onPipe } from './besidePipe.ts'
import { PipeLabelJig } from './labelJig.ts'
import { pipeTextLooks } from './textLayer.ts'

/**
 * Whether offset is present decides in onEnd what is written, so it must stay undefined for labels
 * in or beside the line.
 */
interface Labelled {
  pipe: DbWaterPipe
  place: BesidePipe
  /** Of its letters, in the drawing. */
  fontSize: number
  /** From the pipe to the text of an object of its own. */
  offset?: Point
}

class SinglePipeDiameterJig extends PipeLabelJig<SinglePipeDiameterParams, Labelled> {
  readonly fields = singlePipeDiameterFields

  private get isLeadType(): boolean {
    return this.params.dimStyle === PipeDiameterDimensionType.LEAD
  }
  private placeAt({ axis }: DbWaterPipe, pointer: Point): BesidePipe {
    const { dimStyle, positionType: side, textHeight } = this.params
    const layout = this.view.coordinate.currentRotate
    // Text in the line needs neither side nor height, so this style returns before besidePipe is
    // asked.
    if (dimStyle === PipeDiameterDimensionType.ONLINE) return onPipe(axis, pointer, layout)
    const place = besidePipe(axis, pointer, { side, textHeight, layout, ratio: symbolRatio(this) })
    // A leader keeps the foot and rotation found beside the pipe, but its text stands exactly at
    // the pointer instead of at the computed distance.
    return this.isLeadType ? { ...place, position: pointer } : place
  }

  protected shown(pipe: DbWaterPipe, pointer: Point): TemplateRecord[] {
    const { position, rotate, foot } = this.placeAt(pipe, pointer)
    const fontSize = this.params.textHeight * symbolRatio(this)
    const text = { typeName: ObjectNameEnum.MultiText, delta: deltaOf(labelText(pipe.customedProps)), position, rotate }
    const line = { typeName: ObjectNameEnum.Line, x1: foot.x, y1: foot.y, x2: position.x, y2: position.y }
    const look = { color: DEFAULT_COLOR.previewColor }
    // The line from foot to text belongs to the leader style; the other styles preview the text
    // alone.
    return [
      { ...text, ...look, fontSize, alignment: 'middle', verticalMode: 2 },
      ...(this.isLeadType ? [{ ...line, ...look }] : []),
    ]
  }
  protected made(pipe: DbWaterPipe, pointer: Point): Labelled {
    const place = this.placeAt(pipe, pointer)
    const { foot, position, rotate } = place
    // The offset is turned back by the label's rotation, so it is measured along and across the
    // text. With counter-clockwise angles, a foot at (0, 0), a text at (0, 500) and a rotation of
    // 90 give (500, 0).
    const offset = this.isLeadType ? rotateVector(sub(position, foot), -toRadian(rotate)) : undefined
    return { pipe, place, offset, fontSize: this.params.textHeight * symbolRatio(this) }
  }
}

/** A pipe tells its size: in its line, beside it, or at the end of a leader. Each is a step of its own. */
export default class SinglePipeDiameterCmd extends BaseCmd<Labelled> {
  override initJig(attrs: this['attrs']) {
    return new SinglePipeDiameterJig(attrs)
  }
  override onEnd(labelled?: Labelled): Promise<unknown> | undefined {
    if (!labelled) return undefined
    const { pipe, place, offset, fontSize } = labelled
    const drawingRatio = symbolRatio(this)
    const layout = this.view.coordinate.currentRotate
    // The pipe is handed to commitChanges only when its own data changes; a leader label leaves
    // the pipe as it is.
    return commitChanges(this, 'SinglePipeDiameterCmd', offset ? [] : [pipe], (transaction) => {
      const { layerId, textStyleId } = pipeTextLooks(pipe.getCategory(), transaction)
      if (offset) {
        // The entity is positioned at the foot on the pipe and reaches its text through offset.
        // Its textHeight goes back to paper size: letters of 300 at ratio 100 are stored as 3.
        transaction.newEntity(WaterType.DbPipeDiameterDimension, {
          ...{
            ...newEntityAttrs(this.drawing),
            ...(layerId && { layerId }),
            position: place.foot,
            rotate: place.rotate,
          },
          customedProps: {
            pipeId: pipe.selId,
            textHeight: fontSize / drawingRatio,
            drawingRatio,
            textStyleId,
            offset,
            layout,
          },
        })
        return
      }
      const { position, rotate } = place
      const delta = deltaOf(labelText(pipe.customedProps))
      const text = { position, rotate, delta, fontSize, layout, textStyleId, ...(layerId && { layerId }) }
      // Unlike the leader entity, the pipe takes the height in drawing units, so fontSize is not
      // divided by the ratio here.
      pipe.write({ labelPipeDim: true, text, diameterTxtH: fontSize })
      transaction.updateEntity(pipe)
    })
  }
}
