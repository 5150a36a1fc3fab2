import { feature } from '#common/feature.ts'
import { SwitchCommandBarCmd } from './switchCommandBar.ts'

export default feature({
  mount(editor) {
    const { inputViewController: input } = editor
    input.updateCommandBar()
    return editor.events.systemSettingChanged.addEventListener(() => input.updateCommandBar())
  },
  commands: [{ name: 'switchCommandBar', cmd: SwitchCommandBarCmd, read: true }],
  messages: {
    'cmd.switchCommandBar': { en: 'Command line', cn: '命令行', tw: '指令行', ru: 'Командная строка' },
  },
})
