/*
 * Adds copies of picked axis numbers as new rows farther out. The jig collects picks, and from
 * them and the parameters derives the rows anew whenever it needs them, for the preview as well as
 * for the final result. Because nothing derived is kept, a change of parameters or of the drawing
 * needs no more than another show. The command then turns each row into a new entity, and the
 * numbering it was copied from is not touched.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { type DbAxisDimension, isDbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, type Side, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { BaseAxisDimensionJig, byNumbering } from './baseAxisDimensionJig.ts'
import { isAttached } from './counting.ts'
import { NumberingCmd } from './numberingCmd.ts'
import type { NumberAt } from './numberPicking.ts'
import { isOnTop, isShown, rowBeyond } from './rows.ts'

interface RowsParams {
  mode: 'overall' | 'picked'
  create: 'double' | 'single'
  cloneRows: number
  /** Only main axes get another number. */
  appendAxis: boolean
}

interface NewRow {
  /**
   * The numbering that the row is copied from. It lends its type, layer and colour.
   */
  beside: DbAxisDimension
  customedProps: AxisDimensionProps
}

const choice = (field: 'mode' | 'create', values: readonly string[]): ParamField<RowsParams> => ({
  ...{ field, message: `arch.axisNumber.rows.${field}`, kind: 'select', default: values[0] },
  options: values.map((value) => ({ value, message: `arch.axisNumber.rows.${value}` })),
})

/** Further rows of bubbles stand beyond those that are there. */
class OneAxisMultipleNumberJig extends BaseAxisDimensionJig<RowsParams, NewRow[]> {
  readonly fields: readonly ParamField<RowsParams>[] = [
    choice('mode', ['overall', 'picked']),
    choice('create', ['double', 'single']),
    {
      ...{ field: 'cloneRows', message: 'arch.axisNumber.cloneRows', kind: 'number', default: 1 },
      ...{ min: 1, max: 10, step: 1 },
    },
    { field: 'appendAxis', message: 'arch.axisNumber.appendAxis', kind: 'switch', default: false },
  ]
  private picked: NumberAt[] = []

  /**
   * Picks toggle. If all that was picked now is known already, it is dropped, otherwise the whole
   * pick is in. A window over one known and one new number therefore keeps both.
   */
  protected override onPick(picked: readonly NumberAt[]): void {
    const isSame = (a: NumberAt) => (b: NumberAt) =>
      a.numbering === b.numbering && a.side === b.side && a.place === b.place
    const isAgain = picked.every((one) => this.picked.some(isSame(one)))
    this.picked = this.picked.filter((known) => !picked.some(isSame(known)))
    if (!isAgain) this.picked.push(...picked)
    this.show()
  }

  /** Which numbers are repeated at each end. */
  private chosen(props: AxisDimensionProps, places: readonly [Set<number>, Set<number>]) {
    const { mode, create, appendAxis } = this.params
    // With "double", a pick at one end counts at both. With "single", each end has its own picks.
    const both = new Set([...places[0], ...places[1]])
    const chosen = (side: Side) => {
      const bubbles = bubblesOf(props, side)
      const own = create === 'double' ? both : places[side]
      // In overall mode one pick stands for the whole row, in picked mode just for its own place.
      // Picking place 0 below with "picked" and "single" gives {0} below and nothing above.
      const isMeant = (place: number) => (mode === 'overall' ? own.size > 0 : own.has(place))
      const isNumbered = (place: number) =>
        isShown(bubbles[place]) && !(appendAxis && isAttached(bubbles[place].disc.tag))
      return new Set([...bubbles.keys()].filter((place) => isMeant(place) && isNumbered(place)))
    }
    return [chosen(0), chosen(1)] as const
  }

  private get rows(): NewRow[] {
    const taken = this.drawing
      .entities()
      .filter(isDbAxisDimension)
      .map(({ customedProps }) => customedProps)
    // From 1 to 10 whole rows: 2.6 gives 3, 40 gives 10, and 0 or no number gives 1.
    const count = Math.min(10, Math.max(1, Math.round(this.params.cloneRows) || 1))
    return [...byNumbering(this.picked)].flatMap(([beside, places]) => {
      const props = beside.customedProps
      const chosen = this.chosen(props, places)
      const rows: NewRow[] = []
      // With nothing chosen at either end the loop would add rows in which no number shows.
      if (sides.every((side) => !chosen[side].size)) return rows
      // Steps that land on another row are skipped without being counted. If step 1 is taken and
      // two rows are wanted, they come from steps 2 and 3.
      for (let step = 1; rows.length < count; step++) {
        const customedProps = rowBeyond(props, chosen, step)
        if (taken.some((other) => other !== props && isOnTop(customedProps, other))) continue
        rows.push({ beside, customedProps })
      }
      return rows
    })
  }

  protected override followOthers(): void {
    // A pick whose numbering or place is gone has to fall, because in overall mode its mere
    // presence would repeat the whole row.
    this.picked = this.picked.filter(
      ({ numbering, side, place }) =>
        !numbering.isDestroyed() && bubblesOf(numbering.customedProps, side)[place] !== undefined,
    )
    super.followOthers()
  }
  protected override show(): void {
    super.show()
    this.setPreviewEntities(
      'rows',
      this.rows.map(({ beside, customedProps }) => this.recordOf(beside, customedProps)),
    )
  }

  override onStartStage(): void {
    this.askForNumbers('arch.axisNumber.pick.rows')
  }
  protected override onParamsChanged(): void {
    if (this.isRunning) this.show()
  }
  override onEnterEmpty(): void {
    this.end(this.rows)
  }
}

export default class OneAxisMultipleNumberCmd extends NumberingCmd<NewRow[]> {
  protected readonly label = 'OneAxisMultipleNumberCmd'

  override initJig(attrs: this['attrs']) {
    return new OneAxisMultipleNumberJig(attrs)
  }
  /**
   * Ending without rows commits nothing.
   */
  override onEnd(rows: NewRow[] = []): Promise<unknown> | undefined {
    if (!rows.length) return undefined
    return this.commit((transaction) => {
      for (const { beside, customedProps } of rows) {
        const { layerId, color } = beside.attrs
        transaction.newEntity(beside.typeName, { ...newEntityAttrs(this.drawing), layerId, color, customedProps })
      }
    })
  }
}
