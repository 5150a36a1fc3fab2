import { feature } from '#common/feature.ts'
import { DbElevator } from './elevator.ts'

export default feature({
  customClasses: [DbElevator],
  messages: {
    'kind.elevator': { en: 'Lift', cn: '电梯', tw: '電梯', ru: 'Лифт' },
    'arch.elevator.elevatorWidth': { en: 'Width of the car', cn: '轿厢宽', tw: '轎廂寬', ru: 'Ширина кабины' },
    'arch.elevator.elevatorDepth': { en: 'Depth of the car', cn: '轿厢深', tw: '轎廂深', ru: 'Глубина кабины' },
    'arch.elevator.doorWidth': { en: 'Width of the door', cn: '门宽', tw: '門寬', ru: 'Ширина двери' },
  },
})
