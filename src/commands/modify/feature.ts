import { feature } from '#common/feature.ts'

/** What several of the commands ask. */
export default feature({
  messages: {
    'cmd.reference': { en: 'Reference', cn: '参照', tw: '參考', ru: 'Опорный отрезок' },
    'cmd.reference.points': { en: 'Points', cn: '点', tw: '點', ru: 'Точки' },
  },
})
