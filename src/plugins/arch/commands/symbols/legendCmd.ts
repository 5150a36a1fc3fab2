/*
 * Places a legend for the symbols chosen in the panel, with one click for its upper left corner.
 * Preview and result come from the same rows, so what is shown at the pointer is what gets placed.
 * The symbols are loaded into the drawing in the background, and the preview is refreshed when
 * they arrive. On storing, the command replaces the text style in those records that carry one.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { symbolBox } from '../fittings/fittingParams.ts'
import { heightField, textStyleField } from '../marks/fields.ts'
import { PlacingCmd, type Placed, type StyleOf } from '../shared/archCmd.ts'
import { MarkJig } from '../shared/markJig.ts'
import { type LegendEntry, legendRows } from './legend.ts'

interface LegendParams {
  symbols: LegendEntry[]
  textStyleId: string
  textHeight: number
  rowHeight: number
}

class LegendJig extends MarkJig<LegendParams, Placed[]> {
  readonly fields: readonly ParamField<LegendParams>[] = [
    {
      ...{ field: 'symbols', message: 'arch.legend.symbols', kind: 'symbolList', default: [] },
      library: { major: 'arch', name: 'legend' },
    },
    textStyleField,
    heightField('textHeight'),
    heightField('rowHeight', 'arch.legend.rowHeight', 10),
  ]

  override onPrepare(): void {
    super.onPrepare()
    const ids = this.params.symbols.map(({ id }) => id)
    // Loading may outlast the jig, so the refresh checks that it still runs. Until a symbol has a
    // box, its row consists of the text alone.
    const show = () => this.isRunning && this.update()
    loadSymbols(this.drawing, ids).then(show, (error) => console.warn('Symbols could not be loaded', error))
  }

  protected nextPoint(count: number): string | undefined {
    // One click is enough: undefined after the first point means that nothing more is asked.
    return count ? undefined : 'arch.legend.position'
  }
  private rows([at]: readonly Point[]): Placed[] {
    const { drawing, frame, view } = this
    const { symbols, textStyleId, textHeight, rowHeight } = this.params
    const { drawingRatio, textStyleId: known } = frame
    // The row height is multiplied by the drawing ratio here: 10 at a ratio of 100 gives rows of
    // 1000. The text height goes on unmultiplied, with the ratio beside it. Without a chosen text
    // style that of the frame is taken.
    return legendRows(symbols, (id) => symbolBox(drawing, id), at, {
      ...{ textHeight, drawingRatio, rowHeight: rowHeight * drawingRatio },
      ...{ textStyleId: textStyleId || known, angle: view.coordinate.currentAngle },
    })
  }
  /**
   * A legend consists of many records, so show() and finish() are overridden to work with rows()
   * and this gives nothing.
   */
  protected build(): undefined {}
  protected override show(points: readonly Point[]): void {
    this.setPreviewEntities(
      'legend',
      this.rows(points).map((row) => ({ color: 'ByLayer', lineType: 'ByLayer', ...row })),
    )
  }
  protected override accepts(): boolean {
    // An empty list would place nothing, so the click is refused with a hint until symbols are
    // chosen.
    const isChosen = this.params.symbols.length > 0
    if (!isChosen) this.setHint(this.text('arch.legend.none'))
    return isChosen
  }
  /** Whoever has chosen some need not hear of it any more. */
  protected override onParamsChanged(changes: Partial<LegendParams>): void {
    if (this.isRunning && this.params.symbols.length) this.clearHint()
    super.onParamsChanged(changes)
  }
  protected override finish(): void {
    this.end(this.rows(this.points))
  }
}

/** What the symbols of a drawing mean. */
export default class LegendCmd extends PlacingCmd {
  protected readonly label = 'LegendCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new LegendJig(attrs)
  }
  protected override withStyle(attrs: ObjectAttrs, style: StyleOf): ObjectAttrs {
    const { customedProps } = attrs
    // The block references of the symbols have no customedProps and pass unchanged; the texts get
    // their style id through `style`.
    if (!customedProps) return attrs
    return { ...attrs, customedProps: { ...customedProps, textStyleId: style(customedProps.textStyleId) } }
  }
}
