/*
 * Registers the point style dialog with its command, tool, icon and messages. Mounting also starts
 * followPointStyle, so points are redrawn after a commit that changes the look, whether or not the
 * dialog was opened.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'
import { followPointStyle } from './pointStyle.ts'

/**
 * The name pointStyleManager joins command, panel, tool and icon, so it has to change in all of
 * them together.
 */
export default feature({
  commands: [{ name: 'pointStyleManager', keys: ['PS'], cmd: DialogCmd }],
  panels: { pointStyleManager: () => import('./PointStyleDialog.tsx') },
  init: bindDialog('pointStyleManager', 'pointStyleManager'),
  // Hands on the function that ends the listening, so it must remain the value of this arrow.
  mount: ({ drawing }) => followPointStyle(drawing),
  tools: [{ place: 'annotate.styles', item: { action: { cmd: 'pointStyleManager' } } }],
  icons: {
    pointStyleManager: 'M7 3.5v7M3.5 7h7M17 3.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7M4 14l6 6M10 14l-6 6M14 14h6v6h-6z',
  },
  messages: {
    'cmd.pointStyleManager': { en: 'Point style', cn: '点样式', tw: '點型式', ru: 'Стиль точек' },
    'step.updatePointStyle': { en: 'Point style', cn: '点样式', tw: '點型式', ru: 'Стиль точек' },
    'pointStyle.figure': { en: 'Figure', cn: '图形', tw: '圖形', ru: 'Вид' },
    'pointStyle.relative': {
      en: 'Share of the view',
      cn: '相对于屏幕',
      tw: '相對於螢幕',
      ru: 'Относительно экрана',
    },
    'pointStyle.absolute': {
      en: 'In drawing units',
      cn: '按绘图单位',
      tw: '依圖面單位',
      ru: 'В единицах чертежа',
    },
  },
})
