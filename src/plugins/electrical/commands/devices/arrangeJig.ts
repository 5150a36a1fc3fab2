import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { inSlices } from '#common/slices.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { SymbolJig } from '#plugins/shared/placing/symbolJig.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { type Connection, connect, stillThere } from '../../objects/devices/connecting.ts'
import { createDevices, DEVICE_SCALE, type DeviceValues, devicePreview } from '../../objects/devices/deviceRecord.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { firstWire, type SymbolParams, type WireParams } from './deviceFields.ts'

/** Many devices and the wires between them, which are one step. */
export interface Arrangement {
  devices: readonly DeviceValues[]
  /** The devices along each wire, by their places in the list. */
  lines: readonly (readonly number[])[]
  pieceBetween?: Connection['pieceBetween']
  /** Of things that are placed one by one: whether the first is joined with the last one of the step before. */
  goesOn?: boolean
}

/** Drawn in one go. */
const BATCH = 20

const NOTHING: Arrangement = { devices: [], lines: [] }

/** Fills a shape that is given by a few points with devices, and shows them before the last one is clicked. */
export abstract class ArrangeJig<P extends SymbolParams & WireParams> extends SymbolJig<P, Arrangement> {
  protected override readonly panelKey: string = 'wiringPanel'
  protected points: Point[] = []
  /** Of the wires, before the user has chosen one. */
  protected readonly wireCategory?: string
  /** What the previews are made of. */
  private shown = ''
  private shownOutline = ''
  private showing?: object

  /** What is asked for after so many points. */
  protected abstract promptFor(count: number): string
  /** How many points settle everything. */
  protected abstract get enough(): number
  protected abstract arrange(points: readonly Point[]): Arrangement
  /** What is shown beside the devices. */
  protected outline(_points: readonly Point[]): Placed[] {
    return []
  }

  override onPrepare(): void {
    this.changeParams(firstWire(this.params, this.drawing, this.wireCategory) as Partial<P>)
    super.onPrepare()
    fetchSymbol(this.drawing, this.params.symbolId, () => this.onParamsChanged({}))
  }

  /** One of them; its direction is that in which the user sees it. */
  protected device(position: Point, rotate: number): DeviceValues {
    const scale = (DEVICE_SCALE / 100) * symbolRatio(this)
    return { symbolId: this.params.symbolId, position, rotate, scale }
  }

  // ----- steps -----

  override onStartStage(): void {
    this.shown = ''
    this.shownOutline = ''
    this.startPos = this.points.at(-1)
    const OppositeCorner = this.startPos !== undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true, OppositeCorner })
    this.setMessage(this.text(this.promptFor(this.points.length)))
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const all = point ? [...this.points, point] : []
    const { devices } = this.arranged(all)
    const outline = all.length > 1 ? this.outline(all) : []
    // A click comes where the pointer is already, and a third point often leaves the devices where they are.
    const shown = JSON.stringify(devices)
    if (shown !== this.shown) this.showDevices(devices)
    this.shown = shown
    const shownOutline = JSON.stringify(outline)
    if (shownOutline !== this.shownOutline) this.setPreviewEntities('outline', outline)
    this.shownOutline = shownOutline
  }
  /** Hundreds of them take longer than a frame: the others come while the pointer rests. */
  private showDevices(devices: readonly DeviceValues[]): void {
    this.setPreviewEntities('devices', [])
    const jig = this
    const signal = {
      get aborted() {
        return !jig.isRunning || jig.showing !== signal
      },
    }
    this.showing = signal
    const batches = Array.from({ length: Math.ceil(devices.length / BATCH) }, (_, i) =>
      devices.slice(i * BATCH, (i + 1) * BATCH),
    )
    const show = (batch: readonly DeviceValues[]) =>
      this.addPreviewEntities(
        'devices',
        batch.flatMap((one) => devicePreview(this.drawing, one) ?? []),
      )
    void inSlices(batches, show, { step: 1, budget: 5, signal })
  }
  /** Two points make a shape; where one is enough it is a place. */
  private arranged(points: readonly Point[]): Arrangement {
    const isShape = points.length > 1 || (points.length === 1 && this.enough === 1)
    return isShape && this.drawing.getSymbol(this.params.symbolId) ? this.arrange(points) : NOTHING
  }

  private get isLast(): boolean {
    return this.points.length + 1 >= this.enough
  }
  protected override get awaitsSymbol(): boolean {
    return this.isLast && super.awaitsSymbol
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    const { points } = this
    const point = this.acquirePoint()?.point
    if (!point || points.some((other) => samePoint(other, point))) return false
    const isEmpty = this.isLast && !this.arranged([...points, point]).devices.length
    if (isEmpty) this.setHint(this.text('archElectrical.arrange.none'))
    return !isEmpty
  }

  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    if (point) this.points.push(point)
    // How many are needed may depend on what the last one has settled.
    if (this.points.length >= this.enough) this.finish(this.arrange(this.points))
    if (this.isRunning) this.resetStage(0)
  }
  /** Goes on with the next shape. */
  protected finish(arrangement: Arrangement): void {
    this.points = []
    void this.submit(arrangement)
  }
}

export abstract class ArrangeCmd extends BaseCmd<Arrangement> {
  protected abstract readonly label: string
  declare jig?: ArrangeJig<SymbolParams & WireParams>
  private last?: DbDevice

  override onEnd(arrangement?: Arrangement): Promise<unknown> | undefined {
    const { jig } = this
    if (!arrangement?.devices.length || !jig) return undefined
    const { devices, lines, pieceBetween, goesOn } = arrangement
    const { wireLayer, loopNumber, wiringPosition } = jig.params
    const former = stillThere(this.last)
    return commitChanges(this, this.label, [], (transaction) => {
      const made = devices.map((one) => createDevices([one], transaction)[0])
      const join = (joined: DbDevice[]) =>
        connect(joined, { wireLayer, loopNumber, wiringPosition, pieceBetween }, transaction)
      if (goesOn && former) join([former, made[0]])
      for (const line of lines) join(line.map((i) => made[i]))
      this.last = goesOn === undefined ? undefined : made.at(-1)
    })
  }
}
