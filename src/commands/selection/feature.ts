import { feature } from '#common/feature.ts'
import { BoxSelectDragCmd } from './boxSelectJig.ts'
import { QuickSelectCmd, SelectAllCmd } from './selectCommands.ts'

export default feature({
  commands: [
    { name: 'selectAll', keys: ['SA'], cmd: SelectAllCmd, read: true },
    { name: 'quickSelect', keys: ['QS'], cmd: QuickSelectCmd, read: true },
    { name: 'boxSelectDrag', cmd: BoxSelectDragCmd, read: true },
  ],
  messages: {
    'cmd.selectAll': { en: 'Select all', cn: '全部选择', tw: '全部選取', ru: 'Выбрать всё' },
    'cmd.quickSelect': { en: 'Quick select', cn: '快速选择', tw: '快速選取', ru: 'Быстрый выбор' },
    'cmd.boxSelectDrag': { en: 'Select cells', cn: '选择单元格', tw: '選取儲存格', ru: 'Выбрать ячейки' },
    'noun.selectObjects': { en: 'Select objects', cn: '选择对象', tw: '選取物件', ru: 'Выберите объекты' },
    'noun.corner.first': { en: 'first corner', cn: '第一个角点', tw: '第一角點', ru: 'первый угол' },
    'noun.corner.opposite': { en: 'opposite corner', cn: '对角点', tw: '對角點', ru: 'противоположный угол' },
  },
})
