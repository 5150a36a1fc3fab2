/*
 * Gives selected devices another symbol. The jig works on the drawing's own selection, so devices
 * selected beforehand count as well, and waits for Enter until there is a device to replace and
 * the new symbol is loaded. It then hands over a fixed list of devices with the symbol's id, and
 * the command clears the selection and replaces them in one commit.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { type DbDevice, isDbDevice } from '#database/entities/device/device.ts'
import { isDbSensation } from '../../objects/devices/sensation.ts'
import { replaceDevices } from '../../objects/devices/replacing.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { type SymbolParams, symbolField } from './deviceFields.ts'

/** The folder of the library in which detectors are. */
const FIRE_PROTECTION = '消防'

interface Replacement extends SymbolParams {
  devices: DbDevice[]
}

/** Takes what is selected already, or asks for it; the panel says what comes in its place. */
class DeviceReplaceJig extends ParamsJig<SymbolParams, Replacement> {
  readonly fields = [symbolField]

  /**
   * The symbol may still be loading when the jig starts; the update follows its arrival, and until
   * then Enter is refused.
   */
  override onPrepare(): void {
    super.onPrepare()
    fetchSymbol(this.drawing, this.params.symbolId, () => this.update())
  }

  /**
   * Read afresh each time, as the selection changes while the jig runs. The filter is needed
   * because it may hold things other than devices.
   */
  private get selected(): DbDevice[] {
    return this.drawing.selectSet.data.filter(isDbDevice)
  }
  /** Whoever draws a box around a room to change its lamps keeps its detectors. */
  private get replaced(): DbDevice[] {
    // With four lamps and one detector selected, a symbol of another type replaces only the four
    // lamps, while one from the fire protection folder replaces all five. If only detectors are
    // selected they are replaced whatever the symbol, since nothing else can be meant.
    const { selected, drawing } = this
    const kind = drawing.getSymbol(this.params.symbolId)?.attrs.type
    const others = selected.filter((one) => !isDbSensation(one))
    return others.length && kind !== FIRE_PROTECTION ? others : selected
  }

  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('archElectrical.replace.select'))
    // The promise is not awaited: the selection is read from the drawing, and Enter moves the
    // stage on.
    void this.acquireSelectionSet([], undefined, { hideSelectedGripPoints: true, filterFunction: isDbDevice })
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Clicks belong to selecting, so they must not finish the stage.
    if (source !== 'enter') return false
    const isThere = this.drawing.getSymbol(this.params.symbolId) !== undefined
    // An empty selection is reported first, even if the symbol is not there yet either.
    const refusal = !this.selected.length
      ? 'archElectrical.replace.nothing'
      : isThere
        ? undefined
        : 'tips.symbolLoading'
    if (refusal) this.setHint(this.text(refusal))
    return !refusal
  }
  override onStopStage(): void {
    // The list is worked out here, while the selection still exists; the command resets it
    // afterwards.
    this.end({ symbolId: this.params.symbolId, devices: this.replaced })
  }
}

export default class DeviceReplaceCmd extends BaseCmd<Replacement> {
  override initJig(attrs: this['attrs']) {
    return new DeviceReplaceJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(found?: Replacement): Promise<unknown> | undefined {
    // Without a result nothing is changed, and the selection stays as it is.
    if (!found) return undefined
    const { devices, symbolId } = found
    const { selectSet } = this.drawing
    selectSet.reset()
    // These entities exist already, so they are named to the commit together with their children.
    // The placing commands pass an empty list there, as they only add new ones.
    const models = devices.flatMap((device) => [device, ...device.childEntities()])
    return commitChanges(this, 'DeviceReplaceCmd', models, (transaction) =>
      replaceDevices(devices, symbolId, transaction),
    )
  }
}
