/*
 * Sets up the structure bar's groups of shared commands, their titles and the recommendation
 * panel. The premount step hands the layer standard manager the functions that find layers and
 * dimension styles for the structure subtype. Mounting then starts the listeners on the editor's
 * active command and returns one function that ends them.
 */
import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import { borrowed } from '../../shared/menu/borrowed.ts'
import { findLayerIdByFunction, getLayerAttrsByType } from '../settings/layers.ts'
import { getDimensionStyleConfigs, queueStructureDimensionStyle } from '../settings/styles.ts'
import { followStructureStandard } from './follow.ts'
import { RECOMMENDATION, recommendNext } from './recommend.ts'

const isReading = (editor: { drawingMode: string }) => editor.drawingMode === DrawingMode.read

const { subType } = disciplines.structure
/**
 * The number given to each group is its place in the bar: 20 to 24 puts these after the tools at 8
 * and before the settings at 30 in bar.ts.
 */
const tools = borrowed('left.structure', subType)

/** The bar of structure drawings beside its own commands, and how everything that is started there finds its layers. */
export default feature({
  tools: [
    tools('structuretexts', 'arch.texts', 20, ['archSingleRowText', 'archMultiText', 'dzText', 'archTextStyleManager']),
    tools('structuremarks', 'structure.menu.marks', 21, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    {
      ...{ place: 'left.structure', order: 22 },
      item: {
        ...{
          type: 'GROUP',
          key: 'structuredimensions',
          intlId: 'structure.menu.dimensions',
          icon: 'pointWiseDimension',
        },
        children: [
          { action: { cmd: 'pointWiseDimension', subType: `_${subType}` } },
          { action: { cmd: 'majorRadialDimension', subType } },
          { action: { cmd: 'majorDiametricDimension', subType } },
        ],
      },
    },
    tools('structureview', 'arch.hide', 23, [
      'localHide',
      'localShow',
      'showHide',
      'objectSelect',
      'insertModelViewport',
    ]),
    tools('structuresheets', 'arch.titleBlocks', 24, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
  ],
  messages: {
    'structure.menu.marks': { en: 'Marks', cn: '符号标注', tw: '符號標註', ru: 'Обозначения' },
    'structure.menu.next': { en: 'Next', cn: '推荐命令', tw: '推薦命令', ru: 'Далее' },
    'structure.menu.dimensions': { en: 'Dimensions', cn: '尺寸标注', tw: '尺寸標註', ru: 'Размеры' },
  },
  premount({ drawing }) {
    const dispatcher = {
      ...{ findLayerIdByFunction, getLayerAttrsByType, getDimensionStyleConfigs },
      queueDimensionStyle: queueStructureDimensionStyle,
    }
    layerStandardManager.setDispatcher(drawing, dispatcher, subType)
  },
  panels: { [RECOMMENDATION]: () => import('./Recommendation.tsx') },
  mount(editor) {
    // In read mode only the standard is followed, and no follow-up commands are offered.
    const ends = [followStructureStandard(editor), ...(isReading(editor) ? [] : [recommendNext(editor)])]
    // Ending recommendNext also closes its panel and marks it as over, so a choice that arrives
    // late triggers no command after unmounting.
    return () => {
      for (const end of ends) end()
    }
  },
})
