/*
 * Registers the command that opens the dialog for layer standards, with its key, tool, icon and
 * texts. On mounting it also starts followLayerStandard, which works without the dialog and hands
 * back the function that ends it.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { DbUser } from '#common/user.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'
import { followLayerStandard } from './follow.ts'

/**
 * The name switchLayerStandard ties command, panel, dialog binding, tool and icon together, so a
 * new name has to go into all of them. The set ownWay in follow.ts holds it too, so that starting
 * this command does not set off a load there.
 */
export default feature({
  commands: [
    {
      name: 'switchLayerStandard',
      keys: ['QTC'],
      cmd: DialogCmd,
      // Whoever only helps with a drawing doesn't decide what its layers are.
      offered: ({ drawing }) => !drawing.attrs.owner || drawing.attrs.owner === DbUser.instance.account,
    },
  ],
  panels: { switchLayerStandard: () => import('./SwitchLayerStandard.tsx') },
  init: bindDialog('switchLayerStandard', 'switchLayerStandard'),
  mount: followLayerStandard,
  tools: [{ place: 'left.arch', order: 11, item: { action: { cmd: 'switchLayerStandard' } } }],
  icons: { switchLayerStandard: 'M12 3.5 3 8l9 4.5L21 8zM3 15h14M14 12l3 3-3 3M21 20H7M10 17l-3 3 3 3' },
  messages: {
    'cmd.switchLayerStandard': {
      en: 'Layer standard of the drawing',
      cn: '切换图层标准',
      tw: '切換圖層標準',
      ru: 'Стандарт слоёв чертежа',
    },
    'cmd.switchLayerStandard.help': {
      en: 'Chooses the list by which new objects find their layers.',
      cn: '选择新建对象所用的图层标准。',
      tw: '選擇新建物件所用的圖層標準。',
      ru: 'Выбирает список, по которому новые объекты находят слои.',
    },
    'arch.layerStandard.failed': {
      en: 'The layer standards could not be read.',
      cn: '无法读取图层标准。',
      tw: '無法讀取圖層標準。',
      ru: 'Не удалось прочитать стандарты слоёв.',
    },
  },
})
