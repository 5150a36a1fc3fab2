import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'

/** Opens the setting of the discipline whose tab is open; each binds its dialog with `settingDialog`. */
export default feature({
  commands: [{ name: 'pipelineSetting', keys: ['GX'], cmd: DialogCmd }],
  icons: { pipelineSetting: 'M3 6h9M16 6h5M3 12h3M10 12h11M3 18h11M18 18h3M14 4v4M8 10v4M16 16v4' },
  messages: {
    'cmd.pipelineSetting': { en: 'Pipeline setting', cn: '管线设置', tw: '管線設定', ru: 'Настройка трубопроводов' },
  },
})
