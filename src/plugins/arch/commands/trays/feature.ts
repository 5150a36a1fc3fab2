/*
 * Registers the cable tray command with its key, its place among the tools, its icon and its texts
 * in four languages. The command, the tool and the icon are tied together by the name
 * `cabletrayPath`, and the jig finds its questions through the `arch.device` message ids.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The command's module is imported inside a function, so it loads when that function is called and
 * not together with this registration. Message ids are plain strings in `cabletrayPathCmd.ts`, so
 * renaming one here means changing it there too. `{name}` in `arch.device.drawingName` has to stay
 * in each language: it takes the name of the current drawing, so that "Plant" becomes "Plant,
 * cable trays" in English.
 */
export default feature({
  commands: [{ name: 'cabletrayPath', keys: ['QJLJ'], cmd: modelCmd(() => import('./cabletrayPathCmd.ts')) }],
  tools: [{ place: 'left.arch', order: 10, item: { action: { cmd: 'cabletrayPath' } } }],
  icons: { cabletrayPath: 'M3 7h11v13M3 12h6v8M3 7v5M9 20h5M17 4.5h4v4h-4zM17 15.5h4v4h-4zM19 8.5v7' },
  messages: {
    'cmd.cabletrayPath': { en: 'Paths of cable trays', cn: '桥架路径', tw: '橋架路徑', ru: 'Трассы лотков' },
    'cmd.cabletrayPath.help': {
      en: 'Brings drawn cable trays, their devices and the schedule of cables together, in a new drawing or a file.',
      cn: '将绘制的桥架、设备和电缆表汇总到新图纸或文件中。',
      tw: '將繪製的橋架、設備與電纜表彙總到新圖面或檔案中。',
      ru: 'Сводит лотки, устройства и кабельный журнал в новый чертёж или файл.',
    },
    'arch.device.selectCabletray': {
      en: 'Select the cable trays',
      cn: '选择桥架',
      tw: '選擇橋架',
      ru: 'Выберите кабельные лотки',
    },
    'arch.device.selectDevices': {
      en: 'Select the devices with their names',
      cn: '选择设备及其名称',
      tw: '選擇設備及其名稱',
      ru: 'Выберите устройства с их названиями',
    },
    'arch.device.deviceBase': {
      en: 'A point of the devices, which is brought to the trays',
      cn: '指定设备基点，该点将对齐到桥架',
      tw: '指定設備基點，該點將對齊到橋架',
      ru: 'Точка устройств, которая совместится с лотками',
    },
    'arch.device.cabletrayBase': {
      en: 'Where this point is among the trays',
      cn: '指定桥架上的对应点',
      tw: '指定橋架上的對應點',
      ru: 'Где эта точка среди лотков',
    },
    'arch.device.selectTable': {
      en: 'Select the schedule of cables',
      cn: '选择电缆表',
      tw: '選擇電纜表',
      ru: 'Выберите кабельный журнал',
    },
    'arch.device.output': { en: 'Bring them', cn: '输出到', tw: '輸出到', ru: 'Поместить' },
    'arch.device.toDrawing': { en: 'into a new drawing', cn: '新图纸', tw: '新圖面', ru: 'в новый чертёж' },
    'arch.device.toFile': { en: 'into a file', cn: '文件', tw: '檔案', ru: 'в файл' },
    'arch.device.drawingName': {
      en: '{name}, cable trays',
      cn: '{name} 桥架',
      tw: '{name} 橋架',
      ru: '{name}, лотки',
    },
    'arch.device.noTrays': {
      en: 'There are no trays in the selection',
      cn: '所选对象中没有桥架',
      tw: '所選物件中沒有橋架',
      ru: 'Среди выбранного нет лотков',
    },
    'arch.device.failed': {
      en: 'The new drawing could not be made',
      cn: '无法创建新图纸',
      tw: '無法建立新圖面',
      ru: 'Не удалось создать чертёж',
    },
  },
})
