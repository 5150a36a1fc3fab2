/*
 * Fills the electrical bar with the device tool and three groups of general commands for texts,
 * marks and sheets, and brings the icon of the bar and the title of the marks. The device command
 * is a shared one as well, told by its subType to work for this discipline.
 */
import { feature } from '#common/feature.ts'
import { borrowed as borrowedBy } from '#plugins/shared/menu/borrowed.ts'
import { ELECTRICAL } from '../names.ts'
import { electricTool } from './bar.ts'

/**
 * Binds the bar and the discipline once, so the groups below cannot differ in them.
 */
const borrowed = borrowedBy('left.arch-electric', ELECTRICAL)

/** Tools that every discipline has, with the symbols and layers of this one. */
export default feature({
  tools: [
    electricTool('devices', 'makeDevice', { subType: ELECTRICAL }),
    borrowed('electrictexts', 'arch.texts', 26, [
      'archSingleRowText',
      'archMultiText',
      'dzText',
      'archTextStyleManager',
    ]),
    borrowed('electricmarks', 'archElectrical.menu.marks', 27, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    borrowed('electricsheets', 'arch.titleBlocks', 29, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
  ],
  icons: { 'arch-electric': 'M3 11.5 12 4l9 7.5M5.5 9.5V20h13V9.5M13 9l-3.5 5h5L11 18.5' },
  messages: {
    'archElectrical.menu.marks': { en: 'Marks', cn: '符号标注', tw: '符號標註', ru: 'Обозначения' },
  },
})
