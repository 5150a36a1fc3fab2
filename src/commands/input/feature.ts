/*
 * Brings the command bar up to date when the editor mounts and again whenever the system settings
 * change. It also declares the switchCommandBar command with its short name CB, its tool among the
 * view settings, its icon and its texts in four languages.
 */
import { feature } from '#common/feature.ts'
import { SwitchCommandBarCmd } from './switchCommandBar.ts'

export default feature({
  mount(editor) {
    const { inputViewController: input } = editor
    // The first update can't wait for a change of settings, which may never come.
    input.updateCommandBar()
    return editor.events.systemSettingChanged.addEventListener(() => input.updateCommandBar())
  },
  commands: [{ name: 'switchCommandBar', keys: ['CB'], cmd: SwitchCommandBarCmd, read: true }],
  tools: [{ place: 'view.settings', order: 1, item: { action: { cmd: 'switchCommandBar' }, iconSize: 24 } }],
  icons: {
    switchCommandBar: 'M3.5 5h17v14h-17zM7 9.5l3 2.5-3 2.5M12.5 15H17',
  },
  messages: {
    'tips.commandBar.hide': {
      en: 'Hide the command line? Ctrl+9 shows it again.',
      cn: '是否隐藏命令行？按 Ctrl+9 可重新显示。',
      tw: '是否隱藏指令行？按 Ctrl+9 可重新顯示。',
      ru: 'Скрыть командную строку? Ctrl+9 покажет её снова.',
    },
    'cmd.switchCommandBar': { en: 'Command line', cn: '命令行', tw: '指令行', ru: 'Командная строка' },
  },
})
