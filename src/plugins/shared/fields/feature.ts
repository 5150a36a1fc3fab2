import { feature } from '#common/feature.ts'

export default feature({
  panels: {
    'field.spacings': () => import('./SpacingsField.tsx'),
    'field.textStyle': () => import('./TextStyleField.tsx'),
  },
  messages: {
    'field.spacings.wrong': {
      en: 'Type widths above 0, such as "3*3600 4200"',
      cn: '请输入大于 0 的间距，例如“3*3600 4200”',
      tw: '請輸入大於 0 的間距，例如「3*3600 4200」',
      ru: 'Введите расстояния больше 0, например «3*3600 4200»',
    },
  },
})
