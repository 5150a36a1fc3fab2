/*
 * Registers the two commands for making a device, with their panel, tool, icon and texts.
 * `makeDevice` asks for objects and a base point, then opens the panel that is registered under
 * the same name. When the panel closes with an object instead of a string, the command starts
 * `deviceConnections` and opens the panel again with the places picked there. Commands and panel
 * sit behind `import()`, so their modules load only when the functions given here are called.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The names are a contract with makeDeviceCmd.ts, which passes 'makeDevice' to `showDialog` and
 * 'deviceConnections' to `triggerCmd` as plain strings; renaming one here alone breaks that step.
 * The message keys are looked up in the same way: the questions of the jig use
 * 'archElectrical.makeDevice.selectEntitiesToMadeBlock' and 'cmd.block.enterBlockB'. Each message
 * has the same four languages. Placeholders such as `{count}` and `{name}` must keep their
 * spelling in all of them. In English a count of 0 reads "None", 1 reads "1 place" and 3 reads "3
 * places".
 */
export default feature({
  commands: [
    { name: 'makeDevice', keys: ['MKD'], cmd: lazyCmd(() => import('./makeDeviceCmd.ts')) },
    { name: 'deviceConnections', cmd: lazyCmd(() => import('./deviceConnectionsCmd.ts')), internal: true },
  ],
  panels: { makeDevice: () => import('./MakeDeviceDialog.tsx') },
  tools: [{ place: 'left.arch', order: 8.5, item: { action: { cmd: 'makeDevice' } } }],
  icons: { makeDevice: 'M4 7.5 12 3.5l8 4v9l-8 4-8-4zM4 7.5l8 4 8-4M12 11.5v9M15 17h4M17 15v4' },
  messages: {
    'cmd.makeDevice': { en: 'Make a device', cn: '制作图块', tw: '製作圖塊', ru: 'Создать устройство' },
    'cmd.makeDevice.help': {
      en: 'Makes a symbol of your own library out of selected objects.',
      cn: '将所选对象制成个人图库中的图块。',
      tw: '將所選物件製成個人圖庫中的圖塊。',
      ru: 'Создаёт из выбранных объектов символ личной библиотеки.',
    },
    'archElectrical.makeDevice.selectEntitiesToMadeBlock': {
      en: 'Select the objects of the device, then press Enter',
      cn: '选择用于制作图块的对象，按 Enter 结束',
      tw: '選擇用於製作圖塊的物件，按 Enter 結束',
      ru: 'Выберите объекты устройства и нажмите Enter',
    },
    'cmd.block.enterBlockB': {
      en: 'Specify the base point, or Enter for the lower left corner',
      cn: '指定基点，或按 Enter 使用左下角',
      tw: '指定基準點，或按 Enter 使用左下角',
      ru: 'Укажите базовую точку или Enter — левый нижний угол',
    },
    'archElectrical.message.notLogin': {
      en: 'Sign in to use your own library.',
      cn: '请先登录，再使用个人图库。',
      tw: '請先登入，再使用個人圖庫。',
      ru: 'Войдите, чтобы пользоваться личной библиотекой.',
    },
    'cmd.deviceConnections': {
      en: 'Connections of a device',
      cn: '设备接口',
      tw: '設備介面',
      ru: 'Места подключения',
    },
    'makeDevice.nextConnection': {
      en: 'Specify where ducts or pipes are joined to it, then press Enter',
      cn: '指定与风管或管道连接的位置，按 Enter 结束',
      tw: '指定與風管或管道連接的位置，按 Enter 結束',
      ru: 'Укажите, где подключаются воздуховоды или трубы, и нажмите Enter',
    },
    'makeDevice.connections': { en: 'Connections', cn: '接口', tw: '介面', ru: 'Подключения' },
    'makeDevice.pickConnections': {
      en: '{count, plural, =0 {None} one {# place} other {# places}}: pick in the drawing',
      cn: '{count} 处，在图中拾取',
      tw: '{count} 處，在圖中拾取',
      ru: '{count}: указать на чертеже',
    },
    'makeDevice.library': { en: 'Library', cn: '图库', tw: '圖庫', ru: 'Библиотека' },
    'makeDevice.mine': { en: 'My own', cn: '个人', tw: '個人', ru: 'Моя' },
    'makeDevice.shared': { en: 'Shared by everybody', cn: '企业', tw: '企業', ru: 'Общая' },
    'makeDevice.picture': { en: 'What the device shows', cn: '图块预览', tw: '圖塊預覽', ru: 'Вид устройства' },
    'makeDevice.description': { en: 'Description', cn: '描述', tw: '描述', ru: 'Описание' },
    'makeDevice.newFolder': { en: 'New folder …', cn: '新建文件夹……', tw: '新增資料夾……', ru: 'Новая папка…' },
    'makeDevice.folderName': { en: 'Name of the folder', cn: '文件夹名称', tw: '資料夾名稱', ru: 'Имя папки' },
    'makeDevice.ownFolder': { en: 'My devices', cn: '我的图块', tw: '我的圖塊', ru: 'Мои устройства' },
    'makeDevice.tooLarge': {
      en: 'This is too much for one device. Select fewer objects.',
      cn: '图块内容过大，请减少所选对象。',
      tw: '圖塊內容過大，請減少所選物件。',
      ru: 'Слишком много для одного устройства. Выберите меньше объектов.',
    },
    'makeDevice.failed': {
      en: 'The library can’t be reached. Try again later.',
      cn: '无法连接图库，请稍后重试。',
      tw: '無法連線圖庫，請稍後重試。',
      ru: 'Библиотека недоступна. Повторите позже.',
    },
    'makeDevice.done': {
      en: '“{name}” is in the library.',
      cn: '“{name}”已加入图库。',
      tw: '「{name}」已加入圖庫。',
      ru: '«{name}» добавлено в библиотеку.',
    },
  },
})
