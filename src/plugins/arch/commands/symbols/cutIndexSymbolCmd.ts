/*
 * Draws the mark that shows where a section is cut and to which side one looks. The user picks the
 * points of the cut first and then one point for the direction of view. A cut that does not turn
 * has two points, while a turning one goes on until an empty Enter fixes their number in `cut`.
 * Prompts, preview and the end of the input all depend on that number. `build` passes the points
 * to `cutMarks` and joins the result with the looks from the panel, and the command finally maps
 * the text styles.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { CutIndexStyleEnum, isTurning } from '../../objects/annotation/interView/cutPath.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchType } from '../../shared/names.ts'
import { cutSymbolLooks } from '../marks/looks.ts'
import { MarkCmd, type Placed, type StyleOf } from '../shared/archCmd.ts'
import { MarkJig } from '../shared/markJig.ts'
import { cutMarks } from './cutPoints.ts'

interface CutParams {
  cutIndexStyle: number
  cutIndexType: number
  cutIndexNumber: string
  numberStyleId: string
  numberWordHeight: number
  useCutIndexImage: boolean
  cutIndexImageContent: string
  cornerAddNumber: boolean
}
/**
 * The choices of the panel; `turningTwice` exists as a style but is not offered.
 */
const styles = Object.entries(CutIndexStyleEnum).filter(([name]) => name !== 'turningTwice')

class CutIndexSymbolJig extends MarkJig<CutParams> {
  readonly fields = [
    {
      ...{ field: 'cutIndexStyle', message: 'arch.cutIndexSymbol.cut', kind: 'select' },
      ...{ default: CutIndexStyleEnum.straight },
      options: styles.map(([name, value]) => ({ value, message: `arch.cutIndexSymbol.${name}` })),
    },
    ...cutSymbolLooks,
  ] as ParamField<CutParams>[]
  /** How many points the cut has; the one after them says where one looks. Not known while it may go on. */
  private cut?: number = this.firstCut
  /**
   * Style and type for which the present points were picked. It is compared with `shape` to tell a
   * new kind of cut from a mere change of looks.
   */
  private shown = this.shape

  private get firstCut(): number | undefined {
    return isTurning(this.params.cutIndexStyle) ? undefined : 2
  }
  private get shape(): string {
    return [this.params.cutIndexStyle, this.params.cutIndexType].join()
  }
  /**
   * While a turning cut is open, two points are enough for Enter to close it. Once the number is
   * known no count is enough, so Enter cannot close the cut a second time.
   */
  protected override get enough(): number {
    return this.cut === undefined ? 2 : Number.POSITIVE_INFINITY
  }

  /**
   * With a cut of two points the counts 0 and 1 ask for its ends, 2 asks for the direction, and 3
   * returns undefined because nothing more is needed. An open cut keeps asking for the next point.
   */
  protected nextPoint(count: number): string | undefined {
    const { cut = Number.POSITIVE_INFINITY } = this
    if (count === cut) return 'arch.cutIndexSymbol.selectCutDirection'
    if (count > cut) return undefined
    return `arch.cutIndexSymbol.${['selectFirstCutPoint', 'selectSecondCutPoint'][count] ?? 'selectNextCutPoint'}`
  }

  protected build(points: readonly Point[]): Placed | undefined {
    // An open cut takes all points as its own, so `points[cut]` is undefined and `cutMarks` falls
    // back to its default side. With a cut of 2 and three points, the third one is the view.
    const { cut = points.length, params, frame } = this
    if (Math.min(cut, points.length) < 2) return undefined
    const { numberStyleId, ...more } = params
    const { textStyleId: known, ...look } = frame
    // A number style from the panel goes before the one of the frame, and both style props get the
    // same id.
    const style = numberStyleId || known
    return {
      ...{ typeName: ArchType.CUT_INDEX_SYMBOL, position: { x: 0, y: 0 } },
      customedProps: {
        ...{ ...look, ...more, numberStyleId: style, dimensionStyleId: style },
        ...cutMarks(points.slice(0, cut), params.cutIndexStyle, look.drawingRatio, points[cut]),
      },
    }
  }

  /** The cut of a turning mark is complete; now one looks somewhere. */
  override onEnterEmpty(source?: StepSource): void {
    if (this.points.length < this.enough) {
      super.onEnterEmpty(source)
      return
    }
    this.cut = this.points.length
    // Continues at the stage after the last cut point, where `nextPoint` asks for the direction.
    this.resetStage(this.cut)
  }

  override stepBack(): boolean {
    // The cut may go on again.
    this.cut = this.firstCut
    return super.stepBack()
  }

  /** Another kind of cut begins anew; anything else only looks different. */
  protected override onParamsChanged(changes: Partial<CutParams>): void {
    if (!this.isRunning) return
    if (this.shown === this.shape) {
      super.onParamsChanged(changes)
      return
    }
    this.shown = this.shape
    // Points picked for another kind of cut do not fit the new one, so its length is set again and
    // the input restarts with the first point.
    this.cut = this.firstCut
    this.points = []
    this.setPreviewEntity('mark')
    this.resetStage(0)
  }
}

/** Where a section is cut, and where one looks. */
export default class CutIndexSymbolCmd extends MarkCmd {
  protected readonly label = 'CutIndexSymbolCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL

  override initJig(attrs: this['attrs']) {
    return new CutIndexSymbolJig(attrs)
  }
  /**
   * The two style ids lie within `customedProps`, so each is passed through `style` here and the
   * other props stay as they are.
   */
  protected override withStyle({ customedProps, ...attrs }: ObjectAttrs, style: StyleOf): ObjectAttrs {
    const [numberStyleId, dimensionStyleId] = [customedProps.numberStyleId, customedProps.dimensionStyleId].map(style)
    return { ...attrs, customedProps: { ...customedProps, numberStyleId, dimensionStyleId } }
  }
}
