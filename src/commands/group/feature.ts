/*
 * Declares everything the editor needs to offer groups: the commands with their keys, the tools
 * that start them, icons, texts in four languages, and what happens when the feature is mounted.
 * The parts refer to each other by plain strings, with the command's name as the common thread.
 * Mounting carries the stored group settings over to the selection set of the drawing and then
 * turns to the borders.
 */
import { feature } from '#common/feature.ts'
import type { EditorHost } from '../framework/host.ts'
import { CreateGroupCmd, EditGroupCmd, UngroupCmd } from './groupCmds.ts'
import { showGroupBorders } from './groupBorders.ts'
import { GroupBorderCmd, PickModeCmd } from './groupModes.ts'

/**
 * A command's name returns in the `cmd` of its tool, as the key of its icon and, behind "cmd.", as
 * the key of its title, so renaming one means changing all four. The texts of the border and pick
 * mode questions are kept under "cmd.spline." instead. Placeholders such as {name}, {value} and []
 * have to stand in each language, or that translation would lose the part filled in there.
 */
export default feature({
  commands: [
    { name: 'group', keys: ['G'], cmd: CreateGroupCmd },
    { name: 'editGroup', keys: ['GE'], cmd: EditGroupCmd },
    { name: 'ungroup', keys: ['UN'], cmd: UngroupCmd },
    { name: 'groupBorder', keys: ['GB'], cmd: GroupBorderCmd },
    { name: 'pickMode', keys: ['GP'], cmd: PickModeCmd },
  ],
  /** Groups behave as they did last time. */
  mount({ drawing, systemSetting }: EditorHost) {
    // Read once, at mounting: nothing here carries a later change of the setting over to the
    // selection set.
    const { pickMode, snapDisplayMode } = systemSetting.groupSetting
    drawing.selectSet.groupPickMode = pickMode
    // Both modes are on the selection set before the borders are set up, so whatever
    // `showGroupBorders` reads from it at once is last time's choice and not a default.
    drawing.selectSet.groupSnapDisplayMode = snapDisplayMode
    // The result goes back to the caller of `mount`; dropping the `return` would leave the caller
    // without it.
    return showGroupBorders(drawing)
  },
  tools: [
    { place: 'insert.groups', order: 1, item: { action: { cmd: 'group' }, iconSize: 24 } },
    { place: 'insert.groups', order: 2, item: { action: { cmd: 'ungroup' }, iconSize: 24 } },
    { place: 'insert.groups', order: 3, item: { action: { cmd: 'editGroup' } } },
    { place: 'insert.groups', order: 4, item: { action: { cmd: 'groupBorder' } } },
    { place: 'insert.groups', order: 5, item: { action: { cmd: 'pickMode' } } },
  ],
  icons: {
    group: 'M4 7V4h3M17 4h3v3M20 17v3h-3M7 20H4v-3M8 8h5v5H8zM11 13v3h5v-5h-3',
    ungroup: 'M4 4h7v7H4zM13 13h7v7h-7zM15 4l5 5M20 4l-5 5',
    editGroup: 'M4 7V4h3M17 4h3v3M7 20H4v-3M8 14V8h6M13.5 20.5l.5-3 5-5 2 2-5 5z',
    groupBorder: 'M4 4h16v16H4zM8.5 8.5h4v4h-4zM12.5 12.5h3v3h-3z',
    pickMode: 'M4 7V4h3M15 4h3v3M7 18H4v-3M8 8h6M8 8v6M12 11l9 3.5-4 1.5-1.5 4z',
  },
  messages: {
    'cmd.group': { en: 'Group', cn: '编组', tw: '群組', ru: 'Группа' },
    'cmd.editGroup': { en: 'Edit group', cn: '编辑编组', tw: '編輯群組', ru: 'Изменить группу' },
    'cmd.ungroup': { en: 'Ungroup', cn: '解除编组', tw: '解除群組', ru: 'Разгруппировать' },
    'cmd.groupBorder': { en: 'Group border', cn: '组边界框', tw: '群組邊界框', ru: 'Граница группы' },
    'cmd.pickMode': { en: 'Group selection', cn: '组选择', tw: '群組選取', ru: 'Выбор групп' },
    'cmd.group.select': {
      en: 'Select the objects of the group or []',
      cn: '选择编组对象或 []',
      tw: '選取群組物件或 []',
      ru: 'Выберите объекты группы или []',
    },
    'cmd.group.selectGroup': { en: 'Select a group', cn: '选择编组', tw: '選取群組', ru: 'Выберите группу' },
    'cmd.group.edit': {
      en: 'Choose what to change in the group {name}',
      cn: '选择对编组 {name} 的更改',
      tw: '選擇對群組 {name} 的變更',
      ru: 'Что изменить в группе {name}',
    },
    'cmd.group.add': { en: 'Add objects', cn: '添加对象', tw: '加入物件', ru: 'Добавить объекты' },
    'cmd.group.remove': { en: 'Remove objects', cn: '删除对象', tw: '移除物件', ru: 'Исключить объекты' },
    'cmd.group.description': { en: 'Description', cn: '说明', tw: '描述', ru: 'Описание' },
    'cmd.group.nameOf': { en: 'name of the group', cn: '编组名', tw: '群組名稱', ru: 'имя группы' },
    'cmd.group.descriptionOf': {
      en: 'description of the group',
      cn: '编组说明',
      tw: '群組描述',
      ru: 'описание группы',
    },
    'tips.group.nameTaken': {
      en: 'There is a group of this name.',
      cn: '已存在同名编组。',
      tw: '已有同名的群組。',
      ru: 'Группа с таким именем уже есть.',
    },
    'cmd.spline.enterGroupBorder': {
      en: 'Grips of a group: 0 of its members, 1 in its center, 2 in its center with a border <{value}>',
      cn: '编组夹点：0 为成员夹点，1 为中心夹点，2 为中心夹点和边界框 <{value}>',
      tw: '群組掣點：0 為成員掣點，1 為中心掣點，2 為中心掣點和邊界框 <{value}>',
      ru: 'Ручки группы: 0 — объектов, 1 — в центре, 2 — в центре с границей <{value}>',
    },
    'cmd.spline.changeGroupBorder': {
      en: 'Border of groups: {value}',
      cn: '组边界框：{value}',
      tw: '群組邊界框：{value}',
      ru: 'Граница групп: {value}',
    },
    'cmd.spline.enterPickMode': {
      en: 'A click takes: 0 the object, 1 its group <{value}>',
      cn: '单击选择：0 为对象，1 为所在编组 <{value}>',
      tw: '按一下選取：0 為物件，1 為所在群組 <{value}>',
      ru: 'Щелчок выбирает: 0 — объект, 1 — его группу <{value}>',
    },
    'cmd.spline.changePickMode': {
      en: 'Selection of whole groups: {value}',
      cn: '组选择：{value}',
      tw: '群組選取：{value}',
      ru: 'Выбор групп целиком: {value}',
    },
    'noun.open': { en: 'on', cn: '开', tw: '開', ru: 'вкл' },
    'noun.close': { en: 'off', cn: '关', tw: '關', ru: 'выкл' },
  },
})
