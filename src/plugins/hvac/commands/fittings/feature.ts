import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'hvac.fitting.noRoom': {
      en: 'There is no room for the fitting: a duct would be shorter than it',
      cn: '风管太短，放不下管件',
      tw: '風管太短，放不下管件',
      ru: 'Фасонной части не хватает места: воздуховод короче её',
    },
    'hvac.fitting.notStraight': {
      en: 'Two of the ducts have to be in line',
      cn: '其中两根风管必须在同一直线上',
      tw: '其中兩根風管必須在同一直線上',
      ru: 'Два воздуховода должны лежать на одной прямой',
    },
    'hvac.fitting.parallel': {
      en: 'These ducts are parallel and don’t meet',
      cn: '这些风管平行，没有交点',
      tw: '這些風管平行，沒有交點',
      ru: 'Эти воздуховоды параллельны и не пересекаются',
    },
    'hvac.fitting.notJoined': {
      en: 'Another duct can begin here when each end of the fitting has its duct',
      cn: '管件各端都连接风管后才能从此处引出',
      tw: '管件各端都連接風管後才能從此處引出',
      ru: 'Отсюда можно вести воздуховод, когда все концы фасонной части заняты',
    },
    'hvac.reducer.mustBeParallel': {
      en: 'A reducer joins two ducts in line',
      cn: '变径只能连接同一直线上的两根风管',
      tw: '變徑只能連接同一直線上的兩根風管',
      ru: 'Переход соединяет два воздуховода на одной прямой',
    },
  },
})
