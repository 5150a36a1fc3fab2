import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Point } from '#geometry/base/types.ts'

/** Clicks from before there was anything to place. */
interface Early {
  /** The symbol that they were meant for; empty while nobody had chosen one. */
  symbolId: string
  places: readonly Point[]
  /** The command was ended behind them. */
  isLeft?: boolean
}

/** Milliseconds for which the next command waits for a symbol. */
const PATIENCE = 1000

/**
 * Places a symbol of the library, which may take its time to come. Clicks made meanwhile count as soon as it is there,
 * also when the command was ended behind them, or another one started.
 */
export abstract class SymbolJig<P extends object, D = any> extends ParamsJig<P, D> {
  private early?: Early
  private hasGivenWay?: () => void

  /** Empty until one is chosen, which panels do by themselves. Nothing where none is wanted. */
  protected get symbolId(): string | undefined {
    const { symbolId, id = symbolId } = this.params as { symbolId?: unknown; id?: unknown }
    return typeof id === 'string' ? id : undefined
  }
  /** Whether the next click needs a symbol that is still on its way. */
  protected get awaitsSymbol(): boolean {
    const { symbolId } = this
    return symbolId !== undefined && !this.drawing.getSymbol(symbolId)
  }

  /** Where something would stand that isn't there yet. */
  protected get placeOfEarly(): Point | undefined {
    return this.acquirePoint()?.point
  }

  override moveToNextStepIfPossible(source: StepSource): void {
    const isPlace = source === 'click' || this.values.typed?.point !== undefined
    const point = isPlace && !this.virtualStageType && this.awaitsSymbol ? this.placeOfEarly : undefined
    if (!point) {
      super.moveToNextStepIfPossible(source)
      return
    }
    this.early ??= { symbolId: this.symbolId ?? '', places: [] }
    if (!this.early.isLeft) this.early = { ...this.early, places: [...this.early.places, point] }
    this.setHint(this.text('tips.symbolComing'), 'info')
  }

  override update(source?: StepSource): void {
    super.update(source)
    if (this.early && this.isRunning && !this.awaitsSymbol) this.takeEarly(this.early)
  }
  private takeEarly({ symbolId, places, isLeft }: Early): void {
    this.early = undefined
    // Whoever has chosen another one meant those clicks for the first.
    const isMeant = !symbolId || symbolId === this.symbolId
    for (const place of isMeant ? places : []) {
      if (!this.isRunning) return
      this.nextPos = place
      this.goOn('click')
    }
    if (isLeft) this.leave()
  }

  /** What was clicked before is placed first, unless nothing can come. A second time means it. */
  private leaveLater(): boolean {
    if (this.early?.isLeft) this.early = undefined
    if (!this.early || globalThis.navigator?.onLine === false) return false
    this.early = { ...this.early, isLeft: true }
    return true
  }
  override giveWay(): Promise<void> | undefined {
    if (!this.early || globalThis.navigator?.onLine === false) return undefined
    this.early = { ...this.early, isLeft: true }
    this.stopListening()
    return new Promise((resolve) => {
      const timer = setTimeout(() => this.leave(), PATIENCE)
      this.hasGivenWay = () => {
        clearTimeout(timer)
        resolve()
      }
    })
  }
  private leave(): void {
    // The editor has forgotten the command by then.
    if (this.hasGivenWay) this.cmd?.cancel()
    else this.cancel()
  }
  override abandon(): void {
    if (this.early && !this.isStoped) tell('tips.symbolNotPlaced', {}, 'warning')
    this.early = undefined
    super.abandon()
  }
  override cleanup(): void {
    super.cleanup()
    this.hasGivenWay?.()
  }
  override onEsc(): void {
    if (!this.leaveLater()) this.cancel()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (!this.leaveLater()) super.onEnterEmpty(source)
  }
}
