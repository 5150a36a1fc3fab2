import type { BarPlace, Tool } from '#common/program/bars.ts'

/** Tools of buildings that another discipline needs as well. What they draw lies on the layers of that discipline. */
export const borrowed =
  (place: BarPlace, subType: string) =>
  (key: string, intlId: string, order: number, commands: readonly string[]): Tool => ({
    ...{ place, order },
    item: {
      ...{ type: 'GROUP', key, intlId, icon: commands[0] },
      children: commands.map((cmd) => ({ action: { cmd, subType } })),
    },
  })

/**
 * What every drawing of installations needs of them; `name` keeps the groups of the disciplines apart. `makeDevice` is
 * the command of those that have one of their own.
 */
export function commonTools(place: BarPlace, subType: string, name: string, makeDevice = 'makeDevice'): Tool[] {
  const tools = borrowed(place, subType)
  return [
    { place, order: 25, item: { action: { cmd: makeDevice, subType } } },
    { place, order: 25, item: { action: { cmd: 'archSymbolLibrary', subType } } },
    tools(`${name}texts`, 'arch.texts', 26, ['archSingleRowText', 'archMultiText', 'dzText', 'archTextStyleManager']),
    tools(`${name}marks`, 'menu.marks', 27, [
      'leadDimension',
      'elevationDimension',
      'arrowDimension',
      'graphDimension',
      'positionDimension',
      'cutIndexDimension',
    ]),
    tools(`${name}view`, 'arch.hide', 28, [
      'localHide',
      'localShow',
      'showHide',
      'objectSelect',
      'insertModelViewport',
    ]),
    tools(`${name}sheets`, 'arch.titleBlocks', 29, ['modifyLabel', 'CONTINUOUS_PDF', 'figureExport']),
  ]
}
