/*
 * Registers the lift with its texts in four languages. The size labels are looked up by the names
 * that the property rows build, and the two sentences are the refusals that whyNot returns by
 * identifier, so a key renamed here must be renamed in elevator.ts too.
 */
import { feature } from '#common/feature.ts'
import { DbElevator } from './elevator.ts'

export default feature({
  customClasses: [DbElevator],
  messages: {
    'kind.elevator': { en: 'Lift', cn: '电梯', tw: '電梯', ru: 'Лифт' },
    'arch.elevator.elevatorWidth': { en: 'Width of the car', cn: '轿厢宽', tw: '轎廂寬', ru: 'Ширина кабины' },
    'arch.elevator.elevatorDepth': { en: 'Depth of the car', cn: '轿厢深', tw: '轎廂深', ru: 'Глубина кабины' },
    'arch.elevator.doorTooWide': {
      en: 'The door can’t be wider than its car.',
      cn: '电梯门不能宽于轿厢。',
      tw: '電梯門不能寬於轎廂。',
      ru: 'Дверь не может быть шире кабины.',
    },
    'arch.elevator.noSpace': {
      en: 'The shaft has no room for this: the lift would stand in a wall.',
      cn: '井道空间不足：电梯将与墙重叠。',
      tw: '井道空間不足：電梯將與牆重疊。',
      ru: 'В шахте нет места: лифт попадёт в стену.',
    },
    'arch.elevator.doorWidth': { en: 'Width of the door', cn: '门宽', tw: '門寬', ru: 'Ширина двери' },
  },
})
