import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { borrowed } from '../../shared/menu/borrowed.ts'

const { subType } = disciplines.hvac
const tools = borrowed('left.hvac', subType)

/** The bar of ventilation drawings beside its own commands. */
export default feature({
  tools: [
    { place: 'left.hvac', order: 25, item: { action: { cmd: 'makeDevice', subType } } },
    { place: 'left.hvac', order: 25, item: { action: { cmd: 'archSymbolLibrary', subType } } },
    tools('hvactexts', 'arch.texts', 26, ['archSingleRowText', 'archMultiText', 'dzText', 'archTextStyleManager']),
    tools('hvacmarks', 'hvac.menu.marks', 27, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    tools('hvacview', 'arch.hide', 28, ['localHide', 'localShow', 'showHide', 'objectSelect', 'insertModelViewport']),
    tools('hvacsheets', 'arch.titleBlocks', 29, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
  ],
  messages: {
    'hvac.menu.marks': { en: 'Marks', cn: '符号标注', tw: '符號標註', ru: 'Обозначения' },
  },
})
