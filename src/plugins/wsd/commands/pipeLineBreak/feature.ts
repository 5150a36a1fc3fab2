/*
 * Registers the pipe break command with its shortcut, toolbar button, icon and texts; its code
 * sits behind a dynamic import until it is needed.
 */
import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'pipeLineBreak', keys: ['GXDK'], cmd: lazyCmd(() => import('./pipeLineBreakCmd.ts')) }],
  tools: [{ place: 'left.wsd', order: 20, item: { action: { cmd: 'pipeLineBreak' } } }],
  icons: { pipeLineBreak: 'M3 10h6v4H3M21 10h-6v4h6M11 6l-1 12M14 6l-1 12' },
  messages: {
    'cmd.pipeLineBreak': { en: 'Break a pipe', cn: '管线打断', tw: '管線打斷', ru: 'Разорвать трубу' },
  },
})
