/*
 * Declares the point command, whose name `drawPoint` is repeated by the tool's action, the icon
 * and the `cmd.drawPoint` message, so these change together.
 */
import { feature } from '#common/feature.ts'
import { DrawPointCmd } from './drawPointCmd.ts'

export default feature({
  commands: [{ name: 'drawPoint', keys: ['PO'], cmd: DrawPointCmd }],
  tools: [{ place: 'home.draw', order: 10, item: { action: { cmd: 'drawPoint' } } }],
  icons: {
    drawPoint: 'M12 3v5M12 16v5M3 12h5M16 12h5M11 11h2v2h-2z',
  },
  messages: {
    'cmd.drawPoint': { en: 'Point', cn: '点', tw: '點', ru: 'Точка' },
    'cmd.point.place': { en: 'a point', cn: '点', tw: '點', ru: 'точка' },
  },
})
