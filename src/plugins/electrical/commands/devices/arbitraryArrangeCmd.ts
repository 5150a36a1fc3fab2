/*
 * Shows the chosen symbol at the pointer as a preview and turns that preview into a device. The
 * jig builds the preview from its parameters, its own scale and the rotation of the view; the
 * command then reads position, rotation and scale back from the placed preview, so what is created
 * is what was shown. The command remembers the device it made last, and when automatic connection
 * is on it wires the next one to it within the same transaction.
 */
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { createDevices, DEVICE_SCALE, type DeviceValues, devicePreview } from '../../objects/devices/deviceRecord.ts'
import { connect, stillThere } from '../../objects/devices/connecting.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { firstWire, type SymbolParams, symbolField, wireFields, type WireParams } from './deviceFields.ts'

interface Params extends SymbolParams, WireParams {
  /** Degrees, as the user sees the drawing. */
  rotate: number
  /**
   * Governs the wire fields of the panel as well as the connection itself.
   */
  autoConnect: boolean
}

/** What E and D change the scale by, and its smallest one. */
const STEP = 10
/**
 * Stands in for the pointer position while there is none yet.
 */
const ORIGIN = { x: 0, y: 0 }

class ArbitraryArrangeJig extends HeldJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    symbolField,
    { field: 'rotate', message: 'word.rotation', kind: 'number', default: 0, unit: '°' },
    { field: 'autoConnect', message: 'archElectrical.device.autoConnect', kind: 'switch', default: true },
    ...wireFields<Params>(({ autoConnect }) => autoConnect),
  ]
  protected override readonly panelKey = 'wiringPanel'
  /** At 1:100. */
  private scale = DEVICE_SCALE

  protected previewLayer(): string | undefined {
    return this.drawing.zeroLayer?.selId
  }

  /**
   * The wire layer is settled before the base class prepares itself. The symbol may arrive later,
   * so its callback reports an empty change to have the preview made again.
   */
  override onPrepare(): void {
    this.changeParams(firstWire(this.params, this.drawing))
    super.onPrepare()
    fetchSymbol(this.drawing, this.params.symbolId, () => this.onParamsChanged({}))
  }

  /**
   * The scale is kept as a percentage and divided by 100 here: 150 with a symbol ratio of 1 gives
   * 1.5. The view's rotation is added, so a setting of 90 in a view turned by 30 gives 120.
   */
  private get device(): DeviceValues {
    const { symbolId, rotate } = this.params
    const { currentRotate } = this.view.coordinate
    const scale = (this.scale / 100) * symbolRatio(this)
    return { symbolId, scale, rotate: rotate + currentRotate, position: this.mousePos ?? ORIGIN }
  }
  protected sample(): Placed | undefined {
    return devicePreview(this.drawing, this.device)
  }

  // ----- keys -----

  private key(abbreviation: string, intlId: string, handle: () => void): Keyword {
    return { intlId, abbreviation, skipEnter: true, handle }
  }
  /**
   * The scale is no parameter, so an empty change has to be reported by hand. It stops at STEP: 20
   * shrinks to 10, and shrinking again leaves it at 10.
   */
  private resize(by: number): void {
    this.scale = Math.max(STEP, this.scale + by)
    this.onParamsChanged({})
  }
  protected override get turningKeywords(): Keyword[] {
    // The remainder keeps the turn below a full circle: 270 becomes 0, and a typed 300 becomes 30.
    return [
      this.key('A', 'archElectrical.rotate90', () => this.changeParams({ rotate: (this.params.rotate + 90) % 360 })),
      this.key('E', 'noun.device.enlarge', () => this.resize(STEP)),
      this.key('D', 'noun.device.shrink', () => this.resize(-STEP)),
    ]
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    this.setMessage(this.text('noun.device.devicePos'), this.turningKeywords)
  }
}

/** Each device is a step of its own, with the wire that leads to it from the one before. */
export default class ArbitraryArrangeCmd extends BaseCmd<Placed[]> {
  declare jig?: ArbitraryArrangeJig
  /**
   * Outlives a single placement, since the next call of onEnd needs it as the start of its wire.
   */
  private last?: DbDevice

  override initJig(attrs: this['attrs']) {
    return new ArbitraryArrangeJig(attrs)
  }

  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    const { jig } = this
    // Taken before the transaction, whose callback overwrites the remembered device. One that is
    // no longer there gives no wire.
    const before = stillThere(this.last)
    if (!placed || !jig) return undefined
    const { params } = jig
    // The rotation already contains that of the view, and sx is the final scale, so neither may be
    // applied a second time.
    const { symbolId = '', position, rotate, sx } = placed as Placed & DbDevice['attrs']
    return commitChanges(this, 'ArbitraryArrangeCmd', [], (transaction) => {
      const made = createDevices([{ symbolId, position, rotate, scale: sx }], transaction)
      if (params.autoConnect && before) connect([before, made[0]], params, transaction)
      // Remembered even when automatic connection is off, so switching it on later joins the next
      // device to this one.
      this.last = made.at(-1)
    })
  }
}
