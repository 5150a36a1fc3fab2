import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [
    { name: 'wsdStandpipe', keys: ['LG'], cmd: lazyCmd(() => import('./standpipeCmd.ts')) },
    {
      name: 'updateStandpipe',
      cmd: lazyCmd(() => import('./updateStandpipeCmd.ts')),
      spec: { edits: ['wsdStandpipe'] },
      internal: true,
    },
  ],
  tools: [{ place: 'left.wsd', order: 2, item: { action: { cmd: 'wsdStandpipe' } } }],
  icons: { wsdStandpipe: 'M4 16a4 4 0 1 0 8 0 4 4 0 1 0-8 0M11 13l4-6h6M15 3.5h6' },
  messages: {
    'cmd.wsdStandpipe': { en: 'Standpipe', cn: '布置立管', tw: '佈置立管', ru: 'Стояк' },
    'cmd.updateStandpipe': { en: 'Standpipe', cn: '修改立管', tw: '修改立管', ru: 'Стояк' },
  },
})
