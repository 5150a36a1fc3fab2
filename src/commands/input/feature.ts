import { feature } from '#common/feature.ts'
import { SwitchCommandBarCmd } from './switchCommandBar.ts'

export default feature({
  mount(editor) {
    const { inputViewController: input } = editor
    input.updateCommandBar()
    return editor.events.systemSettingChanged.addEventListener(() => input.updateCommandBar())
  },
  commands: [{ name: 'switchCommandBar', cmd: SwitchCommandBarCmd, read: true }],
  tools: [{ place: 'view.settings', order: 1, item: { action: { cmd: 'switchCommandBar' }, iconSize: 24 } }],
  icons: {
    switchCommandBar: 'M3.5 5h17v14h-17zM7 9.5l3 2.5-3 2.5M12.5 15H17',
  },
  messages: {
    'cmd.switchCommandBar': { en: 'Command line', cn: '命令行', tw: '指令行', ru: 'Командная строка' },
  },
})
