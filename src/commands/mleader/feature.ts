/*
 * Registers three multileader commands with their key aliases, tool entries, icons and texts in
 * four languages. The command classes sit behind dynamic imports, so the registration itself does
 * not need their code. Tool entries refer to a command by its `name`, and icons and the `cmd.`
 * titles are keyed by the same word, so a rename has to touch all of these.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Both commands are named exports of one module, so each entry wraps the class it wants as
 * `default`, the form that `insertPostilCmd.ts` has by itself.
 */
const change = () => import('./changeMLeader.ts')

export default feature({
  commands: [
    { name: 'insertPostil', keys: ['MLD', 'LE'], cmd: lazyCmd(() => import('./insertPostilCmd.ts')) },
    { name: 'addMLeader', keys: ['MLA'], cmd: lazyCmd(async () => ({ default: (await change()).AddMLeaderCmd })) },
    {
      name: 'deleteMLeader',
      keys: ['MLR'],
      cmd: lazyCmd(async () => ({ default: (await change()).DeleteMLeaderCmd })),
    },
  ],
  tools: [
    { place: 'annotate.text', item: { action: { cmd: 'insertPostil' } } },
    { place: 'annotate.text', item: { action: { cmd: 'addMLeader' } } },
    { place: 'annotate.text', item: { action: { cmd: 'deleteMLeader' } } },
  ],
  icons: {
    insertPostil: 'M4 20 11 8h9M4 20l.5-5M4 20l4.300-2.600M13 4h7',
    addMLeader: 'M3 20 10 9h10M3 20l.5-4.500M3 20l3.800-2.400M17 13v8M13 17h8',
    deleteMLeader: 'M3 20 10 9h10M3 20l.5-4.500M3 20l3.800-2.400M13 17h8',
  },
  messages: {
    'cmd.insertPostil': { en: 'Remark with leader', cn: '引线批注', tw: '引線批註', ru: 'Выноска с текстом' },
    'cmd.addMLeader': { en: 'Add leader', cn: '添加引线', tw: '加入引線', ru: 'Добавить выноску' },
    'cmd.deleteMLeader': { en: 'Remove leaders', cn: '删除引线', tw: '移除引線', ru: 'Удалить выноски' },
    'cmd.mleader.arrow': { en: 'the point of the arrow', cn: '箭头位置', tw: '箭頭位置', ru: 'остриё стрелки' },
    'cmd.mleader.landing': {
      en: 'Enter the length of the landing',
      cn: '输入基线长度',
      tw: '輸入基線長度',
      ru: 'Введите длину полки',
    },
    'cmd.mleader.target': { en: 'the remark', cn: '多重引线', tw: '多重引線', ru: 'выноску' },
    'cmd.mleader.leadersToDelete': {
      en: 'the leaders to remove, then press Enter',
      cn: '要删除的引线，按回车确认',
      tw: '要移除的引線，按 Enter 確認',
      ru: 'удаляемые линии и нажмите Enter',
    },
    'noun.inputLeaderText': { en: 'Enter the text', cn: '输入文字', tw: '輸入文字', ru: 'Введите текст' },
  },
})
