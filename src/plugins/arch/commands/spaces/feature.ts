/*
 * Registers the commands for rooms, suites, floors and their schedule, together with their panels,
 * toolbar group, icons and texts. Command and panel modules are given as functions that import
 * them, so declaring the feature doesn't load them. The parts are tied together by plain strings:
 * a command's name returns in the toolbar actions, as the key of its icon and, behind "cmd.", as
 * the key of its title. A new command for the toolbar therefore needs an entry in each of these
 * places.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Builds a toolbar child that refers to a command by name only. The parameter is a plain string,
 * so the compiler doesn't notice a misspelt or renamed command here.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * The three commands that create something are wrapped in modelCmd, the others in lazyCmd.
 * UPDATE_ROOM is the exception among the entries: it is internal, has no keys, no icon and no
 * place in the toolbar, and names the entity type "room" that it edits. Every message has the four
 * languages en, cn, tw and ru. A placeholder such as {count} in arch.zone.addFree stands in all
 * four texts and has to keep the same spelling in each of them.
 */
export default feature({
  commands: [
    { name: 'createRoom', keys: ['ROOM'], cmd: modelCmd(() => import('./rooms/createRoomCmd.ts')) },
    {
      name: 'UPDATE_ROOM',
      cmd: lazyCmd(() => import('./rooms/updateRoomCmd.ts')),
      spec: { edits: ['room'] },
      internal: true,
    },
    { name: 'createSuite', keys: ['SUITE'], cmd: modelCmd(() => import('./groups/createSuiteCmd.ts')) },
    { name: 'createFloor', keys: ['FLOOR'], cmd: modelCmd(() => import('./groups/createFloorCmd.ts')) },
    { name: 'checkSuite', keys: ['SUITES'], cmd: lazyCmd(() => import('./groups/checkSuiteCmd.ts')) },
    { name: 'checkFloor', keys: ['FLOORS'], cmd: lazyCmd(() => import('./groups/checkFloorCmd.ts')) },
    { name: 'areaTable', keys: ['RMT'], cmd: lazyCmd(() => import('./table/areaTableCmd.ts')) },
  ],
  panels: {
    // The key is the name by which the panel is registered, so renaming it means changing whoever
    // opens the panel by that name. The component is imported when this function is called, which
    // keeps it out of the initial load as far as this file is concerned.
    EDIT_ROOM_DIALOG: () => import('../../panels/spaces/EditRoomInfo.tsx'),
    // A single panel is registered for group lists, while checkSuite and checkFloor are separate
    // commands with separate modules.
    CHECK_GROUPS: () => import('../../panels/spaces/GroupListPanel.tsx'),
  },
  tools: [
    {
      place: 'left.arch',
      order: 5,
      leads: true,
      item: {
        type: 'GROUP',
        key: 'spaces',
        icon: 'createRoom',
        intlId: 'cmd.createRoom',
        children: [
          tool('createRoom'),
          tool('createSuite'),
          tool('createFloor'),
          tool('checkSuite'),
          tool('checkFloor'),
          tool('areaTable'),
        ],
      },
    },
  ],
  icons: {
    createRoom: 'M4 4h16v16H4zM8 10h8M9.5 14h5',
    createSuite: 'M3.5 4.5h17v15h-17zM12 4.5v6M12 14v5.5M3.5 12h5M12 12h8.5',
    createFloor: 'M3.5 20.5v-17h17v17zM3.5 9h17M3.5 14.5h17M9 3.5V9M15 9v5.5M10 14.5v6',
    checkSuite: 'M3.5 4.5h17v15h-17zM12 4.5v15M6 12l1.5 1.5 2.5-3M15 9h3M15 12h3M15 15h3',
    checkFloor: 'M3.5 20.5v-17h17v17zM3.5 12h17M6 7.5L7.5 9 10 6M6 16l1.5 1.5 2.5-3M13 7.5h5M13 16h5',
    areaTable: 'M3.5 4.5h17v15h-17zM3.5 9.5h17M9 9.5v10M9 14.5h11.5M12 12h5M12 17h5',
  },
  messages: {
    'cmd.createRoom': { en: 'Room', cn: '房间', tw: '房間', ru: 'Помещение' },
    'cmd.UPDATE_ROOM': { en: 'Room information', cn: '房间信息', tw: '房間資訊', ru: 'Сведения о помещении' },
    'step.UpdateRoomCmd': { en: 'Room information', cn: '房间信息', tw: '房間資訊', ru: 'Сведения о помещении' },
    'cmd.createSuite': { en: 'Suite', cn: '套型', tw: '套型', ru: 'Квартира' },
    'cmd.createFloor': { en: 'Floor', cn: '楼层', tw: '樓層', ru: 'Этаж' },
    'cmd.checkSuite': { en: 'List of suites', cn: '查看套型', tw: '查看套型', ru: 'Список квартир' },
    'cmd.checkFloor': { en: 'List of floors', cn: '查看楼层', tw: '查看樓層', ru: 'Список этажей' },
    'arch.zone.clickToEdit': {
      en: 'Click into one to find it in the list; Enter ends',
      cn: '点击高亮区域进行编辑，按回车结束',
      tw: '點擊高亮區域進行編輯，按 Enter 結束',
      ru: 'Щёлкните в области, чтобы найти её в списке; Enter завершает',
    },
    'arch.zone.no.suite': {
      en: 'There are no suites yet.',
      cn: '图中还没有套型。',
      tw: '圖中還沒有套型。',
      ru: 'Квартир пока нет.',
    },
    'arch.zone.no.floor': {
      en: 'There are no floors yet.',
      cn: '图中还没有楼层。',
      tw: '圖中還沒有樓層。',
      ru: 'Этажей пока нет.',
    },
    'arch.zone.addFree': {
      en: 'New from the other rooms ({count})',
      cn: '用其余房间新建（{count}）',
      tw: '用其餘房間新建（{count}）',
      ru: 'Новый из остальных помещений ({count})',
    },
    'cmd.areaTable': { en: 'Schedule of rooms', cn: '房间面积表', tw: '房間面積表', ru: 'Экспликация помещений' },
    'arch.createRoom.help.choose': {
      en: 'Click into a space that becomes a room',
      cn: '点击要创建房间的区域',
      tw: '點擊要建立房間的區域',
      ru: 'Щёлкните внутри будущего помещения',
    },
    'arch.createRoom.filled': { en: 'Filled', cn: '填充', tw: '填充', ru: 'С заливкой' },
    'arch.createRoom.unfilled': { en: 'Not filled', cn: '不填充', tw: '不填充', ru: 'Без заливки' },
    'arch.createRoom.existRoom': {
      en: 'There is a room here already',
      cn: '此处已有房间',
      tw: '此處已有房間',
      ru: 'Здесь уже есть помещение',
    },
    'arch.createRoom.notClosed': {
      en: 'No walls close a space here',
      cn: '此处没有由墙体围合的区域',
      tw: '此處沒有由牆體圍合的區域',
      ru: 'Здесь нет замкнутого стенами пространства',
    },
    'arch.createRoom.notOnSheet': {
      en: 'Rooms are in the model, not on the sheet',
      cn: '房间在模型空间中，不在布局中',
      tw: '房間在模型空間中，不在配置中',
      ru: 'Помещения находятся в модели, а не на листе',
    },
    'arch.room.changeValues': {
      en: 'Change the values in the dialog; Enter keeps them',
      cn: '在对话框中修改参数，按回车保存',
      tw: '在對話框中修改參數，按 Enter 儲存',
      ru: 'Измените значения в окне; Enter сохраняет',
    },
    'arch.createSuite.help.choose': {
      en: 'Click into the rooms of the suite, then press Enter',
      cn: '点击套型内的房间，按回车确认',
      tw: '點擊套型內的房間，按 Enter 確認',
      ru: 'Щёлкните в помещениях квартиры и нажмите Enter',
    },
    'arch.createFloor.help.choose': {
      en: 'Select the rooms and suites of the floor, then press Enter',
      cn: '选择楼层内的房间和套型，按回车确认',
      tw: '選擇樓層內的房間和套型，按 Enter 確認',
      ru: 'Выберите помещения и квартиры этажа и нажмите Enter',
    },
    'arch.spaceTable.select': {
      en: 'Select rooms, suites or floors; Enter takes all',
      cn: '选择房间、套型或楼层，直接回车选择全部',
      tw: '選擇房間、套型或樓層，直接按 Enter 選擇全部',
      ru: 'Выберите помещения, квартиры или этажи; Enter берёт все',
    },
    'arch.spaceTable.total': { en: 'Total', cn: '合计', tw: '合計', ru: 'Итого' },
  },
})
