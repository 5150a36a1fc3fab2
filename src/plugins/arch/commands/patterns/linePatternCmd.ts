/*
 * Draws paths point by point and stores each as a pattern that repeats a symbol. The jig has two
 * modes that share one list of points: drawing a path, and measuring, where two points set
 * patternWidth. A finished path is submitted and the jig starts anew, so one run can store
 * several. On leaving, a flag lets end pass on to the base class instead.
 */
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { PatternAlignment, PatternBaseline } from '../../objects/annotation/linePattern/laying.ts'
import { ArchType } from '../../shared/names.ts'
import { ArchCmd, type Placed } from '../shared/archCmd.ts'
import { PathJig } from '../shared/pathJig.ts'

interface PatternParams {
  symbolId: string
  patternWidth: number
  hatchRatio: number
  alignment: number
  baselineLocation: number
}

/**
 * The value of an option is its place in the list, so 'alignBothSides' is 1. The names therefore
 * have to follow the numbers of the enums that give the defaults.
 */
const options = (...names: readonly string[]) =>
  names.map((name, value) => ({ value, message: `arch.linePattern.${name}` }))

class LinePatternJig extends PathJig<PatternParams> {
  readonly fields: readonly ParamField<PatternParams>[] = [
    {
      ...{ field: 'symbolId', message: 'arch.linePattern.symbol', kind: 'symbol', default: '' },
      library: { major: 'arch', folder: '线图案', name: 'linePattern' },
    },
    {
      ...{ field: 'patternWidth', message: 'arch.linePattern.patternLength', kind: 'number', default: 100 },
      ...{ min: 1, unit: 'mm' },
    },
    {
      ...{ field: 'hatchRatio', message: 'arch.linePattern.hatchPatternRatio', kind: 'number', default: 1 },
      ...{ min: 0.01, step: 0.1 },
    },
    {
      ...{ field: 'alignment', message: 'arch.linePattern.cellAlignment', kind: 'select' },
      ...{ default: PatternAlignment.selfAdjusting },
      options: options('selfAdjusting', 'alignBothSides', 'alignInTheMiddle'),
    },
    {
      ...{ field: 'baselineLocation', message: 'arch.linePattern.baselineLocation', kind: 'select' },
      ...{ default: PatternBaseline.middle },
      options: options('middle', 'left', 'right'),
    },
  ]
  protected override readonly isEndFirst = true
  /** Two points of the drawing say how large the symbol is, before a path begins. */
  private isMeasuring = false
  /**
   * Set by confirmed and read by end, which would otherwise begin another path.
   */
  private isLeaving = false

  override onPrepare(): void {
    super.onPrepare()
    const { drawing, params } = this
    const show = () => this.isRunning && this.update()
    // Until the symbol is loaded build gives nothing, so the preview is updated once it has
    // arrived.
    loadSymbols(drawing, [params.symbolId]).then(show, (error) => console.warn('A symbol could not be loaded', error))
  }

  protected nextPoint(count: number): string | undefined {
    // Points 0 and 1 have a prompt; at 2 the list gives undefined, as no third point is needed.
    if (this.isMeasuring) return ['arch.linePattern.lengthStart', 'arch.linePattern.lengthEnd'][count]
    if (this.isArcNext) return 'arch.path.through'
    return count ? 'arch.linePattern.next' : 'arch.linePattern.start'
  }
  protected override keywordsFor(count: number): Keyword[] {
    if (this.isMeasuring) return []
    // Measuring is offered only before the first point, because it uses the same list of points as
    // the path.
    if (count) return super.keywordsFor(count)
    const handle = () => {
      this.isMeasuring = true
      this.resetStage(0)
    }
    return [{ intlId: 'arch.linePattern.pickLength', abbreviation: 'L', skipEnter: true, handle }]
  }
  override onStartStage(): void {
    super.onStartStage()
    if (this.isMeasuring) this.setUserInputControls({ DrawAcquireInputLine: true })
  }

  protected build(points: readonly Point[]): Placed | undefined {
    const dataArray = this.isMeasuring ? [] : this.itemsOf(points)
    if (!dataArray.length || !this.drawing.getSymbol(this.params.symbolId)) return undefined
    return { typeName: ArchType.LINE_PATTERN, customedProps: { ...this.params, dataArray } }
  }
  protected override get awaitsSymbol(): boolean {
    return !this.isMeasuring && super.awaitsSymbol
  }

  protected override finish(): void {
    if (!this.isMeasuring) {
      super.finish()
      return
    }
    const [from, to] = this.points
    // Measuring has to be off before the restart, so that the prompt and keywords of the new stage
    // are those of a path.
    this.isMeasuring = false
    this.startAnew()
    // A distance of 249.6 becomes 250, and anything smaller than 1 becomes 1, the least the field
    // allows.
    this.changeParams({ patternWidth: Math.max(1, Math.round(distance(from, to))) })
  }
  private startAnew(): void {
    // The loop needs no body: stepBack itself takes back a step and ends the loop when it reports
    // none left.
    while (this.stepBack()) {}
    this.setPreviewEntity('mark')
    this.resetStage(0)
  }

  /** Each path is stored as it is finished; then the next one begins. */
  override end(pattern?: Placed): void {
    // Without a pattern, or when the user is leaving, the jig really ends.
    if (!pattern || this.isLeaving) {
      super.end(pattern)
      return
    }
    void this.submit(pattern)
    this.startAnew()
  }
  /** What was drawn stays, also with Esc. */
  override confirmed(): Placed | undefined {
    // With fewer points than a path needs nothing is stored. The flag is set afterwards in either
    // case, so the jig does not start anew.
    const pattern = this.complete.length < this.enough ? undefined : this.build(this.complete)
    this.isLeaving = true
    return pattern
  }
}

/** Repeats a symbol along a path: insulation, hedges, sealing. */
export default class LinePatternCmd extends ArchCmd<Placed> {
  protected readonly label = 'linePatternCmd'

  override initJig(attrs: this['attrs']) {
    return new LinePatternJig(attrs)
  }
  override onEnd(pattern?: Placed): Promise<unknown> | undefined {
    return pattern && this.place([pattern])
  }
}
