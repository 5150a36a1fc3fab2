/*
 * Deletes picked axis numbers, in two phases. First numbers are picked, and picking them again
 * releases them; an empty Enter then moves on to the question whether the remaining axes shall be
 * renumbered. The answer ends the jig with one edit per numbering, which also covers the dimension
 * chains beside it. Until then the picks are merely marked in colour, and nothing is proposed to
 * the base jig.
 */
import { yesNoKeywords } from '#commands/framework/switchMode.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { BaseAxisDimensionJig } from './baseAxisDimensionJig.ts'
import { chainsWithout } from './chains.ts'
import { numbersWithout } from './counting.ts'
import { isCurrent, type NumberingEdit, NumberingCmd } from './numberingCmd.ts'
import type { NumberAt } from './numberPicking.ts'
import { hasShown, isShown, numbersOf, withNumbers, withoutPlaces } from './rows.ts'

interface Picked {
  /**
   * The props at the first pick. Places are mere positions in this row, so they mean nothing once
   * somebody else has changed it.
   */
  from: AxisDimensionProps
  places: Set<number>
}

/** An axis loses its number at both ends: another one there would be wrong. */
class DeleteAxisDimensionJig extends BaseAxisDimensionJig<object, NumberingEdit[]> {
  readonly fields = []
  private readonly picked = new Map<DbAxisDimension, Picked>()
  /**
   * False while numbers are picked, true once the question is put; it also turns picking off in
   * the base jig.
   */
  private isAsking = false

  protected override get isPickingNumbers(): boolean {
    return !this.isAsking
  }

  /** What was picked before is left alone again. */
  protected override onPick(picked: readonly NumberAt[]): void {
    // The side is dropped, so a window over both ends of an axis counts it once.
    const meant = new Map<DbAxisDimension, Set<number>>()
    for (const { numbering, place } of picked) meant.set(numbering, (meant.get(numbering) ?? new Set()).add(place))
    for (const [numbering, places] of meant) {
      const known = this.picked.get(numbering) ?? { from: numbering.customedProps, places: new Set() }
      // Released only if the whole pick was marked already. With 1 marked, a window over 1 and 2
      // marks both; the same window again releases both.
      const isAgain = [...places].every((place) => known.places.has(place))
      for (const place of places)
        if (isAgain) known.places.delete(place)
        else known.places.add(place)
      this.picked.set(numbering, known)
    }
    this.show()
  }
  protected override followOthers(): void {
    // Before the parent's part, because that one calls `show`, which would still mark the outdated
    // places.
    for (const [numbering, { from }] of this.picked) if (!isCurrent({ numbering, from })) this.picked.delete(numbering)
    super.followOthers()
  }
  protected override show(): void {
    super.show()
    const { encloseColor } = DEFAULT_COLOR.boxSelect
    const marks = [...this.picked].flatMap(([numbering, { places }]) =>
      sides.flatMap((side) =>
        bubblesOf(numbering.customedProps, side).flatMap((bubble, place) =>
          places.has(place) && isShown(bubble) ? this.marked({ numbering, side, place }, encloseColor) : [],
        ),
      ),
    )
    this.setPreviewEntities('picked', marks)
  }

  override onStartStage(): void {
    if (!this.isAsking) {
      this.askForNumbers('arch.boxSelectAxisMark')
      return
    }
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    const finish = (isReorder: boolean) => this.end(this.edits(isReorder))
    this.setMessage(this.text('cmd.reOrderMark.A', { A: '[]' }), yesNoKeywords(finish, true))
  }
  override onEnterEmpty(): void {
    if (this.isAsking) return
    // Released numberings stay in the map with an empty set, so the size of the map says nothing.
    if (![...this.picked.values()].some(({ places }) => places.size)) {
      this.cancel()
      return
    }
    this.isAsking = true
    this.resetStage()
  }

  private edits(isReorder: boolean): NumberingEdit[] {
    const { drawing } = this
    return [...this.picked].map(([numbering, { from, places }]) => {
      const isGone = (place: number) => places.has(place)
      return {
        ...{ numbering, from },
        change(props) {
          // Numbers are worked out from the full row, because `isGone` refers to places before the
          // removal. From 1 2 3 without place 1 come 1 2 with reordering and 1 3 without.
          const numbers = numbersWithout(numbersOf(props), isGone, isReorder, props.multipleRule)
          const next = withNumbers(withoutPlaces(props, isGone), numbers, drawing)
          // Undefined when no visible number remains.
          return hasShown(next) ? next : undefined
        },
        chains: (props) => (places.size ? chainsWithout(drawing, props, isGone) : []),
      }
    })
  }
}

export default class DeleteAxisDimensionCmd extends NumberingCmd {
  protected readonly label = 'DeleteAxisDimensionCmd'

  override initJig(attrs: this['attrs']) {
    return new DeleteAxisDimensionJig(attrs)
  }
  override onEnd(edits: NumberingEdit[] = []): Promise<unknown> {
    return this.change(edits)
  }
}
