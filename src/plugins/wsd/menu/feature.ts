import { feature } from '#common/feature.ts'
import { CustomTypeEnum } from '../names.ts'

/** Tools of buildings that water drawings need as well. What they draw lies on the layers of this discipline. */
const borrowed = (key: string, intlId: string, order: number, commands: readonly string[]) => ({
  place: 'left.wsd' as const,
  order,
  item: {
    type: 'GROUP' as const,
    key,
    intlId,
    icon: commands[0],
    children: commands.map((cmd) => ({ action: { cmd, subType: 'wsd' } })),
  },
})

/** The bar of water drawings beside its own commands, and what a right click on its objects offers. */
export default feature({
  tools: [
    borrowed('watertexts', 'arch.texts', 26, ['archSingleRowText', 'archMultiText', 'dzText', 'archTextStyleManager']),
    borrowed('watermarks', 'wsd.menu.marks', 27, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    borrowed('waterview', 'arch.hide', 28, [
      'localHide',
      'localShow',
      'showHide',
      'objectSelect',
      'insertModelViewport',
    ]),
    borrowed('watersheets', 'arch.titleBlocks', 29, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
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
