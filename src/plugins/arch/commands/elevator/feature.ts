/*
 * Registers the lift command with its key, panel, toolbar button, icon and texts in four
 * languages. The parts find each other by name alone: the button and the icon refer to
 * "createElevator", and the panel is listed under the key that the jig gives as its panelKey. The
 * command and the panel are imported through functions, so their code is loaded when it is first
 * asked for.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Several message keys are put together elsewhere from a prefix and a short name, such as
 * "arch.elevator." and "doorWall" for a prompt, or the same prefix and "goodsElevator" for a kind.
 * A search for the whole key won't find those uses, so look for the last part before renaming or
 * removing one.
 */
export default feature({
  commands: [{ name: 'createElevator', keys: ['ELV'], cmd: modelCmd(() => import('./createElevatorCmd.ts')) }],
  panels: { CREATE_ELEVATOR: () => import('../../panels/openings/ElevatorPanel.tsx') },
  tools: [{ place: 'left.arch', order: 4, item: { action: { cmd: 'createElevator' } } }],
  icons: { createElevator: 'M9.5 20.5h-6v-17h17v17h-6M3.5 20.5l17-17M3.5 3.5l17 17' },
  messages: {
    'cmd.createElevator': { en: 'Lift', cn: '电梯', tw: '電梯', ru: 'Лифт' },
    'arch.elevator.category': { en: 'Kind', cn: '类别', tw: '類別', ru: 'Вид' },
    'arch.elevator.buildingElevator': { en: 'Residential', cn: '住宅电梯', tw: '住宅電梯', ru: 'Жилой' },
    'arch.elevator.guestElevator': { en: 'Passengers', cn: '乘客电梯', tw: '乘客電梯', ru: 'Пассажирский' },
    'arch.elevator.doctorElevator': { en: 'Hospital beds', cn: '病床电梯', tw: '病床電梯', ru: 'Больничный' },
    'arch.elevator.goodsElevator': { en: 'Goods', cn: '载货电梯', tw: '載貨電梯', ru: 'Грузовой' },
    'arch.elevator.doorType': { en: 'Door opens', cn: '开门方式', tw: '開門方式', ru: 'Дверь открывается' },
    'arch.elevator.centerOpening': { en: 'In the middle', cn: '中分', tw: '中分', ru: 'Посередине' },
    'arch.elevator.sideOpening': { en: 'To the side', cn: '旁开', tw: '旁開', ru: 'В сторону' },
    'arch.elevator.autoSize': {
      en: 'As large as the shaft',
      cn: '按井道尺寸',
      tw: '依井道尺寸',
      ru: 'По размеру шахты',
    },
    'arch.elevator.corner': {
      en: 'Specify a corner of the shaft',
      cn: '指定井道的第一个角点',
      tw: '指定井道的第一個角點',
      ru: 'Укажите угол шахты',
    },
    'arch.elevator.otherCorner': {
      en: 'Specify the opposite corner',
      cn: '指定井道的对角点',
      tw: '指定井道的對角點',
      ru: 'Укажите противоположный угол',
    },
    'arch.elevator.doorWall': {
      en: 'Click the wall with the door',
      cn: '点击电梯门所在的墙',
      tw: '點擊電梯門所在的牆',
      ru: 'Укажите стену с дверью',
    },
    'arch.elevator.counterweight': {
      en: 'Click the side of the counterweight',
      cn: '点击平衡块所在的一侧',
      tw: '點擊平衡塊所在的一側',
      ru: 'Укажите сторону противовеса',
    },
    'arch.elevator.shaftTooSmall': {
      en: 'The shaft is too small for this lift',
      cn: '井道尺寸过小，放不下该电梯',
      tw: '井道尺寸過小，放不下該電梯',
      ru: 'Шахта слишком мала для этого лифта',
    },
    'arch.elevator.noWallBeside': {
      en: 'No straight wall of the shaft is here',
      cn: '此处不是井道的直墙',
      tw: '此處不是井道的直牆',
      ru: 'Здесь нет прямой стены шахты',
    },
    'arch.elevator.noDoor': {
      en: 'The wall has no room for the door',
      cn: '墙上放不下电梯门',
      tw: '牆上放不下電梯門',
      ru: 'В стене нет места для двери',
    },
  },
})
