/*
 * Registers the beam class with its commands, tool, menu entry, icon and texts. The parts find
 * each other by string: the name drawBeam recurs in the tool, the context menu, the icon and the
 * message keys, so it has to be changed in all of them together. Both commands are imported on
 * demand, while the beam class is loaded at once.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { structureTool } from '../../menu/bar.ts'
import { StructureObjectNameEnum } from '../../names.ts'
import { DbBeam } from '../../objects/beam/beam.ts'

/**
 * The drawing jig asks for the texts startPoint, endPoint and isThere by their full keys, and a
 * test compares the last one literally. The endings Main, Sec, solid and dashed match the values
 * that the command takes as parameters. The updating command is marked internal and has no key,
 * tool or menu entry here.
 */
export default feature({
  customClasses: [DbBeam],
  commands: [
    { name: 'drawBeam', keys: ['BEAM'], cmd: modelCmd(() => import('./drawBeamCmd.ts')) },
    {
      name: 'updateBeam',
      cmd: lazyCmd(() => import('./updateBeamCmd.ts')),
      spec: { edits: [StructureObjectNameEnum.Beam] },
      internal: true,
    },
  ],
  tools: [structureTool('beams', 'drawBeam')],
  contextMenu: { [StructureObjectNameEnum.Beam]: ['drawBeam'] },
  icons: { drawBeam: 'M3 9h18M3 15h18M9 9V3M15 9V3' },
  messages: {
    'cmd.drawBeam': { en: 'Beam', cn: '绘制梁', tw: '繪製梁', ru: 'Балка' },
    'cmd.drawBeam.help': {
      en: 'Draws a beam between two points and joins it to those that it meets.',
      cn: '两点绘制梁，并与相交的梁自动连接。',
      tw: '兩點繪製梁，並與相交的梁自動連接。',
      ru: 'Рисует балку между двумя точками и соединяет её с соседними.',
    },
    'cmd.updateBeam': { en: 'Change beam', cn: '修改梁', tw: '修改梁', ru: 'Изменить балку' },
    'kind.beam': { en: 'Beam', cn: '梁', tw: '梁', ru: 'Балка' },
    'structure.beam.startPoint': {
      en: 'Start of the beam',
      cn: '指定梁的起点',
      tw: '指定梁的起點',
      ru: 'Начало балки',
    },
    'structure.beam.endPoint': { en: 'End of the beam', cn: '指定梁的终点', tw: '指定梁的終點', ru: 'Конец балки' },
    'structure.beam.isThere': {
      en: 'The same beam lies there already',
      cn: '此处已有相同的梁',
      tw: '此處已有相同的梁',
      ru: 'Здесь уже есть такая балка',
    },
    'structure.beam.width': { en: 'Width', cn: '梁宽', tw: '梁寬', ru: 'Ширина' },
    'structure.beam.type': { en: 'Kind', cn: '梁类型', tw: '梁類型', ru: 'Вид' },
    'structure.beam.type.Main': { en: 'Main beam', cn: '主梁', tw: '主梁', ru: 'Главная балка' },
    'structure.beam.type.Sec': { en: 'Secondary beam', cn: '次梁', tw: '次梁', ru: 'Второстепенная балка' },
    'structure.beam.lineType': { en: 'Lines', cn: '线型', tw: '線型', ru: 'Линии' },
    'structure.beam.lineType.solid': { en: 'Solid', cn: '实线', tw: '實線', ru: 'Сплошные' },
    'structure.beam.lineType.dashed': { en: 'Dashed', cn: '虚线', tw: '虛線', ru: 'Штриховые' },
  },
})
