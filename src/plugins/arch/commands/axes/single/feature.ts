/*
 * Registers the commands for drawing single axes and for switching their line type, with keys,
 * tool buttons, icons and texts in four languages. The command modules are behind dynamic imports,
 * so listing them here doesn't load them.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'

/**
 * Command names tie the parts together, in tools, icons and the "cmd." texts. The "arch.axis."
 * keys are those that the fields of the jig ask for, so rename them in both places.
 */
export default feature({
  commands: [
    { name: 'drawSingleAxis', keys: ['AXS'], cmd: modelCmd(() => import('./drawSingleAxisCmd.ts')) },
    { name: 'modifyAxisLineType', keys: ['AXT'], cmd: lazyCmd(() => import('./modifyAxisLineTypeCmd.ts')) },
  ],
  tools: [
    { place: 'left.arch', order: 0, item: { action: { cmd: 'drawSingleAxis' } } },
    { place: 'left.arch', order: 0, item: { action: { cmd: 'modifyAxisLineType' } } },
  ],
  icons: {
    drawSingleAxis: 'M3 12h7M12 12h1M15 12h6',
    modifyAxisLineType: 'M3 8h6M11 8h1M14 8h7M3 16h18',
  },
  messages: {
    'cmd.drawSingleAxis': { en: 'Single axis', cn: '单根轴线', tw: '單根軸線', ru: 'Одиночная ось' },
    'cmd.modifyAxisLineType': { en: 'Axes dashed or solid', cn: '轴改线型', tw: '軸改線型', ru: 'Тип линии осей' },
    'arch.axis.form': { en: 'Shape', cn: '形式', tw: '形式', ru: 'Форма' },
    'arch.axis.line': { en: 'Straight', cn: '直线', tw: '直線', ru: 'Прямая' },
    'arch.axis.arc': { en: 'Round', cn: '弧线', tw: '弧線', ru: 'Дуга' },
    'arch.axis.isOutgoing': { en: 'Longer at both ends', cn: '两端出头', tw: '兩端出頭', ru: 'Удлинить с концов' },
    'arch.axis.OutgoingLength': { en: 'By', cn: '出头长度', tw: '出頭長度', ru: 'На' },
  },
})
