import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { commonTools } from '../../shared/menu/borrowed.ts'
import { WaterType } from '../names.ts'

/** The bar of water drawings beside its own commands, and what a right click on its objects offers. */
export default feature({
  tools: commonTools('left.wsd', disciplines.wsd.subType, 'water'),
  contextMenu: {
    [WaterType.WATER_PIPE]: [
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
    [WaterType.WSD_STANDPIPE]: ['wsdStandpipe', 'waterPipe'],
    [WaterType.BASE_WSD_VALVE]: ['valveAssembly'],
    [WaterType.Nozzle]: ['freeNozzle', 'nozzleSize', 'deviceConnectPipe'],
    [WaterType.LAYOUT_WELL]: ['wellDimension', 'wellPosition', 'rainwaterInlet'],
  },
})
