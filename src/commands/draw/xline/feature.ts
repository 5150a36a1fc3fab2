/*
 * Registers the construction line command with its key, button, icon and texts.
 */
import { feature } from '#common/feature.ts'
import { DrawXLineCmd } from './drawXLineCmd.ts'

/**
 * There are two kinds of texts: Horizontal, Vertical and Bisect label the keywords of the first
 * prompt, while the lower-case ones name what a step asks for. The stages refer to them by these
 * ids, so a renamed id has to change there as well.
 */
export default feature({
  commands: [{ name: 'drawXLine', keys: ['XL'], cmd: DrawXLineCmd }],
  tools: [{ place: 'home.draw', order: 11, item: { action: { cmd: 'drawXLine' } } }],
  icons: {
    drawXLine: 'M3 21 21 3M8 14h2v2H8zM14 8h2v2h-2z',
  },
  messages: {
    'cmd.drawXLine': { en: 'Construction line', cn: '构造线', tw: '建構線', ru: 'Вспомогательная прямая' },
    'cmd.xline.horizontal': { en: 'Horizontal', cn: '水平', tw: '水平', ru: 'Горизонтально' },
    'cmd.xline.vertical': { en: 'Vertical', cn: '垂直', tw: '垂直', ru: 'Вертикально' },
    'cmd.xline.bisect': { en: 'Bisect', cn: '二等分', tw: '二等分', ru: 'Биссектриса' },
    'cmd.xline.point': { en: 'a point', cn: '点', tw: '點', ru: 'точка' },
    'cmd.xline.angleOf': { en: 'angle of the line', cn: '构造线的角度', tw: '建構線的角度', ru: 'угол прямой' },
    'cmd.xline.vertex': { en: 'vertex of the angle', cn: '角的顶点', tw: '角的頂點', ru: 'вершина угла' },
    'cmd.xline.angleStart': { en: 'start of the angle', cn: '角的起点', tw: '角的起點', ru: 'начало угла' },
    'cmd.xline.angleEnd': { en: 'end of the angle', cn: '角的端点', tw: '角的端點', ru: 'конец угла' },
  },
})
