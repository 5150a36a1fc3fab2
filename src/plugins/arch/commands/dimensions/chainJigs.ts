/*
 * Collects clicked chains of dimensions in one list, and ends with that list once it holds as many
 * as attrs.count asks for, or one by default. A click that hits no new chain adds nothing and
 * doesn't let the stage pass. With attrs.isWhole, unlocked chains that are already selected fill
 * the list before the first click.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { itemAt } from '#database/entities/dimension/continued/chain.ts'
import { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { otherEnd } from '#database/entities/dimension/continued/chain.ts'

export interface PickedChain {
  chain: DbContinueDimension
  /** The dimension of the chain that was clicked. */
  index: number
}

/** Asks for chains of dimensions, one after the other. */
export class ChainPickJig extends BaseJig<PickedChain[]> {
  private readonly picked: PickedChain[] = []

  /** Where no single dimension is meant, chains that are selected are the first answers. */
  override onPrepare(): void {
    const { selectSet } = this.drawing
    const { count = 1, isWhole } = this.attrs
    // A selection doesn't tell which dimension of a chain is meant, so it is used only with
    // isWhole; the index 0 given below is then a mere filler.
    const chosen = isWhole ? selectSet.data.filter((one) => one instanceof DbContinueDimension && !one.locked) : []
    selectSet.reset()
    if (!chosen.length || chosen.length > count) return
    this.picked.push(...(chosen as DbContinueDimension[]).map((chain) => ({ chain, index: 0 })))
    // Answered stages are skipped: with one chain selected out of two, picking starts at stage 1
    // and its prompt.
    this.initialStage = chosen.length
    if (chosen.length === count) this.end(this.picked)
  }

  override onStartStage(stage: number): void {
    this.setCursor('rect')
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    const prompts: string[] = this.attrs.prompts ?? ['arch.sizeDimension.select']
    this.setMessage(this.text(prompts[stage] ?? prompts[prompts.length - 1]))
  }

  private at(point: Point): PickedChain | undefined {
    const hits = this.view.getSelectUtil().getEntitiesByPos(point)
    const chain = hits.find((entity) => entity instanceof DbContinueDimension)
    // A chain that is already in the list counts as a miss, so it can't be paired with itself.
    if (!chain || this.picked.some((other) => other.chain === chain)) return undefined
    return { chain, index: nearestItem(chain, point) }
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const found = source === 'click' && this.mousePos ? this.at(this.mousePos) : undefined
    if (found) this.picked.push(found)
    return !!found
  }
  override onStopStage(): void {
    if (this.picked.length >= (this.attrs.count ?? 1)) this.end(this.picked)
  }
}

function nearestItem({ customedProps: { alignedDimensions: items } }: DbContinueDimension, point: Point): number {
  const away = items.map((item) => distance(point, nearestOnSegment(otherEnd(item), item.dimLinePoint, point)))
  // The distances decide only where itemAt names no dimension; on a tie the lower index wins.
  return itemAt(items, point) ?? away.indexOf(Math.min(...away))
}
