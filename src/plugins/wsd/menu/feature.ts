import { feature } from '#common/feature.ts'
import { CustomTypeEnum } from '../names.ts'

/** What a right click on an object of a water drawing offers. */
export default feature({
  contextMenu: {
    [CustomTypeEnum.WATER_PIPE]: [
      'valveAssembly',
      'wsdStandpipe',
      'buckleElbowUpDown',
      'pipeLineBreak',
      'brokenPipeSymbol',
    ],
    [CustomTypeEnum.WSD_STANDPIPE]: ['wsdStandpipe', 'waterPipe'],
    [CustomTypeEnum.BASE_WSD_VALVE]: ['valveAssembly'],
  },
})
