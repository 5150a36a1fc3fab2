/*
 * Asks for two corners, a scale and a position, and makes from them a locked model viewport record
 * that shows the framed range again. The jig builds this record in one method, which serves both
 * the preview at the pointer and the final placing. On a sheet the corners are sheet points, so
 * the range is first carried back into the model through the viewport under its middle.
 */
import { isOnSheet } from '#commands/draw/paperRatio.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { writeCurve } from '#database/entities/base/curveJson.ts'
import { place } from '#database/entities/block/copies.ts'
import type { DbLayout } from '#database/entities/layout/layout.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import { isPointInBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint, transform } from '#geometry/base/vec.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'

interface Answers {
  from: Point
  to: Point
  scale: number
  position: Point
}

class InsertModelViewportJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    { key: 'from', kind: 'point', ask: 'arch.detail.from' },
    {
      key: 'to',
      kind: 'point',
      ask: 'arch.detail.to',
      from: ({ from }: Answers) => from,
      isCorner: true,
      // A frame without width or height is refused: from (0, 0) to (5, 0) has height 0. On a sheet
      // the middle of the frame must also lie in a model viewport, since the range is converted
      // through it.
      refuse: (to: Point, { from }: Answers) => {
        if (to.x === from.x || to.y === from.y) return 'arch.detail.flat'
        return isOnSheet(this.drawing) && !this.viewAt(midPoint(from, to)) ? 'arch.detail.noView' : undefined
      },
    },
    {
      key: 'scale',
      kind: 'number',
      ask: 'arch.detail.scale',
      proposal: () => 1,
      refuse: (scale) => (scale > 0 ? undefined : 'noun.inputErr'),
    },
    { key: 'position', kind: 'point', ask: 'arch.detail.position' },
  ]

  /**
   * The corners may come in either order, and x and y name the upper left one. From (10, 0) to (4,
   * 6) gives x 4, y 6, width 6 and height 6.
   */
  private rect(from: Point, to: Point) {
    const [x, y] = [Math.min(from.x, to.x), Math.max(from.y, to.y)]
    return { x, y, width: Math.abs(to.x - from.x), height: Math.abs(to.y - from.y), angle: 0 }
  }
  /** On a sheet the model is seen through its viewports. */
  private viewAt(point: Point): DbViewport | undefined {
    const views = (this.drawing.activeLayout as DbLayout | undefined)?.viewports ?? []
    // Where viewports overlap, the last in the list wins.
    return views.findLast((view) => view.isLinkModelView() && isPointInBbox(view.bbox(), point))
  }
  detail({ from, to, scale: times, position }: Answers): Placed {
    const range = this.drawing.createTempEntity(ObjectNameEnum.Rect, this.rect(from, to))
    const middle = midPoint(from, to)
    const view = isOnSheet(this.drawing) ? this.viewAt(middle) : undefined
    // The inverse matrix leads from the sheet to the model. Without a view the identity leaves the
    // range as drawn. Border and source position must go through the same matrix, or the detail
    // would show another place than its frame.
    const toModel = view?.getTransformMatrix().inverse() ?? new Matrix()
    const border = writeCurve(place(range, toModel))
    const sourcePosition = transform(middle, toModel)
    // As large as the viewport shows it, so many times.
    const scale = times * (view?.attrs.customScale || 1)
    return {
      ...{ typeName: ObjectNameEnum.ModelViewport, border, sourcePosition, position, scale },
      ...{ opacity: 0, locked: true },
    }
  }
  protected override onPoint(point: Point, { key }: Question<Answers>): void {
    const { from, to, scale = 1 } = this.answers
    // The first corner must be known before a frame can be drawn, and both corners before the
    // detail can.
    if (key === 'to' && from)
      this.setPreviewEntity('range', { typeName: ObjectNameEnum.Rect, ...this.rect(from, point) })
    else if (key === 'position' && from && to)
      this.setPreviewEntity('detail', this.detail({ from, to, scale, position: point }))
  }
}

/** Shows a part of the drawing again at another place and scale. It follows what it shows. */
export default class InsertModelViewportCmd extends ArchCmd<Answers> {
  protected readonly label = 'InsertModelViewportCmd'

  override initJig(attrs: this['attrs']) {
    return new InsertModelViewportJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    return answers && this.place([(this.jig as InsertModelViewportJig).detail(answers)])
  }
}
