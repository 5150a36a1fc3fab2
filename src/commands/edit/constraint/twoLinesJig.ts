import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbLine } from '#database/entities/line/line.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { BaseCmd } from '../../framework/baseCmd.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { commitChanges } from '../../framework/commitChanges.ts'

/** A line as it will be. */
export interface ChangedLine {
  line: DbLine
  start: Point
  end: Point
}

export const endsOf = ({ attrs: { x1, y1, x2, y2 } }: DbLine): [Point, Point] => [
  { x: x1, y: y1 },
  { x: x2, y: y2 },
]

/** The ends of a line, the one that is nearer to the point first. */
export function endsFrom(line: DbLine, point: Point): [near: Point, far: Point] {
  const [a, b] = endsOf(line)
  return distance(a, point) <= distance(b, point) ? [a, b] : [b, a]
}

/** Puts new ends in the order of the line's own. */
export function changedLine(line: DbLine, fixed: Point, moved: Point): ChangedLine {
  const [start] = endsOf(line)
  return start.x === fixed.x && start.y === fixed.y
    ? { line, start: fixed, end: moved }
    : { line, start: moved, end: fixed }
}

export const attrsOf = ({ start, end }: ChangedLine) => ({ x1: start.x, y1: start.y, x2: end.x, y2: end.y })

/** Changes the line in one step. */
export function commitLine(cmd: BaseCmd, name: string, changed: ChangedLine): void {
  const { line } = changed
  void commitChanges(cmd, name, [line], (transaction) => {
    line.replaceAttrs({ ...line.attrs, ...attrsOf(changed) })
    transaction.updateEntity(line)
  })
}

export const REFERENCE = 0
export const LINE = 1

/** Asks for a line that stays and for one that adapts to it. */
export abstract class TwoLinesJig<D> extends BaseJig<D> {
  protected reference?: DbLine
  protected line?: DbLine
  /** Where the second line was picked. */
  protected picked: Point = { x: 0, y: 0 }

  protected abstract readonly prompts: readonly [reference: string, line: string]
  /** Both lines are known. */
  protected abstract onLines(reference: DbLine, line: DbLine): void

  override get ableToEditLocked(): boolean {
    return this.currentStage === REFERENCE
  }
  override onStartStage(stage: number): void {
    if (stage > LINE) return
    this.setCursor('rect')
    this.setUserInputControls({ ReserveMessageOnly: true })
    this.setMessage(this.text(this.prompts[stage]))
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity) => entity.typeName === ObjectNameEnum.Line && entity !== this.reference,
      onlySelectByClick: true,
      maxSelectionCount: 1,
      isReset: true,
      cancelWithoutSelection: true,
    })
  }

  override onStopStage(stage: number): void {
    const [line] = this.drawing.selectSet.data as DbLine[]
    if (stage > LINE || !line) return
    if (stage === REFERENCE) this.reference = line
    else {
      this.line = line
      this.associatedDimensions.collect([line])
      this.picked = this.lastSelectionClickPos ?? endsOf(line)[0]
      this.onLines(this.reference as DbLine, line)
    }
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
