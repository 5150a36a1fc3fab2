/*
 * Takes the figure or letter under a click, then a base point, and then leaves copies of that
 * text, each with its counter moved on. The jig walks three stages and keeps the clicked text, the
 * base and the list of placed copies between them; in single mode the last stage repeats, in a row
 * it ends after one click. Copies are kept as a token and an offset, and the preview and the
 * commit turn them into entities through the same function, so what is stored matches what was
 * shown.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { applyMotions } from '#commands/framework/previews/motion.ts'
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { mul, samePoint, sub } from '#geometry/base/vec.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { countOn } from './counting.ts'
import { type CountedText, countedTextAt, isCountable, withCounter } from './countedText.ts'

interface Params {
  increment: number
  selectedOption: 'single' | 'array'
  /** Copies of a row. */
  count: number
}
interface Copy {
  token: string
  /** From the text that was clicked. */
  offset: Point
}
interface Counted {
  text: CountedText
  copies: Copy[]
}

const PICK = 0
const BASE = 1
const PLACE = 2
/**
 * Bounds the field in the panel and, once more, the number of copies built in one go.
 */
const MOST = 500

/**
 * The counter is replaced before the move, because the text is found again by the point of the
 * click, which fits only where the source stands.
 */
const copyOf = (text: CountedText, { token, offset }: Copy): DbEntity => {
  const copy = withCounter(text, token)
  applyMotions(copy, [{ translate: offset }])
  return copy
}

/** Copies a text again and again; each copy counts on from the one before it. */
class DZTextJig extends ParamsJig<Params, Counted> {
  readonly fields: readonly ParamField<Params>[] = [
    { field: 'increment', message: 'arch.dzText.increment', kind: 'number', default: 1, step: 1 },
    {
      ...{ field: 'selectedOption', message: 'arch.dzText.copies', kind: 'select', default: 'single' },
      options: ['single', 'array'].map((value) => ({ value, message: `arch.dzText.${value}` })),
    },
    {
      ...{ field: 'count', message: 'arch.dzText.count', kind: 'number', default: 5, min: 1, max: MOST, step: 1 },
      when: ({ selectedOption }) => selectedOption === 'array',
    },
  ]
  private counted?: CountedText
  private base?: Point
  private placed: Copy[] = []
  /** Hangs on the pointer, which was last there. */
  private held: DbEntity[] = []
  /**
   * While this is undefined, the next preview is built afresh instead of being moved.
   */
  private heldAt?: Point
  private isDown = false

  private get isRow(): boolean {
    return this.params.selectedOption === 'array'
  }
  /** Those that the next click leaves there. */
  private nextCopies(at: Point): Copy[] {
    // Counting goes on from the last placed copy, but offsets are measured from the base, not from
    // that copy. With "09", an increment of 1 and a row of 3, the tokens are "10", "11" and "12",
    // at one, two and three times the offset.
    const { counted: text, base, params, placed } = this
    if (!text || !base) return []
    const step = this.isDown ? -params.increment : params.increment
    const offset = sub(at, base)
    let token = placed.at(-1)?.token ?? text.token
    // A count of 4.7 gives 4 copies, 0 gives 1 and 900 gives 500.
    return Array.from({ length: this.isRow ? Math.min(Math.max(1, Math.trunc(params.count)), MOST) : 1 }, (_, i) => {
      token = countOn(token, step)
      return { token, offset: mul(offset, i + 1) }
    })
  }

  override onStartStage(stage: number): void {
    // The stage for placing starts again after each single copy; the next one has another token,
    // so the held entity can't be reused.
    this.heldAt = undefined
    if (stage === PICK) {
      this.setCursor('rect')
      this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
      this.setMessage(this.text('wsd.dzText.selectText'))
      void this.acquireSelectionSet([], undefined, {
        ...{ filterFunction: isCountable, onlySelectByClick: true, maxSelectionCount: 1 },
        ...{ isReset: true, hideSelectedGripPoints: true, cancelWithoutSelection: true },
      })
      return
    }
    this.setCursor('cross')
    this.startPos = stage === BASE ? undefined : this.base
    this.setUserInputControls({ PressEnterToCancelJig: true })
    const next = stage === BASE ? 'selectBasePoint' : this.isRow ? 'selectDirection' : 'selectInsertPoint'
    this.setMessage(this.text(`wsd.dzText.${next}`))
  }

  override onUpdate(stage: number): void {
    const point = stage === PICK ? undefined : this.acquirePoint()?.point
    if (point && stage >= PLACE) this.show(point)
  }
  private show(point: Point): void {
    const { counted: text, heldAt, held, drawing } = this
    if (!text) return
    // A lone copy keeps its token while the pointer moves, so shifting it by the last step is
    // enough. In a row each copy moves by a different multiple, so all are built again.
    if (heldAt && held.length === 1) {
      applyMotions(held[0], [{ translate: sub(point, heldAt) }])
      drawing.updateEntity(held[0])
    } else {
      const copies = this.nextCopies(point).map((copy) => copyOf(text, copy))
      this.held = this.setPreviewEntities('held', copies) ?? []
    }
    this.heldAt = point
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === PICK) return this.drawing.selectSet.getSelectNum() > 0
    const point = source === 'click' || this.values.typed ? this.acquirePoint()?.point : undefined
    // A copy on the base point would have no offset and cover its source.
    return !!point && !(stage >= PLACE && samePoint(point, this.base as Point))
  }

  override onStopStage(stage: number): void {
    if (stage === PICK) this.pick()
    else if (stage === BASE) this.base = this.acquirePoint()?.point
    else this.leave(this.acquirePoint()?.point as Point)
  }
  private pick(): void {
    const [entity] = this.drawing.selectSet.data
    // One that was selected before the command has no click.
    const point = this.lastSelectionClickPos ?? (entity && centerPos(entity.bbox()))
    // The result holds a clone of the entity, so the selection can be dropped right after.
    this.counted = entity && point && countedTextAt(entity, point)
    this.drawing.selectSet.reset()
    if (this.counted) return
    tell('wsd.dzText.invalidText', {}, 'warning')
    this.cancel()
  }
  private leave(point: Point): void {
    const copies = this.nextCopies(point)
    this.placed.push(...copies)
    this.showPlaced()
    if (this.isRow) this.finish()
    else this.resetStage(PLACE)
  }
  private showPlaced(): void {
    const { counted: text, placed } = this
    if (text)
      this.setPreviewEntities(
        'placed',
        placed.map((copy) => copyOf(text, copy)),
      )
  }

  private finish(): void {
    this.end(this.confirmed())
  }
  /** What hangs on the pointer isn't placed yet. */
  override confirmed(): Counted | undefined {
    // Undefined when nothing was placed, and then the command stores nothing.
    const { counted: text, placed } = this
    return text && placed.length ? { text, copies: placed } : undefined
  }
  override onEnterEmpty(source?: StepSource): void {
    if (this.placed.length) this.finish()
    else super.onEnterEmpty(source)
  }

  /** While Ctrl is held the copies count down. */
  override onCtrl(released: boolean): void {
    // With Ctrl down and an increment of 1, "03" leads to "02". Clearing the last point makes the
    // held copy take its new token at once.
    this.isDown = !released
    this.showAnew()
  }
  protected override onParamsChanged(): void {
    // Starting the stage again renews both the prompt and the preview, which depend on the mode.
    if (this.isRunning && this.currentStage >= PLACE) this.resetStage(PLACE)
  }
  private showAnew(): void {
    this.heldAt = undefined
    this.update()
  }

  /** The last copy, before anything that is stored. */
  stepBack(): boolean {
    // Once the last record is gone, the next token counts on from the one before it, or from the
    // clicked text if none is left.
    if (!this.placed.pop()) return false
    this.showPlaced()
    this.showAnew()
    return true
  }
}

export default class DZTextCmd extends ArchCmd<Counted> {
  protected readonly label = 'DZTextCmd'

  override initJig(attrs: this['attrs']) {
    return new DZTextJig(attrs)
  }
  override onEnd(counted?: Counted): Promise<unknown> | undefined {
    return (
      counted &&
      this.commit((transaction) => {
        for (const copy of counted.copies) transaction.newEntityByDbModel(copyOf(counted.text, copy))
      })
    )
  }
}
