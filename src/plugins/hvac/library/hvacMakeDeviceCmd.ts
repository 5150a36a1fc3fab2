import { Major } from '#database/library/symbolLibrary.ts'
import MakeDeviceCmd from '#plugins/shared/makeDevice/makeDeviceCmd.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { deviceKinds } from './kinds.ts'

/** Makes vents, dampers and valves of one's own, which their panels offer beside those of the program. */
export default class HvacMakeDeviceCmd extends MakeDeviceCmd {
  protected override get major(): Major {
    return Major.hvac
  }
  protected override get kinds() {
    const { drawing, editor } = this
    return deviceKinds(symbolRatio({ drawing, editor }))
  }
}
