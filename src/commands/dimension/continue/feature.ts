/*
 * Registers the two chain commands with their shortcuts, tool places, icons and words in four
 * languages. The commands are given as dynamic imports, so their modules are not loaded along with
 * this declaration. The name of a command links the parts: tools, icons and the cmd. messages use
 * it again.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The strings here are keys for other code, so a rename must go through both sides.
 * updateContinueDimension restarts itself by that name after a point is added, the jig for new
 * chains looks up noun.dimension.chain.* for its direction keywords, and both jigs ask their
 * questions with arch.* messages.
 */
export default feature({
  commands: [
    { name: 'continueDimension', keys: ['DCO'], cmd: lazyCmd(() => import('./continueDimensionCmd.ts')) },
    {
      name: 'updateContinueDimension',
      keys: ['DCOADD'],
      cmd: lazyCmd(() => import('./updateContinueDimensionCmd.ts')),
      spec: { edits: ['continueDimension'] },
    },
  ],
  tools: [
    { place: 'annotate', item: { action: { cmd: 'continueDimension' } } },
    { place: 'annotate', item: { action: { cmd: 'updateContinueDimension' } } },
  ],
  icons: {
    continueDimension: 'M3 6v13M10 6v13M21 6v13M3 10h18M8 12l4-4M1.5 11.5l3-3M19.5 11.5l3-3',
    updateContinueDimension: 'M3 9v11M13 9v11M3 13h10M18 5v8M14 9h8',
  },
  messages: {
    'cmd.continueDimension': { en: 'Dimension chain', cn: '连续标注', tw: '連續標註', ru: 'Размерная цепь' },
    'cmd.updateContinueDimension': {
      en: 'Add points to a chain',
      cn: '连续标注增加尺寸',
      tw: '連續標註增加尺寸',
      ru: 'Добавить точки в цепь',
    },
    'noun.dimension.chain.freedom': { en: 'Free', cn: '自由', tw: '自由', ru: 'Свободно' },
    'noun.dimension.chain.horizontal': { en: 'Horizontal', cn: '水平', tw: '水平', ru: 'Горизонтально' },
    'noun.dimension.chain.vertical': { en: 'Vertical', cn: '垂直', tw: '垂直', ru: 'Вертикально' },
    'arch.startPoint': { en: 'Specify the first point', cn: '指定起点', tw: '指定起點', ru: 'Укажите первую точку' },
    'arch.secondPoint': {
      en: 'Specify the second point',
      cn: '指定第二点',
      tw: '指定第二點',
      ru: 'Укажите вторую точку',
    },
    'arch.selectDimensionLinePosition': {
      en: 'Specify the position of the dimension line',
      cn: '指定尺寸线位置',
      tw: '指定尺寸線位置',
      ru: 'Укажите положение размерной линии',
    },
    'arch.selectOtherDimensionPoint': {
      en: 'Specify further points; Enter ends the chain',
      cn: '指定其他标注点，按回车结束',
      tw: '指定其他標註點，按 Enter 結束',
      ru: 'Укажите следующие точки; Enter завершает цепь',
    },
    'arch.pointwiseDimension.selectOne': {
      en: 'Select the dimension chain',
      cn: '选择连续标注',
      tw: '選取連續標註',
      ru: 'Выберите размерную цепь',
    },
    'arch.pointwiseDimension.addPosition': {
      en: 'Specify the place of the new point',
      cn: '指定新增标注点的位置',
      tw: '指定新增標註點的位置',
      ru: 'Укажите место новой точки',
    },
  },
})
