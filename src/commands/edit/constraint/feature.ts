/*
 * Registers the two constraint commands with their shortcut keys, toolbar buttons, icons and texts
 * in four languages. Each command is tied to its button, its icon and its title by its name, so a
 * rename has to reach all of them.
 */
import { feature } from '#common/feature.ts'
import { AngleConstraintCmd } from './angleConstraint.ts'
import { equalConstrainCmd } from './equalConstrain.ts'

/**
 * Both commands begin by asking for a line that stays, so that prompt has a key without a command
 * name in it. The jig of the equal constraint looks its two prompts up by these exact keys.
 */
export default feature({
  commands: [
    { name: 'angleConstraint', keys: ['ANC'], cmd: AngleConstraintCmd },
    { name: 'equalConstrain', keys: ['EQC'], cmd: equalConstrainCmd },
  ],
  tools: [
    { place: 'home.modify', order: 32, item: { action: { cmd: 'angleConstraint' } } },
    { place: 'home.modify', order: 33, item: { action: { cmd: 'equalConstrain' } } },
  ],
  icons: {
    angleConstraint: 'M4 19h16M4 19 16 5M12.5 19a8.5 8.5 0 0 0-3-6.5',
    equalConstrain: 'M5 9h14M5 15h14',
  },
  messages: {
    'cmd.angleConstraint': { en: 'Angle constraint', cn: '角度约束', tw: '角度約束', ru: 'Зависимость угла' },
    'cmd.equalConstrain': { en: 'Equal constraint', cn: '相等约束', tw: '相等約束', ru: 'Равенство длин' },
    'cmd.constraint.reference': {
      en: 'Select the line that stays',
      cn: '选择保持不变的直线',
      tw: '選取保持不變的直線',
      ru: 'Выберите неизменный отрезок',
    },
    'cmd.angleConstraint.line': {
      en: 'Select the line to turn',
      cn: '选择要旋转的直线',
      tw: '選取要旋轉的直線',
      ru: 'Выберите отрезок для поворота',
    },
    'cmd.angleConstraint.angle': {
      en: 'Enter the angle between the lines',
      cn: '输入两直线的夹角',
      tw: '輸入兩直線的夾角',
      ru: 'Введите угол между отрезками',
    },
    'cmd.equalConstrain.line': {
      en: 'Select the line to make as long, near the end that moves',
      cn: '在要移动的端点附近选择要等长的直线',
      tw: '在要移動的端點附近選取要等長的直線',
      ru: 'Выберите изменяемый отрезок ближе к подвижному концу',
    },
  },
})
