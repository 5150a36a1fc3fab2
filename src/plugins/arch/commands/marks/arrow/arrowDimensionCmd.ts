import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ArrowDimensionAlignment } from '../../../objects/stairs/arrow/arrowDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { MarkCmd, type Placed } from '../../shared/archCmd.ts'
import { PathJig } from '../../shared/pathJig.ts'
import { textField } from '../fields.ts'
import { arrowLooks } from '../looks.ts'

interface ArrowParams {
  upText: string
  downText: string
  textStyleId: string
  alignment: ArrowDimensionAlignment
}

class ArrowDimensionJig extends PathJig<ArrowParams> {
  readonly fields = [
    textField('upText', 'arch.mark.upText', this.text('arch.arrowDimension.up')),
    ...arrowLooks.slice(1),
  ] as PathJig<ArrowParams>['fields']

  /** An arrow that has only begun is given up, and the next one may begin. */
  override onEnterEmpty(source?: StepSource): void {
    if (this.complete.length === 1) while (this.stepBack()) {}
    else super.onEnterEmpty(source)
  }

  protected nextPoint(count: number): string {
    if (!count) return 'arch.arrowDimension.startPointOfArrow'
    return this.isArcNext ? 'arch.path.through' : 'arch.arrowDimension.nextPointOfLineSection'
  }
  protected build(points: readonly Point[]): Placed | undefined {
    const dataArray = this.itemsOf(points)
    const { textStyleId, ...looks } = this.params
    if (!dataArray.length) return undefined
    return {
      ...{ typeName: ArchObjectNameEnum.ArrowDimension, ...this.frame, ...looks, dataArray },
      ...(textStyleId && { textStyleId }),
    }
  }
}

/** An arrow along a path, such as the way up or the fall of a roof. */
export default class ArrowDimensionCmd extends MarkCmd {
  protected readonly label = 'ArrowDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.ARROW_DIMENSION

  override initJig(attrs: this['attrs']) {
    return new ArrowDimensionJig(attrs)
  }
}
