/*
 * Runs a loop of steps in which a user either puts new valves on pipes or exchanges the symbols of
 * placed ones. Both ways start from one temporary valve, made by chooseSymbol: while placing it is
 * previewed and copied onto the pipe under the pointer, otherwise its symbol is written to the
 * selected valves. A finished step arrives in onStopStage, which submits the result and sets the
 * next stage, so the loop goes on until it is cancelled. Subclasses name the valve type, supply
 * the symbol and may narrow which pipes count.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { SymbolJig } from '../placing/symbolJig.ts'
import { DbBaseWaterPipe } from './baseWaterPipe.ts'
import { type DbBaseValve, type ValveParams, valveAngle } from './valve.ts'

export const OperateMode = { Insert: 'Insert', Replace: 'Replace' } as const
export type OperateMode = keyof typeof OperateMode

/** What the command stores while the jig goes on. */
export interface ValveData {
  devices: DbBaseValve[]
  /** On which a new one is put. */
  pipeLine?: DbBaseWaterPipe
  operateMode: OperateMode
}

/**
 * PLACE and CHOOSE come back to themselves, while REFERENCE leads to LIKE and LIKE to CHOOSE. The
 * placed valve jig adds a stage 4 and goes back to a literal 0, so these numbers must not shift.
 */
const PLACE = 0
const CHOOSE = 1
const REFERENCE = 2
const LIKE = 3

const SMALLEST = 0.7
const LARGEST = 1.2

/**
 * Puts valves on pipes, turned along them, one after the other, or gives placed valves another symbol. It never ends by
 * itself: its command hears of each step in `onEnd`.
 */
export abstract class BaseValveJig<P extends object = object> extends SymbolJig<P, ValveData> {
  readonly fields: readonly ParamField<P>[] = []
  /** The valve at the pointer, with the symbol that was chosen; none before. */
  protected device?: DbBaseValve
  /** Where it stands once that is settled, whatever the pointer does. */
  protected insertPos?: Point
  /** Symbols of the valves that were picked as examples. */
  protected referenceIds: string[] = []

  /** The type of the valves that it makes. */
  protected abstract readonly valveType: string
  protected accepts(pipe: DbEntity): pipe is DbBaseWaterPipe {
    return pipe instanceof DbBaseWaterPipe
  }

  /**
   * Replacing reads and writes symbols only through this method and giveSymbol, so a valve type
   * that keeps its symbol elsewhere has to override both.
   */
  protected symbolOf({ customedProps }: DbBaseValve): string | undefined {
    return customedProps.symbolId
  }
  /**
   * The parent is overwritten even when it is undefined, so none is left over from the former
   * symbol.
   */
  protected giveSymbol(valve: DbBaseValve, symbolId: string, parent: unknown): void {
    valve.updateCustomedProps((props) => void Object.assign(props, { symbolId, parent }))
  }

  /** The scale of a symbol at its usual size. */
  protected get unit(): number {
    return 1
  }

  get operateMode(): OperateMode {
    return this.currentStage === PLACE ? OperateMode.Insert : OperateMode.Replace
  }

  /** From the panel. */
  protected chooseSymbol(customedProps: ValveParams & Record<string, unknown>, scale = 1): void {
    // A size set with D outlives a change of symbol; the scale passed in counts only for the first
    // one. The custom properties are not merged, so callers pass on what should stay.
    const sizes = this.device ? { sx: this.device.attrs.sx, sy: this.device.attrs.sy } : { sx: scale, sy: scale }
    const attrs = { ...sizes, customedProps }
    this.device = this.drawing.createTempEntity<DbBaseValve>(this.valveType, attrs)
    this.update()
  }

  // ----- steps -----

  private word(intlId: string, abbreviation: string, handle: () => void): Keyword {
    return { intlId, abbreviation, skipEnter: true, handle }
  }
  override onStartStage(stage: number): void {
    const isPlacing = stage === PLACE
    this.setCursor(isPlacing ? 'cross' : 'rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: isPlacing })
    if (isPlacing) {
      this.setMessage(this.text('wsd.valve.place'), [
        this.word('word.size', 'D', () => this.handleKeyD()),
        this.word('word.replace', 'R', () => this.resetStage(CHOOSE)),
      ])
      return
    }
    // onUpdate does nothing outside PLACE, so the valve at the pointer has to be taken away here.
    this.setPreviewEntity('valve')
    const insert = this.word('wsd.valve.insert', 'I', () => this.resetStage(PLACE))
    const reference = this.word('wsd.valve.reference', 'S', () => this.resetStage(REFERENCE))
    const all = this.word('wsd.valve.allAlike', 'A', () => this.handleKeyA())
    if (stage === CHOOSE) this.setMessage(this.text('wsd.valve.selectValves'), [reference, insert])
    else if (stage === REFERENCE) this.setMessage(this.text('wsd.valve.selectReferentialValve'))
    else this.setMessage(this.text('wsd.valve.selectValves'), [all, insert])
    void this.acquireSelectionSet([], undefined, {
      isReset: true,
      hideSelectedGripPoints: true,
      filterFunction: (entity: DbEntity) => this.isValve(entity),
    })
  }

  /**
   * A click made in this state is not lost: it counts once the symbol is there.
   */
  protected override get awaitsSymbol(): boolean {
    return this.currentStage === PLACE && !this.device
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Without a chosen symbol there is nothing to give to the selected valves, so Enter is held
    // back with a hint.
    if (source === 'enter' && stage !== PLACE && !this.device) {
      this.setHint(this.text('tips.symbolLoading'))
      return false
    }
    // Placing goes on only by a click that hits an accepted pipe; the other stages need Enter and
    // at least one selected valve.
    if (stage === PLACE) return source === 'click' && this.placed() !== undefined
    return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(stage: number): void {
    // Examples without a symbol drop out of referenceIds, as flatMap flattens their empty arrays
    // away.
    if (stage === PLACE) this.handleInsert()
    else if (stage === REFERENCE) this.referenceIds = this.selected.flatMap((valve) => this.symbolOf(valve) ?? [])
    else this.commitData()
    this.resetStage(stage === PLACE ? PLACE : stage === REFERENCE ? LIKE : CHOOSE)
  }

  private isValve(entity: DbEntity): entity is DbBaseValve {
    return entity.typeName === this.valveType
  }
  private get selected(): DbBaseValve[] {
    return this.drawing.selectSet.data.filter((entity) => this.isValve(entity))
  }

  // ----- new ones -----

  /** Where the valve would stand, and on what. */
  protected placed(): { pipe: DbBaseWaterPipe; attrs: Record<string, any> } | undefined {
    // A settled position wins over the pointer, so answering a later question does not move the
    // valve.
    const point = this.insertPos ?? this.acquirePoint()?.point
    const pipe =
      point &&
      this.view
        .getSelectUtil()
        .setFilterFunction((one) => this.accepts(one))
        .getEntityByPos(point)
    if (!this.device || !pipe || !this.accepts(pipe)) return undefined
    // The valve stands on the axis itself, not where the click was: a hit at (3, 300) on a pipe
    // along x = 0 gives (0, 300).
    const foot = pipe.axis.getNearest(point).snapPos
    return { pipe, attrs: { ...this.device.attrs, position: foot, rotate: this.angleOn(pipe, foot) } }
  }
  protected angleOn(pipe: DbBaseWaterPipe, foot: Point): number {
    return valveAngle(pipe.axis, foot)
  }

  override onUpdate(stage: number): void {
    if (stage !== PLACE) return
    const position = this.acquirePoint()?.point
    // Away from a pipe the valve follows the pointer with the rotation it has; on one it jumps to
    // the foot and turns.
    const shown = this.placed()?.attrs ?? (this.device && position && { ...this.device.attrs, position })
    this.setPreviewEntity('valve', shown && { ...shown, typeName: this.valveType })
  }

  protected handleInsert(): void {
    const found = this.placed()
    if (!found) return
    // The temporary valve stays for the next click, so its own identifiers must not go over to the
    // valve that is made from it.
    const { id: _id, cid: _cid, extractId: _block, ...attrs } = found.attrs
    const valve = this.drawing.createNormalEntity<DbBaseValve>(this.valveType, attrs)
    void this.submit({ devices: [valve], pipeLine: found.pipe, operateMode: OperateMode.Insert })
  }

  /** From its full size down, and round again. */
  protected handleKeyD(): void {
    const { device, unit } = this
    if (!device) return
    // Sizes are multiples of unit. From 1.2 one step gives 0.7, and the next would give 0.2, below
    // the smallest, so it returns to 1.2. A start at 1 would give 0.5 and also goes to 1.2. The
    // tolerance keeps a 0.7 with a rounding error from counting as too small.
    const smaller = device.attrs.sx / unit - 0.5
    const size = smaller < SMALLEST - 1e-9 ? LARGEST : smaller
    const customedProps = { ...device.customedProps, verticalScale: size, horizontalScale: size }
    // The properties hold the bare size and sx and sy the size times unit; the two must change
    // together.
    device.replaceAttrs({ ...device.attrs, sx: size * unit, sy: size * unit, customedProps })
    this.update()
  }

  // ----- others in place of placed ones -----

  protected handleKeyA(): void {
    const { selectSet, activeEntities } = this.drawing
    const alike = activeEntities.filter(
      (one) => this.isValve(one) && this.referenceIds.includes(this.symbolOf(one) ?? ''),
    )
    // commitData takes the valves to change from the selection, so the alike ones have to be in it
    // first.
    selectSet.addEntities(alike)
    this.commitData()
    this.resetStage(CHOOSE)
  }

  protected commitData(): void {
    const symbolId = this.device && this.symbolOf(this.device)
    const parent = (this.device?.customedProps as { parent?: unknown } | undefined)?.parent
    // Without a symbol nothing is changed or submitted, but the selection is still emptied below.
    // The list is an array of its own, which that reset does not touch.
    const devices = symbolId ? this.selected : []
    for (const valve of devices) this.giveSymbol(valve, symbolId as string, parent)
    // All valves go in one submit, so one undo takes the whole exchange back.
    if (devices.length) void this.submit({ devices, operateMode: OperateMode.Replace })
    this.drawing.selectSet.reset()
  }
}
