/*
 * The common ground of the jigs in which axis numbers are picked. A press on a number picks it
 * directly, any other press goes to a window gesture, and both ways lead to `onPick` of the
 * subclass. That one usually calls `propose`, which gathers changes per numbering without touching
 * the stored entity, and then `show`, which hides the entity and previews a changed copy.
 * `proposed` hands the gathered changes over at the end, and `cleanup` makes the stored numberings
 * visible again. Commits during the run go through `followOthers`.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { PickGesture } from '#commands/selection/pickGesture.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import { type DbAxisDimension, isDbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, setBubbles, type Side } from '../../../objects/annotation/axis/bubbles.ts'
import { isCurrent } from './numberingCmd.ts'
import { type NumberAt, NumberPicking } from './numberPicking.ts'

type Props = AxisDimensionProps
export type Change = (props: Props) => Props

/**
 * `from` is what the numbering held at the first proposal and tells later whether it is still
 * current. `changes` are functions applied in order, so a later one sees the result of those
 * before it.
 */
interface Changed {
  from: Props
  changes: Change[]
}

const HIDDEN = 100

/**
 * Numbers of axes are picked one by one or with a window, and the drawing shows what comes of it. Stored numberings keep
 * their records until the command is done: where one looks different meanwhile, a copy stands in for it.
 */
export abstract class BaseAxisDimensionJig<P extends object, D = any> extends ParamsJig<P, D> {
  /**
   * Kept between pointer moves; `followOthers` drops it after a commit, and the next reading of
   * `numberings` fills it again.
   */
  private found?: DbAxisDimension[]
  private readonly changed = new Map<DbAxisDimension, Changed>()
  /**
   * Those whose stored records are hidden at present. Without this set nobody would know which
   * ones to bring back.
   */
  private standIns = new Set<DbAxisDimension>()
  private gesture?: PickGesture
  private unlisten?: () => void
  /**
   * Both arguments are functions, so picking works on the numbers as changed so far. It reads
   * `propsOf` and not `shown`: an opacity that is there for display alone has no say in what can
   * be picked.
   */
  protected readonly picking = new NumberPicking(
    () => this.numberings.map((numbering) => [numbering, this.propsOf(numbering)]),
    (opacity) => this.canPick(opacity),
  )

  // ----- numberings -----

  /** Looked for again after every step of anybody: the pointer asks at each move. */
  protected get numberings(): readonly DbAxisDimension[] {
    // A sheet that is open has its own.
    this.found ??= this.view
      .getSelectUtil()
      .entities.filter(isDbAxisDimension)
      .filter((numbering) => numbering.editable && !numbering.locked)
    return this.found
  }
  protected canPick(opacity: number): boolean {
    return !opacity
  }
  /** As the user sees it: with what has been changed here. */
  protected propsOf(numbering: DbAxisDimension): Props {
    // Without changes this is `customedProps` itself and no copy, which `show` relies on when it
    // compares by identity.
    const known = this.changed.get(numbering)
    return (known?.changes ?? []).reduce((props, change) => change(props), numbering.customedProps)
  }
  /**
   * `from` is taken at the first proposal and kept from then on. The list is copied rather than
   * extended, so what `proposed` gave out earlier doesn't grow afterwards.
   */
  protected propose(numbering: DbAxisDimension, change: Change): void {
    const known = this.changed.get(numbering) ?? { from: numbering.customedProps, changes: [] }
    this.changed.set(numbering, { ...known, changes: [...known.changes, change] })
  }
  /**
   * One edit per numbering, however many picks there were: hiding place 1 and then place 2 gives a
   * single `change` that does both in that order, on whatever props it is given.
   */
  protected get proposed(): { numbering: DbAxisDimension; from: Props; change: Change }[] {
    return [...this.changed].map(([numbering, { from, changes }]) => ({
      ...{ numbering, from },
      change: (props) => changes.reduce((next, change) => change(next), props),
    }))
  }

  // ----- what is shown -----

  /** The parameters that stand in for the stored ones. */
  protected shown(numbering: DbAxisDimension): Props {
    return this.propsOf(numbering)
  }
  protected recordOf({ attrs, typeName }: DbAxisDimension, customedProps: Props, color = attrs.color): PreviewRecord {
    // A preview must not pass for the stored entity, so what identifies that one and its content
    // is left out. `lineType` is a fallback: it stands before the spread, and the record's own
    // value wins.
    const { id: _id, cid: _cid, extractId: _content, ...record } = attrs as typeof attrs & { extractId?: string }
    return { lineType: 'ByLayer', ...record, color: color ?? DEFAULT_COLOR.byLayer, customedProps, typeName }
  }
  /** One number alone, in a colour. */
  protected marked({ numbering, side, place }: NumberAt, color: string): PreviewRecord[] {
    const bubble = bubblesOf(this.propsOf(numbering), side)[place]
    if (!bubble) return []
    const { additionIndex: _index, ...from } = bubble.from
    const one = { ...bubble, from: { ...from, opacity: 0 }, number: { ...bubble.number, color } }
    // The single bubble is put at side 0 and side 1 is emptied, whichever side it came from, so
    // nothing else of the numbering is drawn with it. Its opacity was set to 0 above, which lets a
    // hidden number be marked as well.
    const props = setBubbles(setBubbles(numbering.customedProps, 0, [one]), 1, [])
    return [this.recordOf(numbering, props, color)]
  }

  protected show(): void {
    const { view } = this
    const different = this.numberings.flatMap((numbering) => {
      const props = this.shown(numbering)
      return props === numbering.customedProps ? [] : { numbering, props }
    })
    const standIns = new Set(different.map(({ numbering }) => numbering))
    const back = [...this.standIns].filter((numbering) => !standIns.has(numbering) && !numbering.isDestroyed())
    if (back.length) view.onSetModelRenderOpacity(back, 0)
    if (standIns.size) view.onSetModelRenderOpacity([...standIns], HIDDEN)
    this.standIns = standIns
    this.setPreviewEntities(
      'numberings',
      different.map(({ numbering, props }) => this.recordOf(numbering, props)),
    )
  }

  /** Whose axes a colleague has changed meanwhile, that one begins anew. */
  protected followOthers(): void {
    // The cache goes first, since `show` at the end reads `numberings` and would otherwise still
    // draw the old selection.
    this.found = undefined
    for (const [numbering, { from }] of this.changed)
      if (!isCurrent({ numbering, from })) this.changed.delete(numbering)
    this.show()
  }

  override onPrepare(): void {
    // A jig without parameters, such as the one for deleting, skips the preparation of the parent
    // class.
    if (this.fields.length) super.onPrepare()
    this.drawing.selectSet.reset()
    this.unlisten = this.drawing.events.onCompleteCommit.addEventListener(() => {
      if (this.isRunning) this.followOthers()
    })
    this.show()
  }

  // ----- picking -----

  /** Whether the present step asks for numbers. */
  protected get isPickingNumbers(): boolean {
    return true
  }
  protected abstract onPick(picked: readonly NumberAt[]): void

  protected askForNumbers(message: string): void {
    this.startPos = undefined
    this.setIsUseSnapControls(false)
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(message))
    const { view } = this
    // Every stage that asks for numbers comes through here, so a window begun in an earlier one is
    // given up before its gesture is replaced.
    this.gesture?.cancel()
    this.gesture = new PickGesture({
      view,
      isPlain: true,
      // Numbers are no entities: what a window takes is found by their circles.
      select: view.getSelectUtil().setInitModels([]),
      onPick: (_none, area) => area && this.pick(this.picking.in(area)),
    })
  }
  private pick(picked: readonly NumberAt[]): void {
    if (picked.length) this.onPick(picked)
    // `onPick` may have ended the jig, and then there is nothing left to update.
    if (this.isRunning) this.update()
  }

  override leftPress(event: PointerEvent): void {
    if (!this.isPickingNumbers || !this.gesture) {
      super.leftPress(event)
      return
    }
    // While a window is being drawn, a press belongs to it even if a number lies under the
    // pointer.
    const number = this.gesture.isActive ? undefined : this.picking.at(this.view.getPosInViewportByEvent(event))
    if (number) this.pick([number])
    else this.gesture.press(event)
  }
  override onMouseMove(event: PointerEvent): void {
    if (this.isPickingNumbers) this.gesture?.move(event)
    super.onMouseMove(event)
  }
  override leftRelease(event: PointerEvent): void {
    if (this.isPickingNumbers && this.gesture) this.gesture.release(event)
    else super.leftRelease(event)
  }
  override pressKeyEsc(): void {
    // Esc first gives up a window under way; when there was none to cancel, it has its usual
    // meaning.
    if (!this.gesture?.cancel()) super.pressKeyEsc()
  }

  override onUpdate(_stage: number, _source?: StepSource): void {
    const { mousePos } = this
    const number = mousePos && this.isPickingNumbers ? this.picking.at(mousePos) : undefined
    // Also called with nothing under the pointer, so that the last highlight goes away.
    this.setPreviewEntity('hovered', number && this.marked(number, DEFAULT_COLOR.previewColor)[0])
  }

  override cleanup(): void {
    this.unlisten?.()
    this.gesture?.cancel()
    // Copied before the set is cleared. Without this step the numberings would stay hidden after
    // the command.
    const back = [...this.standIns].filter((numbering) => !numbering.isDestroyed())
    this.standIns.clear()
    if (back.length) this.view.onSetModelRenderOpacity(back, 0)
    super.cleanup()
  }
}

/** By numbering, and there by the end of its axes. */
export function byNumbering(picked: readonly NumberAt[]): Map<DbAxisDimension, readonly [Set<number>, Set<number>]> {
  // Side 0 comes first in each pair and side 1 second. Picking place 2 at both ends gives [{2},
  // {2}], and the same number picked twice counts once.
  const found = new Map<DbAxisDimension, readonly [Set<number>, Set<number>]>()
  for (const { numbering, side, place } of picked) {
    const places = found.get(numbering) ?? ([new Set<number>(), new Set<number>()] as const)
    places[side satisfies Side].add(place)
    found.set(numbering, places)
  }
  return found
}
