/*
 * Places a wind rose from the symbol library as a block reference held at the pointer. A keyword
 * switches the jig from placing to typing a scale, and one flag decides in each stage handler
 * whether the input belongs to the scale or goes on to the base class. A symbol remembered from
 * earlier use is loaded if the drawing lacks it. The size comes from the scale and the symbol
 * ratio together.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { PlacingCmd, type Placed } from '../shared/archCmd.ts'
import { ArchHeldJig } from '../shared/archHeldJig.ts'

/**
 * Serves as the default of the field, as the value proposed while typing, and as the result of an
 * empty Enter.
 */
const USUAL_SCALE = 1.5
/** Roses of the library are as large as in a model that is printed at this ratio. */
const SYMBOLS_AT = 100

interface RoseParams {
  symbolId: string
  scale: number
}

class RoseDiagramJig extends ArchHeldJig<RoseParams> {
  protected readonly layerFunction = LayerTranslateKeyEnum.SYMBOL
  /**
   * While this is set, clicks place nothing and Enter ends the typing. Each way out of the typing
   * has to clear it.
   */
  private isSizing = false
  readonly fields: readonly ParamField<RoseParams>[] = [
    {
      field: 'scale',
      message: 'word.scale',
      kind: 'number',
      default: USUAL_SCALE,
      min: 0.01,
      max: 1000,
      step: 0.5,
    },
    {
      ...{ field: 'symbolId', message: 'arch.rose.symbol', kind: 'symbol', default: '' },
      library: { major: 'arch', folder: '符号', name: 'windRose' },
    },
  ]

  override onPrepare(): void {
    super.onPrepare()
    const { drawing, params } = this
    if (!params.symbolId || drawing.getSymbol(params.symbolId)) return
    // What was used last may come from another drawing. Without a connection the panel says that it is missing.
    const show = () => this.isRunning && this.onParamsChanged({})
    // The symbol may arrive after the jig has ended, so `show` checks that first. The empty change
    // makes the jig take up the new symbol without altering a parameter.
    loadSymbols(drawing, [params.symbolId]).then(show, (error) => console.warn('A symbol could not be loaded', error))
  }

  // ----- the scale, typed at the pointer -----

  protected override get turningKeywords(): Keyword[] {
    const handle = () => {
      // The flag is set before the stage restarts, because onStartStage reads it to choose its
      // prompt.
      this.isSizing = true
      this.resetStage(0)
    }
    return [...super.turningKeywords, { intlId: 'word.scale', abbreviation: 'X', skipEnter: true, handle }]
  }
  override onStartStage(stage: number): void {
    if (!this.isSizing) {
      super.onStartStage(stage)
      return
    }
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: false })
    this.setMessage(this.text('cmd.specify.A', { A: 'word.scale' }), [], USUAL_SCALE)
  }
  override onUpdate(stage: number): void {
    if (this.isSizing) this.acquireNumber({ clearInput: false })
    else super.onUpdate(stage)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.isSizing) return super.canMoveToNextStage(stage, source)
    // Enter alone takes the number. The stage never advances from here, so a click during typing
    // cannot place the rose.
    if (source === 'enter') this.takeScale(this.values.typed?.number)
    return false
  }
  private takeScale(scale: number | undefined): void {
    // A missing number, 0, NaN and negative values are refused with a hint, and the typing goes
    // on.
    if (!scale || !(scale > 0)) {
      this.setHint(this.text('noun.inputErr'))
      return
    }
    // The flag is cleared before the parameters change, so whatever that triggers already runs as
    // placing.
    this.isSizing = false
    this.changeParams({ scale })
  }
  override onEnterEmpty(source?: StepSource): void {
    // An empty Enter takes 1.5, even if another scale was set before.
    if (this.isSizing) this.takeScale(USUAL_SCALE)
    else super.onEnterEmpty(source)
  }
  override onEsc(): void {
    if (!this.isSizing) {
      super.onEsc()
      return
    }
    // Esc leaves the typing but not the command, and the scale stays as it was.
    this.isSizing = false
    this.resetStage(0)
  }

  protected sample(): Placed | undefined {
    const { symbolId, scale } = this.params
    // There is nothing to hold at the pointer until the symbol is in the drawing.
    if (!this.drawing.getSymbol(symbolId) || !(scale > 0)) return undefined
    // A scale of 2 with a symbol ratio of 100 gives 2 * 100 / 100 = 2; with a ratio of 50 it gives
    // 1.
    const size = (scale * symbolRatio(this)) / SYMBOLS_AT
    return { typeName: ObjectNameEnum.BlockReference, symbolId, sx: size, sy: size, sz: 1 }
  }
}

/** How often the wind comes from where. */
export default class RoseDiagramCmd extends PlacingCmd {
  protected readonly label = 'RoseDiagramCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL

  override initJig(attrs: this['attrs']) {
    return new RoseDiagramJig(attrs)
  }
}
