/*
 * Draws a leader with rows of text that name the layers of a construction. The jig collects the
 * points and settings, and its build turns them into a mark: start and turn give the leader, the
 * third point gives the text line, and later points become dots on the leader. The command then
 * places the finished mark and gives its rows their text style.
 */
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { draggedEnd } from '#plugins/shared/leaders/levelTail.ts'
import type { MethodProps } from '../../../objects/annotation/method/rows.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { ArchCmd, type Placed, type StyleOf } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { numberField } from '../fields.ts'
import { methodLooks } from '../looks.ts'
import { rowsOfText } from './rowsOfText.ts'

interface MethodParams {
  textContent: string
  textStyleId: string
  textHeight: number
  textLocate: number
  checkDotSize: boolean
  dotSize: number
}

/**
 * The order is the order of the clicks, and build takes its points apart in the same order. The
 * words are also the endings of the message keys.
 */
const steps = ['first', 'baseline', 'length']

class MethodDimensionJig extends MarkJig<MethodParams> {
  /**
   * The example text becomes the default of whichever entry stands first in methodLooks, so the
   * order of that list matters here.
   */
  readonly fields = [
    { ...methodLooks[0], default: this.text('arch.methodDimension.example') },
    ...methodLooks.slice(1),
    { field: 'checkDotSize', message: 'arch.methodDimension.dots', kind: 'switch', default: false },
    {
      ...numberField('dotSize', 'arch.methodDimension.dotSize', 0.8),
      when: ({ checkDotSize }: MethodParams) => checkDotSize,
    },
  ] as MarkJig<MethodParams>['fields']
  protected override get enough(): number {
    return steps.length
  }

  /**
   * With dots switched on there is no last point: from count 3 on, the same prompt comes back for
   * one more dot. With dots off, count 3 gives undefined.
   */
  protected nextPoint(count: number): string | undefined {
    if (count < steps.length) return `arch.methodDimension.${steps[count]}`
    return this.params.checkDotSize ? 'arch.methodDimension.dot' : undefined
  }

  protected build([start, turn, third, ...others]: readonly Point[]): Placed | undefined {
    // Without two different points the leader has no direction, and onLine could not project a dot
    // onto it.
    if (!turn || samePoint(start, turn)) return undefined
    const { textContent, textStyleId, textHeight, textLocate, checkDotSize, dotSize } = this.params
    const { drawingRatio, drawingRotate, textStyleId: known } = this.frame
    const style = textStyleId || known
    const props = {
      ...{ points: [start, turn, draggedEnd(turn, third ?? turn, drawingRotate)], textLocate, dotSize },
      ...{ drawingRatio, drawingRotate },
      // Dots stand on the leader.
      ...(checkDotSize && { dotPts: others.map((point) => onLine(start, turn, point)) }),
    } as MethodProps
    // The rows come last because rowsOfText needs the placement in props to decide their order.
    const texts = rowsOfText(textContent, { fontSize: textHeight, textStyleId: style }, props)
    return { typeName: ArchType.METHOD_DIMENSION, customedProps: { ...props, texts } }
  }
}

/**
 * Projects the point onto the endless line through start and turn, so a dot may also land beyond
 * either end. With start (0, 0), turn (0, 10) and point (3, 4), the distance along the line is 4
 * and the dot stands at (0, 4).
 */
const onLine = (start: Point, turn: Point, point: Point): Point => {
  const way = unit(sub(turn, start))
  return along(start, way, dot(sub(point, start), way))
}

/** What a construction is made of, row by row. */
export default class MethodDimensionCmd extends ArchCmd<Placed> {
  protected readonly label = 'MethodDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.ARROW_DIMENSION
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new MethodDimensionJig(attrs)
  }
  /**
   * The text style sits in the single rows, not on the mark, so it is exchanged row by row in
   * copies.
   */
  protected override withStyle({ customedProps, ...attrs }: ObjectAttrs, style: StyleOf): ObjectAttrs {
    const { texts } = customedProps as MethodProps
    const rows = texts.map((row) => ({ ...row, textStyleId: style(row.textStyleId) }))
    return { ...attrs, customedProps: { ...customedProps, texts: rows } }
  }
  override onEnd(mark?: Placed): Promise<unknown> | undefined {
    return mark && this.place([mark])
  }
}
