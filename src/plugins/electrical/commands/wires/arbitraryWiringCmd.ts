/*
 * Draws any number of wires, or takes over existing curves as wires, and stores them together at
 * the end. The jig collects segments in `drawn` and shows them as a preview; `onEnd` creates the
 * wires in one transaction. Keywords open a question that gives the next click another meaning,
 * and the stage methods leave the work to `WiringJig` while no question is open. Undo goes back
 * through the jig before it cancels the command.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbArc } from '#database/entities/arc/arc.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { createWires, type WireSegment } from '../../objects/wires/createWires.ts'
import { WiringJig } from './wiringJig.ts'

const isPath = (entity: DbEntity): boolean => isDbLine(entity) || isDbArc(entity) || isDbPolyline(entity)

/** What the next click means, where it draws nothing. */
type Question = 'curve' | 'reference' | 'start'

/** Draws a whole net, which is stored with Enter. */
class ArbitraryWiringJig extends WiringJig {
  /**
   * In the order of drawing. `from` is missing for a curve that was taken over, which `stepBack`
   * allows for.
   */
  private readonly drawn: { segment: WireSegment; from?: Point }[] = []
  /**
   * While this is set, a click answers the question. `reference` leads on to `start`, and both
   * `start` and `curve` lead back to drawing.
   */
  private question?: Question

  protected get canStepBack(): boolean {
    return this.drawn.length > 0
  }
  protected lay(segment: WireSegment, from?: Point): void {
    this.drawn.push({ segment, from })
    this.showNet()
  }
  private showNet(): void {
    this.setPreviewEntities(
      'net',
      this.drawn.map(({ segment }) => this.recordOf(segment)),
    )
  }

  // ----- a place measured from another one, and curves that are there -----

  protected override moreKeywords(): Keyword[] {
    // The open wire and its preview go first. The question must be set before the stage is reset,
    // because `onStartStage` chooses cursor, snapping and message by it.
    const ask = (question: Question) => () => {
      this.dropOpen()
      this.setPreviewEntity('wire')
      this.question = question
      this.startPos = undefined
      this.resetStage(0)
    }
    return [
      { intlId: 'electrical.wires.reference', abbreviation: 'R', skipEnter: true, handle: ask('reference') },
      { intlId: 'electrical.wires.curve', abbreviation: 'C', skipEnter: true, handle: ask('curve') },
    ]
  }
  override onStartStage(): void {
    const { question } = this
    const isCurve = question === 'curve'
    this.setIsUseSnapControls(!isCurve)
    this.setCursor(isCurve ? 'rect' : 'cross')
    super.onStartStage()
    if (!question) return
    // Set after the call to super, so that the question's own message and controls have the last
    // word.
    this.setUserInputControls({ DrawAcquireInputLine: question === 'start', ReserveMessageOnly: isCurve })
    this.setMessage(
      this.text(`electrical.wires.${question}${isCurve ? '.pick' : question === 'reference' ? '.point' : ''}`),
    )
  }
  override onUpdate(): void {
    // The point is still acquired, but no wire follows the pointer during a question.
    if (this.question) this.acquirePoint()
    else super.onUpdate()
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (this.question !== 'curve') return super.canMoveToNextStage(stage, source)
    const point = this.acquirePoint()?.point
    const select = this.view.getSelectUtil().setFilterFunction(isPath)
    const entity = source === 'click' && point && select.getEntityByPos(point)
    // Anything but a click on a line, arc or polyline leaves the question open.
    if (!entity) {
      this.setHint(this.text('electrical.wires.noCurve'))
      return false
    }
    // The curve joins the net here already; `onStopStage` only closes the question. An entity may
    // give one item or several, and `flat` makes a list of either.
    this.lay(this.segmentOf([entity.toPolylineItem()].flat() as PolylineItem[]))
    return true
  }
  override onStopStage(): void {
    const { question } = this
    if (!question) {
      super.onStopStage()
      return
    }
    const point = this.acquirePoint()?.point
    // Moved on before drawing resumes, since the next stage start reads it again.
    this.question = question === 'reference' ? 'start' : undefined
    if (question === 'curve') this.goOnFrom(this.from)
    else if (question === 'start') this.goOnFrom(point)
    else {
      // The reference point becomes the start of the input line, from which the real start is then
      // measured.
      this.startPos = point
      this.resetStage(0)
    }
  }

  // ----- the end -----

  override onEnterEmpty(): void {
    const net = this.confirmed()
    // A question comes before the net: with two wires drawn and a question open, the first Enter
    // only closes it, and the second stores both wires.
    if (this.question) {
      this.question = undefined
      this.goOnFrom(this.from)
    } else if (net) this.end(net)
    else this.cancel()
  }
  override confirmed(): WireSegment[] | undefined {
    // An empty net gives undefined, which `onEnterEmpty` answers by cancelling.
    return this.drawn.length ? this.drawn.map(({ segment }) => segment) : undefined
  }

  /** Answers whether there was anything to take back. */
  stepBack(): boolean {
    // An open part goes first, and the stored segments stay as they are.
    if (this.dropOpen()) return true
    const last = this.drawn.pop()
    if (last) this.showNet()
    else if (!this.from) return false
    // Goes on where the removed segment began, or from the present place if that was a curve. With
    // no segment left to remove, the start point itself is dropped.
    this.goOnFrom(last ? (last.from ?? this.from) : undefined)
    return true
  }
}

/** One step for all wires that were drawn. */
export default class ArbitraryWiringCmd extends BaseCmd<WireSegment[]> {
  override initJig(attrs: this['attrs']) {
    return new ArbitraryWiringJig(attrs)
  }
  override onEnd(segments?: WireSegment[]): Promise<unknown> | undefined {
    return (
      segments &&
      commitChanges(this, 'ArbitraryWiringCmd', [], (transaction) => {
        if (!createWires(segments, transaction).length) tell('electrical.wires.isThere', {}, 'info')
      })
    )
  }
  override undo(): void {
    // Without a jig, or with nothing left to take back, undo ends the command.
    if (!(this.jig as ArbitraryWiringJig | undefined)?.stepBack()) this.cancel()
  }
}
