/*
 * Registers the command that interrupts pipes, with its key, its place among the tools on the
 * left, its icon and its texts; the command's own module is reached through a dynamic import.
 */
import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'brokenPipeSymbol', keys: ['GXFH'], cmd: lazyCmd(() => import('./brokenPipeSymbolCmd.ts')) }],
  tools: [{ place: 'left.wsd', order: 21, item: { action: { cmd: 'brokenPipeSymbol' } } }],
  icons: { brokenPipeSymbol: 'M2 12h6M16 12h6M8 6a3 3 0 0 1 0 6 3 3 0 0 0 0 6M16 6a3 3 0 0 1 0 6 3 3 0 0 0 0 6' },
  messages: {
    'cmd.brokenPipeSymbol': { en: 'Leave out part of a pipe', cn: '断管符号', tw: '斷管符號', ru: 'Обрыв трубы' },
    'wsd.pipe.brokenPipeSymbol.selectPipe': {
      en: 'Select the pipes to be shown interrupted',
      cn: '选择需要断开的管线',
      tw: '選擇需要斷開的管線',
      ru: 'Выберите трубы, которые нужно показать с обрывом',
    },
  },
})
