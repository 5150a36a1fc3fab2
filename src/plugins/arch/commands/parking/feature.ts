/*
 * Registers the command that draws rows of parking bays, with its shortcut, panel, tool, icon and
 * texts in four languages. Command and panel are given as functions that import them, so their
 * code is loaded only when those are called. The jig finds its panel by the key used here and its
 * prompts by the message ids.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Names here must agree with the jig's. It puts its prompt ids together from 'arch.parking.' and
 * selectStart, selectEnd or selectDimPos, so a search for the full id does not find that use.
 * 'step.ParingSpaceCmd' has the same spelling as the command's label. The English count is a
 * plural form: 1 gives "1 car", 3 gives "3 cars".
 */
export default feature({
  commands: [{ name: 'parkingSpace', keys: ['PKS'], cmd: modelCmd(() => import('./parkingSpaceCmd.ts')) }],
  panels: { PARKING_SPACE_PANEL: () => import('../../panels/marks/ParkingSpacePanel.tsx') },
  tools: [{ place: 'left.arch', order: 10, item: { action: { cmd: 'parkingSpace' } } }],
  icons: { parkingSpace: 'M3.5 3.5h17v17h-17zM9.5 17V7h3.5a3 3 0 0 1 0 6H9.5' },
  messages: {
    'arch.parking.count': {
      en: '{count, plural, one {# car} other {# cars}}',
      cn: '{count}辆',
      tw: '{count}輛',
      ru: '{count} авто',
    },
    'cmd.parkingSpace': { en: 'Parking bays', cn: '车位', tw: '車位', ru: 'Парковочные места' },
    'step.ParingSpaceCmd': { en: 'Parking bays', cn: '车位', tw: '車位', ru: 'Парковочные места' },
    'arch.parking.selectStart': {
      en: 'Specify where the row begins',
      cn: '指定车位起点',
      tw: '指定車位起點',
      ru: 'Укажите начало ряда',
    },
    'arch.parking.selectEnd': {
      en: 'Specify where the row ends',
      cn: '指定车位终点',
      tw: '指定車位終點',
      ru: 'Укажите конец ряда',
    },
    'arch.parking.selectDimPos': {
      en: 'Specify the place of the count',
      cn: '指定数量标注位置',
      tw: '指定數量標註位置',
      ru: 'Укажите место надписи с количеством',
    },
    'arch.parking.limitFlag': {
      en: 'There is no room for a bay',
      cn: '长度不足以放置一个车位',
      tw: '長度不足以放置一個車位',
      ru: 'Не помещается ни одного места',
    },
    'arch.parking.changeDirection': { en: 'Other side', cn: '切换方向', tw: '切換方向', ru: 'Другая сторона' },
    'arch.parking.spaceWidth': { en: 'Width of a bay', cn: '车位宽度', tw: '車位寬度', ru: 'Ширина места' },
    'arch.parking.spaceLength': { en: 'Length of a bay', cn: '车位长度', tw: '車位長度', ru: 'Длина места' },
    'arch.parking.isShowCar': { en: 'With cars', cn: '显示汽车', tw: '顯示汽車', ru: 'С автомобилями' },
    'arch.parking.isDimSpaceId': {
      en: 'Number the bays',
      cn: '标注车位编号',
      tw: '標註車位編號',
      ru: 'Нумеровать места',
    },
    'arch.parking.startSpaceId': { en: 'Next number', cn: '起始编号', tw: '起始編號', ru: 'Следующий номер' },
    'arch.parking.isDimSpaceNum': {
      en: 'Write the count',
      cn: '标注车位数量',
      tw: '標註車位數量',
      ru: 'Указать количество',
    },
  },
})
