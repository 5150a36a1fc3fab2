/*
 * Registers the command that makes walls along axes or drawn lines, with its key, parameter panel,
 * tool, icon and texts. Command and panel are loaded through dynamic imports. Some message keys
 * are put together at run time: those under "from." and "choose." end in a value of cmdType, axis
 * or line. A new cmdType therefore needs a text in both groups, and a search for the full key does
 * not find its use.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * The panel's key has to equal panelKey of SingleLineToWallJig, and the "step." message ends in
 * the label of the command class, not in its registered name.
 */
export default feature({
  commands: [{ name: 'SINGLE_LINE_TO_WALL', keys: ['LTW'], cmd: modelCmd(() => import('./singleLineToWallCmd.ts')) }],
  panels: { SINGLE_LINE_TO_WALL_PANEL: () => import('../../../panels/walls/SingleLineToWallPanel.tsx') },
  tools: [{ place: 'left.arch', order: 1, item: { action: { cmd: 'SINGLE_LINE_TO_WALL' } } }],
  icons: { SINGLE_LINE_TO_WALL: 'M3 5.5h18M3 14h18M3 19h18M12 7.5v4M10 9.5l2 2 2-2' },
  messages: {
    'cmd.SINGLE_LINE_TO_WALL': { en: 'Axes to walls', cn: '单线变墙', tw: '單線變牆', ru: 'Оси в стены' },
    'step.SingleLineToWallCmd': { en: 'Axes to walls', cn: '单线变墙', tw: '單線變牆', ru: 'Оси в стены' },
    'arch.singleLineToWall.from': { en: 'Walls along', cn: '生成方式', tw: '產生方式', ru: 'Стены по' },
    'arch.singleLineToWall.from.axis': { en: 'Axes', cn: '轴线', tw: '軸線', ru: 'Осям' },
    'arch.singleLineToWall.from.line': { en: 'Drawn lines', cn: '单线', tw: '單線', ru: 'Линиям' },
    'arch.singleLineToWall.total': { en: 'Wall thickness', cn: '墙总宽', tw: '牆總寬', ru: 'Толщина стены' },
    'arch.singleLineToWall.outerTotal': {
      en: 'Outer wall thickness',
      cn: '外墙总宽',
      tw: '外牆總寬',
      ru: 'Толщина наружной стены',
    },
    'arch.singleLineToWall.outside': { en: 'Outside the axis', cn: '外侧宽', tw: '外側寬', ru: 'Снаружи оси' },
    'arch.singleLineToWall.inside': { en: 'Inside the axis', cn: '内侧宽', tw: '內側寬', ru: 'Внутри оси' },
    'arch.singleLineToWall.choose.axis': {
      en: 'Select axes that become walls, then press Enter',
      cn: '选择要生成墙体的轴线，按回车确认',
      tw: '選擇要產生牆體的軸線，按 Enter 確認',
      ru: 'Выберите оси для стен и нажмите Enter',
    },
    'arch.singleLineToWall.choose.line': {
      en: 'Select lines that become walls, then press Enter',
      cn: '选择要变为墙体的线，按回车确认',
      tw: '選擇要變為牆體的線，按 Enter 確認',
      ru: 'Выберите линии для стен и нажмите Enter',
    },
    'arch.singleLineToWall.nothing': {
      en: 'Walls stand there already',
      cn: '所选位置已有墙体',
      tw: '所選位置已有牆體',
      ru: 'Там уже стоят стены',
    },
  },
})
