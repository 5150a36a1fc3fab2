import { feature } from '#common/feature.ts'
import { DrawPointCmd } from './drawPointCmd.ts'

export default feature({
  commands: [{ name: 'drawPoint', keys: ['PO'], cmd: DrawPointCmd }],
  messages: {
    'cmd.drawPoint': { en: 'Point', cn: '点', tw: '點', ru: 'Точка' },
    'cmd.point.place': { en: 'a point', cn: '点', tw: '點', ru: 'точка' },
  },
})
