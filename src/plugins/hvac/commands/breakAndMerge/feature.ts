/*
 * Registers the breakAndMerge command, loaded on demand, with its key, its place in the duct
 * tools, the context menu of ducts, its icon and its texts.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType } from '../../names.ts'

/**
 * The jig looks up the prompt and nothing messages by these keys; a renamed key has to change
 * there too.
 */
export default feature({
  commands: [{ name: 'breakAndMerge', keys: ['FGDH'], cmd: lazyCmd(() => import('./breakAndMergeCmd.ts')) }],
  tools: [hvacTool('ducts', 'breakAndMerge')],
  contextMenu: { [HvacType.AIR_DUCT]: ['breakAndMerge'] },
  icons: { breakAndMerge: 'M3 8h7v8H3M21 8h-7v8h7M12 4v3M12 17v3' },
  messages: {
    'cmd.breakAndMerge': {
      en: 'Part or join ducts',
      cn: '风管打断合并',
      tw: '風管打斷合併',
      ru: 'Разделить или соединить',
    },
    'hvac.breakAndMerge.prompt': {
      en: 'Click a duct where it is parted, or where two alike meet',
      cn: '单击风管打断，或单击两段相同风管的接缝合并',
      tw: '按一下風管打斷，或按一下兩段相同風管的接縫合併',
      ru: 'Укажите место разделения или стык двух одинаковых воздуховодов',
    },
    'hvac.breakAndMerge.nothing': {
      en: 'There is no duct',
      cn: '此处没有风管',
      tw: '此處沒有風管',
      ru: 'Здесь нет воздуховода',
    },
  },
})
