/*
 * Places a title with its scale at one picked point. The jig merges the frame, the settings and
 * the point into the attributes of a mark, measures a temporary entity made from them, and shifts
 * the position so that the mark is centred on the pointer. The command places what it receives.
 * With `continuous` on, the jig submits each title itself and starts again instead of finishing.
 */
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import { unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along } from '#geometry/base/vec.ts'
import type { DbGraphDimension } from '../../../objects/annotation/graph/graphDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'
import { titleLooks } from '../looks.ts'

interface TitleParams {
  graphText: string
  graphHeight: number
  scaleText: string
  scaleHeight: number
  scaleVisible: boolean
  type: 'traditional' | 'national'
  graphTextStyleId: string
  scaleTextStyleId: string
  /** One title after another. */
  continuous: boolean
}

class GraphDimensionJig extends MarkJig<TitleParams> {
  /**
   * Defaults that depend on the language and the drawing; a global scale of 100 gives '1:100'. It
   * has to stand before `fields`, whose initialiser reads it, because class fields are set in the
   * order in which they are written.
   */
  private readonly usual: Record<string, string | undefined> = {
    graphText: this.text('arch.graph.groundFloor'),
    scaleText: `1:${this.editor.systemSetting.globalScale}`,
  }
  readonly fields = [
    ...titleLooks.map((field) => ({ ...field, default: this.usual[field.field] ?? field.default })),
    { field: 'continuous', message: 'arch.graph.continuous', kind: 'switch', default: false },
  ] as MarkJig<TitleParams>['fields']

  protected nextPoint(count: number): string | undefined {
    return count ? undefined : 'arch.graph.position'
  }
  /** Title and scale stand about the pointer, as wide as they are together. */
  protected build([point]: readonly Point[]): Placed {
    // `continuous` steers the jig alone, so it is kept out of the attributes of the mark.
    const { continuous: _continuous, ...params } = this.params
    const { frame, drawing } = this
    const title = {
      ...{ ...frame, ...params, position: point },
      graphTextStyleId: params.graphTextStyleId || frame.textStyleId,
      scaleTextStyleId: params.scaleTextStyleId || frame.textStyleId,
    }
    // Made only to learn the width of the texts. The clone keeps the temporary entity from sharing
    // nested values with `title`, which is returned afterwards.
    const probe = drawing.createTempEntity<DbGraphDimension>(ArchObjectNameEnum.GraphDimension, structuredClone(title))
    // Goes back by half the width along the current angle. With a width of 60 at angle 0, a
    // pointer at x = 100 puts the title at x = 70.
    const position = along(point, unitAt(this.view.coordinate.currentAngle), -probe.getWidth() / 2)
    return { typeName: ArchObjectNameEnum.GraphDimension, ...title, position }
  }

  protected override finish(): void {
    if (!this.params.continuous) {
      super.finish()
      return
    }
    // The title has to be built before the points are emptied. With none left, nextPoint asks for
    // the insertion point again.
    void this.submit(this.build(this.points))
    this.points = []
    this.resetStage(0)
  }
}

/** The title under a drawing. */
export default class GraphDimensionCmd extends ArchCmd<Placed> {
  protected readonly label = 'GraphDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL
  protected override readonly textStyle = _VCH_DIM
  protected override readonly styleKeys = ['textStyleId', 'graphTextStyleId', 'scaleTextStyleId']

  override initJig(attrs: this['attrs']) {
    return new GraphDimensionJig(attrs)
  }
  override onEnd(title?: Placed): Promise<unknown> | undefined {
    return title && this.place([title])
  }
}
