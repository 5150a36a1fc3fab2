import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { borrowed } from '../../shared/menu/borrowed.ts'
import { CustomTypeEnum } from '../names.ts'

const { subType } = disciplines.wsd
const tools = borrowed('left.wsd', subType)

/** The bar of water drawings beside its own commands, and what a right click on its objects offers. */
export default feature({
  tools: [
    { place: 'left.wsd', order: 25, item: { action: { cmd: 'makeDevice', subType } } },
    { place: 'left.wsd', order: 25, item: { action: { cmd: 'archSymbolLibrary', subType } } },
    tools('watertexts', 'arch.texts', 26, ['archSingleRowText', 'archMultiText', 'dzText', 'archTextStyleManager']),
    tools('watermarks', 'wsd.menu.marks', 27, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    tools('waterview', 'arch.hide', 28, ['localHide', 'localShow', 'showHide', 'objectSelect', 'insertModelViewport']),
    tools('watersheets', 'arch.titleBlocks', 29, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
  ],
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
  messages: {
    'wsd.menu.marks': { en: 'Marks', cn: '符号标注', tw: '符號標註', ru: 'Обозначения' },
  },
})
