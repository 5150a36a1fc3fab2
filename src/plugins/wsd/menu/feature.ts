import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { commonTools } from '../../shared/menu/borrowed.ts'
import { CustomTypeEnum } from '../names.ts'

/** The bar of water drawings beside its own commands, and what a right click on its objects offers. */
export default feature({
  tools: commonTools('left.wsd', disciplines.wsd.subType, 'water'),
  contextMenu: {
    [CustomTypeEnum.WATER_PIPE]: [
      'valveAssembly',
      'wsdStandpipe',
      'buckleElbowUpDown',
      'pipeLineBreak',
      'brokenPipeSymbol',
      'singlePipeDiameter',
      'pipeSlope',
      'waterPipeConnect',
      'pipeLineShelter',
      'systemGeneration',
    ],
    [CustomTypeEnum.WSD_STANDPIPE]: ['wsdStandpipe', 'waterPipe'],
    [CustomTypeEnum.BASE_WSD_VALVE]: ['valveAssembly'],
    [CustomTypeEnum.Nozzle]: ['freeNozzle', 'nozzleSize', 'deviceConnectPipe'],
    [CustomTypeEnum.LAYOUT_WELL]: ['wellDimension', 'wellPosition', 'rainwaterInlet'],
  },
})
