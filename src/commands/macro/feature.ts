/*
 * Registers the two macro commands with their keys, buttons, icons and texts. The names
 * recordMacro and playMacro tie the parts together: the tools start the commands by them, and the
 * icons and titles are filed under them, so a rename has to be made in all these places. The tips
 * are shown by the commands, the service and the player through their ids, with {A} filled by the
 * name that a script asked for.
 */
import { feature } from '#common/feature.ts'
import { PlayMacroCmd, RecordMacroCmd } from './macroCommands.ts'

export default feature({
  commands: [
    { name: 'recordMacro', keys: ['RM'], cmd: RecordMacroCmd },
    { name: 'playMacro', keys: ['PM'], cmd: PlayMacroCmd },
  ],
  tools: [
    { place: 'view.macro', order: 1, item: { action: { cmd: 'recordMacro' }, iconSize: 24 } },
    { place: 'view.macro', order: 2, item: { action: { cmd: 'playMacro' }, iconSize: 24 } },
  ],
  icons: {
    recordMacro: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6',
    playMacro: 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16M10 8.5v7l5.5-3.5z',
  },
  messages: {
    'cmd.recordMacro': { en: 'Record macro', cn: '录制宏', tw: '錄製巨集', ru: 'Записать макрос' },
    'cmd.playMacro': { en: 'Play macro', cn: '运行宏', tw: '執行巨集', ru: 'Выполнить макрос' },
    'tips.macro.recording': {
      en: 'Everything you do is being recorded. RM saves it as a macro.',
      cn: '正在录制您的操作。键入 RM 可保存为宏。',
      tw: '正在錄製您的操作。鍵入 RM 可儲存為巨集。',
      ru: 'Ваши действия записываются. RM сохранит их как макрос.',
    },
    'tips.macro.unreadable': {
      en: 'This is no macro script.',
      cn: '无法读取此宏脚本。',
      tw: '無法讀取此巨集指令碼。',
      ru: 'Это не макрос.',
    },
    'tips.macro.unknown': {
      en: 'The macro asks for “{A}”, which is not available here.',
      cn: '宏需要“{A}”，但此处不可用。',
      tw: '巨集需要「{A}」，但此處無法使用。',
      ru: 'Макросу нужна команда «{A}», которой здесь нет.',
    },
  },
})
