import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { writeCurve } from '#database/entities/base/curveJson.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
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
      refuse: ({ x, y }: Point, { from }: Answers) => (x === from.x || y === from.y ? 'arch.detail.flat' : undefined),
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

  private rect(from: Point, to: Point) {
    const [x, y] = [Math.min(from.x, to.x), Math.max(from.y, to.y)]
    return { x, y, width: Math.abs(to.x - from.x), height: Math.abs(to.y - from.y), angle: 0 }
  }
  detail({ from, to, scale, position }: Answers): Placed {
    const border = this.drawing.createTempEntity(ObjectNameEnum.Rect, this.rect(from, to))
    const sourcePosition = midPoint(from, to)
    return {
      ...{ typeName: ObjectNameEnum.ModelViewport, border: writeCurve(border), sourcePosition, position, scale },
      ...{ opacity: 0, locked: true },
    }
  }
  protected override onPoint(point: Point, { key }: Question<Answers>): void {
    const { from, to, scale = 1 } = this.answers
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
