/*
 * Places valves of system diagrams on pipes, or exchanges the symbol of valves that are there. The
 * form offers a group and then a symbol from that group's folder; the jig turns the choice into a
 * temporary device, fetching the symbol first if the drawing lacks it. When a place is found, the
 * height of the pipe is added to the device. The command then writes new entities if a pipe came
 * with the data, and otherwise updates the existing ones.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbBaseValve } from '#plugins/shared/pipes/valve.ts'
import { BaseValveJig, type ValveData } from '#plugins/shared/pipes/valveJig.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { WaterType } from '../../names.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import type { ValveChoice } from '../valve/symbolGroups.ts'
import { equipmentLayerId } from './equipmentLayer.ts'

/**
 * Each value serves as option, as library folder and as the end of a message key, so changing one
 * means changing the folder and the messages too.
 */
export const WsdSystemValveNameEnum = {
  waterValve: '给水附件',
  drainageValve: '排水附件',
  fireValve: '消防附件',
  otherEquipment: '其它设备',
  waterEquipment: '水处理设备',
  waterArch: '水处理构筑',
} as const

const groups = Object.values(WsdSystemValveNameEnum)
/** Where a folder holds symbols of plans as well. */
const diagrams: Readonly<Record<string, string>> = { 给水附件: '通用系统', 排水附件: '排水点' }
/**
 * One select for the group, then a symbol field for each of the six groups. The latter all write
 * to symbolId, so there is one chosen symbol whatever the group. Folders without an entry in
 * diagrams get no beginning to narrow them.
 */
const fields: readonly ParamField<ValveChoice>[] = [
  {
    ...{ field: 'group', message: 'wsd.valve.group', kind: 'select', default: WsdSystemValveNameEnum.waterValve },
    options: groups.map((value) => ({ value, message: `wsd.xt.group.${value}` })),
  },
  ...groups.map(
    (folder): ParamField<ValveChoice> => ({
      ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '' },
      ...{
        library: { major: 'wsd', folder, begins: diagrams[folder], name: `systemValve.${folder}` },
        // The folders differ, so just one symbol field applies at a time: with 消防附件 chosen, only
        // the third.
        when: ({ group }) => group === folder,
      },
    }),
  ),
]

/** Valves of system diagrams. Their symbol is an attribute, and they keep to the height of their pipe. */
class SystemValveJig extends BaseValveJig<ValveChoice> {
  override readonly fields = fields
  protected readonly valveType = WaterType.SYSTEM_VALVE

  protected override accepts(pipe: DbEntity): pipe is DbWaterPipe {
    // The system of the pipe doesn't matter here.
    return isDbWaterPipe(pipe)
  }
  protected override symbolOf({ attrs }: DbBaseValve): string | undefined {
    return attrs.symbolId
  }
  protected override giveSymbol(valve: DbBaseValve, symbolId: string): void {
    // The other attributes are spread first, so that only the symbol changes.
    valve.replaceAttrs({ ...valve.attrs, symbolId })
  }
  protected override get unit(): number {
    return symbolRatio(this)
  }

  override onPrepare(): void {
    super.onPrepare()
    this.takeSymbol()
  }
  protected override onParamsChanged(): void {
    // Before the jig runs nothing needs doing, because onPrepare takes the symbol from the
    // parameters itself.
    if (this.isRunning) this.takeSymbol()
  }
  private takeSymbol(): void {
    const { drawing, params, unit, device, valveType } = this
    const { symbolId } = params
    // Without this a change of another parameter would rebuild a device that already has the right
    // symbol.
    if (!symbolId || symbolId === device?.attrs.symbolId) return
    if (!drawing.getSymbol(symbolId)) {
      // By the time the symbol arrives the jig may have ended, hence the check. The second call
      // reads the parameters anew, so a symbol chosen in the meantime wins. The old device stays
      // in hand until then.
      fetchSymbol(drawing, symbolId, () => this.isRunning && drawing.getSymbol(symbolId) && this.takeSymbol())
      return
    }
    // An exchange keeps the size in hand: after a device with sx 2 the next also has 2. Only the
    // first one takes its size from unit.
    const { sx, sy } = device?.attrs ?? { sx: unit, sy: unit }
    this.device = drawing.createTempEntity(valveType, { sx, sy, symbolId, customedProps: { scale: sx } })
    this.update()
  }

  protected override placed(): ReturnType<BaseValveJig['placed']> {
    const found = super.placed()
    if (!found) return undefined
    const { pipe, attrs } = found
    // The height is taken at the valve's own position along the pipe and joins the properties
    // already there.
    const elevation = (pipe as DbWaterPipe).heightAt(attrs.position as Point)
    return { pipe, attrs: { ...attrs, customedProps: { ...attrs.customedProps, elevation } } }
  }
}

/** Each valve is a step of its own, and so is each exchange. */
export default class SystemValveCmd extends BaseCmd<ValveData> {
  override initJig(attrs: this['attrs']) {
    return new SystemValveJig(attrs)
  }
  override onEnd(data?: ValveData): Promise<unknown> | undefined {
    if (!data?.devices.length) return undefined
    const { devices, pipeLine } = data
    // A pipe means new valves, so no existing entity is named as changed. Without one, the devices
    // themselves are what changes.
    return commitChanges(this, 'SystemValveCmd', pipeLine ? [] : devices, (transaction) => {
      const layerId = pipeLine && equipmentLayerId(PipelineKind.feedwater, transaction)
      for (const device of devices)
        if (pipeLine) {
          // The drawing's defaults go over the device's own attributes, and the equipment layer
          // over these, but only if one was found. An undefined layer would otherwise wipe out the
          // default.
          device.replaceAttrs({ ...device.attrs, ...newEntityAttrs(this.drawing), ...(layerId && { layerId }) })
          transaction.newEntityByDbModel(device)
        } else transaction.updateEntity(device)
    })
  }
}
